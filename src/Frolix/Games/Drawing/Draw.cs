using Frolix.Games.Drawing.Guessing;
using Frolix.Games.Drawing.Telephone;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Drawing;

/// <summary>
/// Describes the two drawing games to the shared screens of online games.
/// Both games have the same entry screen and lobby.
/// </summary>
static class Draw
{
    public static readonly OnlineGame Online = new(Wolf.GameID.draw, "draw", "draw")
    {
        CreateRules = room => new DrawRules(room),
        Main = UIView.Draw_Main,
        Lobby = UIView.Draw_Lobby,
        Setting = UIView.Draw_Setting,
        Playing = UIView.Draw_Playing,
        ReopensResult = true,
        BackSteps = [(UIView.Draw_Lobby, [UIView.Draw_Setting, UIView.Draw_Result])],
        CreateGuidePages = () =>
        [
            new GuidePage("Draw_guide_1", "draw-1"),
            new GuidePage("Draw_guide_2", "draw-2"),
            new GuidePage("Draw_guide_3", "draw-3"),
        ],
        EndedStatus = Wolf.StatusID.draw_end,
        EndState = Wolf.StateID.draw_end,
        KeepsEvents = true,
        LoadSettings = () => user.data.LoadSettings_Draw(),
        SaveSettings = () => user.data.SaveSettings_Draw(),
        Choices =
        [
            new("Draw_Setting_time", "timer", s => s.b_customTime ? DrawTime.Custom : s.action_time, DrawTime.Set)
            {
                Values =
                [
                    Seconds(30), Seconds(60), Seconds(90),
                    new(-1, "common_no_limit") { Fits = s => !s.b_timeAttack },
                    new(DrawTime.Custom, "Draw_Setting_btn_custom") { GetName = s => ("common_seconds", s.action_time / 1000) },
                ],
                CreatePicture = () => new DrawTime(),
            },
            new("Draw_Setting_mode", "pencil", s => s.b_timeAttack ? 1 : 0, SetMode)
            {
                Values = [new(0, "Draw_Setting_btn_mode_a"), new(1, "Draw_Setting_btn_mode_b")],
                InfoKey = "Draw_Setting_mode_b_info",
                CreatePicture = () => new SettingImage("draw", s => s.b_timeAttack ? "attack" : "one"),
            },
            new("Draw_Setting_answer", "speak", s => s.b_sayAnswer ? 1 : 0, (s, v) => s.b_sayAnswer = v == 1)
            {
                Values = [new(0, "Draw_Setting_btn_ans_a"), new(1, "Draw_Setting_btn_ans_b")],
                InfoKey = "Draw_Setting_answer_b_info",
                CreatePicture = () => new SettingImage("answer", s => s.b_sayAnswer ? "buzzer" : "spoken"),
            },
        ],
    };

    public static readonly OnlineGame Phone = new(Wolf.GameID.draw_phone, "relay", "drawp")
    {
        CreateRules = room => new PhoneRules(room),
        GreetingPrefix = "draww",
        InvitationTextPrefix = "draw",
        Main = UIView.Draw_Main,
        Lobby = UIView.Draw_Lobby,
        ChooseView = static room => room.roomStatus.status switch
        {
            Wolf.StatusID.waiting => UIView.Draw_Lobby,
            Wolf.StatusID.setting => UIView.Draw_Phone_Setting,
            Wolf.StatusID.playing => UIView.Draw_Phone_Playing,
            Wolf.StatusID.draw_phone_end => UIView.Draw_Phone_Result,
            _ => UIView.None,
        },
        BackSteps = [(UIView.Draw_Lobby, [UIView.Draw_Phone_Setting, UIView.Draw_Phone_Result])],
        CreateGuidePages = () =>
        [
            new GuidePage("DrawPhone_guide_1", "relay-1"),
            new GuidePage("DrawPhone_guide_2", "relay-2"),
            new GuidePage("DrawPhone_guide_3", "relay-3"),
            new GuidePage("DrawPhone_guide_4", "relay-4"),
        ],
        StatusVariable = "draw_status",
        EndedStatus = Wolf.StatusID.draw_phone_end,
        EndState = Wolf.StateID.draw_phone_result,
        LoadSettings = () => user.data.LoadSettings_DrawPhone(),
        SaveSettings = () => user.data.SaveSettings_DrawPhone(),
        Choices =
        [
            new("Draw_Phone_Setting_topic", "pencil", s => s.draw_phone_topic_time, (s, v) => s.draw_phone_topic_time = v)
            {
                Values = [Seconds(30), Seconds(60), Seconds(90)],
                DescriptionKey = "Draw_Phone_Setting_desc",
                CreatePicture = () => new SettingImage("relay", _ => "write"),
            },
            new("Draw_Phone_Setting_draw", "brush", s => s.draw_phone_draw_time, (s, v) => s.draw_phone_draw_time = v)
            {
                Values = [Seconds(60), Seconds(90), Seconds(120)],
                CreatePicture = () => new SettingImage("relay", _ => "draw"),
            },
        ],
    };

    /// <summary>Time attack needs a time limit, so the default replaces "no limit".</summary>
    static void SetMode(Wolf.Settings settings, int mode)
    {
        settings.b_timeAttack = mode == 1;
        if (settings is { b_timeAttack: true, action_time: -1 })
            settings.action_time = DrawTime.DefaultMilliseconds;
    }

    static SettingValue Seconds(int seconds) => new(seconds * 1000, "common_seconds", seconds);
}
