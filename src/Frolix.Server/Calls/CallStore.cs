using System.Buffers.Binary;
using Frolix.Server.Guests;

namespace Frolix.Server.Calls;

/// <summary>Messages from the server itself to callers. In their frames, the sender's number is 0.</summary>
public enum CallNotice : byte
{
    /// <summary>The caller has joined. Contains the caller's own number, then the numbers of the others.</summary>
    Listening = 1,
    Joined,
    Left,
}

/// <summary>
/// The calls of a server, by address. Callers at the same address are told about each other,
/// and the server passes their frames on without reading them. A frame begins with a caller's number in two bytes:
/// the receiver's when it is sent, the sender's when it is received.
/// </summary>
public sealed class CallStore(TimeProvider time)
{
    public const int MaxFrame = 4096, MaxAddress = 64, MaxMembers = 32;
    const int MaxCalls = 5000;

    readonly Lock gate = new();
    readonly Dictionary<string, Call> calls = [];
    long changeCount;

    /// <summary>Whether there is a caller.</summary>
    public bool IsInUse
    {
        get
        {
            lock (gate)
                return calls.Count > 0;
        }
    }

    /// <summary>Adds a caller to the call at this address. Null if this isn't possible.</summary>
    /// <param name="send">
    /// Sends a frame to this caller. It is called on any thread and must not block. An empty frame ends the connection.
    /// </param>
    /// <param name="uid">The caller replaces an earlier one with the same uid. Empty for a caller without a uid.</param>
    public CallMember? Join(string address, Action<byte[]> send, string uid = "")
    {
        if (address.Length is 0 or > MaxAddress)
            return null;
        lock (gate)
        {
            if (!calls.TryGetValue(address, out var call))
            {
                if (calls.Count >= MaxCalls && !RemoveLonelyCaller())
                    return null;
                calls[address] = call = new();
            }
            if (uid.Length > 0 && call.Members.Values.FirstOrDefault(other => other.Uid == uid) is { } replaced)
            {
                replaced.Send([]);
                Leave(replaced);
                calls[address] = call;
            }
            if (call.Members.Count >= MaxMembers)
                return null;

            do
                call.Last = (ushort)(call.Last == ushort.MaxValue ? 1 : call.Last + 1);
            while (call.Members.ContainsKey(call.Last));

            var member = new CallMember(this, address, uid, call.Last, send, time);
            send(Notice(CallNotice.Listening, [member.Number, .. call.Members.Keys]));
            foreach (var other in call.Members.Values)
                other.Send(Notice(CallNotice.Joined, member.Number));
            call.Members[member.Number] = member;
            call.Changed = ++changeCount;
            return member;
        }
    }

    /// <summary>Disconnects callers with a uid who are no longer allowed in their call.</summary>
    internal void Sweep(Func<string, string, bool> isAllowed)
    {
        CallMember[] membersWithUid;
        lock (gate)
            membersWithUid = [.. calls.Values.SelectMany(call => call.Members.Values).Where(member => member.Uid.Length > 0)];
        // without the lock, because this can take a while
        foreach (var member in membersWithUid.Where(member => !isAllowed(member.Address, member.Uid)))
        {
            member.Send([]);
            Leave(member);
        }
    }

    /// <summary>Removes the caller who has been alone for the longest time. False if there is none.</summary>
    bool RemoveLonelyCaller()
    {
        var longestAlone = calls.Values.Where(call => call.Members.Count == 1).MinBy(call => call.Changed);
        if (longestAlone?.Members.Values.First() is not { } lonely)
            return false;
        lonely.Send([]);
        Leave(lonely);
        return true;
    }

    internal CallMember? Find(string address, ushort number)
    {
        lock (gate)
            return calls.GetValueOrDefault(address)?.Members.GetValueOrDefault(number);
    }

    internal void Leave(CallMember member)
    {
        lock (gate)
        {
            if (!calls.TryGetValue(member.Address, out var call)
                || call.Members.GetValueOrDefault(member.Number) != member)
            {
                return;
            }

            call.Members.Remove(member.Number);
            foreach (var other in call.Members.Values)
                other.Send(Notice(CallNotice.Left, member.Number));
            call.Changed = ++changeCount;
            if (call.Members.Count == 0)
                calls.Remove(member.Address);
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

    sealed class Call
    {
        public readonly Dictionary<ushort, CallMember> Members = [];
        public ushort Last;

        /// <summary>The value of <see cref="changeCount"/> after the last change of this call.</summary>
        public long Changed;
    }
}

/// <summary>A caller who has joined a call.</summary>
public sealed class CallMember
{
    /// <summary>
    /// How many bytes a caller can send per second, and at once after a silence. A voice for 30 others needs less.
    /// </summary>
    public const int BytesPerSecond = 256 << 10, BytesAtOnce = 512 << 10;

    readonly CallStore calls;
    readonly RateLimit limit;

    internal CallMember(CallStore calls, string address, string uid, ushort number, Action<byte[]> send, TimeProvider time)
    {
        this.calls = calls;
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

    /// <summary>
    /// Passes a frame on to another caller.
    /// False if it is discarded, for example because this caller has sent too much.
    /// </summary>
    public bool PassOn(ReadOnlySpan<byte> frame)
    {
        if (frame.Length is < 3 or > CallStore.MaxFrame || !limit.TryTake(frame.Length))
            return false;
        if (calls.Find(Address, BinaryPrimitives.ReadUInt16BigEndian(frame)) is not { } other)
            return false;

        var passed = frame.ToArray();
        BinaryPrimitives.WriteUInt16BigEndian(passed, Number);
        other.Send(passed);
        return true;
    }

    public void Leave() => calls.Leave(this);
}
