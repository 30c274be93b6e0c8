using Frolix.Engine;
using Frolix.Room;
using Frolix.Server;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Online;

/// <summary>Gives rooms access to the services of the app.</summary>
/// <param name="network">A network in memory, for several players in one process; null for the real network.</param>
public sealed class RoomApp(MemoryNetwork? network) : IRoomApp
{
    public string UID => user.data.UID;

    public string SecretFor(ServerAddress server) => user.data.SecretFor(server);

    public string ProfileName => user.data.profileName;

    public int ProfilePicType => user.data.profilePicType;

    public string ProfilePicIconID => user.data.profilePicIconID;

    public string PhotoAt(ServerAddress server) => ProfileController.PublishedPhotoId(server);

    public string Locale => user.regions.currentLocale;

    public ServerAddress ServerIP => user.envars.ServerIP;

    public string AppServer => Servers.App;

    public RoomGame? FindGame(Wolf.GameID game) => OnlineGame.Find(game);

    public event Action? UpdatedProfile
    {
        add => ProfileController.Instance.UpdatedSelfProfile += value;
        remove => ProfileController.Instance.UpdatedSelfProfile -= value;
    }

    public ServerAddress ServerIPForJoining(string room) => user.envars.ServerIPForJoining(room);

    public Task<ServerAddress?> FindServerForNewRoom(SharedRoom room) => user.serverFinder.FindServerForNewRoom(room);

    public Task<ServerAddress?> FindCurrentAddress(ServerAddress server) => user.serverFinder.FindCurrentAddress(server);

    public Task UploadPhoto(ServerAddress server) => ProfileController.Instance.PublishPhoto(server);

    public void OnRoomEntered(string room, ServerAddress server) => user.serverFinder.OnRoomEntered(room, server);

    public async Task<RoomConnection> Connect(string ip, Action<Action> post)
    {
        if (network != null)
            return network.Connect(post, ip);
        var time = Clocks.AppTimeProvider;
        if (ip == LocalServer.Address)
            await LocalServer.Start();
        return new SocketConnection(ip, post, time);
    }
}
