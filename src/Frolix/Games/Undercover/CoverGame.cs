using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>
/// A game of undercover on one device that the players pass around: words, secret roles, votes and the winner.
/// </summary>
public sealed class CoverGame : Service, ILocalGame
{
    public enum Role
    {
        /// <summary>A civilian, with the word that most players have.</summary>
        Normal,

        /// <summary>An undercover player, with the other word.</summary>
        Cover,

        /// <summary>The blank: a player without a word, on the undercover side.</summary>
        White,
    }

    public enum State { INIT, START, RESTART, PLAYING, RESULT }

    public sealed class Player
    {
        public string s_name = "";
        public Role role;
        public bool isVoted;

        /// <summary>The player's photo; null to show the animal.</summary>
        public SKImage? tex;

        /// <summary>The animal's head and clothes, and the background. The head is -1 until it is chosen.</summary>
        public int i_spr_head = -1, i_spr_body, i_spr_bg;

        public AvatarLook Look => new(i_spr_head, i_spr_body, i_spr_bg);

        public PlayerFace Face => new(s_name, Look, Photo: tex);
    }

    /// <summary>The form in which a player is saved.</summary>
    sealed class SavedPlayer
    {
        public string name = "";
        public int head, body, bg;
    }

    const string SavedPlayersKey = "cover_players", SavedPlayersHourKey = "cover_players_hour";

    /// <summary>
    /// The default and the maximum size of the undercover side, including the blank.
    /// The index is the number of players.
    /// </summary>
    public static readonly IReadOnlyList<int>
        i_under_preferred = [1, 1, 1, 1, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3],
        i_under_max = [1, 1, 1, 1, 1, 1, 2, 2, 2, 3, 3, 3, 4, 4, 4, 4];

    /// <summary>The maximum size of the undercover side, even for more players than a local game allows.</summary>
    public static int MaxUndercoverFor(int players) => players < i_under_max.Count ? i_under_max[players] : 5;

    public static CoverGame Instance => FindService<CoverGame>();

    public string s_word_normal = "", s_word_cover = "";

    /// <summary>In the order in which the device is passed around.</summary>
    public List<Player> l_players = [];

    public State state;

    /// <summary>The side that has won, <see cref="Role.Normal"/> or <see cref="Role.Cover"/>.</summary>
    public Role winner;

    public int i_total, i_cover, i_white;

    public bool IsRunning => state is State.START or State.RESTART or State.PLAYING;

    /// <summary>Despite its name, true means that the blank doesn't speak first.</summary>
    public bool b_white_first;

    /// <summary>
    /// Starts a game with new players.
    /// If the app was closed during a game in the last 12 hours, its players get back their names and animals.
    /// </summary>
    /// <param name="index">The index of the row of words.</param>
    public void StartGame(int total, int cover, int white, bool whiteFirst, int index)
    {
        var roles = Deal(total, cover, white, whiteFirst, index);
        l_players = [.. roles.Select(role => new Player { role = role })];
        state = State.START;
        if (!UserDataController.IsRecent(SavedPlayersHourKey))
            return;

        var savedPlayers = user.data.ReadStored<List<SavedPlayer>>(SavedPlayersKey, all => !all.Contains(null!)) ?? [];
        foreach (var (player, savedPlayer) in l_players.Zip(savedPlayers))
        {
            player.s_name = savedPlayer.name;
            player.i_spr_head = savedPlayer.head;
            player.i_spr_body = savedPlayer.body;
            player.i_spr_bg = savedPlayer.bg;
        }
    }

    /// <summary>Saves the players' names and animals until the game is over.</summary>
    public void SavePlayers()
    {
        var players = l_players
            .TakeWhile(p => p.s_name.Length > 0)
            .Select(p => new SavedPlayer { name = p.s_name, head = p.i_spr_head, body = p.i_spr_body, bg = p.i_spr_bg })
            .ToList();
        Preferences.SetString(SavedPlayersKey, Json.Write(players));
        UserDataController.SaveHour(SavedPlayersHourKey);
    }

    /// <summary>Gives the same players new roles and words.</summary>
    public void Restart(int total, int cover, int white, bool whiteFirst, int index)
    {
        var roles = Deal(total, cover, white, whiteFirst, index);
        for (var i = 0; i < total; i++)
        {
            l_players[i].role = roles[i];
            l_players[i].isVoted = false;
        }
        state = State.RESTART;
    }

    List<Role> Deal(int total, int cover, int white, bool whiteFirst, int index)
    {
        i_total = total;
        i_cover = cover;
        i_white = white;
        b_white_first = whiteFirst;
        user.cover.GetPhrases(index, out s_word_normal, out s_word_cover);

        Role[] roles =
        [
            .. Enumerable.Repeat(Role.Normal, Math.Max(0, total - cover - white)),
            .. Enumerable.Repeat(Role.Cover, cover),
            .. Enumerable.Repeat(Role.White, white),
        ];
        return JUtils.ShuffleFromMemory(roles, "cover_roles");
    }

    /// <summary>Call this when all players have seen their words.</summary>
    public void SetPlaying() => state = State.PLAYING;

    /// <summary>Votes a player out. This may end the game.</summary>
    public void VotePlayer(int index)
    {
        l_players[index].isVoted = true;
        var civilians = l_players.Count(p => !p.isVoted && p.role == Role.Normal);
        if (l_players.TrueForAll(p => p.isVoted || p.role == Role.Normal))
        {
            state = State.RESULT;
            winner = Role.Normal;
        }
        // The undercover side keeps its original size here, even if some of its players are out.
        if (civilians <= i_cover + i_white)
        {
            state = State.RESULT;
            winner = Role.Cover;
        }
        if (state == State.RESULT)
            Preferences.Delete(SavedPlayersKey);
    }

    public Player GetPlayer(int index) => l_players[index];

    public string GetWord(Role role) => role switch { Role.Normal => s_word_normal, Role.Cover => s_word_cover, _ => "" };

    /// <summary>Ends the game. A closing screen may still show its players.</summary>
    public void InitGame()
    {
        // When the app has just started, the players of an interrupted game stay saved.
        if (state != State.INIT)
            Preferences.Delete(SavedPlayersKey);
        state = State.INIT;
    }
}
