using System.Net;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Where rooms live, and where new ones open. Friends' computers behind the same router each have a room server of their own,
/// and a room's code is enough to find the one that has it. From then on the code leads there.
/// </summary>
/// <param name="getOwnAddresses">
/// The addresses by which they reach this machine's server, the best first.
/// Null where nobody could come anyway, as in a picture.
/// </param>
/// <param name="searchHomeNetwork">Hands over the server of everybody who answers; with true it asks each address by itself, too.</param>
public sealed class ServerFinder(Func<IReadOnlyList<string>?> getOwnAddresses, Func<Action<string>, bool, Task> searchHomeNetwork) : Service
{
    /// <summary>Any room, where only the server matters.</summary>
    const string NoRoom = "0";

    /// <summary>In a house there are no more, and whoever answers hears a code.</summary>
    const int MaxServersAsked = 8;

    /// <summary>
    /// Seconds that a friend's server has to answer before a stranger's counts,
    /// and the most likely one before the others are asked.
    /// </summary>
    const double HeadStartTime = .3;

    /// <summary>
    /// The preference with the servers on which this player was last, a line each:
    /// some routers swallow the question to everybody.
    /// </summary>
    const string RecentServersKey = "servers_met";

    /// <summary>
    /// The preferences with the server of the last room, unless the settings name it,
    /// and with the hour in which the player said where new ones open.
    /// </summary>
    const string LastServerKey = "friends_server", ServerChoiceHourKey = "friends_server_hour";

    /// <summary>Seconds from one look at this machine's addresses to the next, for those who ask in every frame.</summary>
    const double CheckInterval = 3;

    readonly Dictionary<string, ServerAddress> serversByRoom = new(StringComparer.OrdinalIgnoreCase);

    IReadOnlyList<string>? ownAddresses;
    double nextCheckAt;

    /// <summary>By which friends know this machine's server; empty until it was asked.</summary>
    string ownKey = "";

    public static ServerFinder Instance => FindService<ServerFinder>();

    /// <summary>The real one. Only a window asks around, and is found.</summary>
    public static ServerFinder CreateForNetwork() => new(
        () => LocalServer.IsEnabled ? [.. HomeNetwork.All().Select(network => $"{network.Address}:{LocalServer.Port}")] : null,
        (onServerFound, asksEachAddress) => LocalServer.IsEnabled ? HomeSearch.FindServers(onServerFound, asksEachAddress) : Task.CompletedTask);

    protected override void OnCreate()
    {
        base.OnCreate();
        // Who starts the app anew is asked again.
        Preferences.Delete(ServerChoiceHourKey);
    }

    /// <summary>This machine's server as friends find it; empty without a home network.</summary>
    public string OwnAddress => OwnAddresses?.FirstOrDefault() ?? "";

    /// <summary>No friend's computer can reach this one.</summary>
    public bool HasNoHomeNetwork => OwnAddresses is { Count: 0 };

    IReadOnlyList<string>? OwnAddresses
    {
        get
        {
            var overdue = Clocks.RealTime - nextCheckAt;
            if (overdue < 0)
                return ownAddresses;

            nextCheckAt = Clocks.RealTime + CheckInterval;
            // Those known lately will do until there is an answer. After a longer while a friend's computer may have the old one.
            if (ownAddresses is { Count: > 0 } && overdue < CheckInterval)
                UpdateInBackground().Forget();
            else
                ownAddresses = getOwnAddresses();
            return ownAddresses;

            async Task UpdateInBackground() => ownAddresses = await Platform.Current.RunInBackground(getOwnAddresses);
        }
    }

    static ServerAddress? LastRoomServer => ServerAddress.Read(Preferences.GetString(LastServerKey));

    /// <summary>
    /// The server of friends elsewhere, which the settings don't name: the last room was there.
    /// New ones open there too, and others are looked for there first.
    /// </summary>
    public static ServerAddress? FriendsServer => LastRoomServer is { } last && IsElsewhere(last.Server) ? last : null;

    /// <summary>The last room was in this house, though the settings name another server.</summary>
    bool WasLastRoomAtHome => LastRoomServer is { } last && IsInHomeNetwork(last.Server) && !IsOwnServer(user.envars.ConfiguredServer.Server);

    /// <summary>Where a new room opens; null for where the settings say.</summary>
    public ServerAddress? ServerOverride => WasLastRoomAtHome ? LocalServer.Address : FriendsServer;

    /// <summary>Only the player knows where the friends look for the next room: there or at home.</summary>
    public bool NeedsServerChoice =>
        !UserDataController.IsRecent(ServerChoiceHourKey)
        && (WasLastRoomAtHome || FriendsServer != null && !user.data.HasPlayedRecently);

    static IEnumerable<ServerAddress> RecentServers => Preferences.GetString(RecentServersKey).Split('\n').Select(ServerAddress.Read).OfType<ServerAddress>();

    /// <summary>It is in somebody's house, where rooms are found by their codes.</summary>
    public static bool IsInHomeNetwork(string server) =>
        IPEndPoint.TryParse(server, out var endPoint)
        && (IPAddress.IsLoopback(endPoint.Address) || HomeNetwork.IsHomeAddress(endPoint.Address));

    static bool IsElsewhere(string server) => !IsInHomeNetwork(server) && !user.envars.IsConfiguredServer(server);

    /// <summary>It is this machine's, by whichever address.</summary>
    public bool IsOwnServer(string server) => server == LocalServer.Address || OwnAddresses?.Contains(server) == true;

    /// <summary>Null for a room that this player has neither found nor was in last.</summary>
    public ServerAddress? ServerOf(string room)
    {
        // The way back there may outlast what the profile keeps.
        if (!serversByRoom.ContainsKey(room) && user.data.ServerOf(room) is { } last)
            serversByRoom[room] = last;
        return serversByRoom.GetValueOrDefault(room);
    }

    /// <summary>A place as others have to know it.</summary>
    public string AddressForOthers(ServerAddress server) =>
        server.Server == LocalServer.Address ? new ServerAddress(OwnAddress, ownKey).ToString() : server.ToString();

    /// <summary>The player says where new rooms open on this evening; null for where the settings say.</summary>
    public static void ChooseServer(ServerAddress? server)
    {
        UserDataController.SaveHour(ServerChoiceHourKey);
        SaveLastServer($"{server}");
    }

    static void SaveLastServer(string server)
    {
        Preferences.SetString(LastServerKey, server);
        ConnectionTester.Instance?.TestConnection().Forget();
    }

    /// <summary>
    /// This player is in a room. The next one opens where these friends look for it: at home, or on their server elsewhere.
    /// </summary>
    public void OnRoomEntered(string room, ServerAddress server)
    {
        serversByRoom[room] = server;
        if (server.Key.Length > 0)
        {
            var recentServers = RecentServers.Where(other => other.Key != server.Key).Prepend(server).Take(MaxServersAsked);
            Preferences.SetString(RecentServersKey, string.Join('\n', recentServers));
        }
        if (server.Server == LocalServer.Address && ownKey.Length == 0)
            FetchOwnKey().Forget();

        // At home, what the player has chosen between that and the settings' server holds all evening.
        if (FriendsServer != null || !IsInHomeNetwork(server.Server) || !UserDataController.IsRecent(ServerChoiceHourKey))
        {
            var isConfigured = !IsOwnServer(server.Server) && user.envars.IsConfiguredServer(server.Server);
            SaveLastServer(isConfigured ? "" : $"{server}");
        }

        async Task FetchOwnKey() => ownKey = (await ServerAddress.Fetch(LocalServer.Address, NoRoom))?.Key ?? "";
    }

    /// <summary>
    /// The server that has a room: one that this player knows, or that of somebody in the home network. Null when nobody has it.
    /// </summary>
    /// <param name="invitationServer">The server that an invitation names; may be empty.</param>
    public async Task<ServerAddress?> Find(string room, string invitationServer = "")
    {
        var server = await FindFirst(room, server => server.HasRoom, [user.envars.ServerIPForJoining(room).Server, Servers.Rooms, invitationServer]);
        if (server != null)
            serversByRoom[room] = server;
        return server;
    }

    /// <summary>Why the room of an invitation can't be entered now, to which the player has agreed; OK when it can.</summary>
    public async Task<Wolf.ResponseCode> CheckInvitation(Invitation invitation)
    {
        // The room may be at another address by now, also when it was looked for in vain, and the server have another key.
        if (invitation.IsOnOtherServer || invitation.Server.Length > 0 && user.data.ServerOf(invitation.Room) == null)
        {
            var found = IsInHomeNetwork(invitation.Server) ? await Find(invitation.Room, invitation.Server) : null;
            serversByRoom[invitation.Room] = found ?? await ServerAddress.Fetch(invitation.Server, NoRoom) ?? invitation.Server;
        }
        return await user.room.CheckRoom(invitation.Game, invitation.Room);
    }

    /// <summary>
    /// Notes where a room is, as somebody else's record says.
    /// True for a server elsewhere that the player doesn't know: then they are asked first, as by an invitation.
    /// </summary>
    /// <param name="friend">Who invites; may be empty.</param>
    public bool TryAskBeforeJoining(Wolf.GameID game, string room, string? address, string friend)
    {
        if (user.data.ServerOf(room) != null || ServerAddress.Read(address) is not { } server)
            return false;
        if (IsInHomeNetwork(server.Server)
            || user.envars.IsConfiguredServer(server.Server)
            || server.Server == user.room.ip
            || server.Server == user.remote.ip)
        {
            serversByRoom[room] = server;
        }

        if (ServerOf(room) != null)
            return false;
        user.links.ReceiveLink(new Invitation(game, room, friend, server.Server).ToLink(""));
        return true;
    }

    /// <summary>
    /// The server for a new room, if it answers: that of the player's other kind of room, so that friends who talk stay on one
    /// computer. A game doesn't wait for a silent one, but a voice room elsewhere would leave its host alone.
    /// </summary>
    public async Task<ServerAddress?> FindServerForNewRoom(SharedRoom room)
    {
        SharedRoom other = room == user.remote ? user.room : user.remote;
        var isInOtherRoom = other.connected
            && !other.HasLeft()
            && (other == user.room || await ServerAddress.Fetch(other.ip, NoRoom) != null);
        return await FindCurrentAddress(isInOtherRoom ? other.server : user.envars.ServerIP);
    }

    /// <summary>
    /// Where a server is by now that has proved itself to this player: routers change addresses. Null when it can't be found.
    /// Ask before it hears the player's secret, which whoever has its old address must not. A friends' server of which only the
    /// name is known is asked for its key, unless the player has got a seat there without it.
    /// </summary>
    public async Task<ServerAddress?> FindCurrentAddress(ServerAddress server)
    {
        if (server.Key.Length > 0)
            return await FindFirst(NoRoom, candidate => candidate.Key == server.Key, [server.Server]);
        if (IsOwnServer(server.Server) || server.Server == Servers.Rooms || user.data.IsKnownByName(server.Server))
            return server;
        return await ServerAddress.Fetch(server.Server, NoRoom) ?? server;
    }

    /// <summary>
    /// Asks these servers, and if none of them will do, those that this player has met
    /// and whoever else there is. The first that suits is taken.
    /// </summary>
    Task<ServerAddress?> FindFirst(string room, Func<ServerAddress, bool> isMatch, IEnumerable<string> likelyServers)
    {
        var found = new TaskCompletionSource<ServerAddress?>();
        var checkedServers = new HashSet<string> { "" };
        ServerAddress[] knownServers = [user.room.server, user.remote.server, .. RecentServers];
        SearchUntilFinished().Forget();
        return found.Task;

        async Task SearchUntilFinished()
        {
            try
            {
                await CheckAll();
            }
            finally
            {
                found.TrySetResult(null);
            }
        }

        async Task CheckAll()
        {
            List<Task> tries = [.. likelyServers.Select(Check)];
            await Task.WhenAny(Task.WhenAll(tries), Clocks.Delay(HeadStartTime));
            if (!found.Task.IsCompleted)
            {
                tries.AddRange(knownServers.Select(address => address.Server).Append(LocalServer.Address).Select(Check));
                var maxChecked = checkedServers.Count + MaxServersAsked;
                await searchHomeNetwork(server =>
                {
                    if (checkedServers.Count < maxChecked)
                        tries.Add(Check(server));
                }, room != NoRoom); // the way back looks again and again
            }
            await Task.WhenAll(tries);
        }

        async Task Check(string server)
        {
            var isOwn = IsOwnServer(server);
            if (isOwn)
                server = LocalServer.Address;
            if (!checkedServers.Add(server) || await ServerAddress.Fetch(server, room) is not { } address)
                return;

            if (isOwn)
                ownKey = address.Key;
            if (!isMatch(address))
                return;

            if (room != NoRoom && !isOwn && !IsKnown(address))
                await Clocks.Delay(HeadStartTime);
            // The one that the app's file names is known by that name, or it would hear two secrets.
            if (isOwn || server == Servers.Rooms)
                address = address with { Key = "" };
            found.TrySetResult(address);
        }

        bool IsKnown(ServerAddress address) =>
            user.envars.IsConfiguredServer(address.Server)
            || address.Key.Length > 0 && Array.Exists(knownServers, known => known.Key == address.Key);
    }
}
