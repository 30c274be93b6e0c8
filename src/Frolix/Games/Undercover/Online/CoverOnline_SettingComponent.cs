using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Undercover;

/// <summary>The host decides how many are undercover, and whether one has no word at all. Everybody sees it by the signs that the crew holds up.</summary>
sealed class CoverOnline_SettingComponent() : OnlineSettingComponent(CoverOnline.Online)
{
    /// <summary>Heights of the panels.</summary>
    const float Roles = 342, First = 124;

    readonly Label lbl_normal = new(), lbl_under = new(), lbl_white = new();
    readonly IconButton btn_under_minus = new("minus", ButtonKind.Soft, 100), btn_under_add = new("plus", ButtonKind.Soft, 100);
    readonly IconButton btn_white_info = new("help", ButtonKind.Soft);
    readonly Toggle btn_white = new(), btn_white_first = new();
    readonly AnswerPill white_first = new();
    readonly CrewRow crew = new(440) { Anchor = Anchor.Fill, Height = float.NaN, Margin = new Edges(0, 0, 0, Roles + First + Theme.PanelGap), Apart = 300 };
    readonly DialogPanel go_white = new("Cover_Settings_white")
    {
        Active = false, Message = { Key = "Cover_Settings_white_info" }, Buttons = [new Button(ButtonKind.Primary, "common_btn_close", back: true)],
    };
    Widget wid_white_first = null!;

    protected override Widget Layout()
    {
        var stage = base.Layout();
        stage.Add(go_white);
        return stage;
    }

    protected override IReadOnlyList<Widget> Content()
    {
        btn_under_add.Tapped = AddUnder;
        btn_under_minus.Tapped = MinusUnder;
        btn_white.Tapped = ToggleWhite;
        btn_white_first.Tapped = ToggleWhiteFirst;
        btn_white_info.Tapped = () => go_white.Active = true;
        go_white.Buttons[0].Tapped = go_white.Close;
        return
        [
            crew,
            new PaperPanel
            {
                Anchor = Anchor.FillBottom, Height = First, Y = Roles + Theme.PanelGap,
                Children =
                [
                    wid_white_first = new Panel
                    {
                        Children =
                        [
                            new Column
                            {
                                Anchor = Anchor.Left, Align = 0,
                                Children =
                                [
                                    new Label("Cover_Settings_white_first") { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink },
                                    new Label("Cover_Settings_white_first_desc") { FontSize = Theme.Small, Colour = Theme.Ink2 },
                                ],
                            },
                            new Row { Anchor = Anchor.Right, Children = [btn_white_first, white_first] },
                        ],
                    },
                ],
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
        ];
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        go_white.Active = false;
    }

    static int i_under => room.settings.spies;

    static int i_white => room.settings.whites;

    static int MostUnder => CoverGame.MostUndercover(room.settings.civs) - i_white;

    /// <summary>With a blank there need be nobody else undercover.</summary>
    static int LeastUnder => 1 - i_white;

    protected override void ShowSettings()
    {
        if (room.isHost && room.Undercover_FitSettings())
        {
            // Comes back here.
            room.UploadSettings(room.settings);
            return;
        }
        var (isHost, total) = (room.isHost, room.settings.civs);
        var normal = Math.Max(0, total - i_under - i_white);
        lbl_total.Arguments = [total];
        lbl_normal.Text = normal.ToString(CultureInfo.InvariantCulture);
        lbl_under.Text = i_under.ToString(CultureInfo.InvariantCulture);
        lbl_white.Text = i_white.ToString(CultureInfo.InvariantCulture);
        btn_under_minus.Active = btn_under_add.Active = btn_white.Active = btn_white_first.Active = isHost;
        btn_under_minus.Enabled = i_under > LeastUnder;
        btn_under_add.Enabled = i_under < MostUnder;
        btn_white.On = i_white > 0;
        btn_white_first.On = !room.settings.b_white_no_first;
        white_first.Active = !isHost;
        white_first.Label.Key = room.settings.b_white_no_first ? "common_off" : "common_on";
        wid_white_first.Alpha = i_white > 0 ? 1 : .33f;
        btn_start.Enabled = room.Undercover_CanStart();
        crew.Show(CrewMember.WithRoles(normal, i_under, i_white), atOnce: !hasFinishedShowing);
    }

    // ---- what the host changes; the buttons may have been seen before somebody else became the host

    void AddUnder() => Change(Math.Min(i_under + 1, MostUnder), i_white);

    void MinusUnder() => Change(Math.Max(i_under - 1, LeastUnder), i_white);

    /// <summary>The blank takes the place of somebody undercover.</summary>
    void ToggleWhite() => Change(i_under + (i_white == 0 ? -1 : 1), 1 - i_white);

    void Change(int under, int white)
    {
        if (!room.isHost)
            return;
        (room.settings.spies, room.settings.whites) = (under, white);
        room.UploadSettings(room.settings);
    }

    void ToggleWhiteFirst()
    {
        if (!room.isHost || i_white == 0)
        {
            ShowSettings();
            return;
        }
        room.settings.b_white_no_first = !room.settings.b_white_no_first;
        room.UploadSettings(room.settings);
    }
}
