using Frolix.Server.Calls;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// All rooms of a server, in memory. It takes every event of every connection and may be called from any thread;
/// what it sends to one connection keeps its order.
/// </summary>
public sealed class RoomStore(TimeProvider time, Random random)
{
    public const int MaxRooms = 5000;
    const int MaxUidLength = 200;
    static readonly TimeSpan EmptyRoomLife = TimeSpan.FromMinutes(30);

    readonly record struct Member(Room Room, string Uid);

    readonly SteadyTime time = new(time);
    readonly Lock gate = new();
    readonly Dictionary<string, Room> rooms = [];
    readonly Dictionary<IRoomPeer, Member> members = [];

    /// <summary>Who wants to join as a player whose other connection is being asked.</summary>
    readonly HashSet<IRoomPeer> atTheDoor = [];

    /// <summary>There is a room; when nobody is in it, somebody may still come back.</summary>
    public bool IsInUse
    {
        get
        {
            lock (gate)
                return rooms.Count > 0 || Calls.IsInUse;
        }
    }

    /// <summary>Where people meet to talk.</summary>
    public CallMeetings Calls { get; } = new(time);

    /// <summary>The clock of all games.</summary>
    public DateTimeOffset UtcNow => time.GetUtcNow();

    double Now => UtcNow.ToUnixTimeMilliseconds();

    /// <summary>Takes an event; any other packet is ignored. The answer goes back when the sender waits for one.</summary>
    public void Receive(IRoomPeer peer, Packet packet)
    {
        if (packet is not { Type: PacketType.Event, Data: object?[] and [string name, .. var arguments] })
            return;
        for (var i = 0; i < arguments.Length; i++)
            if (arguments[i] is WireMap fields)
                arguments[i] = new WireRecord(fields, packet.Size);
        lock (gate)
        {
            switch (name, arguments)
            {
                case ("time", _): Answer(Now); break;
                case ("host", [string uid]): Answer(Entered(Host(peer, NewCode(), uid))); break;
                case ("host_specific", [string code, string uid]): Answer(Entered(Host(peer, code.ToLowerInvariant(), uid))); break;
                case ("join", [string code, string uid]): Join(peer, code.ToLowerInvariant(), uid, Answer); break;
                case (_, [string code, ..]) when members.TryGetValue(peer, out var member) && member.Room.Code == code.ToLowerInvariant():
                    member.Room.Receive(member.Uid, name, arguments[1..], Answer);
                    break;
                default: Answer(null); break;
            }
        }

        void Answer(object? value)
        {
            if (packet.Id is { } request)
                peer.Send(Packet.Acknowledgement(request, value));
        }
    }

    /// <summary>The connection has ended.</summary>
    /// <param name="goodbye">The player left; otherwise the connection broke and the player may be back soon.</param>
    public void Leave(IRoomPeer peer, bool goodbye)
    {
        lock (gate)
        {
            atTheDoor.Remove(peer);
            if (!members.Remove(peer, out var member))
                return;
            member.Room.Leave(member.Uid, goodbye);
            if (member.Room is { IsEmpty: true, HadPlayers: false })
                rooms.Remove(member.Room.Code);
        }
    }

    /// <summary>Drops who has been away from a lobby for too long, and rooms that nobody came back to. Call it every few seconds.</summary>
    public void Sweep()
    {
        lock (gate)
        {
            foreach (var room in rooms.Values.ToArray())
            {
                room.DropAbsentFromLobby();
                if (room.IsEmpty && time.GetUtcNow() - room.EmptySince > EmptyRoomLife)
                    rooms.Remove(room.Code);
            }
        }
    }

    public bool Exists(string code) => Read(code, _ => true);

    /// <summary>The stored drawing of a board, or null when there is no such room.</summary>
    public ReadOnlyMemory<byte>[]? Board(string code, string key) => Read(code, room => room.Boards.Board(key));

    /// <summary>All stored drawings whose key starts with the prefix, or null when there is no such room.</summary>
    public ReadOnlyMemory<byte>[]? BoardsByKey(string code, string prefix) => Read(code, room => room.Boards.ByKey(prefix));

    /// <summary>A few lines for a problem report, without names or anything secret in the game.</summary>
    public string? Describe(string code) => Read(code, room => room.Describe());

    /// <summary>A player's connection.</summary>
    internal IRoomPeer? Find(string code, string uid) => Read(code, room => room.PeerOf(uid));

    T? Read<T>(string code, Func<Room, T> read)
    {
        lock (gate)
            return rooms.TryGetValue(code.ToLowerInvariant(), out var room) ? read(room) : default;
    }

    WireMap Entered(string outcome) => new() { ["time"] = Now, ["msg"] = outcome };

    string Host(IRoomPeer peer, string code, string uid)
    {
        if (rooms.ContainsKey(code) || rooms.Count >= MaxRooms || !IsCode(code) || !Claim(peer, uid))
            return "failed";
        var room = rooms[code] = new(code, uid, time);
        Enter(peer, room, uid);
        return code;
    }

    /// <summary>
    /// Whoever knows a player's uid could push that player out, so a connection that still answers stays. The newcomer hears "full",
    /// which every app understands, and why.
    /// </summary>
    void Join(IRoomPeer peer, string code, string uid, Action<object?> answer)
    {
        if (!Claim(peer, uid) || PeerOf(code, uid) is not { } earlier || earlier == peer)
        {
            answer(Entered(Join(peer, code, uid)));
            return;
        }
        if (!atTheDoor.Add(peer))
        {
            answer(Entered("failed"));
            return;
        }
        earlier.Ask(isThere =>
        {
            lock (gate)
            {
                if (!atTheDoor.Remove(peer))
                    return;
                if (isThere || PeerOf(code, uid) is { } other && other != earlier)
                    answer(new WireMap { ["time"] = Now, ["msg"] = "full", ["here"] = true });
                else
                    answer(Entered(Join(peer, code, uid)));
            }
        });
    }

    IRoomPeer? PeerOf(string code, string uid) => rooms.GetValueOrDefault(code)?.PeerOf(uid);

    string Join(IRoomPeer peer, string code, string uid)
    {
        if (!rooms.TryGetValue(code, out var room) || !Claim(peer, uid))
            return "failed";
        if (!room.HasPlaceFor(uid))
            return "full";
        Enter(peer, room, uid);
        return "joined";
    }

    /// <summary>A connection stands for one player only.</summary>
    bool Claim(IRoomPeer peer, string uid) =>
        uid.Length is > 0 and <= MaxUidLength && (!members.TryGetValue(peer, out var member) || member.Uid == uid);

    void Enter(IRoomPeer peer, Room room, string uid)
    {
        if (members.TryGetValue(peer, out var before) && before.Room != room)
        {
            Leave(peer, goodbye: true);
            if (before.Room.IsEmpty)
                rooms.Remove(before.Room.Code); // or one connection could take the places of all rooms
        }
        members[peer] = new(room, uid);
        if (room.Enter(uid, peer) is not { } replaced)
            return;
        members.Remove(replaced);
        replaced.Close();
    }

    static bool IsCode(string code) =>
        code.Length is > 0 and <= 40 && code.All(c => char.IsAsciiLetterLower(c) || char.IsAsciiDigit(c) || c is '-' or '_');

    /// <summary>Five digits, easy to call across a table in any language.</summary>
    string NewCode()
    {
        while (true)
        {
            var code = random.Next(10000, 100000).ToString();
            if (!rooms.ContainsKey(code))
                return code;
        }
    }
}
