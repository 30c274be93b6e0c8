using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The players as they were last seen: results also name those who have gone home.</summary>
sealed class DrawCrew : Service
{
    readonly Dictionary<string, Wolf.Player> seen = [];
    readonly HashSet<string> players = [];
    string room = "";
    int round;

    public static Wolf.Player Find(string uid) => The<DrawCrew>().Seen(uid);

    /// <summary>Who is in the room's game. When it is over, and the room no longer knows, those who were.</summary>
    public static IReadOnlySet<string> Players => The<DrawCrew>().Playing();

    HashSet<string> Playing()
    {
        Follow();
        if (user.room.d_playerInfos.Count > 0 && round != user.room.roomStatus.round)
        {
            players.Clear();
            round = user.room.roomStatus.round;
        }
        players.UnionWith(user.room.d_playerInfos.Keys);
        return players;
    }

    void Follow()
    {
        if (user.room.ID.Length == 0 || user.room.ID == room)
            return;
        seen.Clear();
        players.Clear();
        room = user.room.ID;
    }

    Wolf.Player Seen(string uid)
    {
        Follow();
        if (user.room.d_players.TryGetValue(uid, out var player))
            seen[uid] = player;
        return seen.GetValueOrDefault(uid) ?? user.room.Player(uid);
    }
}
