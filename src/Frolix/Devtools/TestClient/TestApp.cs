using Frolix.Room;
using Frolix.Wire;

namespace Frolix.Devtools.TestClient;

/// <summary>
/// One of several players in this window.
/// Each has a separate UID, name and picture, but they share the app's connections.
/// </summary>
sealed class TestApp(IRoomApp app, int number) : IRoomApp
{
    public string UID { get; } = $"{app.UID}-{number}";

    public string SecretFor(ServerAddress server) => app.SecretFor(server);

    public string ProfileName { get; set; } = $"Player {number}";

    public int ProfilePicType { get; set; }

    public string PhotoAt(ServerAddress server) => "";

    public string ProfilePicIconID { get; set; } = $"{number - 1},{number - 1}";

    public string Locale => app.Locale;

    public ServerAddress ServerIP => app.ServerIP;

    public string AppServer => app.AppServer;

    public RoomGame? FindGame(Wolf.GameID game) => app.FindGame(game);

    /// <summary>Never raised, because the test client informs the room itself.</summary>
    public event Action? UpdatedProfile
    {
        add { }
        remove { }
    }

    public ServerAddress ServerIPForJoining(string room) => app.ServerIPForJoining(room);

    public Task<ServerAddress?> FindServerForNewRoom(SharedRoom room) => app.FindServerForNewRoom(room);

    public Task<ServerAddress?> FindCurrentAddress(ServerAddress server) => app.FindCurrentAddress(server);

    public Task UploadPhoto(ServerAddress server) => Task.CompletedTask;

    public void OnRoomEntered(string room, ServerAddress server) => app.OnRoomEntered(room, server);

    public Task<RoomConnection> Connect(string ip, Action<Action> post) => app.Connect(ip, post);
}
