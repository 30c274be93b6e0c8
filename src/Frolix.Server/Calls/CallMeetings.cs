using System.Buffers.Binary;
using Frolix.Server.Guests;

namespace Frolix.Server.Calls;

/// <summary>What the server itself tells callers, in frames from number 0.</summary>
public enum CallNotice : byte
{
    /// <summary>You are here: your own number, then those of the others.</summary>
    Listening = 1,
    Joined,
    Left,
}

/// <summary>
/// Where callers meet. Whoever listens at an address hears of the others there, and what one of them sends to another
/// is passed on unread. A frame begins with two bytes: to whom it goes, and on the way out from whom it came.
/// </summary>
public sealed class CallMeetings(TimeProvider time)
{
    public const int MaxFrame = 4096, MaxAddress = 64, MaxMembers = 32;
    const int MaxMeetings = 5000;

    readonly Lock gate = new();
    readonly Dictionary<string, Meeting> meetings = [];
    long changeCount;

    /// <summary>Whether anybody calls.</summary>
    public bool IsInUse
    {
        get
        {
            lock (gate)
                return meetings.Count > 0;
        }
    }

    /// <summary>Joins whoever listens at the address; null when that is not possible.</summary>
    /// <param name="send">Takes a frame for this caller, from any thread. It must not wait. An empty frame is the end.</param>
    /// <param name="uid">Comes in place of whoever was there by this name; empty for somebody without one.</param>
    public CallMember? Join(string address, Action<byte[]> send, string uid = "")
    {
        if (address.Length is 0 or > MaxAddress)
            return null;
        lock (gate)
        {
            if (!meetings.TryGetValue(address, out var meeting))
            {
                if (meetings.Count >= MaxMeetings && !RemoveLonelyCaller())
                    return null;
                meetings[address] = meeting = new();
            }
            if (uid.Length > 0 && meeting.Members.Values.FirstOrDefault(other => other.Uid == uid) is { } replaced)
            {
                replaced.Send([]);
                Leave(replaced);
                meetings[address] = meeting;
            }
            if (meeting.Members.Count >= MaxMembers)
                return null;

            do
                meeting.Last = (ushort)(meeting.Last == ushort.MaxValue ? 1 : meeting.Last + 1);
            while (meeting.Members.ContainsKey(meeting.Last));

            var member = new CallMember(this, address, uid, meeting.Last, send, time);
            send(Notice(CallNotice.Listening, [member.Number, .. meeting.Members.Keys]));
            foreach (var other in meeting.Members.Values)
                other.Send(Notice(CallNotice.Joined, member.Number));
            meeting.Members[member.Number] = member;
            meeting.Changed = ++changeCount;
            return member;
        }
    }

    /// <summary>Ends the line of those who were let in by name and don't belong there any more.</summary>
    internal void Sweep(Func<string, string, bool> isAllowed)
    {
        CallMember[] membersWithUid;
        lock (gate)
            membersWithUid = [.. meetings.Values.SelectMany(meeting => meeting.Members.Values).Where(member => member.Uid.Length > 0)];
        foreach (var member in membersWithUid.Where(member => !isAllowed(member.Address, member.Uid))) // that may take a while
        {
            member.Send([]);
            Leave(member);
        }
    }

    /// <summary>Who has waited alone for longest has to go.</summary>
    bool RemoveLonelyCaller()
    {
        var longestAlone = meetings.Values.Where(meeting => meeting.Members.Count == 1).MinBy(meeting => meeting.Changed);
        if (longestAlone?.Members.Values.First() is not { } lonely)
            return false;
        lonely.Send([]);
        Leave(lonely);
        return true;
    }

    internal CallMember? Find(string address, ushort number)
    {
        lock (gate)
            return meetings.GetValueOrDefault(address)?.Members.GetValueOrDefault(number);
    }

    internal void Leave(CallMember member)
    {
        lock (gate)
        {
            if (!meetings.TryGetValue(member.Address, out var meeting)
                || meeting.Members.GetValueOrDefault(member.Number) != member)
            {
                return;
            }

            meeting.Members.Remove(member.Number);
            foreach (var other in meeting.Members.Values)
                other.Send(Notice(CallNotice.Left, member.Number));
            meeting.Changed = ++changeCount;
            if (meeting.Members.Count == 0)
                meetings.Remove(member.Address);
        }
    }

    static byte[] Notice(CallNotice notice, params ReadOnlySpan<ushort> numbers)
    {
        var frame = new byte[3 + 2 * numbers.Length];
        frame[2] = (byte)notice;
        for (var i = 0; i < numbers.Length; i++)
            BinaryPrimitives.WriteUInt16BigEndian(frame.AsSpan(3 + 2 * i), numbers[i]);
        return frame;
    }

    sealed class Meeting
    {
        public readonly Dictionary<ushort, CallMember> Members = [];
        public ushort Last;

        /// <summary>When somebody came or went, among all meetings.</summary>
        public long Changed;
    }
}

/// <summary>Somebody who listens at an address.</summary>
public sealed class CallMember
{
    /// <summary>Bytes a second, and at once after a silence. A voice for 30 others takes less.</summary>
    public const int BytesPerSecond = 256 << 10, BytesAtOnce = 512 << 10;

    readonly CallMeetings meetings;
    readonly RateLimit limit;

    internal CallMember(CallMeetings meetings, string address, string uid, ushort number, Action<byte[]> send, TimeProvider time)
    {
        this.meetings = meetings;
        Address = address;
        Uid = uid;
        Number = number;
        Send = send;
        limit = new(time, BytesAtOnce, TimeSpan.FromSeconds((double)BytesAtOnce / BytesPerSecond));
    }

    public ushort Number { get; }

    internal string Address { get; }

    internal string Uid { get; }

    internal Action<byte[]> Send { get; }

    /// <summary>Passes a frame on. False when it is lost, as what is too much, or for nobody.</summary>
    public bool PassOn(ReadOnlySpan<byte> frame)
    {
        if (frame.Length is < 3 or > CallMeetings.MaxFrame || !limit.TryTake(frame.Length))
            return false;
        if (meetings.Find(Address, BinaryPrimitives.ReadUInt16BigEndian(frame)) is not { } other)
            return false;

        var passed = frame.ToArray();
        BinaryPrimitives.WriteUInt16BigEndian(passed, Number);
        other.Send(passed);
        return true;
    }

    public void Leave() => meetings.Leave(this);
}
