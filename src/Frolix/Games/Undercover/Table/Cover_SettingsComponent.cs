using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>
/// The settings of a game on one device: the number of players and of undercover players, and whether there is a blank.
/// </summary>
public sealed class Cover_SettingsComponent : GenericMenuViewComponent
{
    const int MinPlayers = 4, MaxPlayers = 15;

    /// <summary>The height of the panel for the number of players.</summary>
    const float TotalPanelHeight = 164;

    readonly CountSlider sld_total = new(MinPlayers, MaxPlayers) { Anchor = Anchor.FillMiddle, Margin = new Edges(260, 0, 0, 0) };
    readonly RoleCounts roles;
    readonly Checkbox btn_white_first = new("Cover_Settings_white_first")
    {
        Anchor = Anchor.Left, Y = 22,
        Label = { FontSize = Theme.Lead, Colour = Theme.White },
    };
    readonly Label white_first_desc = new("Cover_Settings_white_first_desc")
    {
        FontSize = Theme.Small, Colour = Theme.WhiteText2,
        Anchor = Anchor.Left, X = 70, Y = -34,
    };
    readonly CrewRow crew = new(440)
    {
        Anchor = Anchor.Fill, Height = float.NaN,
        Margin = new Edges(0, 0, 0, RoleCounts.PanelHeight + TotalPanelHeight + Theme.PanelGap),
        FigureDistance = 300,
    };
    readonly Button btn_next = new PrimaryButton("Cover_Settings_btn_start", "play") { Anchor = Anchor.Right, Width = 480, Height = 112 };

    int i_total, i_under, i_white;

    /// <summary>Despite its name, true means that the blank doesn't speak first.</summary>
    bool b_white_first;

    public Cover_SettingsComponent() => roles = new RoleCounts((under, white) =>
    {
        i_under = under;
        i_white = white;
        Refresh();
    });

    protected override Widget Layout()
    {
        sld_total.Changed = _ => UpdateSlider();
        btn_white_first.Tapped = ToggleWhiteFirst;
        btn_next.Tapped = Next;
        return new StagePanel(Theme.Game("undercover"))
        {
            Glow = new(0, 400),
            Top = new TopBar("ChooseGame_cover")
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true },
                Subtitle = { Key = "Cover_Settings_title" },
                Right = [new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Counter = new Counter { Children = [btn_white_first, white_first_desc, btn_next] },
            Content =
            [
                crew,
                new PaperPanel
                {
                    Anchor = Anchor.FillBottom, Height = TotalPanelHeight, Y = RoleCounts.PanelHeight + Theme.PanelGap,
                    Children =
                    [
                        new Label("Cover_Settings_total") { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Anchor = Anchor.Left },
                        sld_total,
                    ],
                },
                roles,
            ],
            Children = [roles.Info],
        };
    }

    /// <param name="history">
    /// Whether all values are used. Otherwise only the number of players is used, and the others get their defaults.
    /// </param>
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
        roles.Info.Active = false;
    }

    void Next()
    {
        if (user.cover.HasWords)
            user.menu.Cover_Settings_Next(i_total, i_under, i_white, b_white_first);
        else
            Toast.Show("common_no_words");
    }

    void UpdateSlider()
    {
        i_total = (int)sld_total.Value;
        i_under = CoverGame.i_under_preferred[i_total] - i_white;
        Refresh();
    }

    void ToggleWhiteFirst()
    {
        b_white_first = !b_white_first;
        Refresh();
    }

    void Refresh(bool atOnce = false)
    {
        roles.Show(i_total, i_under, i_white, crew, atOnce);
        btn_white_first.IsOn = !b_white_first;
        btn_white_first.Enabled = i_white > 0;
        btn_white_first.Alpha = white_first_desc.Alpha = i_white > 0 ? 1 : .33f;
    }
}
