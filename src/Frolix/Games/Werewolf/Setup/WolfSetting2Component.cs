using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>The last page of the full game, after which it begins: when the wolves have won, and how long everything may take.</summary>
sealed class WolfSetting2Component() : WolfSettingPage(Wolf.StateID.setting2)
{
    const int Usual = 30_000;

    static readonly SettingChoice condition = new("Wolf_Setting2_cond", "star", s => s.b_killSide ? 1 : 0, (s, v) => s.b_killSide = v == 1)
    {
        Values = [new(1, "Wolf_Setting2_btn_side"), new(0, "Wolf_Setting2_btn_all")],
        Picture = () => new ConditionPicture(),
    };

    static readonly SettingChoice action = new("Wolf_Setting2_action", "timer", s => s.action_time, (s, v) => s.action_time = v)
    {
        Values =
        [
            new(Usual, "common_seconds", 30),
            new(60_000, "common_seconds", 60),
            new(-1, "common_no_limit"),
        ],
        Picture = () => new SettingImage("time", s => Clock(s.action_time)) { Anchor = Anchor.Fill },
    };

    static readonly SettingChoice speak = new("Wolf_Setting2_speak", "speak", s => s.speak_time, (s, v) => s.speak_time = v)
    {
        Values =
        [
            new(Usual, "common_seconds", 30),
            new(60_000, "common_seconds", 60),
            new(90_000, "common_seconds", 90),
            new(-1, "common_no_limit"),
        ],
        Picture = () => new SettingImage("time", s => Clock(s.speak_time)) { Anchor = Anchor.Fill },
    };

    static string Clock(int time) => time switch { Usual => "short", 60_000 => "medium", < 0 => "none", _ => "long" };

    protected override string TitleKey => "Wolf_Setting2_title";

    protected override IReadOnlyList<Widget> Content() =>
    [
        new Row
        {
            Anchor = Anchor.Fill, Gap = Theme.PanelGap,
            Children =
            [
                new ChoiceCards([condition]) { Anchor = Anchor.FillCentre, Grow = 1 },
                new ChoiceCards([action, speak]) { Anchor = Anchor.FillCentre, Grow = 1, Columns = 1 },
            ],
        },
    ];

    protected override void ShowSettings()
    {
        base.ShowSettings();
        var s = room.settings;
        if (!room.isHost || action.Selected(s) >= 0 && speak.Selected(s) >= 0)
            return;
        // From an older version, or another device.
        Decide(_ =>
        {
            if (action.Selected(s) < 0)
                s.action_time = Usual;
            if (speak.Selected(s) < 0)
                s.speak_time = Usual;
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

    /// <summary>Who must be dead, drawn and written.</summary>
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
            Lines = 2, Height = 120,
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
