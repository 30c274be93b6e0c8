using Frolix.Room;
using Frolix.Shell;
using static Frolix.Room.Wolf;

namespace Frolix.Online;

/// <summary>What the hub knows of an online game. Each game says it in its Views file; see <see cref="Views"/>.</summary>
/// <param name="Game">The kind of its rooms.</param>
/// <param name="Key">The name under which its plays are counted.</param>
/// <param name="Main">The screen from which its rooms are hosted and joined.</param>
/// <param name="Texts">How the keys of its texts begin.</param>
/// <param name="Route">The screen that a room calls for; None for the one that is there.</param>
sealed record OnlineGame(GameID Game, string Key, UIView Main, string Texts, Func<WolfRoom, UIView> Route)
{
    /// <summary>How the keys of its invitations begin.</summary>
    public string InvitedTexts { get; init; } = Texts;

    /// <summary>The preference in which its entry screen finds the room that was last joined.</summary>
    public string LastRoom { get; init; } = $"last_{Texts}_room";

    /// <summary>Its screens as one goes through them, to know which way is back.</summary>
    public (UIView To, UIView[] From)[] Back { get; init; } = [];

    /// <summary>The game of a room; null for what is no online game.</summary>
    public static OnlineGame? Find(GameID game) => Views.Online.GetValueOrDefault(game);

    public static OnlineGame Of(GameID game) => Find(game)!;

    /// <summary>Whether going from one screen of a room to another is a step back.</summary>
    public static bool IsBack(UIView to, UIView from) => Views.Online.Values.Any(game => game.Back.Any(step => step.To == to && step.From.Contains(from)));
}
