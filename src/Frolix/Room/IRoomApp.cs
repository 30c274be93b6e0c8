using Frolix.Wire;

namespace Frolix.Room;

/// <summary>The app around a room: who plays here, and how to reach a server.</summary>
public interface IRoomApp
{
    string UID { get; }

    /// <summary>Only this server hears it: who took a seat with a secret gets it back only with the same.</summary>
    string SecretFor(ServerAddress server);

    string ProfileName { get; }

    /// <summary>0 for a built-in icon, 1 for the user's own picture.</summary>
    int ProfilePicType { get; }

    string ProfilePicIconID { get; }

    /// <summary>Which photo the others can fetch from this server; it changes with every new one.</summary>
    string PhotoAt(ServerAddress server);

    /// <summary>The content region.</summary>
    string Locale { get; }

    /// <summary>Null for a game that this app doesn't know.</summary>
    RoomGame? FindGame(Wolf.GameID game);

    /// <summary>The name, icon or picture has changed.</summary>
    event Action? UpdatedProfile;

    /// <summary>The server for a new room, and that of a room that exists.</summary>
    ServerAddress ServerIP { get; }

    ServerAddress ServerIPForJoining(string room);

    /// <summary>Where a new room of this kind opens now; null when that server is silent.</summary>
    Task<ServerAddress?> FindServerForNewRoom(SharedRoom room);

    /// <summary>Where a server is by now; null when it is nowhere to be found.</summary>
    Task<ServerAddress?> FindCurrentAddress(ServerAddress server);

    /// <summary>The player is about to enter a room there: the others will want to see the photo.</summary>
    Task UploadPhoto(ServerAddress server);

    /// <summary>The player is in.</summary>
    void OnRoomEntered(string room, ServerAddress server);

    /// <summary>Base of the address of the app's web script.</summary>
    string AppServer { get; }

    /// <summary>A connection that is not open yet. What it reports comes through <paramref name="post"/>, from any thread.</summary>
    Task<RoomConnection> Connect(string ip, Action<Action> post);
}
