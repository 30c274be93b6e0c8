using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>Remembers the players of the room, because results also show players who have left.</summary>
sealed class KnownPlayers : Service
{
    readonly Dictionary<string, Wolf.Player> lastSeen = [];
    readonly HashSet<string> gamePlayers = [];
    string roomID = "";
    int round;

    public static Wolf.Player Find(string uid) => FindService<KnownPlayers>().FindPlayer(uid);

    /// <summary>
    /// The ids of the players in the room's game. They stay available after the game, when the room no longer has them.
    /// </summary>
    public static IReadOnlySet<string> GamePlayers => FindService<KnownPlayers>().UpdateGamePlayers();

    HashSet<string> UpdateGamePlayers()
    {
        ClearIfNewRoom();
        if (user.room.d_playerInfos.Count > 0 && round != user.room.roomStatus.round)
        {
            gamePlayers.Clear();
            round = user.room.roomStatus.round;
        }
        gamePlayers.UnionWith(user.room.d_playerInfos.Keys);
        return gamePlayers;
    }

    void ClearIfNewRoom()
    {
        if (user.room.ID.Length == 0 || user.room.ID == roomID)
            return;
        lastSeen.Clear();
        gamePlayers.Clear();
        roomID = user.room.ID;
    }

    Wolf.Player FindPlayer(string uid)
    {
        ClearIfNewRoom();
        if (user.room.d_players.TryGetValue(uid, out var player))
            lastSeen[uid] = player;
        return lastSeen.GetValueOrDefault(uid) ?? user.room.Player(uid);
    }
}
