using System.Collections.Concurrent;
using Frolix.Server.Calls;
using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// All rooms of a server. It handles the events of all connections and can be called on any thread.
/// Each connection receives its packets in order. Each room has a lock, and each connection is locked
/// while it joins or leaves. This way a busy room doesn't delay players who want to join another one.
/// </summary>
/// <param name="random">Chooses the room codes. Null for codes that can't be predicted.</param>
/// <param name="isSecondServer">
/// Whether room codes have one more digit. Apps that know two servers choose the right one by the length of a code.
/// </param>
/// <param name="isPlayerOwned">Whether the server belongs to a player's app. Players on other computers are its guests.</param>
public sealed partial class RoomStore(
    TimeProvider time, Random? random = null, bool isSecondServer = false, bool isPlayerOwned = false)
{
    public const int MaxRooms = 5000;
    const int MaxUidLength = 200, MaxSecretLength = 200;

    /// <summary>Apps request this code to check whether the server responds, so it doesn't count as a guess.</summary>
    const string TestCode = "0";

    static readonly TimeSpan EmptyRoomLife = TimeSpan.FromMinutes(30);

    /// <summary>
    /// How long the server waits for a guest who has lost the connection, for example while a router restarts.
    /// </summary>
    static readonly TimeSpan GuestReturnTime = TimeSpan.FromMinutes(2);

    /// <summary>How long the host's app still counts a guest who has lost the connection.</summary>
    static readonly TimeSpan AbsentGuestGraceTime = TimeSpan.FromSeconds(30);

    readonly record struct Member(Room Room, string Uid);

    readonly SteadyTime time = new(time);
    readonly Lock openingLock = new();
    readonly ConcurrentDictionary<string, Room> rooms = new();
    readonly ConcurrentDictionary<IRoomPeer, Member> members = new();

    /// <summary>Connections that want to join as a player whose other connection is being checked.</summary>
    readonly ConcurrentDictionary<IRoomPeer, bool> waitingToJoin = new();

    /// <summary>Guests who lost the connection in a room, with the time when this happened.</summary>
    readonly ConcurrentDictionary<Member, DateTimeOffset> awaitedGuests = new();

    /// <summary>Whether a player is in a room, or a guest may soon return to one.</summary>
    public bool HasPlayers => !members.IsEmpty || !awaitedGuests.IsEmpty;

    public int RoomCount => rooms.Count;

    /// <summary>Whether there is a room to which friends can return, even if it is empty.</summary>
    public bool HasRooms => rooms.Values.Any(room => !IsExpired(room));

    /// <summary>How many players from other computers are in a room, or lost the connection a moment ago.</summary>
    public int GuestCount
    {
        get
        {
            var present = members.Where(member => !member.Key.Household.IsLocal).Select(member => member.Value);
            var backSoon = awaitedGuests.Where(guest => UtcNow - guest.Value < AbsentGuestGraceTime).Select(guest => guest.Key);
            return present.Concat(backSoon).DistinctBy(guest => guest.Uid).Count();
        }
    }

    /// <summary>
    /// Whether a player is in a room or in a call.
    /// On a player's server only players in a room can call, so calls don't count.
    /// </summary>
    public bool IsInUse => HasPlayers || !isPlayerOwned && Calls.IsInUse;

    /// <summary>The time on which all games depend.</summary>
    public DateTimeOffset UtcNow => time.GetUtcNow();

    public CallStore Calls { get; } = new(time);

    /// <summary>Called with each event for the log, such as a lost player. The texts contain no names and no codes.</summary>
    public Action<string> Reported { get; set; } = _ => { };

    internal Households Households { get; } = new(time, isPlayerOwned);

    double NowMilliseconds => UtcNow.ToUnixTimeMilliseconds();

    /// <summary>Handles an event. Other packets are ignored. Sends a response if the packet requests one.</summary>
    /// <returns>How many players may have received the event.</returns>
    public int Receive(IRoomPeer peer, Packet packet)
    {
        if (packet is not { Type: PacketType.Event, Data: object?[] and [string name, .. var arguments] })
            return 1;
        for (var i = 0; i < arguments.Length; i++)
            if (arguments[i] is WireMap fields)
                arguments[i] = WireRecord.Of(fields);

        switch (name, arguments)
        {
            case ("time", _): Respond(NowMilliseconds); break;
            case ("host", [string uid, .. var secret]):
                Respond(CreateJoinResponse(Host(peer, null, uid, Secret(secret))));
                break;
            case ("host_specific", [string code, string uid, .. var secret]):
                Respond(CreateJoinResponse(Host(peer, code.ToLowerInvariant(), uid, Secret(secret))));
                break;
            case ("join", [string code, string uid, .. var secret]):
                Join(peer, code.ToLowerInvariant(), uid, Secret(secret), Respond);
                break;
            case (_, [string code, ..])
                when members.TryGetValue(peer, out var member) && member.Room.Code == code.ToLowerInvariant():
                lock (member.Room.Gate)
                {
                    if (member.Room.PeerOf(member.Uid) == peer)
                        member.Room.Receive(member.Uid, name, arguments[1..], Respond);
                    return member.Room.ConnectedCount;
                }
            default: Respond(null); break;
        }
        return 1;

        void Respond(object? value)
        {
            if (packet.Id is { } request)
                peer.Send(Packet.Acknowledgement(request, value));
        }
    }

    /// <summary>Call this when a connection has ended.</summary>
    /// <param name="goodbye">
    /// Whether the player has left. Otherwise the connection was lost, and the player may return soon.
    /// </param>
    /// <param name="lossReason">
    /// Continues the sentence "A player was lost" in the log, such as " after 12 s: the connection was cut".
    /// </param>
    public void Leave(IRoomPeer peer, bool goodbye, string lossReason = "")
    {
        lock (peer)
        {
            waitingToJoin.TryRemove(peer, out _);
            if (!members.TryRemove(peer, out var member))
                return;
            if (!goodbye && isPlayerOwned && !peer.Household.IsLocal)
                awaitedGuests[member] = UtcNow;
            var room = Leave(peer, member, goodbye);
            if (!goodbye)
            {
                Reported(
                    $"A player {peer.Household.Place} was lost{lossReason}. "
                    + $"Players still connected: {room.ConnectedCount}.");
            }
            if (room is { IsEmpty: true, HadPlayers: false })
                Drop(room);
        }
    }

    /// <summary>
    /// Removes players who have been absent from a lobby for too long, and rooms to which no player has returned.
    /// Call this twice a second.
    /// </summary>
    public void Sweep()
    {
        foreach (var (_, room) in rooms)
        {
            if (IsExpired(room))
                CloseExpired(room);
            lock (room.Gate)
                room.CheckAbsentPlayers();
        }
        while (Households.IsRoomMemoryLow && FindLongestDeserted(room => !room.Records.IsSmall) is { } deserted)
            Drop(deserted);

        foreach (var (guest, since) in awaitedGuests)
            if (UtcNow - since > GuestReturnTime)
                awaitedGuests.TryRemove(guest, out _);

        SaveLastUse();
        Calls.Sweep((address, uid) => Read(address.TrimEnd(), room => room.HasRecordOf(uid) || room.PeerOf(uid) != null));
        Households.Sweep();
    }

    public bool Exists(string code) => Read(code, room => !IsExpired(room));

    /// <summary>Whether the room is empty and not in a game. Its players may be opening another room now.</summary>
    public bool IsDeserted(string code) => Read(code, room => room is { IsEmpty: true, IsPlaying: false });

    /// <summary>The stored drawing of a board. Null if there is no such room.</summary>
    public ReadOnlyMemory<byte>[]? ReadBoard(string code, string key) => Read(code, room => room.Records.Boards.Read(key));

    /// <summary>All stored drawings whose key starts with the prefix. Null if there is no such room.</summary>
    public ReadOnlyMemory<byte>[]? ReadBoards(string code, string prefix) =>
        Read(code, room => room.Records.Boards.ReadAll(prefix));

    /// <summary>A few lines for a problem report, without names or secrets of the game.</summary>
    public string? Describe(string code) => Read(code, room => room.Describe());

    /// <summary>
    /// Whether the household can try this code. A wrong code counts as a guess.
    /// False if there were too many guesses, but a player with a record in the room can always return.
    /// </summary>
    internal bool CheckCode(Household household, string code, string uid = "")
    {
        code = code.ToLowerInvariant();
        if (!household.CanTryCode(code))
        {
            if (Read(code, room => room.HasRecordOf(uid)))
                return true;
            Households.Refused($"a room code from a computer {household.Place}, because too many wrong codes came from there");
            return false;
        }
        if (code != TestCode && !Exists(code))
            household.CountGuess(code);
        return true;
    }

    /// <summary>
    /// Joins a call. Null if this isn't possible.
    /// A room's call has the address "code uid secret" and is for players in the room only.
    /// The code alone is enough if a player without a secret is connected to the room from this household.
    /// If no room has this code, everybody who can open a room can join the call.
    /// </summary>
    internal CallMember? JoinCall(Household household, string address, Action<byte[]> send)
    {
        var parts = address.Split(' ', 3);
        var code = parts[0].ToLowerInvariant();
        var uid = parts.ElementAtOrDefault(1);
        var secret = parts.ElementAtOrDefault(2);
        if (!CheckCode(household, code, uid ?? ""))
            return null;

        if (!Exists(code))
            return uid == null && CanOpenRoom(household) ? Calls.Join(address, send) : null;
        if (Read(code, room => room.FindCaller(household, uid, secret)) is { } callerUid)
            return Calls.Join($"{code} ", send, callerUid);
        // A call may reconnect before the player does. This isn't a guess.
        if (!Read(code, room => room.HasRecordOf(uid ?? "")))
            household.CountGuess(address);
        return null;
    }

    /// <summary>
    /// On a player's server, guests can open a room or a call only while a player from their household is in a room,
    /// because the server is meant for friends. If a player's address has changed, the secret of the seat is enough.
    /// </summary>
    bool CanOpenRoom(Household household, string uid = "", string? secret = null) =>
        !isPlayerOwned
        || household.IsLocal
        || members.Keys.Any(peer => peer.Household == household)
        || rooms.Keys.Any(code => Read(code, room => room.HasSeat(uid, secret)));

    internal bool IsInRoom(IRoomPeer peer) => members.ContainsKey(peer);

    /// <summary>The connection of a player in a room.</summary>
    internal IRoomPeer? Find(string code, string uid) => Read(code, room => room.PeerOf(uid));

    T? Read<T>(string code, Func<Room, T> read)
    {
        if (!rooms.TryGetValue(code.ToLowerInvariant(), out var room))
            return default;
        lock (room.Gate)
            return read(room);
    }

    Room? FindLongestDeserted(Func<Room, bool> isCandidate) =>
        rooms.Values.Where(room => room.IsEmpty && isCandidate(room)).MinBy(room => room.LastUse);

    /// <summary>Removes a room, unless a player is in it.</summary>
    void Drop(Room room)
    {
        lock (room.Gate)
        {
            if (!room.IsEmpty || !rooms.TryRemove(KeyValuePair.Create(room.Code, room)))
                return;
            room.Records.Drop();
        }
        foreach (var guest in awaitedGuests.Keys.Where(guest => guest.Room == room))
            awaitedGuests.TryRemove(guest, out _);
        if (room.Journal != null)
            droppedRooms.Enqueue(room);
    }

    static string? Secret(object?[] rest) => rest is [string { Length: > 0 and <= MaxSecretLength } secret, ..] ? secret : null;
}
