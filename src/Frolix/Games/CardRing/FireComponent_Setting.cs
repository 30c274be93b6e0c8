using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.CardRing;

/// <summary>The editor for the sets of rules. The first set can only be read.</summary>
public sealed class FireComponent_Setting : GenericMenuViewComponent
{
    const float TabsHeight = 84;

    readonly FireComponent_SettingEntry[] l_rules =
        [.. Enumerable.Range(1, FireRule.BrokenRing).Select(n => new FireComponent_SettingEntry(n))];

    Segments btn_rules = null!;
    Label lbl_default = null!;
    ScrollView scroll = null!;

    static FireGame Game => FireGame.Instance;

    protected override Widget Layout() => new StagePanel(Theme.Game("cheers"))
    {
        Top = new TopBar("Fire_Settings_title") { BackButton = { Type = nameof(UIBtn.Back), Active = true } },
        Counter = new Counter
        {
            Children =
            [
                lbl_default = new Label("Fire_Settings_default")
                {
                    Anchor = Anchor.Left, Width = 1400,
                    FontSize = Theme.Body, Align = TextAlign.Left, MaxLines = 2,
                },
                new PrimaryButton("common_btn_start", "play")
                {
                    Name = "btn_start",
                    Anchor = Anchor.Right, Width = 430, Height = 112,
                    Tapped = () => user.menu.FireSettings_Start(),
                },
            ],
        },
        Content =
        [
            new PaperPanel
            {
                Anchor = Anchor.Fill, Padding = new(28),
                Children =
                [
                    btn_rules = new Segments("Fire_Settings_btn_rule_1", "Fire_Settings_btn_rule_2", "Fire_Settings_btn_rule_3")
                    {
                        Anchor = Anchor.FillTop, Height = TabsHeight,
                        Changed = RuleSet,
                    },
                    scroll = new ScrollView
                    {
                        Margin = new Edges(0, TabsHeight + 20, 0, 0), CornerRadius = Theme.FieldRadius,
                        Children =
                        [
                            new UIGrid
                            {
                                Anchor = Anchor.FillTop,
                                Columns = 2, CellSize = new(0, FireComponent_SettingEntry.RowHeight),
                                Gap = Theme.TileGap, LineGap = Theme.Gap3,
                                Children = l_rules,
                            },
                        ],
                    },
                ],
            },
        ],
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        foreach (var row in l_rules)
            row.Init(text => UpdateName(row.Number, text), text => UpdateDesc(row.Number, text), () => scroll.Reveal(row));
        scroll.ScrollTo(default(System.Numerics.Vector2), animated: false);
        InitElements();
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        Game.PostRules();
    }

    void InitElements()
    {
        foreach (var row in l_rules)
            row.InitRule(Game.GetName(row.Number), Game.GetDesc(row.Number), isDefault: Game.index == 0);
        lbl_default.Active = Game.index == 0;
        btn_rules.Selected = Game.index < 3 ? Game.index : -1;
    }

    void RuleSet(int index)
    {
        if (index != Game.index)
            Game.SetRule(index);
        Platform.Current.Input.Focus(null);
        InitElements();
    }

    /// <summary>Every change is saved at once, because the player may close the window at any time.</summary>
    static void UpdateName(int number, string text)
    {
        Game.UpdateName(number, text);
        Game.SaveRules();
    }

    static void UpdateDesc(int number, string text)
    {
        Game.UpdateDesc(number, text);
        Game.SaveRules();
    }
}
