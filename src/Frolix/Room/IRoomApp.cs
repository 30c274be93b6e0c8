using Frolix.Wire;

namespace Frolix.Room;

/// <summary>The app around a room: its player, and the addresses of servers.</summary>
public interface IRoomApp
{
    string UID { get; }

    /// <summary>
    /// The secret that proves the player's identity to this server.
    /// A player who took a seat with a secret can return to it only with the same secret.
    /// </summary>
    string SecretFor(ServerAddress server);

    string ProfileName { get; }

    /// <summary>0 for a built-in icon, 1 for the user's own picture.</summary>
    int ProfilePicType { get; }

    string ProfilePicIconID { get; }

    /// <summary>Identifies the photo that others can download from this server. Changes with every new photo.</summary>
    string PhotoAt(ServerAddress server);

    /// <summary>The content region.</summary>
    string Locale { get; }

    /// <summary>Null if this app doesn't know the game.</summary>
    RoomGame? FindGame(Wolf.GameID game);

    /// <summary>The name, icon or picture has changed.</summary>
    event Action? UpdatedProfile;

    /// <summary>The server for new rooms.</summary>
    ServerAddress ServerIP { get; }

    ServerAddress ServerIPForJoining(string room);

    /// <summary>The server on which a new room of this kind opens now. Null if that server doesn't respond.</summary>
    Task<ServerAddress?> FindServerForNewRoom(SharedRoom room);

    /// <summary>The current address of a server. Null if the server can't be found.</summary>
    Task<ServerAddress?> FindCurrentAddress(ServerAddress server);

    /// <summary>Called before the player enters a room on this server, so that the others can see the player's photo.</summary>
    Task UploadPhoto(ServerAddress server);

    /// <summary>Called when the player has entered a room.</summary>
    void OnRoomEntered(string room, ServerAddress server);

    /// <summary>The base address of the app's web script.</summary>
    string AppServer { get; }

    /// <summary>
    /// Creates a connection that is not open yet. It reports through <paramref name="post"/>, from any thread.
    /// </summary>
    Task<RoomConnection> Connect(string ip, Action<Action> post);
}
