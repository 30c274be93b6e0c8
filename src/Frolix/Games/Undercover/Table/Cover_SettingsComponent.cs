using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>Who plays: how many, how many of them undercover, and whether one has no word at all.</summary>
public sealed class Cover_SettingsComponent : GenericMenuViewComponent
{
    const int Least = 4, Most = 15;

    /// <summary>Heights of the panels.</summary>
    const float Roles = 342, Count = 164;

    readonly CountSlider sld_total = new(Least, Most) { Anchor = Anchor.FillMiddle, Margin = new Edges(260, 0, 0, 0) };
    readonly Label lbl_normal = new(), lbl_under = new(), lbl_white = new();
    readonly IconButton btn_under_minus = new("minus", ButtonKind.Soft, 100), btn_under_add = new("plus", ButtonKind.Soft, 100);
    readonly Toggle btn_white = new();
    readonly IconButton btn_white_info = new("help", ButtonKind.Soft);
    readonly Checkbox btn_white_first = new("Cover_Settings_white_first") { Anchor = Anchor.Left, Y = 22, Label = { FontSize = Theme.Lead, Colour = Theme.White } };
    readonly Label white_first_desc = new("Cover_Settings_white_first_desc") { FontSize = Theme.Small, Colour = Theme.WhiteText2, Anchor = Anchor.Left, X = 70, Y = -34 };
    readonly DialogPanel go_white = new("Cover_Settings_white") { Message = { Key = "Cover_Settings_white_info" }, Buttons = [new Button(ButtonKind.Primary, "common_btn_close", back: true)], Active = false };
    readonly CrewRow crew = new(440) { Anchor = Anchor.Fill, Height = float.NaN, Margin = new Edges(0, 0, 0, Roles + Count + Theme.PanelGap), Apart = 300 };
    readonly Button btn_next = new PrimaryButton("Cover_Settings_btn_start", "play") { Anchor = Anchor.Right, Width = 480, Height = 112 };

    int i_total, i_under, i_white;

    /// <summary>In spite of its name: set, a blank is not drawn to speak first.</summary>
    bool b_white_first;

    int i_normal => i_total - i_under - i_white;

    protected override Widget Layout()
    {
        sld_total.Changed = _ => UpdateSlider();
        btn_under_add.Tapped = AddUnder;
        btn_under_minus.Tapped = MinusUnder;
        btn_white.Tapped = ToggleWhite;
        btn_white_first.Tapped = ToggleWhiteFirst;
        btn_white_info.Tapped = () => go_white.Active = true;
        go_white.Buttons[0].Tapped = go_white.Close;
        btn_next.Tapped = Next;
        return new StagePanel(Theme.Game("undercover"))
        {
            Glow = new(0, 400),
            Top = new TopBar("ChooseGame_cover")
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true }, Subtitle = { Key = "Cover_Settings_title" },
                Right = [new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Counter = new Counter { Children = [btn_white_first, white_first_desc, btn_next] },
            Content =
            [
                crew,
                new PaperPanel
                {
                    Anchor = Anchor.FillBottom, Height = Count, Y = Roles + Theme.PanelGap,
                    Children = [new Label("Cover_Settings_total") { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Anchor = Anchor.Left }, sld_total],
                },
                new Row
                {
                    Anchor = Anchor.FillBottom, Height = Roles, Gap = Theme.PanelGap,
                    Children =
                    [
                        new RolePanel(CoverGame.Role.Normal, "Cover_Settings_normal", lbl_normal),
                        new RolePanel(CoverGame.Role.Cover, "Cover_Settings_under", lbl_under, btn_under_minus, btn_under_add),
                        new RolePanel(CoverGame.Role.White, "Cover_Settings_white", lbl_white, btn_white_info, btn_white),
                    ],
                },
            ],
            Children = [go_white],
        };
    }

    /// <summary>Sets the values to start from.</summary>
    /// <param name="history">Whether they are those of the last game; without, only the number of players counts.</param>
    public void Init(bool history, int total, int under, int white, bool whiteFirst)
    {
        i_total = total;
        (i_under, i_white, b_white_first) = history ? (under, white, whiteFirst) : (CoverGame.i_under_preferred[total], 0, false);
        sld_total.Value = total;
        Refresh(atOnce: true);
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        go_white.Active = false;
    }

    void Next()
    {
        if (CoverController.Instance!.HasWords)
            MenuController.Instance!.Cover_Settings_Next(i_total, i_under, i_white, b_white_first);
        else
            SpeechNote.Say("common_no_words");
    }

    void UpdateSlider()
    {
        i_total = (int)sld_total.Value;
        i_under = CoverGame.i_under_preferred[i_total] - i_white;
        Refresh();
    }

    int MostUnder => CoverGame.i_under_max[i_total] - i_white;

    /// <summary>With a blank there need be nobody else undercover.</summary>
    int LeastUnder => 1 - i_white;

    void AddUnder()
    {
        i_under = Math.Min(i_under + 1, MostUnder);
        Refresh();
    }

    void MinusUnder()
    {
        i_under = Math.Max(i_under - 1, LeastUnder);
        Refresh();
    }

    /// <summary>The blank takes the place of somebody undercover.</summary>
    void ToggleWhite()
    {
        i_white = 1 - i_white;
        i_under += i_white == 0 ? 1 : -1;
        Refresh();
    }

    void ToggleWhiteFirst()
    {
        if (i_white == 0)
            return;
        b_white_first = !b_white_first;
        Refresh();
    }

    void Refresh(bool atOnce = false)
    {
        lbl_normal.Text = i_normal.ToString(CultureInfo.InvariantCulture);
        lbl_under.Text = i_under.ToString(CultureInfo.InvariantCulture);
        lbl_white.Text = i_white.ToString(CultureInfo.InvariantCulture);
        btn_under_minus.Enabled = i_under > LeastUnder;
        btn_under_add.Enabled = i_under < MostUnder;
        btn_white.On = i_white > 0;
        btn_white_first.On = !b_white_first;
        btn_white_first.Alpha = white_first_desc.Alpha = i_white > 0 ? 1 : .33f;
        crew.Show(CrewMember.WithRoles(i_normal, i_under, i_white), atOnce);
    }
}
