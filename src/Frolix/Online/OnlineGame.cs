using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>
/// All that the hub and the screens shared by online games (entry, lobby, settings) know of one.
/// A game states it once, hands it to its short classes of these screens, and to its stall on the chooser.
/// </summary>
/// <param name="Game">The kind of its rooms.</param>
/// <param name="Art">The name of its picture and colours, see <see cref="Theme.Game"/>.</param>
/// <param name="KeyPrefix">How the keys of its texts, preferences and remote variables begin.</param>
public sealed record OnlineGame(Wolf.GameID Game, string Art, string KeyPrefix) : RoomGame(Game)
{
    /// <summary>The name under which the statistics know that it was entered.</summary>
    public string StatisticsKey { get; init; } = KeyPrefix;

    /// <summary>The same in a room, where several kinds of one game may share a name.</summary>
    public string StatisticsKeyInRoom { get => field ?? StatisticsKey; init; }

    // ---- its views

    /// <summary>The screen from which its rooms are hosted and joined.</summary>
    public UIView Main { get; init; } = UIView.None;

    public UIView Lobby { get; init; } = UIView.None;

    public UIView Setting { get; init; } = UIView.None;

    public UIView Playing { get; init; } = UIView.None;

    /// <summary>The screen that shows a stored game; null when none are kept.</summary>
    public UIView? History { get; init; }

    /// <summary>The screen that a room calls for, None for the one that is there; for games with more of them than these.</summary>
    public Func<WolfRoom, UIView>? ChooseView { get; init; }

    /// <summary>Its screens as one goes through them, to know which way is back.</summary>
    public (UIView To, UIView[] From)[] BackSteps { get => field ?? [(Lobby, [Setting, Playing])]; init; }

    // ---- how it looks and what it says

    public Hue Hue => Theme.Game(Art);

    public string Title => $"game_{Game}";

    /// <summary>The preference with the room that was entered last.</summary>
    public string LastRoomKey => $"last_{KeyPrefix}_room";

    /// <summary>The remote variable with a line for the entry screen.</summary>
    public string StatusVariable { get; init; } = $"{KeyPrefix}_status";

    /// <summary>How the names of the remote variables begin that greet whoever enters.</summary>
    public string GreetingPrefix { get => field ?? KeyPrefix; init; }

    /// <summary>The pages that say how to play, made anew for each pager.</summary>
    public Func<IReadOnlyList<GuidePage>> CreateGuidePages { get; init; } = () => [];

    /// <summary>More buttons for the headers of entry, lobby and settings, made anew for each.</summary>
    public Func<IReadOnlyList<Widget>> CreateExtraButtons { get; init; } = () => [];

    /// <summary>What the host can choose. The lobby shows it too.</summary>
    public IReadOnlyList<SettingChoice> Choices { get; init; } = [];

    /// <summary>Keys of an invitation: its title, the same without the host's name, and its text.</summary>
    public string ShareTitleKey => $"{KeyPrefix}_dlink_join_share";
    public string ShareTitleUnknownKey => $"{KeyPrefix}_dlink_join_unknown_share";
    public string ShareTextKey => $"{KeyPrefix}_join_wtsapp";

    /// <summary>How the keys of the question begin that an invited player is asked.</summary>
    public string InvitationTextPrefix { get => field ?? KeyPrefix; init; }

    /// <summary>Key of the offer to join a room of this game instead of another one's.</summary>
    public string RedirectTextKey { get => field ?? $"{KeyPrefix}_redirect_join_unknown"; init; }

    /// <summary>Key of the offer to go back into the room that was left.</summary>
    public string RejoinTextKey => $"{KeyPrefix}_rejoin";

    // ---- the lobby

    /// <summary>With fewer players nothing starts.</summary>
    public int MinPlayers { get; init; } = 2;

    /// <summary>Whether the host may name another one.</summary>
    public bool CanChangeHost { get; init; } = true;

    /// <summary>The host runs the game instead of playing, so the players first agree on who that is.</summary>
    public bool HasModerator { get; init; }

    /// <summary>What happened in the last game stays known when the host takes the room back to waiting.</summary>
    public bool KeepsEvents { get; init; }

    // ---- the settings

    /// <summary>Puts what the host chose last time into the room's settings.</summary>
    public Action LoadSettings { get; init; } = () => { };

    /// <summary>Keeps what the host has chosen for the next time.</summary>
    public Action SaveSettings { get; init; } = () => { };

    /// <summary>
    /// Whether the settings of the room's last game suit those who are there now.
    /// They are kept then, whoever has become the host.
    /// </summary>
    public Func<WolfRoom, bool> AreSettingsSuitable { get; init; } = _ => true;

    /// <summary>The game of a room; null for what is no online game.</summary>
    public static OnlineGame? Find(Wolf.GameID game) => All.FirstOrDefault(known => known.Game == game);

    /// <summary>Those to which a stall of the chooser leads.</summary>
    internal static IReadOnlyList<OnlineGame> All =>
        field ??= [.. Views.Stalls.SelectMany(stall => stall.Buttons).Select(button => button.Game).OfType<OnlineGame>()];

    /// <summary>Whether going from one screen of a room to another is a step back.</summary>
    internal static bool IsBack(UIView to, UIView from) =>
        All.Any(game => game.BackSteps.Any(step => step.To == to && step.From.Contains(from)));

    /// <summary>The screen that a room calls for; None for the one that is there.</summary>
    internal UIView ViewOf(WolfRoom room)
    {
        var status = room.roomStatus.status;
        return ChooseView != null ? ChooseView(room)
            : status == Wolf.StatusID.waiting || status == EndedStatus ? Lobby
            : status == Wolf.StatusID.setting ? Setting
            : status == Wolf.StatusID.playing ? Playing
            : UIView.None;
    }
}
