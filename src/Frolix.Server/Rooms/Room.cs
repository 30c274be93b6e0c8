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
sealed partial class Room(string code, Household? household, Budget memory, Journal? journal, SteadyTime time)
{
    const int MaxConnected = 100;
    static readonly TimeSpan LobbyPatience = TimeSpan.FromSeconds(30);

    /// <summary>After the server's start everybody comes back at once, and the host needn't be the first.</summary>
    static readonly TimeSpan HostPatience = TimeSpan.FromSeconds(10);

    /// <summary>Whose line broke so lately may be back in a moment, and isn't cleared out yet.</summary>
    static readonly TimeSpan Blink = TimeSpan.FromSeconds(10);

    readonly Dictionary<string, IRoomPeer> connected = [];
    readonly Dictionary<string, DateTimeOffset> awaySince = [];
    DateTimeOffset hostAwaited;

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

    public int Connected => connected.Count;

    public DateTimeOffset EmptySince { get; private set; } = time.GetUtcNow();

    /// <summary>When somebody was here, by the system's clock. Only a player's server keeps an eye on it.</summary>
    public DateTimeOffset LastUse { get; set; } = time.SystemTime;

    public IEnumerable<IRoomPeer> Peers => connected.Values;

    OrderedDictionary<string, WireRecord> Players => Records[Shelf.Players];

    WireRecord? Settings => Records.Get(Shelf.Room, "settings");

    WireRecord? Status
    {
        get => Records.Get(Shelf.Room, "status");
        set => Records.Set(Shelf.Room, "status", value!);
    }

    string Host
    {
        get => (string)Records.Get(Shelf.Room, "host")!["uid"]!;
        set => SetHost(value);
    }

    public bool IsPlaying => Status?["status"] is "playing";

    bool IsLobby => Status?["status"] is "waiting";

    /// <summary>Before anything else. False when its household has no memory left.</summary>
    public bool SetHost(string uid) => Records.Set(Shelf.Room, "host", WireRecord.Of(new() { ["uid"] = uid }));

    /// <summary>Takes up what the journal holds. False when nobody could come back to that.</summary>
    /// <param name="left">When everybody was lost: the room's clock stands still since then.</param>
    public bool Restore(DateTimeOffset left)
    {
        Journal!.Read(Records);
        if (Players.Count == 0 && Status == null)
            return false;
        if (Records.Get(Shelf.Room, "host")?["uid"] is not string)
            return false;

        HadPlayers = true;
        hostAwaited = EmptySince + HostPatience;

        // Where nobody was in a game any more, all have only closed the app, and may be back.
        var wasEmpty = IsPlaying && Players.Values.All(player => player["left"] is true || player["disconnected"] is true);
        foreach (var (uid, player) in Players.ToArray())
        {
            awaySince[uid] = EmptySince;
            var record = wasEmpty ? player.Without("left") : player;
            Records.Set(Shelf.Players, uid, record.With("disconnected", true));
        }
        Suspend(left);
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
    public bool MaySit(string uid, string? secret)
    {
        if (Records.Get(Shelf.Seats, uid) is not { } seat)
            return true;
        return seat["secret"] is string kept && kept == Digest(secret);
    }

    /// <summary>Has given this secret with a seat.</summary>
    public bool HasSeat(string uid, string? secret) => Records.Get(Shelf.Seats, uid) != null && MaySit(uid, secret);

    /// <summary>Who of those who are here calls; null when it's nobody.</summary>
    /// <param name="uid">Null from an app that doesn't say it: then somebody without a secret must be at that address.</param>
    public string? Member(Household household, string? uid, string? secret)
    {
        if (uid != null)
            return connected.ContainsKey(uid) && MaySit(uid, secret) ? uid : null;
        return connected.Any(one => one.Value.Household == household && Records.Get(Shelf.Seats, one.Key) == null) ? "" : null;
    }

    /// <summary>Has a record, or comes back to one.</summary>
    public bool Knows(string uid) => Players.ContainsKey(uid);

    /// <summary>The player's connection, if there is one.</summary>
    public IRoomPeer? PeerOf(string uid) => connected.GetValueOrDefault(uid);

    /// <summary>Returns the player's earlier connection when there still is one.</summary>
    public IRoomPeer? Enter(string uid, IRoomPeer peer, string? secret)
    {
        if (secret != null && !Players.ContainsKey(uid) && !connected.ContainsKey(uid))
            Records.Set(Shelf.Seats, uid, WireRecord.Of(new() { ["secret"] = Digest(secret) }));

        connected.Remove(uid, out var earlier);
        connected[uid] = peer;
        awaySince.Remove(uid);
        if (Players.TryGetValue(uid, out var player) && player["disconnected"] != null)
            TellPlayer(uid, player.Without("disconnected"));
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
        else if (Players.TryGetValue(uid, out var player))
        {
            awaySince[uid] = goodbye ? DateTimeOffset.MinValue : EmptySince;
            TellPlayer(uid, player.With("disconnected", true));
        }
        else
        {
            Records.Remove(Shelf.Seats, uid);
        }
        NameHost();
    }

    /// <summary>An absent player who never got ready would keep a lobby from starting, and an absent host everybody.</summary>
    public void LookAfterAbsent()
    {
        if (IsEmpty)
            return;
        if (hostAwaited != default && time.GetUtcNow() >= hostAwaited)
            NameHost();
        if (IsLobby && awaySince.Count > 0)
            foreach (var (uid, since) in awaySince.ToArray())
                if (time.GetUtcNow() - since > LobbyPatience)
                    RemovePlayer(uid);
    }

    public string Describe() => string.Join(
        '\n',
        $"game: {Settings?["game"] ?? "wolf"}",
        $"status: {Status?["status"] ?? "none"}",
        $"state: {Status?["state"] ?? "none"}",
        $"players: {Players.Count}, connected: {connected.Count}",
        $"host connected: {(connected.ContainsKey(Host) ? "yes" : "no")}",
        $"events: {Records[Shelf.Events].Count}");

    /// <summary>
    /// While the host is away, the next connected player is named host.
    /// When there is none, the room's clock stops until a new host starts it again.
    /// </summary>
    void NameHost()
    {
        if (Status == null || connected.ContainsKey(Host))
        {
            hostAwaited = default;
            return;
        }
        if (time.GetUtcNow() < hostAwaited)
            return;

        if (Players.Keys.FirstOrDefault(connected.ContainsKey) is { } next)
        {
            Host = next;
            Status = Status.With("host", next);
            formerHost = null;
            hostAwaited = default;
        }
        else if (!Suspend(time.GetUtcNow()))
        {
            return;
        }
        Tell("changed_status", Status);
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
        Records.Remove(Shelf.Seats, uid);
        Records.Remove(Shelf.Actions, uid);
        if (Records.Remove(Shelf.Players, uid))
            Tell("removed_player", uid);
        if (Records.Remove(Shelf.Infos, uid))
            Tell("removed_player_info", uid);
    }

    void TellPlayer(string uid, WireRecord player)
    {
        Records.Set(Shelf.Players, uid, player);
        Tell("changed_player", uid, player);
    }

    void Tell(string name, params object?[] arguments) => TellOthers(null, name, arguments);

    void TellOthers(string? sender, string name, params object?[] arguments)
    {
        var packet = Packet.Event(name, arguments);
        foreach (var (uid, peer) in connected)
            if (uid != sender)
                peer.Send(packet);
    }

    static string Digest(string? secret) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(secret ?? "")));
}
