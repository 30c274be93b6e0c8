using System.Buffers.Binary;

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
/// Where callers meet. Whoever listens at an address hears of the others there, and what one of them sends to another is passed on
/// unread. A frame begins with two bytes: to whom it goes, and on the way out from whom it came.
/// </summary>
public sealed class CallMeetings(TimeProvider time)
{
    public const int MaxFrame = 4096, MaxAddress = 64, MaxMembers = 32;
    const int MaxMeetings = 5000;

    readonly Lock gate = new();
    readonly Dictionary<string, Meeting> meetings = [];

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
    /// <param name="send">Takes a frame for this caller, from any thread. It must not wait.</param>
    public CallMember? Listen(string address, Action<byte[]> send)
    {
        if (address.Length is 0 or > MaxAddress)
            return null;
        lock (gate)
        {
            if (!meetings.TryGetValue(address, out var meeting))
            {
                if (meetings.Count >= MaxMeetings)
                    return null;
                meetings[address] = meeting = new();
            }
            if (meeting.Members.Count >= MaxMembers)
                return null;
            do
                meeting.Last = (ushort)(meeting.Last == ushort.MaxValue ? 1 : meeting.Last + 1);
            while (meeting.Members.ContainsKey(meeting.Last));
            var member = new CallMember(this, address, meeting.Last, send, time);
            send(Notice(CallNotice.Listening, [member.Number, .. meeting.Members.Keys]));
            foreach (var other in meeting.Members.Values)
                other.Send(Notice(CallNotice.Joined, member.Number));
            meeting.Members[member.Number] = member;
            return member;
        }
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
            if (!meetings.TryGetValue(member.Address, out var meeting) || !meeting.Members.Remove(member.Number))
                return;
            foreach (var other in meeting.Members.Values)
                other.Send(Notice(CallNotice.Left, member.Number));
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
    }
}

/// <summary>Somebody who listens at an address.</summary>
public sealed class CallMember
{
    /// <summary>Bytes a second, and at once after a silence. A voice for 30 others takes less.</summary>
    public const int Rate = 256 << 10, Burst = 512 << 10;

    readonly CallMeetings meetings;
    readonly TimeProvider time;
    readonly Lock gate = new();
    double left = Burst;
    long counted;

    internal CallMember(CallMeetings meetings, string address, ushort number, Action<byte[]> send, TimeProvider time)
    {
        (this.meetings, this.time, Address, Number, Send, counted) = (meetings, time, address, number, send, time.GetTimestamp());
    }

    public ushort Number { get; }

    internal string Address { get; }

    internal Action<byte[]> Send { get; }

    /// <summary>Passes a frame on. What is too much, or for nobody, is lost.</summary>
    public void Receive(ReadOnlySpan<byte> frame)
    {
        if (frame.Length is < 3 or > CallMeetings.MaxFrame || !MaySend(frame.Length) || meetings.Find(Address, BinaryPrimitives.ReadUInt16BigEndian(frame)) is not { } other)
            return;
        var passed = frame.ToArray();
        BinaryPrimitives.WriteUInt16BigEndian(passed, Number);
        other.Send(passed);
    }

    public void Leave() => meetings.Leave(this);

    bool MaySend(int bytes)
    {
        lock (gate)
        {
            var now = time.GetTimestamp();
            left = Math.Min(Burst, left + time.GetElapsedTime(counted, now).TotalSeconds * Rate);
            counted = now;
            if (left < bytes)
                return false;
            left -= bytes;
            return true;
        }
    }
}
