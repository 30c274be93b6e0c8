using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The screen on which a game and its players get their names. It then creates the score sheet.</summary>
public abstract class CalcEnterNameComponent(int minPlayers, string descKey) : GenericMenuViewComponent
{
    readonly CalcEnterNameComponent_Item[] l_items =
        [.. Enumerable.Range(0, 4).Select(seat => new CalcEnterNameComponent_Item(seat))];
    readonly InputField input_name = new()
    {
        Anchor = Anchor.Top, Width = 1100, Height = 96,
        FontSize = Theme.H3, Align = TextAlign.Centre, MaxLength = 40,
        Y = -8,
    };
    Button btn_next = null!;

    protected override Widget Layout()
    {
        var row = new Row { Anchor = Anchor.Fill, Margin = new Edges(0, 282, 0, 0), Gap = Theme.TileGap, Children = l_items };
        return new StagePanel(Theme.Game("score"))
        {
            Glow = new(0, 600),
            Top = new TopBar("Calc_EnterName_title") { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
            Counter = new Counter
            {
                Children =
                [
                    new Label(descKey) { Anchor = Anchor.Left, FontSize = Theme.Lead, Width = 1400, Align = TextAlign.Left },
                    btn_next = new PrimaryButton("common_btn_start", "play")
                    {
                        Name = "btn_next",
                        Anchor = Anchor.Right, Width = 430, Height = 112,
                        Tapped = Next,
                    },
                ],
            },
            Content =
            [
                input_name,
                new Label("Calc_EnterName_players") { Anchor = Anchor.Top, Y = -155, FontSize = Theme.H2, Heavy = true },
                row,
            ],
            Tweens = { ["open"] = [Tween.Stagger(row)] },
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        var today = Clocks.AppTimeProvider.GetLocalNow().ToString("dd - MM - yyyy", CultureInfo.InvariantCulture);
        input_name.Text = input_name.Suggestion = user.loc("Calc_Big2_EnterName_default", today);
        foreach (var item in l_items)
            item.Init(Refresh);
        Refresh();
    }

    void Refresh()
    {
        var players = 0;
        for (var seat = 0; seat < l_items.Length; seat++)
        {
            // Shows the avatar that the player will have on the sheet.
            // The sheet leaves out free seats, so later players move up.
            // They can't move further than the number of seats that may stay free.
            l_items[seat].Look = SheetFaces.LookOf(Math.Max(players, seat - (l_items.Length - minPlayers)));
            if (l_items[seat].IsEntered)
                players++;
        }
        btn_next.Enabled = players >= minPlayers;
    }

    void Next()
    {
        var name = input_name.Text.Trim() is { Length: > 0 } typed ? typed : input_name.Suggestion;
        Create(name, [.. l_items.Where(i => i.IsEntered).Select(i => i.PlayerName)]);
    }

    protected abstract void Create(string name, List<string> players);
}

public sealed class CalcBig2EnterNameComponent() : CalcEnterNameComponent(2, "Calc_EnterName_big2_desc")
{
    protected override void Create(string name, List<string> players)
    {
        var settings = user.menu.Screen<CalcBig2SettingComponent>(UIView.Calc_Big2_Setting);
        var multipliers = settings.Multipliers;
        var id = user.data.CreateCalcBig2Entry(
            name, settings.mode, players, settings.f_mul,
            multipliers[0], multipliers[1], multipliers[2]);
        user.menu.CalcBig2EnterName_Next(id);
    }
}

public sealed class CalcMJEnterNameComponent() : CalcEnterNameComponent(4, "Calc_EnterName_mj_desc")
{
    protected override void Create(string name, List<string> players)
    {
        var settings = user.menu.Screen<CalcMJSettingComponent>(UIView.Calc_MJ_Setting).Settings;
        var id = user.data.CreateCalcMJEntry(
            name, players,
            settings.mode, settings.mul, settings.min_f, settings.max_f, settings.max_p,
            settings.custom, settings.custom_p);
        user.menu.CalcMJEnterName_Next(id);
    }
}

/// <summary>A seat: free, or taken by a player with a name.</summary>
sealed class CalcEnterNameComponent_Item : Panel
{
    readonly Panel go_empty, go_entered;
    readonly InputField input_name;
    readonly Avatar face = new(340) { Anchor = Anchor.Top, Y = -12 };
    Action onChanged = () => { };

    public CalcEnterNameComponent_Item(int seat)
    {
        Anchor = Anchor.FillLeft;
        Width = 300;
        Grow = 1;

        Add(go_empty = new Panel
        {
            Children = [new FreeSeatButton { Name = $"btn_enter_{seat + 1}", Tapped = () => SetEntered(true) }],
        });
        Add(go_entered = new Panel
        {
            Children =
            [
                new PaperPanel
                {
                    Anchor = Anchor.Fill, Padding = new(Theme.Gap4),
                    Children =
                    [
                        face,
                        input_name = new InputField($"Calc_EnterName_name_{seat + 1}")
                        {
                            Anchor = Anchor.FillBottom, Align = TextAlign.Centre, MaxLength = 12,
                        },
                        new IconButton("close", ButtonKind.Soft, 64)
                        {
                            Anchor = Anchor.TopRight,
                            Name = $"btn_remove_{seat + 1}",
                            Tapped = () => SetEntered(false),
                        },
                    ],
                },
            ],
        });
    }

    public AvatarLook Look
    {
        get => face.Look;
        set => face.Look = value;
    }

    public bool IsEntered => go_entered.Active;

    /// <summary>The typed name, or the seat's default name.</summary>
    public string PlayerName => input_name.Text.Trim() is { Length: > 0 } name ? name : input_name.Placeholder.Text;

    public void Init(Action onChanged)
    {
        this.onChanged = onChanged;
        input_name.Text = "";
        go_empty.Active = true;
        go_entered.Active = false;
    }

    void SetEntered(bool entered)
    {
        go_empty.Active = !entered;
        go_entered.Active = entered;
        if (entered)
            input_name.Focus();
        onChanged();
    }

    /// <summary>A dashed outline with a plus.</summary>
    sealed class FreeSeatButton : Pressable
    {
        public FreeSeatButton()
        {
            Anchor = Anchor.Fill;
            Add(new Label("Calc_EnterName_btn_enter") { FontSize = Theme.Lead, Heavy = true, Y = -76 });
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Theme.White.WithAlpha((byte)(18 + 24 * HoverProgress + 20 * PressProgress)));
            p.Frame(4, 4, Size.X - 8, Size.Y - 8, Theme.PanelRadius - 4, Theme.White.WithAlpha(160), 5, [18, 16]);
            p.Dot(Size.X / 2, Size.Y / 2 - 36, 56, Theme.Veil);
            p.Icon("plus", Size.X / 2, Size.Y / 2 - 36, 62, Theme.White);
            DrawFocus(p, Theme.PanelRadius);
        }
    }
}
