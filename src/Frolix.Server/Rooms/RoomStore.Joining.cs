using System.Security.Cryptography;
using Frolix.Server.Guests;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>Hosting and joining rooms.</summary>
partial class RoomStore
{
    WireMap CreateJoinResponse(string outcome) => new() { ["time"] = NowMilliseconds, ["msg"] = outcome };

    /// <param name="code">Null for a new code.</param>
    string Host(IRoomPeer peer, string? code, string uid, string? secret)
    {
        lock (peer)
        {
            if (!CanPlayAs(peer, uid))
                return "failed";
            if (!CanOpenRoom(peer.Household, uid, secret))
            {
                Households.Refused($"a new room for a guest {peer.Household.Place}, because nobody from there is in a room here");
                return "failed";
            }
            if (Open(peer.Household, code, uid) is not { } room)
                return "failed";
            return Enter(peer, room, uid, secret)["msg"] is "joined" ? room.Code : "failed";
        }
    }

    Room? Open(Household household, string? code, string uid)
    {
        lock (openingLock)
        {
            // A chosen code counts as a guess. Otherwise players could find out which codes are in use.
            if (code != null && (!IsCode(code) || !household.CountGuess(code) || rooms.ContainsKey(code)))
                return null;
            if (!TryEnforceRoomLimits(household))
            {
                Households.Refused($"a new room, because there are {rooms.Count} rooms, and players are in all of them");
                return null;
            }

            code ??= NewCode();
            var room = new Room(code, household, household.RoomBudget, JournalOf(code), time);
            if (!room.SetHost(uid))
                return null;
            rooms[code] = room;
            return room;
        }
    }

    /// <summary>
    /// If there are too many rooms, or too many from one address,
    /// drops the room that has been deserted for the longest time. False if all rooms are in use.
    /// </summary>
    bool TryEnforceRoomLimits(Household household)
    {
        if (rooms.Values.Count(room => room.Household == household) >= household.MaxRooms)
        {
            if (FindLongestDeserted(room => room.Household == household) is not { } own)
                return false;
            Drop(own);
        }

        if (rooms.Count >= MaxRooms)
        {
            if (FindLongestDeserted(_ => true) is not { } deserted)
                return false;
            Drop(deserted);
        }
        return true;
    }

    /// <summary>
    /// Joins a room. A connection that still responds is never replaced.
    /// Otherwise all who know a player's uid could push that player out.
    /// The new connection gets the result "full", which every app understands, and the reason.
    /// </summary>
    void Join(IRoomPeer peer, string code, string uid, string? secret, Action<object?> respond)
    {
        lock (peer)
        {
            if (!CanPlayAs(peer, uid)
                || !CheckCode(peer.Household, code, uid)
                || !rooms.TryGetValue(code, out var room)
                || IsExpired(room))
            {
                if (!Exists(code))
                    Reported($"A player {peer.Household.Place} can't join, because this server doesn't have the room.");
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

    /// <summary>Each connection belongs to one player only.</summary>
    bool CanPlayAs(IRoomPeer peer, string uid) =>
        uid.Length is > 0 and <= MaxUidLength && (!members.TryGetValue(peer, out var member) || member.Uid == uid);

    /// <param name="earlier">The player's previous connection, which no longer responds.</param>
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
            {
                Households.Refused($"a player, because the room is full with {room.ConnectedCount} connected players");
                return CreateJoinResponse("full");
            }

            members[peer] = new(room, uid);
            awaitedGuests.TryRemove(members[peer], out _);
            replaced = room.Enter(uid, peer, secret);
        }

        if (wasElsewhere)
            Drop(Leave(peer, previousMember, goodbye: true)); // otherwise one connection could use up all rooms
        if (replaced != null)
        {
            members.TryRemove(KeyValuePair.Create(replaced, new Member(room, uid)));
            replaced.Close();
            Reported("A player has connected again. The earlier connection no longer responded.");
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

    /// <summary>Five digits are easy to say in any language. A second server uses six.</summary>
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
