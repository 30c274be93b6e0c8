using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Online;

/// <summary>
/// Describes an online game for the hub and the shared screens (entry, lobby, settings).
/// Each game creates one description, and passes it to its versions of these screens and to its stall on the chooser.
/// </summary>
/// <param name="Game">The kind of its rooms.</param>
/// <param name="Art">The name of its picture and colours, see <see cref="Theme.Game"/>.</param>
/// <param name="KeyPrefix">The prefix of its text keys, preferences and remote variables.</param>
public sealed record OnlineGame(Wolf.GameID Game, string Art, string KeyPrefix) : RoomGame(Game)
{
    // ---- the screens

    /// <summary>The entry screen, from which rooms are hosted and joined.</summary>
    public UIView Main { get; init; } = UIView.None;

    public UIView Lobby { get; init; } = UIView.None;

    public UIView Setting { get; init; } = UIView.None;

    public UIView Playing { get; init; } = UIView.None;

    /// <summary>
    /// Whether players who restart the app at the end of a game see the result on the playing screen again.
    /// Otherwise, they return to the lobby.
    /// </summary>
    public bool ReopensResult { get; init; }

    /// <summary>The screen for a stored game; null if games aren't stored.</summary>
    public UIView? History { get; init; }

    /// <summary>
    /// Chooses the screen for a room, or returns None to stay on the current one.
    /// Only for games that have more than a lobby, a settings screen and a playing screen.
    /// </summary>
    public Func<WolfRoom, UIView>? ChooseView { get; init; }

    /// <summary>The steps that count as going back, from one screen to another.</summary>
    public (UIView To, UIView[] From)[] BackSteps { get => field ?? [(Lobby, [Setting, Playing])]; init; }

    // ---- pictures and texts

    public Hue Hue => Theme.Game(Art);

    public string Title => $"game_{Game}";

    /// <summary>The preference with the code of the last room.</summary>
    public string LastRoomKey => $"last_{KeyPrefix}_room";

    /// <summary>The remote variable with a line of text for the entry screen.</summary>
    public string StatusVariable { get; init; } = $"{KeyPrefix}_status";

    /// <summary>The prefix of the remote variables with a greeting, which is shown when a player chooses the game.</summary>
    public string GreetingPrefix { get => field ?? KeyPrefix; init; }

    /// <summary>Creates the pages of the guide. Called again for each screen that shows them.</summary>
    public Func<IReadOnlyList<GuidePage>> CreateGuidePages { get; init; } = () => [];

    /// <summary>Creates more buttons for the headers of entry, lobby and settings. Called again for each header.</summary>
    public Func<IReadOnlyList<Widget>> CreateExtraButtons { get; init; } = () => [];

    /// <summary>The settings that the host can choose. The lobby shows them too.</summary>
    public IReadOnlyList<SettingChoice> Choices { get; init; } = [];

    /// <summary>The text keys of an invitation: title, title without the host's name, and text.</summary>
    public string ShareTitleKey => $"{KeyPrefix}_dlink_join_share";
    public string ShareTitleWithoutHostKey => $"{KeyPrefix}_dlink_join_unknown_share";
    public string ShareTextKey => $"{KeyPrefix}_join_wtsapp";

    /// <summary>The prefix of the text keys for the question to an invited player.</summary>
    public string InvitationTextPrefix { get => field ?? KeyPrefix; init; }

    /// <summary>The text key of the offer to join a room of this game, if the code was typed for another game.</summary>
    public string RedirectTextKey { get => field ?? $"{KeyPrefix}_redirect_join_unknown"; init; }

    /// <summary>The text key of the offer to return to the last room.</summary>
    public string RejoinTextKey => $"{KeyPrefix}_rejoin";

    // ---- the lobby

    public int MinPlayers { get; init; } = 2;

    /// <summary>Whether the host can make another player the host.</summary>
    public bool CanChangeHost { get; init; } = true;

    /// <summary>Whether one player moderates the game instead of playing. The players choose the moderator first.</summary>
    public bool HasModerator { get; init; }

    /// <summary>Whether the events of the last game are kept when the host returns everybody to the lobby.</summary>
    public bool KeepsEvents { get; init; }

    // ---- the settings

    /// <summary>Copies the host's last choices into the room's settings.</summary>
    public Action LoadSettings { get; init; } = () => { };

    /// <summary>Saves the host's choices for the next time.</summary>
    public Action SaveSettings { get; init; } = () => { };

    /// <summary>The description of a game; null if it isn't an online game.</summary>
    public static OnlineGame? Find(Wolf.GameID game) => All.FirstOrDefault(known => known.Game == game);

    /// <summary>All games that have a button on a stall of the chooser.</summary>
    internal static IReadOnlyList<OnlineGame> All =>
        field ??= [.. Views.Stalls.SelectMany(stall => stall.Buttons).Select(button => button.Game).OfType<OnlineGame>()];

    /// <summary>Whether the change from one screen to another counts as going back.</summary>
    internal static bool IsBack(UIView to, UIView from) =>
        All.Any(game => game.BackSteps.Any(step => step.To == to && step.From.Contains(from)));

    /// <summary>The screen for the room's current status; None to stay on the current one.</summary>
    internal UIView ViewOf(WolfRoom room)
    {
        var status = room.roomStatus.status;
        return ChooseView != null ? ChooseView(room)
            : status == EndedStatus && ReopensResult && room.IsInGame ? Playing
            : status == Wolf.StatusID.waiting || status == EndedStatus ? Lobby
            : status == Wolf.StatusID.setting ? Setting
            : status == Wolf.StatusID.playing ? Playing
            : UIView.None;
    }
}
