using System.Security.Cryptography;
using System.Text;
using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// One room: its records and who is connected. The records belong to the players' apps;
/// the server reads and writes only who is host, who is away, and whether the room waits in its lobby.
/// Whoever asks it or changes it holds its <see cref="Gate"/>.
/// </summary>
/// <param name="household">From where it was hosted; null when that was before the server's start.</param>
sealed partial class Room(string code, Household? household, MemoryBudget memory, Journal? journal, SteadyTime time)
{
    const int MaxConnected = 100;
    static readonly TimeSpan LobbyReturnTime = TimeSpan.FromSeconds(30);

    /// <summary>After the server's start everybody comes back at once, and the host needn't be the first.</summary>
    static readonly TimeSpan HostReturnTime = TimeSpan.FromSeconds(10);

    /// <summary>Whose line broke so lately may be back in a moment, and isn't cleared out yet.</summary>
    static readonly TimeSpan MinReturnTime = TimeSpan.FromSeconds(10);

    readonly Dictionary<string, IRoomPeer> connected = [];
    readonly Dictionary<string, DateTimeOffset> awaySince = [];
    DateTimeOffset hostAwaitedUntil;

    /// <summary>A host who hands over still sends what goes with it, so both count until the new one writes a status.</summary>
    string? formerHost;

    public Lock Gate { get; } = new();

    public string Code { get; } = code;

    public Household? Household { get; } = household;

    public Journal? Journal { get; } = journal;

    public RoomRecords Records { get; } = new(memory);

    /// <summary>Somebody has taken a seat, and may come back to it.</summary>
    public bool HadPlayers { get; private set; }

    public bool IsEmpty => connected.Count == 0;

    public int ConnectedCount => connected.Count;

    public DateTimeOffset EmptySince { get; private set; } = time.GetUtcNow();

    /// <summary>When somebody was here, by the system's clock. Only a player's server keeps an eye on it.</summary>
    public DateTimeOffset LastUse { get; set; } = time.SystemTime;

    public IEnumerable<IRoomPeer> Peers => connected.Values;

    OrderedDictionary<string, WireRecord> Players => Records[RecordKind.Players];

    WireRecord? Settings => Records.Get(RecordKind.Room, "settings");

    WireRecord? Status
    {
        get => Records.Get(RecordKind.Room, "status");
        set => Records.Set(RecordKind.Room, "status", value!);
    }

    string HostUid
    {
        get => (string)Records.Get(RecordKind.Room, "host")!["uid"]!;
        set => SetHost(value);
    }

    public bool IsPlaying => Status?["status"] is "playing";

    bool IsInLobby => Status?["status"] is "waiting";

    /// <summary>Before anything else. False when its household has no memory left.</summary>
    public bool SetHost(string uid) => Records.Set(RecordKind.Room, "host", WireRecord.Of(new() { ["uid"] = uid }));

    /// <summary>Takes up what the journal holds. False when nobody could come back to that.</summary>
    /// <param name="serverEndedAt">When everybody was lost: the room's clock stands still since then.</param>
    public bool Restore(DateTimeOffset serverEndedAt)
    {
        Journal!.Read(Records);
        if (Players.Count == 0 && Status == null)
            return false;
        if (Records.Get(RecordKind.Room, "host")?["uid"] is not string)
            return false;

        HadPlayers = true;
        hostAwaitedUntil = EmptySince + HostReturnTime;

        // Where nobody was in a game any more, all have only closed the app, and may be back.
        var wasEmpty = IsPlaying && Players.Values.All(player => player["left"] is true || player["disconnected"] is true);
        foreach (var (uid, player) in Players.ToArray())
        {
            awaySince[uid] = EmptySince;
            var record = wasEmpty ? player.Without("left") : player;
            Records.Set(RecordKind.Players, uid, record.With("disconnected", true));
        }
        Suspend(serverEndedAt);
        return true;
    }

    /// <summary>Who has a record may always come back.</summary>
    public bool HasPlaceFor(string uid)
    {
        if (Players.ContainsKey(uid) || connected.ContainsKey(uid))
            return true;
        if (connected.Count >= MaxConnected)
            return false;
        var limit = Settings?["limit"] switch { long whole => whole, double number => (long)number, _ => 0 };
        return limit <= 0 || Players.Keys.Union(connected.Keys).Count() < limit;
    }

    /// <summary>Who gave a secret when taking the seat must give it again.</summary>
    public bool CanTakeSeat(string uid, string? secret)
    {
        if (Records.Get(RecordKind.Seats, uid) is not { } seat)
            return true;
        return seat["secret"] is string kept && kept == Hash(secret);
    }

    /// <summary>Has given this secret with a seat.</summary>
    public bool HasSeat(string uid, string? secret) => Records.Get(RecordKind.Seats, uid) != null && CanTakeSeat(uid, secret);

    /// <summary>Who of those who are here calls; null when it's nobody.</summary>
    /// <param name="uid">Null from an app that doesn't say it: then somebody without a secret must be at that address.</param>
    public string? FindCaller(Household household, string? uid, string? secret)
    {
        if (uid != null)
            return connected.ContainsKey(uid) && CanTakeSeat(uid, secret) ? uid : null;
        return connected.Any(one => one.Value.Household == household && Records.Get(RecordKind.Seats, one.Key) == null) ? "" : null;
    }

    /// <summary>Has a record, or comes back to one.</summary>
    public bool HasRecordOf(string uid) => Players.ContainsKey(uid);

    /// <summary>The player's connection, if there is one.</summary>
    public IRoomPeer? PeerOf(string uid) => connected.GetValueOrDefault(uid);

    /// <summary>Returns the player's earlier connection when there still is one.</summary>
    public IRoomPeer? Enter(string uid, IRoomPeer peer, string? secret)
    {
        if (secret != null && !Players.ContainsKey(uid) && !connected.ContainsKey(uid))
            Records.Set(RecordKind.Seats, uid, WireRecord.Of(new() { ["secret"] = Hash(secret) }));

        connected.Remove(uid, out var earlier);
        connected[uid] = peer;
        awaySince.Remove(uid);
        if (Players.TryGetValue(uid, out var player) && player["disconnected"] != null)
            StorePresence(uid, player.Without("disconnected"));
        ReplaceAbsentHost();
        return earlier == peer ? null : earlier;
    }

    /// <summary>Who leaves a lobby is gone; who leaves a game keeps the seat.</summary>
    public void Leave(string uid, bool goodbye)
    {
        connected.Remove(uid);
        EmptySince = time.GetUtcNow();

        if (goodbye && IsInLobby)
        {
            RemovePlayer(uid);
        }
        else if (Players.TryGetValue(uid, out var player))
        {
            awaySince[uid] = goodbye ? DateTimeOffset.MinValue : EmptySince;
            StorePresence(uid, player.With("disconnected", true));
        }
        else
        {
            Records.Remove(RecordKind.Seats, uid);
        }
        ReplaceAbsentHost();
    }

    /// <summary>An absent player who never got ready would keep a lobby from starting, and an absent host everybody.</summary>
    public void CheckAbsentPlayers()
    {
        if (IsEmpty)
            return;
        if (hostAwaitedUntil != default && time.GetUtcNow() >= hostAwaitedUntil)
            ReplaceAbsentHost();
        if (IsInLobby && awaySince.Count > 0)
            foreach (var (uid, since) in awaySince.ToArray())
                if (time.GetUtcNow() - since > LobbyReturnTime)
                    RemovePlayer(uid);
    }

    public string Describe() => string.Join(
        '\n',
        $"game: {Settings?["game"] ?? "wolf"}",
        $"status: {Status?["status"] ?? "none"}",
        $"state: {Status?["state"] ?? "none"}",
        $"players: {Players.Count}, connected: {connected.Count}",
        $"host connected: {(connected.ContainsKey(HostUid) ? "yes" : "no")}",
        $"events: {Records[RecordKind.Events].Count}");

    /// <summary>
    /// While the host is away, the next connected player is named host.
    /// When there is none, the room's clock stops until a new host starts it again.
    /// </summary>
    void ReplaceAbsentHost()
    {
        if (Status == null || connected.ContainsKey(HostUid))
        {
            hostAwaitedUntil = default;
            return;
        }
        if (time.GetUtcNow() < hostAwaitedUntil)
            return;

        if (Players.Keys.FirstOrDefault(connected.ContainsKey) is { } next)
        {
            HostUid = next;
            Status = Status.With("host", next);
            formerHost = null;
            hostAwaitedUntil = default;
        }
        else if (!Suspend(time.GetUtcNow()))
        {
            return;
        }
        SendToAll("changed_status", Status);
    }

    bool Suspend(DateTimeOffset since)
    {
        if (Status == null || Status["suspended"] is true)
            return false;
        Status = Status.With("suspended", true).With("suspend_start", (double)since.ToUnixTimeMilliseconds());
        return true;
    }

    void RemovePlayer(string uid)
    {
        awaySince.Remove(uid);
        Records.Remove(RecordKind.Seats, uid);
        Records.Remove(RecordKind.Actions, uid);
        if (Records.Remove(RecordKind.Players, uid))
            SendToAll("removed_player", uid);
        if (Records.Remove(RecordKind.Infos, uid))
            SendToAll("removed_player_info", uid);
    }

    void StorePresence(string uid, WireRecord player)
    {
        Records.Set(RecordKind.Players, uid, player);
        SendToAll("changed_player", uid, player);
    }

    void SendToAll(string name, params object?[] arguments) => SendToOthers(null, name, arguments);

    void SendToOthers(string? sender, string name, params object?[] arguments)
    {
        var packet = Packet.Event(name, arguments);
        foreach (var (uid, peer) in connected)
            if (uid != sender)
                peer.Send(packet);
    }

    static string Hash(string? secret) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(secret ?? "")));
}
