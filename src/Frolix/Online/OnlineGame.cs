using Frolix.Shell;
using static Frolix.Room.Wolf;

namespace Frolix.Online;

/// <summary>What the hub knows of an online game.</summary>
/// <param name="Key">The name under which its plays are counted.</param>
/// <param name="Main">The screen from which its rooms are hosted and joined.</param>
/// <param name="Texts">How the keys of its texts begin.</param>
sealed record OnlineGame(string Key, UIView Main, string Texts)
{
    /// <summary>How the keys of its invitations begin.</summary>
    public string InvitedTexts { get; init; } = Texts;

    /// <summary>The preference in which its entry screen finds the room that was last joined.</summary>
    public string LastRoom { get; init; } = $"last_{Texts}_room";

    static readonly OnlineGame
        wolf = new("狼人殺", UIView.Wolf_Main, "wolf"),
        wolfSimple = new("狼人殺-助手", UIView.Wolf_Main, "wolf_simple") { InvitedTexts = "wolf", LastRoom = "last_wolf_room" },
        cover = new("誰是臥底online", UIView.Cover_Online_Main, "spy"),
        draw = new("猜猜畫畫", UIView.Draw_Main, "draw"),
        drawPhone = new("猜猜畫畫-傳聲筒", UIView.Draw_Main, "drawp") { InvitedTexts = "draw" },
        mastermind = new("mastermind", UIView.MM_Main, "mm"),
        rummi = new("rummi", UIView.RM_Main, "rm");

    /// <summary>The game of a room; null for what is no online game.</summary>
    public static OnlineGame? Find(GameID game) => game switch
    {
        GameID.wolf => wolf,
        GameID.wolf_simple => wolfSimple,
        GameID.spy => cover,
        GameID.draw => draw,
        GameID.draw_phone => drawPhone,
        GameID.mastermind => mastermind,
        GameID.rummi => rummi,
        _ => null,
    };

    public static OnlineGame Of(GameID game) => Find(game)!;

    /// <summary>Whether going from one screen of a room to another is a step back.</summary>
    public static bool IsBack(UIView to, UIView from) => (to, from) switch
    {
        (UIView.Wolf_Lobby, UIView.Wolf_Setting) or (UIView.Wolf_Setting, UIView.Wolf_Setting3) or (UIView.Wolf_Setting3, UIView.Wolf_Setting2) => true,
        (UIView.Cover_Online_Lobby, UIView.Cover_Online_Setting or UIView.Cover_Online_Playing or UIView.Cover_Online_Result) => true,
        (UIView.Draw_Lobby, UIView.Draw_Setting or UIView.Draw_Result or UIView.Draw_Phone_Setting or UIView.Draw_Phone_Result) => true,
        (UIView.MM_Lobby, UIView.MM_Setting or UIView.MM_Playing) => true,
        (UIView.RM_Lobby, UIView.RM_Setting or UIView.RM_Playing) => true,
        _ => false,
    };
}
