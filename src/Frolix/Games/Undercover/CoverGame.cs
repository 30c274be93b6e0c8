using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>
/// The game of undercover at one machine that goes round the table: words, players with their secret roles, votes, winner.
/// </summary>
public sealed class CoverGame : Service, ILocalGame
{
    public enum Role
    {
        /// <summary>A civilian, with the word that most have.</summary>
        Normal,

        /// <summary>Undercover, with the other word.</summary>
        Cover,

        /// <summary>The blank: no word, and on the undercover's side.</summary>
        White,
    }

    public enum State { INIT, START, RESTART, PLAYING, RESULT }

    public sealed class Player
    {
        public string s_name = "";
        public Role role;
        public bool isVoted;

        /// <summary>A photo; without one the animal is shown.</summary>
        public SKImage? tex;

        /// <summary>How the animal is dressed; a head of -1 means that nobody has chosen yet.</summary>
        public int i_spr_head = -1, i_spr_body, i_spr_bg;

        public AvatarLook Look => new(i_spr_head, i_spr_body, i_spr_bg);

        public PlayerFace Face => new(s_name, Look, Photo: tex);
    }

    /// <summary>How a player is kept.</summary>
    sealed class SavedPlayer
    {
        public string name = "";
        public int head, body, bg;
    }

    const string SavedPlayersKey = "cover_players";

    /// <summary>The usual and the greatest size of the undercover side, the blank included, by the number of players.</summary>
    public static readonly IReadOnlyList<int>
        i_under_preferred = [1, 1, 1, 1, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3],
        i_under_max = [1, 1, 1, 1, 1, 1, 2, 2, 2, 3, 3, 3, 4, 4, 4, 4];

    /// <summary>The greatest size of the undercover side in a round of any size.</summary>
    public static int MaxUndercoverFor(int players) => players < i_under_max.Count ? i_under_max[players] : 5;

    public static CoverGame Instance => FindService<CoverGame>();

    public string s_word_normal = "", s_word_cover = "";

    /// <summary>In the order in which the machine goes round.</summary>
    public List<Player> l_players = [];

    public State state;

    /// <summary>The side that has won, <see cref="Role.Normal"/> or <see cref="Role.Cover"/>.</summary>
    public Role winner;

    public int i_total, i_cover, i_white;

    public bool IsRunning => state is State.START or State.RESTART or State.PLAYING;

    /// <summary>In spite of its name: set, a blank is not drawn to speak first.</summary>
    public bool b_white_first;

    /// <summary>Deals to new players. Those of a game that the app didn't live to end have their names already.</summary>
    /// <param name="index">The row of words.</param>
    public void StartGame(int total, int cover, int white, bool whiteFirst, int index)
    {
        var roles = Deal(total, cover, white, whiteFirst, index);
        l_players = [.. roles.Select(role => new Player { role = role })];
        var savedPlayers = user.data.ReadStored<List<SavedPlayer>>(SavedPlayersKey, all => !all.Contains(null!)) ?? [];
        foreach (var (player, savedPlayer) in l_players.Zip(savedPlayers))
        {
            player.s_name = savedPlayer.name;
            player.i_spr_head = savedPlayer.head;
            player.i_spr_body = savedPlayer.body;
            player.i_spr_bg = savedPlayer.bg;
        }
        state = State.START;
    }

    /// <summary>Notes who plays, until the game is over.</summary>
    public void SavePlayers()
    {
        var savedPlayers = l_players
            .TakeWhile(p => p.s_name.Length > 0)
            .Select(p => new SavedPlayer { name = p.s_name, head = p.i_spr_head, body = p.i_spr_body, bg = p.i_spr_bg })
            .ToList();
        Preferences.SetString(SavedPlayersKey, Json.Write(savedPlayers));
    }

    /// <summary>Deals again to the same players.</summary>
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

    /// <summary>Everybody has seen the word.</summary>
    public void SetPlaying() => state = State.PLAYING;

    /// <summary>Votes a player out, which may decide the game.</summary>
    public void VotePlayer(int index)
    {
        l_players[index].isVoted = true;
        var civilians = l_players.Count(p => !p.isVoted && p.role == Role.Normal);
        if (l_players.TrueForAll(p => p.isVoted || p.role == Role.Normal))
        {
            state = State.RESULT;
            winner = Role.Normal;
        }
        // The undercover side counts as it was dealt, whoever of it is out.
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

    /// <summary>Ends any game. Photos are left to the garbage collector: a screen may still be fading out with them.</summary>
    public void InitGame()
    {
        l_players = [];
        state = State.INIT;
    }

    public void QuitGame()
    {
        Object.Scene?.Sequences.Kill(this);
        Preferences.Delete(SavedPlayersKey);
        InitGame();
    }
}
