using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// One room: its records and who is connected. The records belong to the players' apps; the server reads and writes
/// only who is host, who is away, and whether the room waits in its lobby.
/// </summary>
sealed partial class Room(string code, string host, TimeProvider time)
{
    const int MaxRecords = 100;
    const int MaxBytes = 16 << 20;
    const int MaxEventBytes = 8 << 20; // a long log must not keep the game from going on
    static readonly TimeSpan LobbyPatience = TimeSpan.FromSeconds(30);

    readonly OrderedDictionary<string, WireRecord> players = [];
    readonly OrderedDictionary<string, WireRecord> infos = [];
    readonly OrderedDictionary<string, WireRecord> actions = [];
    readonly List<WireRecord> events = [];
    readonly Dictionary<string, IRoomPeer> connected = [];
    readonly Dictionary<string, DateTimeOffset> awaySince = [];
    WireRecord? settings;
    WireRecord? status;
    string host = host;
    int eventBytes;

    /// <summary>A host who hands over still sends what goes with it, so both count until the new one writes a status.</summary>
    string? formerHost;

    public string Code { get; } = code;

    public BoardStore Boards { get; } = new();

    /// <summary>Somebody has taken a seat, and may come back to it.</summary>
    public bool HadPlayers { get; private set; }

    public bool IsEmpty => connected.Count == 0;

    public DateTimeOffset EmptySince { get; private set; }

    bool IsLobby => status?["status"] is "waiting";

    /// <summary>Who has a record may always come back.</summary>
    public bool HasPlaceFor(string uid)
    {
        var limit = settings?["limit"] switch { long whole => whole, double number => (long)number, _ => 0 };
        return limit <= 0 || players.ContainsKey(uid) || players.Keys.Union(connected.Keys).Count() < limit;
    }

    /// <summary>The player's connection, if there is one.</summary>
    public IRoomPeer? PeerOf(string uid) => connected.GetValueOrDefault(uid);

    /// <summary>Returns the player's earlier connection when there still is one.</summary>
    public IRoomPeer? Enter(string uid, IRoomPeer peer)
    {
        connected.Remove(uid, out var earlier);
        connected[uid] = peer;
        awaySince.Remove(uid);
        if (players.TryGetValue(uid, out var player) && player["disconnected"] is not null)
            Tell("changed_player", uid, players[uid] = player.Without("disconnected"));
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
            Tell("changed_player", uid, players[uid] = player.With("disconnected", true));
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
        $"game: {settings?["game"] ?? "wolf"}",
        $"status: {status?["status"] ?? "none"}",
        $"state: {status?["state"] ?? "none"}",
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
            status = status.With("host", host = next);
            formerHost = null;
        }
        else if (status["suspended"] is not true)
        {
            status = status.With("suspended", true).With("suspend_start", (double)time.GetUtcNow().ToUnixTimeMilliseconds());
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
