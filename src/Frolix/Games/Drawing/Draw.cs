using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Drawing;

/// <summary>What the shared screens of online games need to know of the drawing games, which have one entry and one lobby.</summary>
static class Draw
{
    public static readonly OnlineTraits Online = new(Wolf.GameID.draw, "draw", "draw")
    {
        Guide = () => [new GuidePage("Draw_guide_1", "draw-1"), new GuidePage("Draw_guide_2", "draw-2"), new GuidePage("Draw_guide_3", "draw-3")],
        Ended = Wolf.StatusID.draw_end,
        EndState = Wolf.StateID.draw_end,
        KeepsEvents = true,
    };

    public static readonly OnlineTraits Phone = new(Wolf.GameID.draw_phone, "relay", "drawp")
    {
        Guide = () => [new GuidePage("DrawPhone_guide_1", "relay-1"), new GuidePage("DrawPhone_guide_2", "relay-2"), new GuidePage("DrawPhone_guide_3", "relay-3"), new GuidePage("DrawPhone_guide_4", "relay-4")],
        Status = "draw_status",
        Ended = Wolf.StatusID.draw_phone_end,
        EndState = Wolf.StateID.draw_phone_result_watch,
        LoadSettings = () => user.data.LoadSettings_DrawPhone(),
        Choices =
        [
            new("Draw_Phone_Setting_topic", "pencil", s => s.draw_phone_topic_time, (s, v) => s.draw_phone_topic_time = v)
            {
                Values = [Seconds(30), Seconds(60), Seconds(90)],
                Says = "Draw_Phone_Setting_desc",
                Picture = () => new SettingImage("relay", _ => "write"),
            },
            new("Draw_Phone_Setting_draw", "brush", s => s.draw_phone_draw_time, (s, v) => s.draw_phone_draw_time = v)
            {
                Values = [Seconds(60), Seconds(90), Seconds(120)],
                Picture = () => new SettingImage("relay", _ => "draw"),
            },
        ],
    };

    static SettingValue Seconds(int seconds) => new(seconds * 1000, "common_seconds", seconds);
}
