using Frolix.Room;
using Frolix.Wire;

namespace Frolix.Devtools.TestClient;

/// <summary>One of several players who sit at this window: a uid, a name and a picture of their own, the app's connections.</summary>
sealed class TestApp(IRoomApp app, int number) : IRoomApp
{
    public string UID { get; } = $"{app.UID}-{number}";

    public string SecretFor(RoomPlace server) => app.SecretFor(server);

    public string ProfileName { get; set; } = $"Player {number}";

    public int ProfilePicType { get; set; }

    public string PhotoAt(RoomPlace server) => "";

    public string ProfilePicIconID { get; set; } = $"{number - 1},{number - 1}";

    public string Locale => app.Locale;

    public RoomPlace ServerIP => app.ServerIP;

    public string AppServer => app.AppServer;

    public RoomGame? Game(Wolf.GameID game) => app.Game(game);

    /// <summary>The test client tells the room itself.</summary>
    public event Action? UpdatedProfile
    {
        add { }
        remove { }
    }

    public RoomPlace ServerIPForJoining(string room) => app.ServerIPForJoining(room);

    public Task<RoomPlace?> FindForNew(SharedRoom room) => app.FindForNew(room);

    public Task<RoomPlace?> Locate(RoomPlace server) => app.Locate(server);

    public Task Introduce(RoomPlace server) => Task.CompletedTask;

    public void Entered(string room, RoomPlace server) => app.Entered(room, server);

    public Task<RoomConnection> Connect(string ip, Action<Action> post) => app.Connect(ip, post);
}
