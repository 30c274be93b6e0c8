using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using Frolix.Engine;
using Frolix.Wire;
using Org.BouncyCastle.Tls;

namespace Frolix.Voice;

/// <summary>What callers tell each other through the server before they trust each other.</summary>
sealed class CallIntroduction
{
    /// <summary>Of the certificate that the caller will show.</summary>
    public string fingerprint = "";

    /// <summary>With these the other one's path checks are signed.</summary>
    public string user = "", key = "";

    /// <summary>Addresses at which the caller may be reached directly.</summary>
    public List<string> ways = [];
}

/// <summary>
/// One other caller. A sealed line to each carries voice and messages; its datagrams go straight to the other one, or by way
/// of the server while no direct way is known.
/// </summary>
sealed class CallPeer(NetCall call, ushort number) : DatagramTransport
{
    public const int MaxIntroducedAddresses = 16;

    const byte VoicePacket = 1, KeepAlivePacket = 5;
    const int MaxSentSize = 1200, MaxReceivedSize = 1500, ReceiveTimeout = 50;

    /// <summary>Milliseconds after which a silent line says that it is there, and after which one that doesn't is made anew.</summary>
    const double KeepAliveInterval = 2000, KeepAliveTimeout = 9000;

    readonly BlockingCollection<byte[]> inbox = new(256);
    CallMessages? messages;
    DtlsTransport? connection;
    MemoryStream? handshakeDatagrams;
    byte[]? fingerprint;
    volatile bool isClosed;
    double lastSent;

    public ushort Number => number;

    /// <summary>With these the other one signs its path checks.</summary>
    public string StunUser { get; } = Convert.ToHexString(RandomNumberGenerator.GetBytes(6));

    public byte[] StunKey { get; } = RandomNumberGenerator.GetBytes(16);

    public string RemoteStunUser { get; private set; } = "";

    public byte[]? RemoteStunKey { get; private set; }

    public ConcurrentDictionary<IPEndPoint, AddressCheck> Addresses { get; } = new();

    /// <summary>The direct way; null while there is none.</summary>
    public volatile IPEndPoint? Way;

    public double MetAt { get; } = call.Time.Now;

    /// <summary>When this caller was last introduced to the other one.</summary>
    public double IntroducedAt { get; set; }

    public JitterBuffer VoiceBuffer { get; } = new();

    /// <summary>Voices go both ways.</summary>
    public volatile bool IsIn;

    public volatile float Volume = 1;

    /// <summary>What is heard now; only the sound's own thread uses it.</summary>
    public CallSpeech Speech { get; } = new();

    public bool IsConnected => connection != null && !isClosed;

    /// <summary>The other one has said who it is. Later on it may only tell more ways.</summary>
    public void AcceptIntroduction(CallIntroduction introduction)
    {
        foreach (var text in introduction.ways.Take(MaxIntroducedAddresses))
            if (Addresses.Count < MaxIntroducedAddresses && IPEndPoint.TryParse(text, out var address) && NetCall.IsUsable(address))
                Addresses.TryAdd(NetCall.ToIPv6(address), new());
        if (fingerprint != null
            || introduction.fingerprint.Length != 64
            || introduction.key.Length != 32
            || introduction.user.Length != 12)
        {
            return;
        }

        try
        {
            // All three, or none where one can't be read.
            (fingerprint, RemoteStunKey, RemoteStunUser) =
                (Convert.FromHexString(introduction.fingerprint), Convert.FromHexString(introduction.key), introduction.user);
        }
        catch (FormatException)
        {
            return;
        }
        new Thread(KeepConnected) { IsBackground = true, Name = "call" }.Start();
    }

    public void AddReceived(byte[] datagram) => inbox.TryAdd(datagram);

    public void Send(ReadOnlySpan<byte> message, bool isText, bool reliable)
    {
        if (IsConnected)
            messages?.Send(message, isText, reliable);
    }

    public void SendVoice(uint frame, ReadOnlySpan<byte> opus)
    {
        if (!IsIn || !IsConnected)
            return;
        var packet = new byte[5 + opus.Length];
        packet[0] = VoicePacket;
        BinaryPrimitives.WriteUInt32BigEndian(packet.AsSpan(1), frame);
        opus.CopyTo(packet.AsSpan(5));
        SendEncrypted(packet);
    }

    void KeepConnected()
    {
        for (var pause = 500; !isClosed; pause = Math.Min(8000, pause * 2))
        {
            try
            {
                ConnectAndReceive();
            }
            catch (TlsFatalAlert e)
                when (e.AlertDescription is AlertDescription.bad_certificate or AlertDescription.certificate_required)
            {
                Log.Error($"Caller {number} is not who was announced.");
                return;
            }
            catch (Exception e) when (isClosed || e is IOException or InvalidDataException or InvalidOperationException)
            {
                if (!isClosed)
                    Log.Warning($"The line to caller {number}: {e.Message}");
            }
            catch (Exception e)
            {
                // A thread that throws would end the app, and what the other one sends must not do that.
                Log.Error($"The line to caller {number}: {e}");
            }
            connection = null;
            call.WaitForEnd(pause);
        }
    }

    /// <summary>Opens the line and takes what comes, until it breaks.</summary>
    void ConnectAndReceive()
    {
        DtlsTransport opened;
        handshakeDatagrams = new();
        try
        {
            opened = call.Identity.Connect(this, call.Number > number, fingerprint!);
        }
        finally
        {
            Flush();
            handshakeDatagrams = null;
        }

        messages = new(call.Time, SendEncrypted, (data, isText) => call.Report(isText
            ? new(CallEventKind.Message, number, Encoding.UTF8.GetString(data))
            : new(CallEventKind.DataMessage, number, Data: data)));
        connection = opened;
        call.Report(new(CallEventKind.CallAccepted, number, Convert.ToHexString(fingerprint!)));

        var packet = new byte[MaxReceivedSize];
        var lastReceivedAt = call.Time.Now;
        while (!isClosed)
        {
            var length = opened.Receive(packet, 0, packet.Length, ReceiveTimeout);
            var now = call.Time.Now;
            if (length > 0)
                lastReceivedAt = now;
            else if (now - lastReceivedAt > KeepAliveTimeout)
                throw new IOException("nothing comes any more");

            if (length > 5 && packet[0] == VoicePacket)
            {
                if (IsIn)
                    VoiceBuffer.Put(BinaryPrimitives.ReadUInt32BigEndian(packet.AsSpan(1)), packet.AsSpan(5, length - 5), now);
            }
            else if (length > 0)
            {
                messages.Receive(packet.AsSpan(0, length));
            }

            messages.Tick();
            if (now - lastSent > KeepAliveInterval)
                SendEncrypted([KeepAlivePacket]);
        }
    }

    internal void SendEncrypted(byte[] packet)
    {
        try
        {
            lastSent = call.Time.Now;
            connection?.Send(packet, 0, packet.Length);
        }
        catch (IOException)
        {
            // The receiving side notices.
        }
    }

    // ---- what the sealed line stands on

    public int GetReceiveLimit() => MaxReceivedSize;

    public int GetSendLimit() => MaxSentSize;

    public int Receive(byte[] buffer, int offset, int length, int timeout) => Receive(buffer.AsSpan(offset, length), timeout);

    public int Receive(Span<byte> buffer, int timeout)
    {
        if (handshakeDatagrams != null)
            Flush();
        var hasDatagram = inbox.TryTake(out var datagram, timeout);
        if (isClosed)
            throw new IOException("the caller has left");
        if (!hasDatagram)
            return -1;

        var length = Math.Min(datagram!.Length, buffer.Length);
        datagram.AsSpan(0, length).CopyTo(buffer);
        return length;
    }

    public void Send(byte[] buffer, int offset, int length) => Send(buffer.AsSpan(offset, length));

    /// <summary>The parts of one step of the greeting must arrive in order, so they travel together.</summary>
    public void Send(ReadOnlySpan<byte> datagram)
    {
        if (handshakeDatagrams == null)
        {
            call.Send(this, datagram);
            return;
        }
        if (handshakeDatagrams.Length + datagram.Length > MaxSentSize)
            Flush();
        handshakeDatagrams.Write(datagram);
    }

    void Flush()
    {
        if (handshakeDatagrams!.Length > 0)
            call.Send(this, handshakeDatagrams.ToArray());
        handshakeDatagrams.SetLength(0);
    }

    public void Close()
    {
        isClosed = true;
        inbox.TryAdd([]);
    }
}

/// <summary>An address at which another caller may be reached; times in milliseconds, 0 for never.</summary>
sealed class AddressCheck
{
    public string Id { get; } = Stun.NewId();

    public double RequestedAt { get; set; }

    public double AnsweredAt { get; set; }
}
