using System.Buffers.Binary;

namespace Frolix.Voice;

/// <summary>
/// Exchanges messages with another caller over datagrams that may be lost.
/// Reliable messages are repeated until they have arrived.
/// </summary>
/// <param name="send">Sends a packet to the other caller.</param>
/// <param name="onReceived">Called with each complete message, and whether it is text.</param>
sealed class CallMessages(CallTime time, Action<byte[]> send, Action<byte[], bool> onReceived)
{
    public const int MaxMessageSize = 4 << 20;

    const byte Unreliable = 2, Reliable = 3, Receipt = 4;
    const byte IsText = 1, IsLast = 2;
    const int ReliableHeaderSize = 6, UnreliableHeaderSize = 10, MaxPayloadSize = 1100;
    const int Window = 32, MaxWaitingPackets = 4 * MaxMessageSize / MaxPayloadSize, MaxUnfinished = 8;

    readonly Lock gate = new();
    readonly Queue<byte[]> waiting = new();
    readonly SortedDictionary<uint, (byte[] Packet, double Due, int Tries)> unconfirmed = [];
    readonly Dictionary<uint, byte[]> receivedEarly = [];
    readonly MemoryStream unfinishedReliable = new();
    readonly SortedDictionary<uint, (byte[]?[] Parts, int Have)> unfinishedUnreliable = [];
    uint nextSent, nextReceived, nextMessageId;

    public void Send(ReadOnlySpan<byte> message, bool isText, bool reliable)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(message.Length, MaxMessageSize);
        var count = Math.Max(1, (message.Length + MaxPayloadSize - 1) / MaxPayloadSize);
        lock (gate)
        {
            if (reliable && waiting.Count + count > MaxWaitingPackets)
                return; // the other caller receives nothing

            var id = nextMessageId++;
            for (var i = 0; i < count; i++)
            {
                var part = message.Slice(i * MaxPayloadSize, Math.Min(MaxPayloadSize, message.Length - i * MaxPayloadSize));
                var head = reliable ? ReliableHeaderSize : UnreliableHeaderSize;
                var packet = new byte[head + part.Length];
                packet[0] = reliable ? Reliable : Unreliable;
                packet[1] = (byte)((isText ? IsText : 0) | (i == count - 1 ? IsLast : 0));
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

    /// <summary>Sends waiting packets, and repeats packets that weren't confirmed. Call it about every 50 ms.</summary>
    public void Tick()
    {
        lock (gate)
        {
            var now = time.Now;
            while (waiting.Count > 0 && unconfirmed.Count < Window)
            {
                var packet = waiting.Dequeue();
                BinaryPrimitives.WriteUInt32BigEndian(packet.AsSpan(2), nextSent);
                unconfirmed[nextSent++] = (packet, now, 0);
            }
            if (unconfirmed.Count == 0)
                return;

            foreach (var (number, (packet, due, tries)) in unconfirmed.ToArray())
            {
                if (due > now)
                    continue;
                unconfirmed[number] = (packet, now + Math.Min(1000, 150 << Math.Min(tries, 3)), tries + 1);
                send(packet);
            }
        }
    }

    /// <exception cref="InvalidDataException">The message is larger than <see cref="MaxMessageSize"/>.</exception>
    public void Receive(ReadOnlySpan<byte> packet)
    {
        switch (packet[0])
        {
            case Receipt when packet.Length == 9:
                Confirm(BinaryPrimitives.ReadUInt32BigEndian(packet[1..]), BinaryPrimitives.ReadUInt32BigEndian(packet[5..]));
                break;
            case Reliable when packet.Length >= ReliableHeaderSize:
                ReceiveReliable(packet);
                break;
            case Unreliable when packet.Length >= UnreliableHeaderSize:
                ReceiveUnreliable(packet);
                break;
        }
    }

    /// <param name="firstMissing">All packets before this number have arrived.</param>
    void Confirm(uint firstMissing, uint number)
    {
        lock (gate)
        {
            unconfirmed.Remove(number);
            while (unconfirmed.Count > 0 && unconfirmed.First().Key is var first && first < firstMissing)
                unconfirmed.Remove(first);
        }
    }

    void ReceiveReliable(ReadOnlySpan<byte> packet)
    {
        var number = BinaryPrimitives.ReadUInt32BigEndian(packet[2..]);
        if (number >= nextReceived + 4 * Window)
            return;
        if (number >= nextReceived)
            receivedEarly[number] = packet.ToArray();

        while (receivedEarly.Remove(nextReceived, out var next))
        {
            nextReceived++;
            unfinishedReliable.Write(next, ReliableHeaderSize, next.Length - ReliableHeaderSize);
            if (unfinishedReliable.Length > MaxMessageSize)
                throw new InvalidDataException("The message is too long.");
            if ((next[1] & IsLast) == 0)
                continue;
            onReceived(unfinishedReliable.ToArray(), (next[1] & IsText) != 0);
            unfinishedReliable.SetLength(0);
        }

        var receipt = new byte[9];
        receipt[0] = Receipt;
        BinaryPrimitives.WriteUInt32BigEndian(receipt.AsSpan(1), nextReceived);
        BinaryPrimitives.WriteUInt32BigEndian(receipt.AsSpan(5), number);
        send(receipt);
    }

    void ReceiveUnreliable(ReadOnlySpan<byte> packet)
    {
        var id = BinaryPrimitives.ReadUInt32BigEndian(packet[2..]);
        int part = BinaryPrimitives.ReadUInt16BigEndian(packet[6..]);
        int count = BinaryPrimitives.ReadUInt16BigEndian(packet[8..]);
        if (part >= count || count > MaxMessageSize / MaxPayloadSize + 1)
            return;

        if (!unfinishedUnreliable.TryGetValue(id, out var message))
            message = (new byte[]?[count], 0);
        if (message.Parts.Length != count || message.Parts[part] != null)
            return;

        message.Parts[part] = packet[UnreliableHeaderSize..].ToArray();
        message.Have++;
        unfinishedUnreliable[id] = message;
        if (message.Have == count)
        {
            unfinishedUnreliable.Remove(id);
            onReceived([.. message.Parts.SelectMany(p => p!)], (packet[1] & IsText) != 0);
        }
        else if (unfinishedUnreliable.Count > MaxUnfinished)
        {
            // A part of the oldest message was probably lost.
            unfinishedUnreliable.Remove(unfinishedUnreliable.First().Key);
        }
    }
}
