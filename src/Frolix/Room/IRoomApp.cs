using Frolix.Wire;

namespace Frolix.Room;

/// <summary>The app around a room: who plays here, and how to reach a server.</summary>
public interface IRoomApp
{
    string UID { get; }

    /// <summary>Only this server hears it: who took a seat with a secret gets it back only with the same.</summary>
    string SecretFor(RoomPlace server);

    string ProfileName { get; }

    /// <summary>0 for a built-in icon, 1 for the user's own picture.</summary>
    int ProfilePicType { get; }

    string ProfilePicIconID { get; }

    /// <summary>Which photo the others can fetch from this server; it changes with every new one.</summary>
    string PhotoAt(RoomPlace server);

    /// <summary>The content region.</summary>
    string Locale { get; }

    /// <summary>Null for a game that this app doesn't know.</summary>
    RoomGame? Game(Wolf.GameID game);

    /// <summary>The name, icon or picture has changed.</summary>
    event Action? UpdatedProfile;

    /// <summary>The server for a new room, and that of a room that exists.</summary>
    RoomPlace ServerIP { get; }

    RoomPlace ServerIPForJoining(string room);

    /// <summary>Where a new room of this kind opens now; null when that server is silent.</summary>
    Task<RoomPlace?> FindForNew(SharedRoom room);

    /// <summary>Where a server is by now; null when it is nowhere to be found.</summary>
    Task<RoomPlace?> Locate(RoomPlace server);

    /// <summary>The player is about to enter a room there: the others will want to see the photo.</summary>
    Task Introduce(RoomPlace server);

    /// <summary>The player is in.</summary>
    void Entered(string room, RoomPlace server);

    /// <summary>Base of the address of the app's web script.</summary>
    string AppServer { get; }

    /// <summary>A connection that is not open yet. What it reports comes through <paramref name="post"/>, from any thread.</summary>
    Task<RoomConnection> Connect(string ip, Action<Action> post);
}
