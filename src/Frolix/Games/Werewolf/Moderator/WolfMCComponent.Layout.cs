using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Werewolf;

partial class WolfMCComponent
{
    const string TimerKey = "intv_mc_timer";

    /// <summary>Seconds per step of the timer, and the number of steps.</summary>
    const int TimerIncrement = 10, TimerStepCount = 30;

    readonly ModeratorNotes notes = new();
    readonly ScrollSteps steps_timer = new() { Anchor = Anchor.Top, Y = -100, Width = 300, Height = 236 };
    readonly Label lbl_timing = new() { FontSize = 260, Heavy = true, Colour = Theme.Ink };

    RoundTable table = null!;
    PaperPanel go_main = null!, go_timer = null!, go_timing = null!;
    ModeratorGuide go_guide = null!;
    DialogPanel go_quit = null!;
    Label lbl_hint = null!;

    int intv_timer = 30;
    double f_timer_start;

    protected override Widget Layout()
    {
        var btn_job = new HoldButton(ButtonKind.Soft, "Wolf_MC_btn_job", "eye")
        {
            Height = 112, Anchor = Anchor.FillMiddle,
            Silent = true,
            Pressed = SetJobsVisible,
        };
        go_quit = DialogPanel.CreateLeaveQuestion("RoomSetting_quit_host", "RoomSetting_btn_lobby", End);

        return new StagePanel(WolfOnline.ModeratedGame.Hue)
        {
            Glow = new(-220, 680),
            Top = new TopBar(WolfOnline.ModeratedGame.Title)
            {
                BackTapped = Back, Subtitle = { Key = "Wolf_MC_title" },
                Right =
                [
                    VoiceButtons.ForGames(),
                    .. WolfOnline.ModeratedGame.CreateExtraButtons(),
                    new GhostButton("Wolf_MC_btn_guide", "help") { Height = 72, Tapped = () => go_guide.Active = true },
                    new IconButton("settings") { Type = nameof(UIBtn.Settings) },
                ],
            },
            Content =
            [
                table = new RoundTable
                {
                    Middle =
                    [
                        go_main = new PaperPanel
                        {
                            Anchor = Anchor.Fill,
                            Children =
                            [
                                new Panel
                                {
                                    Margin = new Edges(0, 0, 0, 2 * 112 + 2 * Theme.Gap4),
                                    Children =
                                    [
                                        lbl_hint = new Label("Wolf_MC_hint")
                                        {
                                            Anchor = Anchor.FillMiddle,
                                            FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, MaxLines = 2,
                                        },
                                    ],
                                },
                                new Column
                                {
                                    Anchor = Anchor.FillBottom, Gap = Theme.Gap4,
                                    Children =
                                    [
                                        btn_job,
                                        new Row
                                        {
                                            Anchor = Anchor.FillMiddle, Gap = Theme.Gap4,
                                            Children =
                                            [
                                                new Button(ButtonKind.Soft, "Wolf_MC_btn_timer", "timer")
                                                {
                                                    Height = 112, Grow = 1,
                                                    Tapped = OpenTimer,
                                                },
                                                new PrimaryButton("Wolf_MC_btn_random", "random")
                                                {
                                                    Height = 112, Grow = 1,
                                                    Tapped = RandomSpeak,
                                                },
                                            ],
                                        },
                                    ],
                                },
                            ],
                        },
                        go_timer = new PaperPanel
                        {
                            Anchor = Anchor.Fill, Active = false,
                            Children =
                            [
                                new Label("Wolf_MC_timer_title")
                                {
                                    Anchor = Anchor.FillTop,
                                    FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink,
                                },
                                steps_timer,
                                new SoftButton("common_btn_back", "back")
                                {
                                    Anchor = Anchor.BottomLeft, Height = 112,
                                    Tapped = Back,
                                },
                                new PrimaryButton("Wolf_MC_btn_timer_start", "play")
                                {
                                    Anchor = Anchor.BottomRight, Height = 112,
                                    Tapped = StartTimer,
                                },
                            ],
                        },
                        go_timing = new PaperPanel
                        {
                            Anchor = Anchor.Fill, Active = false,
                            Children =
                            [
                                lbl_timing,
                                new SoftButton("Wolf_MC_btn_timer_end", "close")
                                {
                                    Anchor = Anchor.BottomRight, Height = 112,
                                    Tapped = () => ShowPanel(go_timer),
                                },
                            ],
                        },
                    ],
                    Aside = [notes],
                },
            ],
            Children = [go_guide = new ModeratorGuide(), go_quit],
        };
    }

    void ShowPanel(PaperPanel panel)
    {
        go_main.Active = panel == go_main;
        go_timer.Active = panel == go_timer;
        go_timing.Active = panel == go_timing;
    }

    void Back()
    {
        if (go_main.Active)
            go_quit.Active = true;
        else
            ShowPanel(go_main);
    }

    // ---- the timer

    void OpenTimer()
    {
        intv_timer = Math.Clamp(Preferences.GetInt(TimerKey, 30), TimerIncrement, TimerIncrement * TimerStepCount);
        steps_timer.Init(Enumerable.Range(1, TimerStepCount).Select(i => $"{i * TimerIncrement}"), intv_timer / TimerIncrement);
        ShowPanel(go_timer);
    }

    void StartTimer()
    {
        intv_timer = steps_timer.current() * TimerIncrement;
        Preferences.SetInt(TimerKey, intv_timer);
        f_timer_start = Clocks.RealTime;
        ShowTime();
        ShowPanel(go_timing);
    }

    /// <returns>False when the time is over.</returns>
    bool ShowTime()
    {
        var remaining = Math.Clamp((int)Math.Ceiling(f_timer_start - Clocks.RealTime + intv_timer), 0, intv_timer);
        lbl_timing.Text = remaining.ToString(CultureInfo.InvariantCulture);
        lbl_timing.Colour = remaining <= 10 ? Theme.Red : Theme.Ink;
        return remaining > 0;
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing || !go_timing.Active || ShowTime())
            return;
        AudioSet.playSFX("ding");
        ShowPanel(go_timer);
    }
}
