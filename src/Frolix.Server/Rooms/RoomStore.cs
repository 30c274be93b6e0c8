using System.Collections.Concurrent;
using Frolix.Server.Calls;
using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// All rooms of a server. It takes every event of every connection and may be called from any thread;
/// what it sends to one connection keeps its order. A room is locked by itself, and whoever comes and goes
/// by the connection: one busy room must not hold up the doors of all.
/// </summary>
/// <param name="random">Chooses the codes; null for ones that nobody can foretell.</param>
/// <param name="isSecondServer">Its codes are a digit longer, by which apps that know two servers find the rooms of each.</param>
/// <param name="isPlayerOwned">It belongs to a player's app: others are guests there.</param>
public sealed partial class RoomStore(TimeProvider time, Random? random = null, bool isSecondServer = false, bool isPlayerOwned = false)
{
    public const int MaxRooms = 5000;
    const int MaxUidLength = 200, MaxSecretLength = 200;

    /// <summary>Apps ask for it to see whether the server answers, and not because they guess.</summary>
    const string TestCode = "0";

    static readonly TimeSpan EmptyRoomLife = TimeSpan.FromMinutes(30);

    /// <summary>For so long a guest's line may be gone, as when a router starts anew.</summary>
    static readonly TimeSpan GuestReturnTime = TimeSpan.FromMinutes(2);

    /// <summary>For so long after their lines broke the host still reads that friends are there.</summary>
    static readonly TimeSpan AbsentGuestCountedTime = TimeSpan.FromSeconds(30);

    readonly record struct Member(Room Room, string Uid);

    readonly SteadyTime time = new(time);
    readonly Lock openingLock = new();
    readonly ConcurrentDictionary<string, Room> rooms = new();
    readonly ConcurrentDictionary<IRoomPeer, Member> members = new();

    /// <summary>Who wants to join as a player whose other connection is being asked.</summary>
    readonly ConcurrentDictionary<IRoomPeer, bool> waitingToJoin = new();

    /// <summary>Guests whose lines broke in a room, with the time.</summary>
    readonly ConcurrentDictionary<Member, DateTimeOffset> awaitedGuests = new();

    /// <summary>Somebody is in a room, or will be back there in a moment.</summary>
    public bool HasPlayers => !members.IsEmpty || !awaitedGuests.IsEmpty;

    /// <summary>Friends may come back to one, also while nobody is there.</summary>
    public bool HasRooms => rooms.Values.Any(room => !IsExpired(room));

    /// <summary>How many people from other computers are in rooms here, or will be back in a moment.</summary>
    public int GuestCount
    {
        get
        {
            var present = members.Where(member => !member.Key.Household.IsLocal).Select(member => member.Value);
            var backSoon = awaitedGuests.Where(guest => UtcNow - guest.Value < AbsentGuestCountedTime).Select(guest => guest.Key);
            return present.Concat(backSoon).DistinctBy(guest => guest.Uid).Count();
        }
    }

    /// <summary>Somebody is in a room, or calls. On a player's machine a call is for those who are in a room.</summary>
    public bool IsInUse => HasPlayers || !isPlayerOwned && Calls.IsInUse;

    /// <summary>The clock of all games.</summary>
    public DateTimeOffset UtcNow => time.GetUtcNow();

    /// <summary>Where people meet to talk.</summary>
    public CallMeetings Calls { get; } = new(time);

    internal Households Households { get; } = new(time, isPlayerOwned);

    double NowMilliseconds => UtcNow.ToUnixTimeMilliseconds();

    /// <summary>Takes an event; any other packet is ignored. The answer goes back when the sender waits for one.</summary>
    /// <returns>How many may hear of it.</returns>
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

    /// <summary>The connection has ended.</summary>
    /// <param name="goodbye">The player left; otherwise the connection broke and the player may be back soon.</param>
    public void Leave(IRoomPeer peer, bool goodbye)
    {
        lock (peer)
        {
            waitingToJoin.TryRemove(peer, out _);
            if (!members.TryRemove(peer, out var member))
                return;
            if (!goodbye && isPlayerOwned && !peer.Household.IsLocal)
                awaitedGuests[member] = UtcNow;
            if (Leave(peer, member, goodbye) is { IsEmpty: true, HadPlayers: false } room)
                Drop(room);
        }
    }

    /// <summary>Drops who has been away from a lobby for too long, and rooms that nobody came back to. Call it twice a second.</summary>
    public void Sweep()
    {
        foreach (var (_, room) in rooms)
        {
            lock (room.Gate)
                room.CheckAbsentPlayers();
            if (room.IsEmpty && UtcNow - room.EmptySince > EmptyRoomLife)
                Drop(room);
        }
        while (Households.IsRoomMemoryLow && LongestDeserted(room => !room.Records.IsSmall) is { } deserted)
            Drop(deserted);

        foreach (var (guest, since) in awaitedGuests)
            if (UtcNow - since > GuestReturnTime)
                awaitedGuests.TryRemove(guest, out _);

        DropExpiredRooms();
        Calls.Sweep((address, uid) => Read(address.TrimEnd(), room => room.HasRecordOf(uid) || room.PeerOf(uid) != null));
        Households.Sweep();
    }

    public bool Exists(string code) => Read(code, room => !IsExpired(room));

    /// <summary>Nobody is there, and no game goes on. Its friends may be opening another room by now.</summary>
    public bool IsDeserted(string code) => Read(code, room => room is { IsEmpty: true, IsPlaying: false });

    /// <summary>The stored drawing of a board, or null when there is no such room.</summary>
    public ReadOnlyMemory<byte>[]? ReadBoard(string code, string key) => Read(code, room => room.Records.Boards.Read(key));

    /// <summary>All stored drawings whose key starts with the prefix, or null when there is no such room.</summary>
    public ReadOnlyMemory<byte>[]? ReadBoards(string code, string prefix) => Read(code, room => room.Records.Boards.ReadAll(prefix));

    /// <summary>A few lines for a problem report, without names or anything secret in the game.</summary>
    public string? Describe(string code) => Read(code, room => room.Describe());

    /// <summary>False when too many wrong codes came from there. Who has a seat in the room doesn't guess.</summary>
    internal bool CanTryCode(Household household, string code, string uid = "")
    {
        code = code.ToLowerInvariant();
        if (!household.CanTryCode(code))
            return Read(code, room => room.HasRecordOf(uid));
        if (code != TestCode && !Exists(code))
            household.CountGuess(code);
        return true;
    }

    /// <summary>
    /// Listens for a call. The one of a room is at "code uid secret" and for its members only;
    /// an app that knows only the code is believed when a member without a secret is at the same address.
    /// Where there is no room, anybody may meet. Null when that is not possible.
    /// </summary>
    internal CallMember? JoinCall(Household household, string address, Action<byte[]> send)
    {
        var parts = address.Split(' ', 3);
        var code = parts[0].ToLowerInvariant();
        var uid = parts.ElementAtOrDefault(1);
        var secret = parts.ElementAtOrDefault(2);
        if (!CanTryCode(household, code, uid ?? ""))
            return null;

        if (!Exists(code))
            return uid == null && CanOpenRoom(household) ? Calls.Join(address, send) : null;
        if (Read(code, room => room.FindCaller(household, uid, secret)) is { } member)
            return Calls.Join($"{code} ", send, member);
        // A friend's call may be back before the friend is.
        if (!Read(code, room => room.HasRecordOf(uid ?? "")))
            household.CountGuess(address);
        return null;
    }

    /// <summary>
    /// On a player's machine only who is in a room opens another one, or a call: it is for friends.
    /// Who plugs in a cable has another address.
    /// </summary>
    bool CanOpenRoom(Household household, string uid = "", string? secret = null) =>
        !isPlayerOwned
        || household.IsLocal
        || members.Keys.Any(peer => peer.Household == household)
        || rooms.Keys.Any(code => Read(code, room => room.HasSeat(uid, secret)));

    internal bool IsInRoom(IRoomPeer peer) => members.ContainsKey(peer);

    /// <summary>A player's connection.</summary>
    internal IRoomPeer? Find(string code, string uid) => Read(code, room => room.PeerOf(uid));

    T? Read<T>(string code, Func<Room, T> read)
    {
        if (!rooms.TryGetValue(code.ToLowerInvariant(), out var room))
            return default;
        lock (room.Gate)
            return read(room);
    }

    Room? LongestDeserted(Func<Room, bool> among) =>
        rooms.Values.Where(room => room.IsEmpty && among(room)).MinBy(room => room.EmptySince);

    /// <summary>Unless somebody is in it.</summary>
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
