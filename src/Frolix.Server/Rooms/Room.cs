using System.Security.Cryptography;
using System.Text;
using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// One room: its records and the connected players. The records belong to the players' apps.
/// The server itself uses only a few fields, for example to know the host and the absent players.
/// Lock <see cref="Gate"/> before each access.
/// </summary>
/// <param name="household">The household from which the room was hosted. Null if the room was restored from a journal.</param>
sealed partial class Room(string code, Household? household, MemoryBudget memory, Journal? journal, SteadyTime time)
{
    const int MaxConnected = 100;
    static readonly TimeSpan LobbyReturnTime = TimeSpan.FromSeconds(30);

    /// <summary>
    /// How long the players wait for the host after the server was restarted or has slept.
    /// Then another player becomes the host.
    /// </summary>
    static readonly TimeSpan HostReturnTime = TimeSpan.FromSeconds(10);

    /// <summary>If a room in use wasn't checked for longer, this computer has slept.</summary>
    static readonly TimeSpan MaxCheckPause = TimeSpan.FromSeconds(10);

    /// <summary>The host can't remove players who lost the connection more recently.</summary>
    static readonly TimeSpan MinReturnTime = TimeSpan.FromSeconds(10);

    readonly Dictionary<string, IRoomPeer> connected = [];
    readonly Dictionary<string, DateTimeOffset> awaySince = [];
    DateTimeOffset hostAwaitedUntil;

    /// <summary>
    /// After handing over, the former host still sends a status.
    /// Both players count as host until the new host sends a status.
    /// </summary>
    string? formerHost;

    public Lock Gate { get; } = new();

    public string Code { get; } = code;

    public Household? Household { get; } = household;

    public Journal? Journal { get; } = journal;

    public RoomRecords Records { get; } = new(memory);

    /// <summary>Whether a player has ever taken a seat, and may return to it.</summary>
    public bool HadPlayers { get; private set; }

    public bool IsEmpty => connected.Count == 0;

    public int ConnectedCount => connected.Count;

    /// <summary>When a player was last in the room, even if this computer has slept since then.</summary>
    public DateTimeOffset LastUse { get; set; } = time.GetUtcNow();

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

    /// <summary>Sets the host. Call this first for a new room. False if its household has no memory left.</summary>
    public bool SetHost(string uid) => Records.Set(RecordKind.Room, "host", WireRecord.Of(new() { ["uid"] = uid }));

    /// <summary>Restores the room from its journal. False if the journal has too little for a player to return.</summary>
    /// <param name="serverEndedAt">When the last server ended. The game has been suspended since then.</param>
    public bool Restore(DateTimeOffset serverEndedAt)
    {
        Journal!.Read(Records);
        if (Players.Count == 0 && Status == null)
            return false;
        if (Records.Get(RecordKind.Room, "host")?["uid"] is not string)
            return false;

        HadPlayers = true;
        var now = time.GetUtcNow();
        hostAwaitedUntil = now + HostReturnTime;

        // If all players of a game were absent, they have only closed the app.
        // No player then counts as having left, so all can return.
        var wasEmpty = IsPlaying && Players.Values.All(player => player["left"] is true || player["disconnected"] is true);
        foreach (var (uid, player) in Players.ToArray())
        {
            awaySince[uid] = now;
            var record = wasEmpty ? player.Without("left") : player;
            Records.Set(RecordKind.Players, uid, record.With("disconnected", true));
        }
        Suspend(serverEndedAt);
        return true;
    }

    /// <summary>Whether the player can enter. Players with a record always can.</summary>
    public bool HasPlaceFor(string uid)
    {
        if (Players.ContainsKey(uid) || connected.ContainsKey(uid))
            return true;
        if (connected.Count >= MaxConnected)
            return false;
        var limit = Settings?["limit"] switch { long whole => whole, double number => (long)number, _ => 0 };
        return limit <= 0 || Players.Keys.Union(connected.Keys).Count() < limit;
    }

    /// <summary>
    /// Whether the player can take this seat. A seat that was taken with a secret requires the same secret again.
    /// </summary>
    public bool CanTakeSeat(string uid, string? secret)
    {
        if (Records.Get(RecordKind.Seats, uid) is not { } seat)
            return true;
        return seat["secret"] is string kept && kept == Hash(secret);
    }

    /// <summary>Whether the player has taken a seat here with this secret.</summary>
    public bool HasSeat(string uid, string? secret) => Records.Get(RecordKind.Seats, uid) != null && CanTakeSeat(uid, secret);

    /// <summary>Finds a player in the room who may join its call. Null if there is none.</summary>
    /// <param name="uid">
    /// Null if the app doesn't send it.
    /// The result is then empty if a player without a secret is connected from this household, otherwise null.
    /// </param>
    public string? FindCaller(Household household, string? uid, string? secret)
    {
        if (uid != null)
            return connected.ContainsKey(uid) && CanTakeSeat(uid, secret) ? uid : null;
        return connected.Any(entry => entry.Value.Household == household && Records.Get(RecordKind.Seats, entry.Key) == null)
            ? ""
            : null;
    }

    public bool HasRecordOf(string uid) => Players.ContainsKey(uid);

    /// <summary>The player's connection. Null if the player is absent.</summary>
    public IRoomPeer? PeerOf(string uid) => connected.GetValueOrDefault(uid);

    /// <summary>Adds a player's connection. Returns the player's previous connection, if there still is one.</summary>
    public IRoomPeer? Enter(string uid, IRoomPeer peer, string? secret)
    {
        CheckSleep();
        LastUse = time.GetUtcNow();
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

    /// <summary>
    /// A player who leaves a lobby is removed.
    /// A player who leaves a game, or only loses the connection, keeps the seat.
    /// </summary>
    public void Leave(string uid, bool goodbye)
    {
        CheckSleep();
        connected.Remove(uid);
        if (goodbye && IsInLobby)
        {
            RemovePlayer(uid);
        }
        else if (Players.TryGetValue(uid, out var player))
        {
            awaySince[uid] = goodbye ? DateTimeOffset.MinValue : time.GetUtcNow();
            StorePresence(uid, player.With("disconnected", true));
        }
        else
        {
            Records.Remove(RecordKind.Seats, uid);
        }
        ReplaceAbsentHost();
    }

    /// <summary>
    /// Removes players who have been absent from a lobby for too long, and replaces an absent host.
    /// Otherwise the others couldn't start or continue a game.
    /// </summary>
    public void CheckAbsentPlayers()
    {
        if (IsEmpty)
            return;
        CheckSleep();
        LastUse = time.GetUtcNow();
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

    /// <summary>If this computer has slept, the game's clock stops at the moment when it fell asleep.</summary>
    void CheckSleep()
    {
        var now = time.GetUtcNow();
        if (IsEmpty || now - LastUse < MaxCheckPause)
            return;
        hostAwaitedUntil = now + HostReturnTime;
        if (Suspend(LastUse))
            SendToAll("changed_status", Status);
    }

    /// <summary>
    /// If the host is absent, the next connected player becomes host.
    /// Without such a player, the game is suspended until a new host continues it.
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
