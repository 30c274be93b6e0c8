using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>The room to come back to, and the room and its settings for the parts that the games add.</summary>
partial class UserDataController
{
    static WolfRoom Room => user.room!;

    static Wolf.Settings Settings => Room.settings;

    public string lastJoinedRoom
    {
        get => GetString("last_joined", "");
        set => Keep("last_joined", value);
    }

    public Wolf.GameID lastJoinedRoomGame
    {
        get
        {
            var name = GetString("last_joined_game", "");
            return Enum.GetNames<Wolf.GameID>().Contains(name) ? Enum.Parse<Wolf.GameID>(name) : Wolf.GameID.wolf_simple;
        }
        set => SetString("last_joined_game", value.ToString());
    }

    /// <summary>The last voice room.</summary>
    public string lastJoinedRemoteRoom
    {
        get => GetString("last_joined_remote", "");
        set => Keep("last_joined_remote", value);
    }

    public void SaveRoom(string code, Wolf.GameID game)
    {
        lastJoinedRoom = code;
        lastJoinedRoomGame = game;
    }

    public void ForgetRoom() => lastJoinedRoom = "";

    public bool SavedRoom() => lastJoinedRoom.Length > 0;

    /// <summary>With the last room to come back to, a visit ends too.</summary>
    void Keep(string key, string room)
    {
        var had = GetString(key, "").Length > 0;
        SetString(key, room);
        if (had && !SavedRoom() && lastJoinedRemoteRoom.Length == 0)
            Servers.EndVisit();
    }
}
