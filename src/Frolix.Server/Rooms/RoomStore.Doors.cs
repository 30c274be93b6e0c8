using System.Security.Cryptography;
using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>Into a room, a new one or one that exists.</summary>
partial class RoomStore
{
    WireMap Entered(string outcome) => new() { ["time"] = Now, ["msg"] = outcome };

    /// <param name="code">Null for a new one.</param>
    string Host(IRoomPeer peer, string? code, string uid, string? secret)
    {
        var household = peer.Household;
        lock (gate)
        {
            // Whoever may ask for any code could find out which ones are taken.
            if (!Claim(peer, uid) || code != null && (!IsCode(code) || !household.Guess(code) || rooms.ContainsKey(code)) || !MakePlace(household))
                return "failed";
            code ??= NewCode();
            var room = new Room(code, household, household.Rooms, JournalOf(code), time);
            if (!room.SetHost(uid))
                return "failed";
            rooms[code] = room;
            Enter(peer, room, uid, secret);
            return code;
        }
    }

    /// <summary>At the limit, of all rooms or of those from one address, the one makes room that has been deserted longest.</summary>
    bool MakePlace(Household household)
    {
        if (rooms.Values.Count(room => room.Household == household) >= household.MostRooms)
        {
            if (LongestDeserted(household) is not { } own)
                return false;
            Drop(own);
        }
        if (rooms.Count >= MaxRooms)
        {
            if (LongestDeserted() is not { } deserted)
                return false;
            Drop(deserted);
        }
        return true;
    }

    /// <summary>
    /// Whoever knows a player's uid could push that player out, so a connection that still answers stays. The newcomer hears "full",
    /// which every app understands, and why.
    /// </summary>
    void Join(IRoomPeer peer, string code, string uid, string? secret, Action<object?> answer)
    {
        lock (gate)
        {
            if (!Claim(peer, uid) || !MayAsk(peer.Household, code, uid) || !rooms.TryGetValue(code, out var room))
            {
                answer(Entered("failed"));
                return;
            }
            if (!Read(code, found => found.MaySit(uid, secret)))
            {
                answer(IsHere());
                return;
            }
            if (room.PeerOf(uid) is not { } earlier || earlier == peer)
            {
                answer(Entered(Join(peer, room, uid, secret)));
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
                    if (isThere || room.PeerOf(uid) is { } other && other != earlier)
                        answer(IsHere());
                    else
                        answer(Entered(Join(peer, room, uid, secret)));
                }
            });
        }
    }

    WireMap IsHere() => new() { ["time"] = Now, ["msg"] = "full", ["here"] = true };

    string Join(IRoomPeer peer, Room room, string uid, string? secret)
    {
        if (rooms.GetValueOrDefault(room.Code) != room)
            return "failed";
        lock (room.Gate)
            if (!room.HasPlaceFor(uid) || !room.MaySit(uid, secret))
                return "full";
        Enter(peer, room, uid, secret);
        return "joined";
    }

    /// <summary>A connection stands for one player only.</summary>
    bool Claim(IRoomPeer peer, string uid) =>
        uid.Length is > 0 and <= MaxUidLength && (!members.TryGetValue(peer, out var member) || member.Uid == uid);

    void Enter(IRoomPeer peer, Room room, string uid, string? secret)
    {
        if (members.TryGetValue(peer, out var before) && before.Room != room)
        {
            Leave(peer, goodbye: true);
            if (before.Room.IsEmpty)
                Drop(before.Room); // or one connection could take the places of all rooms
        }
        members[peer] = new(room, uid);
        IRoomPeer? replaced;
        lock (room.Gate)
            replaced = room.Enter(uid, peer, secret);
        if (replaced == null)
            return;
        members.TryRemove(replaced, out _);
        replaced.Close();
    }

    static bool IsCode(string code) =>
        code.Length is > 0 and <= 40 && code.All(c => char.IsAsciiLetterLower(c) || char.IsAsciiDigit(c) || c is '-' or '_');

    /// <summary>Five digits, easy to call across a table in any language.</summary>
    string NewCode()
    {
        while (true)
        {
            var code = $"{random?.Next(10000, 100000) ?? RandomNumberGenerator.GetInt32(10000, 100000)}";
            if (!rooms.ContainsKey(code))
                return code;
        }
    }
}
