using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>The last page before the full game begins: when the wolves win, and the time limits.</summary>
sealed class WolfSetting2Component() : WolfSettingPage(Wolf.StateID.setting2)
{
    const int DefaultMilliseconds = 30_000;

    static readonly SettingChoice winChoice = new(
        "Wolf_Setting2_cond", "star",
        s => s.b_killSide ? 1 : 0, (s, v) => s.b_killSide = v == 1)
    {
        Values = [new(1, "Wolf_Setting2_btn_side"), new(0, "Wolf_Setting2_btn_all")],
        CreatePicture = () => new ConditionPicture(),
    };

    static readonly SettingChoice actionTimeChoice = new(
        "Wolf_Setting2_action", "timer",
        s => s.action_time, (s, v) => s.action_time = v)
    {
        Values =
        [
            new(DefaultMilliseconds, "common_seconds", 30),
            new(60_000, "common_seconds", 60),
            new(-1, "common_no_limit"),
        ],
        CreatePicture = () => new SettingImage("time", s => ClockPictureFor(s.action_time)) { Anchor = Anchor.Fill },
    };

    static readonly SettingChoice speakTimeChoice = new(
        "Wolf_Setting2_speak", "speak",
        s => s.speak_time, (s, v) => s.speak_time = v)
    {
        Values =
        [
            new(DefaultMilliseconds, "common_seconds", 30),
            new(60_000, "common_seconds", 60),
            new(90_000, "common_seconds", 90),
            new(-1, "common_no_limit"),
        ],
        CreatePicture = () => new SettingImage("time", s => ClockPictureFor(s.speak_time)) { Anchor = Anchor.Fill },
    };

    static string ClockPictureFor(int time) => time switch
    {
        DefaultMilliseconds => "short",
        60_000 => "medium",
        < 0 => "none",
        _ => "long",
    };

    protected override string TitleKey => "Wolf_Setting2_title";

    protected override IReadOnlyList<Widget> CreateContent() =>
    [
        new Row
        {
            Anchor = Anchor.Fill, Gap = Theme.PanelGap,
            Children =
            [
                new ChoiceCards([winChoice]) { Anchor = Anchor.FillCentre, Grow = 1 },
                new ChoiceCards([actionTimeChoice, speakTimeChoice]) { Anchor = Anchor.FillCentre, Grow = 1, MaxColumns = 1 },
            ],
        },
    ];

    protected override void ShowSettings()
    {
        base.ShowSettings();
        var s = room.settings;
        if (!room.isHost || actionTimeChoice.SelectedIndexFor(s) >= 0 && speakTimeChoice.SelectedIndexFor(s) >= 0)
            return;
        // Settings from an older version or another device may have a value that isn't offered here.
        ChangeSettings(_ =>
        {
            if (actionTimeChoice.SelectedIndexFor(s) < 0)
                s.action_time = DefaultMilliseconds;
            if (speakTimeChoice.SelectedIndexFor(s) < 0)
                s.speak_time = DefaultMilliseconds;
        });
    }

    protected override void Begin() => room.StartGame(user.data.LoadSettings_Wolf_Seats());

    protected override void Back()
    {
        if (room.isHost)
            room.ToSettings3();
        else
            base.Back();
    }

    /// <summary>Shows which players must be dead for a victory of the wolves.</summary>
    sealed class ConditionPicture : SettingPicture
    {
        readonly SettingImage image = new("win", s => s.b_killSide ? "side" : "all")
        {
            Anchor = Anchor.Fill, Margin = new Edges(0, 0, 0, 130),
        };
        readonly Label text = new()
        {
            Anchor = Anchor.FillBottom,
            FontSize = Theme.Lead, Colour = Theme.Ink2,
            MaxLines = 2, Height = 120,
        };

        public ConditionPicture()
        {
            Anchor = Anchor.Fill;
            Add(image);
            Add(text);
        }

        public override void Show(Wolf.Settings settings)
        {
            image.Show(settings);
            text.Key = !settings.b_killSide ? "Wolf_Setting2_all_desc"
                : settings is { gods: 1 } or { peasants: 1 } ? "Wolf_Setting2_side_single"
                : "Wolf_Setting2_side_desc";
        }
    }
}
