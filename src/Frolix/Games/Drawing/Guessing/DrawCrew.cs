using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The players as they were last seen: results also name those who have gone home.</summary>
sealed class DrawCrew : Service
{
    readonly Dictionary<string, Wolf.Player> seen = [];
    string room = "";

    public static Wolf.Player Find(string uid) => The<DrawCrew>().Seen(uid);

    Wolf.Player Seen(string uid)
    {
        if (room != user.room.ID)
        {
            seen.Clear();
            room = user.room.ID;
        }
        if (user.room.d_players.TryGetValue(uid, out var player))
            seen[uid] = player;
        return seen.GetValueOrDefault(uid) ?? user.room.Player(uid);
    }
}
