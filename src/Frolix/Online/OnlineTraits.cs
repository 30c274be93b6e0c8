using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>
/// What sets an online game apart on the screens that all of them share: entry, lobby, settings. A game states it once and hands it to
/// its short classes of these screens.
/// </summary>
/// <param name="Game">The kind of its rooms.</param>
/// <param name="Art">The name of its picture and colours, see <see cref="Theme.Game"/>.</param>
/// <param name="Texts">How the keys of its texts, preferences and remote variables begin.</param>
public sealed record OnlineTraits(Wolf.GameID Game, string Art, string Texts)
{
    public Hue Hue => Theme.Game(Art);

    public string Title => $"game_{Game}";

    /// <summary>The preference with the room that was entered last.</summary>
    public string LastRoom => $"last_{Texts}_room";

    /// <summary>The remote variable with a line for the entry screen.</summary>
    public string Status { get; init; } = $"{Texts}_status";

    /// <summary>The pages that say how to play, made anew for each pager.</summary>
    public Func<IReadOnlyList<GuidePage>> Guide { get; init; } = () => [];

    /// <summary>More buttons for the headers of entry, lobby and settings, made anew for each.</summary>
    public Func<IReadOnlyList<Widget>> Extras { get; init; } = () => [];

    /// <summary>What the host can choose. The lobby shows it too.</summary>
    public IReadOnlyList<SettingChoice> Choices { get; init; } = [];

    /// <summary>Keys of an invitation: its title, the same without the host's name, and its text.</summary>
    public string ShareTitle => $"{Texts}_dlink_join_share";
    public string ShareTitleUnknown => $"{Texts}_dlink_join_unknown_share";
    public string ShareText => $"{Texts}_join_wtsapp";

    // ---- the lobby

    /// <summary>With fewer players nothing starts.</summary>
    public int LeastPlayers { get; init; } = 2;

    /// <summary>Whether the host may name another one.</summary>
    public bool CanChangeHost { get; init; } = true;

    /// <summary>The host runs the game instead of playing, so the players first agree on who that is.</summary>
    public bool HasModerator { get; init; }

    /// <summary>The status of a room whose game has ended, for which the lobby is the right screen as well.</summary>
    public Wolf.StatusID Ended { get; init; }

    /// <summary>The state of such a room that the host takes back to waiting on entering the lobby; none when it is done elsewhere.</summary>
    public Wolf.StateID EndState { get; init; }

    /// <summary>What happened in the last game stays known when the host takes the room back to waiting.</summary>
    public bool KeepsEvents { get; init; }

    /// <summary>Puts what the host chose last time into the room's settings.</summary>
    public Action LoadSettings { get; init; } = () => { };

    /// <summary>Whether the settings of the room's last game suit those who are there now. They are kept then, whoever has become the host.</summary>
    public Func<WolfRoom, bool> SettingsFit { get; init; } = _ => true;
}
