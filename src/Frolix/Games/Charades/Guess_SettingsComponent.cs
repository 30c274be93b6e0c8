using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Charades;

/// <summary>The settings of a round of charades: its time, and whether it is filmed.</summary>
public sealed class Guess_SettingsComponent : GenericMenuViewComponent
{
    const int MaxTime = 199;

    readonly TimeTile[] presets = [new(30), new(60), new(90)];

    /// <summary>The units, tens and hundreds of the custom time. Each wheel starts with its highest digit.</summary>
    readonly ScrollSteps steps_timer_1 = CreateWheel(9), steps_timer_2 = CreateWheel(9), steps_timer_3 = CreateWheel(1);

    readonly Toggle btn_custom = new() { Name = "btn_custom" };
    readonly CategoryPicture tex_key = new("charades")
    {
        CornerRadius = Theme.FieldRadius,
        Anchor = Anchor.FillMiddle, Height = 366,
    };
    readonly Label lbl_key = new()
    {
        FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink, MaxLines = 2, LineHeight = 1.2f,
        Anchor = Anchor.FillBottom, Height = 150,
    };
    readonly Button btn_next = new PrimaryButton("common_btn_next", "next")
    {
        Name = "btn_next",
        Anchor = Anchor.Right, Width = 480, Height = 112,
    };
    readonly Toggle btn_replay = new() { Name = "btn_replay", Anchor = Anchor.Left };
    readonly Chip lbl_warning = new(ChipKind.Alarm, "Guess_Settings_warning", "film") { Anchor = Anchor.Right };
    Row wheels = null!;
    PaperPanel go_replay = null!;

    /// <summary>The time of the round. Seconds.</summary>
    float f_time;
    bool b_customTime;

    static ScrollSteps CreateWheel(int highest)
    {
        var wheel = new ScrollSteps { FirstStep = 0, Width = 132 };
        wheel.Init(Enumerable.Range(0, highest + 1).Select(i => (highest - i).ToString(CultureInfo.InvariantCulture)), 0);
        return wheel;
    }

    protected override Widget Layout()
    {
        foreach (var tile in presets)
        {
            tile.Anchor = Anchor.FillLeft;
            tile.Grow = 1;
            tile.Tapped = () => SetTime(tile.Seconds);
        }

        btn_custom.Tapped = ToggleTimer;
        btn_next.Tapped = Next;
        btn_replay.Changed = SetFilming;
        foreach (var wheel in (ScrollSteps[])[steps_timer_1, steps_timer_2, steps_timer_3])
        {
            wheel.Pressed = _ => UseCustomTime();
            // The mouse wheel and the arrow keys turn the wheel without pressing it.
            wheel.Settled = UseCustomTime;
        }
        wheels = new Row { Gap = Theme.Gap2, Children = [steps_timer_3, steps_timer_2, steps_timer_1] };

        return new StagePanel(Theme.Game("charades"))
        {
            Top = new TopBar("game_charades")
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true },
                Subtitle = { Key = "Guess_Settings_title" },
                Right = [new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Counter = new Counter { Children = [btn_next] },
            Content =
            [
                new PaperPanel
                {
                    Anchor = Anchor.FillLeft, Width = 620,
                    Children =
                    [
                        new Label("Guess_Settings_playing")
                        {
                            FontSize = Theme.Lead, Colour = Theme.Ink2,
                            Anchor = Anchor.FillTop, Height = 60,
                        },
                        new Panel { Margin = new Edges(0, 84, 0, 170), Children = [tex_key] },
                        lbl_key,
                    ],
                },
                new Column
                {
                    Anchor = Anchor.Fill, Margin = new Edges(620 + Theme.PanelGap, 0, 0, 0), Gap = Theme.PanelGap,
                    Children =
                    [
                        new Row { Anchor = Anchor.FillTop, Height = 300, Grow = 1, Gap = Theme.PanelGap, Children = [.. presets] },
                        new PaperPanel
                        {
                            Anchor = Anchor.FillMiddle, Height = 316,
                            Children =
                            [
                                new Panel
                                {
                                    Anchor = Anchor.FillLeft, Width = 860,
                                    Touchable = true, Tapped = btn_custom.Press,
                                    Children =
                                    [
                                        new Row
                                        {
                                            Anchor = Anchor.Left, Y = 44, Gap = Theme.Gap4,
                                            Children =
                                            [
                                                btn_custom,
                                                new Label("Guess_Settings_btn_custom")
                                                {
                                                    FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink,
                                                },
                                            ],
                                        },
                                        new Label("Guess_Settings_custom_desc")
                                        {
                                            FontSize = Theme.Body, Colour = Theme.Ink2, Align = TextAlign.Left, MaxLines = 2,
                                            Anchor = Anchor.FillMiddle, Y = -52,
                                        },
                                    ],
                                },
                                new Row { Anchor = Anchor.Right, Children = [wheels] },
                            ],
                        },
                        go_replay = new PaperPanel
                        {
                            Anchor = Anchor.FillMiddle, Height = 164, Padding = new(Theme.Gap5, 16), Active = false,
                            Touchable = true, Tapped = btn_replay.Press,
                            Children =
                            [
                                btn_replay,
                                new Label("Guess_Settings_replay")
                                {
                                    FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
                                    Anchor = Anchor.FillTop, Margin = new Edges(128, 0, 0, 0), Height = 52,
                                },
                                new Label("Guess_Settings_replay_desc")
                                {
                                    FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left,
                                    MaxLines = 2, LineHeight = 1.25f,
                                    Anchor = Anchor.FillBottom, Margin = new Edges(128, 0, 560, 0), Height = 76,
                                },
                                lbl_warning,
                            ],
                        },
                    ],
                },
            ],
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        b_customTime = user.data.customPlaytime;
        f_time = b_customTime ? user.data.playtime_c : user.data.playtime;
        ReplayController.Instance.Unprepare();
        ShowFilmSetting().Forget();
        ShowWords();
        ShowCustomTime();
        UpdateElements();
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        if (b_customTime)
            UpdateCustomTime();
    }

    /// <summary>Shows the setting for the film only if there is a camera.</summary>
    async Task ShowFilmSetting()
    {
        await ReplayController.Instance.FindCamera();
        go_replay.Active = ReplayController.Instance.HasCamera;
    }

    void SetFilming(bool filmed) => user.data.replay = lbl_warning.Active = filmed;

    void ShowWords()
    {
        var hub = user.menu;
        var words = user.guess;
        var key = hub.l_guess_keys.FirstOrDefault("");
        (tex_key.Key, lbl_key.Text) = hub.b_guess_mode_custom ? ("custom", words.l_custom[hub.i_guess_custom].s_name)
            : hub.b_guess_mode_rand ? ("random", user.loc("ChooseGame_guess_btn_rand"))
            : hub.b_guess_mode_search ? ("search", user.loc("Guess_Search_title"))
            : (key, words.GetName(key));
    }

    void UpdateElements()
    {
        foreach (var tile in presets)
            tile.IsChosen = !b_customTime && f_time == tile.Seconds;
        btn_custom.IsOn = b_customTime;
        btn_replay.IsOn = lbl_warning.Active = user.data.replay;

        wheels.Alpha = b_customTime ? 1 : .4f;
    }

    void ShowCustomTime()
    {
        var time = Math.Clamp((int)user.data.playtime_c, 0, MaxTime);
        steps_timer_1.ScrollTo(9 - time % 10);
        steps_timer_2.ScrollTo(9 - time / 10 % 10);
        steps_timer_3.ScrollTo(1 - time / 100 % 10);
    }

    void UpdateCustomTime() =>
        user.data.playtime_c = MaxTime - 100 * steps_timer_3.current() - 10 * steps_timer_2.current() - steps_timer_1.current();

    void SetTime(int seconds)
    {
        if (b_customTime)
        {
            UpdateCustomTime();
            // Stops wheels that are still turning. They would switch back to the custom time.
            ShowCustomTime();
        }
        user.data.customPlaytime = b_customTime = false;
        user.data.playtime = f_time = seconds;
        UpdateElements();
    }

    void ToggleTimer()
    {
        if (b_customTime)
        {
            // Selects the time that is nearest to the last round's.
            SetTime(presets.MinBy(tile => Math.Abs(tile.Seconds - user.data.playtime))!.Seconds);
            return;
        }
        UseCustomTime();
    }

    /// <summary>Switches to the time on the wheels.</summary>
    void UseCustomTime()
    {
        if (b_customTime)
            return;
        user.data.customPlaytime = b_customTime = true;
        UpdateElements();
    }

    void Next()
    {
        if (b_customTime)
        {
            UpdateCustomTime();
            user.data.playtime = f_time = user.data.playtime_c;
        }
        user.menu.Guess_Settings_Next(f_time);
    }
}
