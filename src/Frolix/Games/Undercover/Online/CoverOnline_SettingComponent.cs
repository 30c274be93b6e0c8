using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;

namespace Frolix.Games.Undercover;

/// <summary>
/// The screen on which the host sets the number of undercover players and the blank.
/// Animals hold up the signs of the roles, so that all players see the settings.
/// </summary>
sealed class CoverOnline_SettingComponent() : OnlineSettingComponent(CoverOnline.Online)
{
    /// <summary>The height of the panel for the option "The blank can speak first".</summary>
    const float WhiteFirstHeight = 124;

    readonly RoleCounts roles = new(Change);
    readonly Toggle btn_white_first = new();
    readonly AnswerPill white_first = new();
    readonly CrewRow crew = new(440)
    {
        Anchor = Anchor.Fill, Height = float.NaN,
        Margin = new Edges(0, 0, 0, RoleCounts.PanelHeight + WhiteFirstHeight + Theme.PanelGap),
        FigureDistance = 300,
    };
    Widget whiteFirstPanel = null!, wid_white_first = null!;

    static CoverOnlineRules rules => new(room);

    protected override Widget Layout()
    {
        var stage = base.Layout();
        stage.Add(roles.Info);
        return stage;
    }

    protected override IReadOnlyList<Widget> CreateContent()
    {
        btn_white_first.Tapped = ToggleWhiteFirst;
        return
        [
            crew,
            whiteFirstPanel = new PaperPanel
            {
                Anchor = Anchor.FillBottom, Height = WhiteFirstHeight, Y = RoleCounts.PanelHeight + Theme.PanelGap,
                Tapped = btn_white_first.Press,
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
            roles,
        ];
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        roles.Info.Active = false;
    }

    protected override void ShowSettings()
    {
        if (room.isHost && rules.FitSettings(room.playerCount))
        {
            // The changed settings call this method again.
            room.UploadSettings(room.settings);
            return;
        }

        var isHost = room.isHost;
        var settings = room.settings;
        lbl_total.Key = rules.CanStart() ? "Draw_Lobby_players" : "Lobby_too_few";
        lbl_total.Arguments = [rules.CanStart() ? settings.civs : CoverOnlineRules.MinPlayers];
        roles.Show(settings.civs, settings.spies, settings.whites, crew, atOnce: !hasFinishedShowing, isHost);

        btn_white_first.Active = isHost;
        btn_white_first.IsOn = !settings.b_white_no_first;
        btn_white_first.Enabled = settings.whites > 0;
        whiteFirstPanel.Touchable = isHost && settings.whites > 0;
        white_first.Active = !isHost;
        white_first.Label.Key = settings.b_white_no_first ? "common_off" : "common_on";
        wid_white_first.Alpha = settings.whites > 0 ? 1 : .33f;
        btn_start.Enabled = rules.CanStart();
    }

    // ---- changes by the host. The buttons may still be visible after another player has become the host

    static void Change(int under, int white)
    {
        if (!room.isHost)
            return;
        room.settings.spies = under;
        room.settings.whites = white;
        room.UploadSettings(room.settings);
    }

    void ToggleWhiteFirst()
    {
        if (!room.isHost)
        {
            ShowSettings();
            return;
        }
        room.settings.b_white_no_first = !room.settings.b_white_no_first;
        room.UploadSettings(room.settings);
    }
}
