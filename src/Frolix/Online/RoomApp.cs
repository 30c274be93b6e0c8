using Frolix.Engine;
using Frolix.Room;
using Frolix.Server;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Online;

/// <summary>What rooms need of the app, from its services.</summary>
/// <param name="network">Where several players of one process meet; null for the real network.</param>
public sealed class RoomApp(MemoryNetwork? network) : IRoomApp
{
    public string UID => user.data.UID;

    public string SecretFor(RoomPlace server) => user.data.SecretFor(server);

    public string ProfileName => user.data.profileName;

    public int ProfilePicType => user.data.profilePicType;

    public string ProfilePicIconID => user.data.profilePicIconID;

    public string PhotoAt(RoomPlace server) => ProfileController.PhotoAt(server);

    public string Locale => user.regions.currentLocale;

    public RoomPlace ServerIP => user.envars.ServerIP;

    public string AppServer => Servers.App;

    public RoomGame? Game(Wolf.GameID game) => OnlineGame.Find(game);

    public event Action? UpdatedProfile
    {
        add => ProfileController.Instance.UpdatedSelfProfile += value;
        remove => ProfileController.Instance.UpdatedSelfProfile -= value;
    }

    public RoomPlace ServerIPForJoining(string room) => user.envars.ServerIPForJoining(room);

    public Task<RoomPlace?> FindForNew(SharedRoom room) => user.places.FindForNew(room);

    public Task<RoomPlace?> Locate(RoomPlace server) => user.places.Locate(server);

    public Task Introduce(RoomPlace server) => ProfileController.Instance.BringPhoto(server);

    public void Entered(string room, RoomPlace server) => user.places.Entered(room, server);

    public async Task<RoomConnection> Connect(string ip, Action<Action> post)
    {
        if (network != null)
            return network.Connect(post, ip);
        var time = Clocks.Source;
        if (ip == LocalServer.Address)
            await LocalServer.Start();
        return new SocketConnection(ip, post, time);
    }
}
