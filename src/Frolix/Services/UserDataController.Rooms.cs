using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>
/// The rooms to which the player can return.
/// <c>Room</c> and <c>Settings</c> are used by the parts of this class in the games' folders.
/// </summary>
partial class UserDataController
{
    const string LastGameRoomKey = "last_joined", LastVoiceRoomKey = "last_joined_remote", LastRoomHourKey = "last_joined_hour";

    static WolfRoom Room => user.room!;

    static Wolf.Settings Settings => Room.settings;

    public string lastJoinedRoom
    {
        get => GetString(LastGameRoomKey, "");
        set => SaveRoomCode(LastGameRoomKey, value);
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

    /// <summary>The code of the last voice room.</summary>
    public string lastJoinedRemoteRoom
    {
        get => GetString(LastVoiceRoomKey, "");
        set => SaveRoomCode(LastVoiceRoomKey, value);
    }

    public void SaveRoom(string code, Wolf.GameID game)
    {
        lastJoinedRoom = code;
        lastJoinedRoomGame = game;
    }

    public void ForgetRoom()
    {
        lastJoinedRoom = "";
        Room.ClearReadyChoice();
    }

    /// <summary>Whether the player was in a room in the last 12 hours.</summary>
    internal bool HasPlayedRecently => IsRecent(LastRoomHourKey);

    public bool SavedRoom() => lastJoinedRoom.Length > 0;

    /// <summary>The server of the last game room or the last voice room. Null for all other rooms.</summary>
    internal ServerAddress? ServerOf(string room) =>
        room.Length == 0 ? null
        : room == lastJoinedRoom ? LoadServer(LastGameRoomKey)
        : room == lastJoinedRemoteRoom ? LoadServer(LastVoiceRoomKey)
        : null;

    /// <summary>
    /// Whether one of the last rooms was on this server, and the server was only known by its name, without a key.
    /// </summary>
    internal bool IsKnownByName(string server) =>
        server == GetString(ServerKeyFor(LastGameRoomKey), "")
        || server == GetString(ServerKeyFor(LastVoiceRoomKey), "");

    /// <summary>Whether the hour in this preference was in the last 12 hours.</summary>
    internal static bool IsRecent(string key) => CurrentHour - Preferences.GetInt(key) < 12;

    internal static void SaveHour(string key) => Preferences.SetInt(key, CurrentHour);

    static int CurrentHour => (int)(Clocks.UtcNow.Ticks / TimeSpan.TicksPerHour);

    void SaveRoomCode(string key, string room)
    {
        if (room.Length > 0)
            SaveHour(LastRoomHourKey);
        var server = room.Length == 0 ? "" : $"{user.envars.ServerIPForJoining(room)}";
        SetString(key, room);
        SetString(ServerKeyFor(key), server);
    }

    ServerAddress? LoadServer(string key) => ServerAddress.Read(GetString(ServerKeyFor(key), ""));

    static string ServerKeyFor(string key) => $"{key}_at";
}
