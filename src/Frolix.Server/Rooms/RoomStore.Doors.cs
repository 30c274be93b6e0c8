using System.Security.Cryptography;
using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>Into a room, a new one or one that exists.</summary>
partial class RoomStore
{
    WireMap CreateJoinResponse(string outcome) => new() { ["time"] = NowMilliseconds, ["msg"] = outcome };

    /// <param name="code">Null for a new one.</param>
    string Host(IRoomPeer peer, string? code, string uid, string? secret)
    {
        lock (peer)
        {
            if (!CanPlayAs(peer, uid) || !CanOpenRoom(peer.Household, uid, secret))
                return "failed";
            if (Open(peer.Household, code, uid) is not { } room)
                return "failed";
            return Enter(peer, room, uid, secret)["msg"] is "joined" ? room.Code : "failed";
        }
    }

    Room? Open(Household household, string? code, string uid)
    {
        lock (openingLock)
        {
            // Whoever may ask for any code could find out which ones are taken.
            if (code != null && (!IsCode(code) || !household.CountGuess(code) || rooms.ContainsKey(code)))
                return null;
            if (!TryEnforceRoomLimits(household))
                return null;

            code ??= NewCode();
            var room = new Room(code, household, household.RoomBudget, JournalOf(code), time);
            if (!room.SetHost(uid))
                return null;
            rooms[code] = room;
            return room;
        }
    }

    /// <summary>At the limit, of all rooms or of those from one address, the one makes room that has been deserted longest.</summary>
    bool TryEnforceRoomLimits(Household household)
    {
        if (rooms.Values.Count(room => room.Household == household) >= household.MaxRooms)
        {
            if (LongestDeserted(room => room.Household == household) is not { } own)
                return false;
            Drop(own);
        }

        if (rooms.Count >= MaxRooms)
        {
            if (LongestDeserted(_ => true) is not { } deserted)
                return false;
            Drop(deserted);
        }
        return true;
    }

    /// <summary>
    /// Whoever knows a player's uid could push that player out, so a connection that still answers stays.
    /// The newcomer hears "full", which every app understands, and why.
    /// </summary>
    void Join(IRoomPeer peer, string code, string uid, string? secret, Action<object?> respond)
    {
        lock (peer)
        {
            if (!CanPlayAs(peer, uid)
                || !CanTryCode(peer.Household, code, uid)
                || !rooms.TryGetValue(code, out var room)
                || IsExpired(room))
            {
                respond(CreateJoinResponse("failed"));
                return;
            }

            IRoomPeer? earlier;
            lock (room.Gate)
            {
                if (!room.CanTakeSeat(uid, secret))
                {
                    respond(CreateAlreadyHereResponse());
                    return;
                }
                earlier = room.PeerOf(uid);
            }
            if (earlier == null || earlier == peer)
            {
                respond(Enter(peer, room, uid, secret));
                return;
            }

            if (!waitingToJoin.TryAdd(peer, true))
            {
                respond(CreateJoinResponse("failed"));
                return;
            }
            earlier.CheckConnection(responds =>
            {
                lock (peer)
                {
                    if (!waitingToJoin.TryRemove(peer, out _))
                        return;
                    if (responds)
                        respond(CreateAlreadyHereResponse());
                    else if (CanPlayAs(peer, uid))
                        respond(Enter(peer, room, uid, secret, earlier));
                    else
                        respond(CreateJoinResponse("failed"));
                }
            });
        }
    }

    WireMap CreateAlreadyHereResponse() => new() { ["time"] = NowMilliseconds, ["msg"] = "full", ["here"] = true };

    /// <summary>A connection stands for one player only.</summary>
    bool CanPlayAs(IRoomPeer peer, string uid) =>
        uid.Length is > 0 and <= MaxUidLength && (!members.TryGetValue(peer, out var member) || member.Uid == uid);

    /// <param name="earlier">The player's connection that doesn't answer any more.</param>
    WireMap Enter(IRoomPeer peer, Room room, string uid, string? secret, IRoomPeer? earlier = null)
    {
        var wasElsewhere = members.TryGetValue(peer, out var previousMember) && previousMember.Room != room;
        IRoomPeer? replaced;
        lock (room.Gate)
        {
            if (rooms.GetValueOrDefault(room.Code) != room)
                return CreateJoinResponse("failed");
            if (room.PeerOf(uid) is { } other && other != peer && other != earlier)
                return CreateAlreadyHereResponse();
            if (!room.HasPlaceFor(uid) || !room.CanTakeSeat(uid, secret))
                return CreateJoinResponse("full");

            members[peer] = new(room, uid);
            awaitedGuests.TryRemove(members[peer], out _);
            replaced = room.Enter(uid, peer, secret);
        }

        if (wasElsewhere)
            Drop(Leave(peer, previousMember, goodbye: true)); // or one connection could take the places of all rooms
        if (replaced != null)
        {
            members.TryRemove(KeyValuePair.Create(replaced, new Member(room, uid)));
            replaced.Close();
        }
        return CreateJoinResponse("joined");
    }

    static Room Leave(IRoomPeer peer, Member member, bool goodbye)
    {
        lock (member.Room.Gate)
            if (member.Room.PeerOf(member.Uid) == peer)
                member.Room.Leave(member.Uid, goodbye);
        return member.Room;
    }

    static bool IsCode(string code) =>
        code.Length is > 0 and <= 40 && code.All(c => char.IsAsciiLetterLower(c) || char.IsAsciiDigit(c) || c is '-' or '_');

    /// <summary>Five digits, easy to call across a table in any language; six on a second server.</summary>
    string NewCode()
    {
        var minCode = isSecondServer ? 100000 : 10000;
        while (true)
        {
            var code = $"{random?.Next(minCode, 10 * minCode) ?? RandomNumberGenerator.GetInt32(minCode, 10 * minCode)}";
            if (!rooms.ContainsKey(code))
                return code;
        }
    }
}
