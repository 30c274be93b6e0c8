using System.Buffers.Binary;

namespace Frolix.Voice;

/// <summary>Messages of any size to one other caller, over datagrams that may be lost: repeated until they have arrived, or not.</summary>
/// <param name="send">Takes a packet for the other one.</param>
/// <param name="received">Gets a whole message, and whether it is text.</param>
sealed class CallMessages(CallTime time, Action<byte[]> send, Action<byte[], bool> received)
{
    public const int MostBytes = 4 << 20;

    const byte Loose = 2, Reliable = 3, Receipt = 4;
    const byte IsText = 1, IsLast = 2;
    const int ReliableHead = 6, LooseHead = 10, Chunk = 1100;
    const int Window = 32, MostWaiting = 4 * MostBytes / Chunk, MostUnfinished = 8;

    readonly Lock gate = new();
    readonly Queue<byte[]> waiting = new();
    readonly SortedDictionary<uint, (byte[] Packet, double Due, int Tries)> flying = [];
    readonly Dictionary<uint, byte[]> early = [];
    readonly MemoryStream whole = new();
    readonly SortedDictionary<uint, (byte[]?[] Parts, int Have)> unfinished = [];
    uint nextOut, nextIn, nextLoose;

    public void Send(ReadOnlySpan<byte> message, bool text, bool reliable)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(message.Length, MostBytes);
        var count = Math.Max(1, (message.Length + Chunk - 1) / Chunk);
        lock (gate)
        {
            if (reliable && waiting.Count + count > MostWaiting)
                return; // nobody takes anything there

            var id = nextLoose++;
            for (var i = 0; i < count; i++)
            {
                var part = message.Slice(i * Chunk, Math.Min(Chunk, message.Length - i * Chunk));
                var head = reliable ? ReliableHead : LooseHead;
                var packet = new byte[head + part.Length];
                packet[0] = reliable ? Reliable : Loose;
                packet[1] = (byte)((text ? IsText : 0) | (i == count - 1 ? IsLast : 0));
                part.CopyTo(packet.AsSpan(head));
                if (reliable)
                {
                    waiting.Enqueue(packet);
                    continue;
                }
                BinaryPrimitives.WriteUInt32BigEndian(packet.AsSpan(2), id);
                BinaryPrimitives.WriteUInt16BigEndian(packet.AsSpan(6), (ushort)i);
                BinaryPrimitives.WriteUInt16BigEndian(packet.AsSpan(8), (ushort)count);
                send(packet);
            }
        }

        if (reliable)
            Tick();
    }

    /// <summary>Sends what the other one has room for, and again what wasn't confirmed. Call it every 50 ms or so.</summary>
    public void Tick()
    {
        lock (gate)
        {
            var now = time.Now;
            while (waiting.Count > 0 && flying.Count < Window)
            {
                var packet = waiting.Dequeue();
                BinaryPrimitives.WriteUInt32BigEndian(packet.AsSpan(2), nextOut);
                flying[nextOut++] = (packet, now, 0);
            }
            if (flying.Count == 0)
                return;

            foreach (var (number, (packet, due, tries)) in flying.ToArray())
            {
                if (due > now)
                    continue;
                flying[number] = (packet, now + Math.Min(1000, 150 << Math.Min(tries, 3)), tries + 1);
                send(packet);
            }
        }
    }

    /// <exception cref="InvalidDataException">The message is longer than any that is sent.</exception>
    public void Receive(ReadOnlySpan<byte> packet)
    {
        switch (packet[0])
        {
            case Receipt when packet.Length == 9:
                Confirm(BinaryPrimitives.ReadUInt32BigEndian(packet[1..]), BinaryPrimitives.ReadUInt32BigEndian(packet[5..]));
                break;
            case Reliable when packet.Length >= ReliableHead:
                ReceiveReliable(packet);
                break;
            case Loose when packet.Length >= LooseHead:
                ReceiveLoose(packet);
                break;
        }
    }

    /// <param name="below">All before this one have arrived.</param>
    void Confirm(uint below, uint number)
    {
        lock (gate)
        {
            flying.Remove(number);
            while (flying.Count > 0 && flying.First().Key is var first && first < below)
                flying.Remove(first);
        }
    }

    void ReceiveReliable(ReadOnlySpan<byte> packet)
    {
        var number = BinaryPrimitives.ReadUInt32BigEndian(packet[2..]);
        if (number >= nextIn + 4 * Window)
            return;
        if (number >= nextIn)
            early[number] = packet.ToArray();

        while (early.Remove(nextIn, out var next))
        {
            nextIn++;
            whole.Write(next, ReliableHead, next.Length - ReliableHead);
            if (whole.Length > MostBytes)
                throw new InvalidDataException("The message is too long.");
            if ((next[1] & IsLast) == 0)
                continue;
            received(whole.ToArray(), (next[1] & IsText) != 0);
            whole.SetLength(0);
        }

        var receipt = new byte[9];
        receipt[0] = Receipt;
        BinaryPrimitives.WriteUInt32BigEndian(receipt.AsSpan(1), nextIn);
        BinaryPrimitives.WriteUInt32BigEndian(receipt.AsSpan(5), number);
        send(receipt);
    }

    void ReceiveLoose(ReadOnlySpan<byte> packet)
    {
        var id = BinaryPrimitives.ReadUInt32BigEndian(packet[2..]);
        int part = BinaryPrimitives.ReadUInt16BigEndian(packet[6..]);
        int count = BinaryPrimitives.ReadUInt16BigEndian(packet[8..]);
        if (part >= count || count > MostBytes / Chunk + 1)
            return;

        if (!unfinished.TryGetValue(id, out var message))
            message = (new byte[]?[count], 0);
        if (message.Parts.Length != count || message.Parts[part] != null)
            return;

        message.Parts[part] = packet[LooseHead..].ToArray();
        message.Have++;
        unfinished[id] = message;
        if (message.Have == count)
        {
            unfinished.Remove(id);
            received([.. message.Parts.SelectMany(p => p!)], (packet[1] & IsText) != 0);
        }
        else if (unfinished.Count > MostUnfinished)
        {
            // A part was lost, and so the message is.
            unfinished.Remove(unfinished.First().Key);
        }
    }
}
