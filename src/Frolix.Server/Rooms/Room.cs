using Frolix.Server.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// One room: its records and who is connected. The records belong to the players' apps; the server reads and writes
/// only who is host, who is away, and whether the room waits in its lobby.
/// </summary>
sealed partial class Room(string code, string host, TimeProvider time)
{
    const int MaxRecords = 100;
    const int MaxEvents = 100_000;
    static readonly TimeSpan LobbyPatience = TimeSpan.FromSeconds(30);

    readonly OrderedDictionary<string, WireMap> players = [];
    readonly OrderedDictionary<string, WireMap> infos = [];
    readonly OrderedDictionary<string, WireMap> actions = [];
    readonly List<WireMap> events = [];
    readonly Dictionary<string, IRoomPeer> connected = [];
    readonly Dictionary<string, DateTimeOffset> awaySince = [];
    WireMap? settings;
    WireMap? status;
    string host = host;

    /// <summary>A host who hands over still sends what goes with it, so both count until the new one writes a status.</summary>
    string? formerHost;

    public string Code { get; } = code;

    public BoardStore Boards { get; } = new();

    public bool IsSetUp => status is not null;

    public bool IsEmpty => connected.Count == 0;

    public DateTimeOffset EmptySince { get; private set; }

    bool IsLobby => status?.GetValueOrDefault("status") is "waiting";

    /// <summary>Who has a record may always come back.</summary>
    public bool HasPlaceFor(string uid)
    {
        var limit = settings?.GetValueOrDefault("limit") switch { long whole => whole, double number => (long)number, _ => 0 };
        return limit <= 0 || players.ContainsKey(uid) || players.Keys.Union(connected.Keys).Count() < limit;
    }

    /// <summary>Returns the player's earlier connection when there still is one.</summary>
    public IRoomPeer? Enter(string uid, IRoomPeer peer)
    {
        connected.Remove(uid, out var earlier);
        connected[uid] = peer;
        awaySince.Remove(uid);
        if (players.TryGetValue(uid, out var player) && player.Remove("disconnected"))
            Tell("changed_player", uid, player);
        NameHost();
        return earlier == peer ? null : earlier;
    }

    /// <summary>Who leaves a lobby is gone; who leaves a game keeps the seat.</summary>
    public void Leave(string uid, bool goodbye)
    {
        connected.Remove(uid);
        EmptySince = time.GetUtcNow();
        if (goodbye && IsLobby)
        {
            RemovePlayer(uid);
        }
        else if (players.TryGetValue(uid, out var player))
        {
            awaySince[uid] = EmptySince;
            player["disconnected"] = true;
            Tell("changed_player", uid, player);
        }
        NameHost();
    }

    /// <summary>An absent player who never got ready would keep a lobby from starting.</summary>
    public void DropAbsentFromLobby()
    {
        if (!IsLobby || IsEmpty)
            return;
        foreach (var (uid, since) in awaySince.ToArray())
            if (time.GetUtcNow() - since > LobbyPatience)
                RemovePlayer(uid);
    }

    public string Describe() => string.Join('\n',
        $"game: {settings?.GetValueOrDefault("game") ?? "wolf"}",
        $"status: {status?.GetValueOrDefault("status") ?? "none"}",
        $"state: {status?.GetValueOrDefault("state") ?? "none"}",
        $"players: {players.Count}, connected: {connected.Count}",
        $"host connected: {(connected.ContainsKey(host) ? "yes" : "no")}",
        $"events: {events.Count}");

    /// <summary>
    /// While the host is away, the next connected player is named host. When there is none, the room's clock stops
    /// until a new host starts it again.
    /// </summary>
    void NameHost()
    {
        if (status is null || connected.ContainsKey(host))
            return;
        if (players.Keys.FirstOrDefault(connected.ContainsKey) is { } next)
        {
            status["host"] = host = next;
            formerHost = null;
        }
        else if (status.GetValueOrDefault("suspended") is not true)
        {
            status["suspended"] = true;
            status["suspend_start"] = (double)time.GetUtcNow().ToUnixTimeMilliseconds();
        }
        else
        {
            return;
        }
        Tell("changed_status", status);
    }

    void RemovePlayer(string uid)
    {
        awaySince.Remove(uid);
        actions.Remove(uid);
        if (players.Remove(uid))
            Tell("removed_player", uid);
        if (infos.Remove(uid))
            Tell("removed_player_info", uid);
    }

    void Tell(string name, params object?[] arguments) => TellOthers(null, name, arguments);

    void TellOthers(string? sender, string name, params object?[] arguments)
    {
        var packet = Packet.Event(name, arguments);
        foreach (var (uid, peer) in connected)
            if (uid != sender)
                peer.Send(packet);
    }
}
