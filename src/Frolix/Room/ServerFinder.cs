using System.Net;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Finds the servers of rooms, and chooses the server for new rooms.
/// Each computer behind the same router may have a room server.
/// A room's code is enough to find the right one, which is then remembered for this code.
/// </summary>
/// <param name="getOwnAddresses">
/// Returns the addresses of this computer's server in the home network, the best one first.
/// Null if nobody could connect anyway, for example in pictures.
/// </param>
/// <param name="searchHomeNetwork">
/// Calls its first argument with each server that responds.
/// If the second argument is true, it sends requests to single addresses too.
/// </param>
public sealed class ServerFinder(
    Func<IReadOnlyList<string>?> getOwnAddresses,
    Func<Action<string>, bool, Task> searchHomeNetwork) : Service
{
    /// <summary>A code for requests in which only the server matters.</summary>
    const string NoRoom = "0";

    /// <summary>A home network rarely has more servers, and each server that is asked receives the room's code.</summary>
    const int MaxServersAsked = 8;

    /// <summary>
    /// Seconds. The likely servers are asked this much earlier than all others.
    /// The response of an unknown server counts only after this delay.
    /// </summary>
    const double HeadStartTime = .3;

    /// <summary>
    /// The preference with the last servers of this player, one per line.
    /// They are asked directly, because some routers drop broadcasts.
    /// </summary>
    const string RecentServersKey = "servers_met";

    /// <summary>
    /// The preferences with the server of the last room, if the settings don't name it,
    /// and with the hour in which the player last chose a server.
    /// </summary>
    const string LastServerKey = "friends_server", ServerChoiceHourKey = "friends_server_hour";

    /// <summary>Seconds between two checks of this computer's addresses, even if they are needed in every frame.</summary>
    const double CheckInterval = 3;

    readonly Dictionary<string, ServerAddress> serversByRoom = new(StringComparer.OrdinalIgnoreCase);

    IReadOnlyList<string>? ownAddresses;

    /// <summary>The last entry in the log file about a search that found nothing.</summary>
    string lastFailure = "";

    double nextCheckAt;

    /// <summary>The key by which friends know this computer's server; empty until the server has sent it.</summary>
    string ownKey = "";

    public static ServerFinder Instance => FindService<ServerFinder>();

    /// <summary>
    /// Creates a finder for the real network. It searches, and can be found, only if the app runs in a window.
    /// </summary>
    public static ServerFinder CreateForNetwork() => new(
        () => LocalServer.IsEnabled ? [.. HomeNetwork.All().Select(network => $"{network.Address}:{LocalServer.Port}")] : null,
        (onServerFound, asksEachAddress) => LocalServer.IsEnabled
            ? HomeSearch.FindServers(onServerFound, asksEachAddress)
            : Task.CompletedTask);

    protected override void OnCreate()
    {
        base.OnCreate();
        // After a restart of the app, the player is asked again.
        Preferences.Delete(ServerChoiceHourKey);
    }

    /// <summary>The address at which friends find this computer's server; empty without a home network.</summary>
    public string OwnAddress => OwnAddresses?.FirstOrDefault() ?? "";

    /// <summary>Whether no friend's computer can connect to this one.</summary>
    public bool HasNoHomeNetwork => OwnAddresses is { Count: 0 };

    /// <summary>Whether a room is on this computer, and no friend's computer can connect to it.</summary>
    public bool IsUnreachableForFriends(SharedRoom room) => room.ip == LocalServer.Address && HasNoHomeNetwork;

    IReadOnlyList<string>? OwnAddresses
    {
        get
        {
            var overdue = Clocks.RealTime - nextCheckAt;
            if (overdue < 0)
                return ownAddresses;

            nextCheckAt = Clocks.RealTime + CheckInterval;
            // Recent addresses are good enough until the new ones arrive.
            // After a longer time, a friend's computer may have the old address.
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
    /// The server of the last room, if it is outside the home network and not in the settings.
    /// New rooms open there, and friends' rooms are searched for there first.
    /// </summary>
    public static ServerAddress? FriendsServer => LastRoomServer is { } last && IsElsewhere(last.Server) ? last : null;

    /// <summary>Whether the last room was in the home network, although the settings name another server.</summary>
    bool WasLastRoomAtHome =>
        LastRoomServer is { } last
        && IsInHomeNetwork(last.Server)
        && !IsOwnServer(user.envars.ConfiguredServer.Server);

    /// <summary>The server for new rooms; null for the server in the settings.</summary>
    public ServerAddress? ServerOverride => WasLastRoomAtHome ? LocalServer.Address : FriendsServer;

    /// <summary>
    /// Whether the player must choose the server for new rooms,
    /// because only the player knows where the friends are now.
    /// </summary>
    public bool NeedsServerChoice =>
        !UserDataController.IsRecent(ServerChoiceHourKey)
        && (WasLastRoomAtHome || FriendsServer != null && !user.data.HasPlayedRecently);

    static IEnumerable<ServerAddress> RecentServers =>
        Preferences.GetString(RecentServersKey).Split('\n').Select(ServerAddress.Read).OfType<ServerAddress>();

    /// <summary>Whether the server is in a home network, in which rooms are found by their codes.</summary>
    public static bool IsInHomeNetwork(string server) =>
        IPEndPoint.TryParse(server, out var endPoint)
        && (IPAddress.IsLoopback(endPoint.Address) || HomeNetwork.IsHomeAddress(endPoint.Address));

    /// <summary>Whether only friends in the same home network can join a room.</summary>
    /// <param name="code">The room's code.</param>
    internal static bool IsRoomInHomeNetwork(string code) => IsInHomeNetwork(user.envars.ServerIPForJoining(code).Server);

    static bool IsElsewhere(string server) => !IsInHomeNetwork(server) && !user.envars.IsConfiguredServer(server);

    /// <summary>Whether the server runs on this computer. It may have several addresses.</summary>
    public bool IsOwnServer(string server) => server == LocalServer.Address || OwnAddresses?.Contains(server) == true;

    /// <summary>The server of a room that this player has found, or was in last. Null for other rooms.</summary>
    public ServerAddress? ServerOf(string room)
    {
        // The player may still be returning to the room after the profile has removed it.
        if (!serversByRoom.ContainsKey(room) && user.data.ServerOf(room) is { } last)
            serversByRoom[room] = last;
        return serversByRoom.GetValueOrDefault(room);
    }

    /// <summary>The address that friends need in order to reach this server.</summary>
    public string AddressForOthers(ServerAddress server) =>
        server.Server == LocalServer.Address ? new ServerAddress(OwnAddress, ownKey).ToString() : server.ToString();

    /// <summary>
    /// Saves the player's choice of the server for new rooms, for the next 12 hours.
    /// Null for the server in the settings.
    /// </summary>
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
    /// Remembers the server of a room that this player has entered.
    /// The next new room opens where these friends will look for it: at home, or on their server elsewhere.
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

        // If the player has chosen between the home network and the server in the settings, the choice is valid for 12 hours.
        if (FriendsServer != null || !IsInHomeNetwork(server.Server) || !UserDataController.IsRecent(ServerChoiceHourKey))
        {
            var isConfigured = !IsOwnServer(server.Server) && user.envars.IsConfiguredServer(server.Server);
            SaveLastServer(isConfigured ? "" : $"{server}");
        }

        async Task FetchOwnKey() => ownKey = (await ServerAddress.Fetch(LocalServer.Address, NoRoom))?.Key ?? "";
    }

    /// <summary>
    /// Finds the server that has a room, among the servers that this player knows and those in the home network.
    /// Null if none has it.
    /// </summary>
    /// <param name="invitationServer">The server in the invitation; may be empty.</param>
    public async Task<ServerAddress?> Find(string room, string invitationServer = "")
    {
        var server = await FindFirst(
            room, server => server.HasRoom,
            [user.envars.ServerIPForJoining(room).Server, Servers.Rooms, invitationServer]);
        if (server != null)
            serversByRoom[room] = server;
        return server;
    }

    /// <summary>
    /// Checks whether the room of an invitation can be entered now, after the player has accepted.
    /// OK if it can, otherwise the reason.
    /// </summary>
    public async Task<Wolf.ResponseCode> CheckInvitation(Invitation invitation)
    {
        // The server may have a new address or key by now, even if it was not found before.
        if (invitation.IsOnOtherServer || invitation.Server.Length > 0 && user.data.ServerOf(invitation.Room) == null)
        {
            var found = IsInHomeNetwork(invitation.Server) ? await Find(invitation.Room, invitation.Server) : null;
            serversByRoom[invitation.Room] = found ?? await ServerAddress.Fetch(invitation.Server, NoRoom) ?? invitation.Server;
        }
        return await user.room.CheckRoom(invitation.Game, invitation.Room);
    }

    /// <summary>
    /// Remembers the server of a room from another player's record.
    /// If this player doesn't know that server, asks first, like after an invitation, and returns true.
    /// </summary>
    /// <param name="friend">The name of the player who invites; may be empty.</param>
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
    /// The server for a new room; null if it doesn't respond.
    /// A player's game room and voice room open on the same server, so that friends stay together.
    /// If the voice room's server doesn't respond, a game opens on the default server.
    /// A voice room never does that, because its host would be alone there.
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
    /// Finds the current address of a server, because routers change addresses. Null if the server can't be found.
    /// Call this before sending the player's secret, which another computer at the old address must not receive.
    /// If the address contains no key, requests the server's key,
    /// unless the player already uses the server without one.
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
    /// Asks the likely servers first. If none of them matches, asks the servers that this player has used before,
    /// and all others in the home network. Returns the first match.
    /// </summary>
    Task<ServerAddress?> FindFirst(string room, Func<ServerAddress, bool> isMatch, IEnumerable<string> likelyServers)
    {
        var found = new TaskCompletionSource<ServerAddress?>();
        var checkedServers = new HashSet<string> { "" };
        List<string> results = [];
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
                if (found.TrySetResult(null))
                    LogFailure();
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
                }, room != NoRoom); // not while returning to a known server, which is tried again and again
            }
            await Task.WhenAll(tries);
        }

        async Task Check(string server)
        {
            var isOwn = IsOwnServer(server);
            if (isOwn)
                server = LocalServer.Address;
            if (!checkedServers.Add(server))
                return;
            var address = await ServerAddress.Fetch(server, room, error => results.Add($"{server}: {error.TrimEnd('.')}"));
            if (address == null)
                return;

            if (isOwn)
                ownKey = address.Key;
            if (!isMatch(address))
            {
                results.Add($"{server}: {(room == NoRoom ? "another server" : "it responds, but doesn't have the room")}");
                return;
            }

            if (room != NoRoom && !isOwn && !IsKnown(address))
                await Clocks.Delay(HeadStartTime);
            // This computer's server and the server in the app's settings file are always used without a key.
            // With a key they would receive a second secret.
            if (isOwn || server == Servers.Rooms)
                address = address with { Key = "" };
            found.TrySetResult(address);
        }

        void LogFailure()
        {
            var failure = (HasNoHomeNetwork ? "This computer is in no home network. " : "")
                + (room == NoRoom ? "The server wasn't found" : "No server has the room")
                + $". Asked servers: {string.Join("; ", results.Order(StringComparer.Ordinal))}.";
            // The app searches repeatedly, so only a changed result is logged.
            if (failure != lastFailure)
                Log.Warning(failure);
            lastFailure = failure;
        }

        bool IsKnown(ServerAddress address) =>
            user.envars.IsConfiguredServer(address.Server)
            || address.Key.Length > 0 && Array.Exists(knownServers, known => known.Key == address.Key);
    }
}
