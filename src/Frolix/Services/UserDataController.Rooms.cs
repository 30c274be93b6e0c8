using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>The room to come back to, and the room and its settings for the parts that the games add.</summary>
partial class UserDataController
{
    const string LastGame = "last_joined", LastVoice = "last_joined_remote", LastHour = "last_joined_hour";

    static WolfRoom Room => user.room!;

    static Wolf.Settings Settings => Room.settings;

    public string lastJoinedRoom
    {
        get => GetString(LastGame, "");
        set => Keep(LastGame, value);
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
        get => GetString(LastVoice, "");
        set => Keep(LastVoice, value);
    }

    public void SaveRoom(string code, Wolf.GameID game)
    {
        lastJoinedRoom = code;
        lastJoinedRoomGame = game;
    }

    public void ForgetRoom()
    {
        lastJoinedRoom = "";
        Room.ForgetReady();
    }

    /// <summary>The player was in a room on this evening.</summary>
    internal bool HasPlayedTonight => IsTonight(LastHour);

    public bool SavedRoom() => lastJoinedRoom.Length > 0;

    /// <summary>Where the last game's room or voice room was; null for any other.</summary>
    internal RoomPlace? PlaceOf(string room) =>
        room.Length == 0 ? null
        : room == lastJoinedRoom ? PlaceAt(LastGame)
        : room == lastJoinedRemoteRoom ? PlaceAt(LastVoice)
        : null;

    /// <summary>In one of these rooms the player is known by the server's name alone.</summary>
    internal bool IsKnownByName(string server) => server == GetString(At(LastGame), "") || server == GetString(At(LastVoice), "");

    /// <summary>The hour that was noted in this preference belongs to this evening.</summary>
    internal static bool IsTonight(string key) => Hour - Preferences.GetInt(key) < 12;

    internal static void NoteHour(string key) => Preferences.SetInt(key, Hour);

    static int Hour => (int)(Clocks.UtcNow.Ticks / TimeSpan.TicksPerHour);

    void Keep(string key, string room)
    {
        if (room.Length > 0)
            NoteHour(LastHour);
        var place = room.Length == 0 ? "" : $"{user.envars.ServerIPForJoining(room)}";
        SetString(key, room);
        SetString(At(key), place);
    }

    RoomPlace? PlaceAt(string key) => RoomPlace.Read(GetString(At(key), ""));

    static string At(string key) => $"{key}_at";
}
