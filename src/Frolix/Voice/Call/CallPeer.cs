using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using Frolix.Engine;
using Frolix.Wire;
using Org.BouncyCastle.Tls;

namespace Frolix.Voice;

/// <summary>The data that callers send each other through the server before their encrypted connection exists.</summary>
sealed class CallIntroduction
{
    /// <summary>The fingerprint of the caller's certificate.</summary>
    public string fingerprint = "";

    /// <summary>The receiver signs its address checks with this user name and key.</summary>
    public string user = "", key = "";

    /// <summary>Addresses at which the caller may be reached directly.</summary>
    public List<string> ways = [];
}

/// <summary>
/// Another caller, with an encrypted connection for voices and messages.
/// Datagrams are sent directly, or through the server while no direct address is known.
/// </summary>
sealed class CallPeer(NetCall call, ushort number) : DatagramTransport
{
    public const int MaxIntroducedAddresses = 16;

    const byte VoicePacket = 1, KeepAlivePacket = 5;
    const int MaxSentSize = 1200, MaxReceivedSize = 1500, ReceiveTimeout = 50;

    /// <summary>Milliseconds without a sent packet after which a keep-alive packet is sent.</summary>
    const double KeepAliveInterval = 2000;

    /// <summary>Milliseconds without a received packet after which the connection is opened again.</summary>
    const double KeepAliveTimeout = 9000;

    readonly BlockingCollection<byte[]> inbox = new(256);
    CallMessages? messages;
    DtlsTransport? connection;
    MemoryStream? handshakeDatagrams;
    byte[]? fingerprint;
    volatile bool isClosed;
    double lastSent;

    public ushort Number => number;

    /// <summary>The other caller signs its address checks with this user name and with <see cref="StunKey"/>.</summary>
    public string StunUser { get; } = Convert.ToHexString(RandomNumberGenerator.GetBytes(6));

    public byte[] StunKey { get; } = RandomNumberGenerator.GetBytes(16);

    public string RemoteStunUser { get; private set; } = "";

    public byte[]? RemoteStunKey { get; private set; }

    public ConcurrentDictionary<IPEndPoint, AddressCheck> Addresses { get; } = new();

    /// <summary>The address for direct datagrams. Null while none is known.</summary>
    public volatile IPEndPoint? DirectAddress;

    public double AddedAt { get; } = call.Time.Now;

    /// <summary>When the last introduction was sent to this caller.</summary>
    public double IntroducedAt { get; set; }

    public JitterBuffer VoiceBuffer { get; } = new();

    /// <summary>Whether voices are exchanged with this caller.</summary>
    public volatile bool IsVoiceAllowed;

    public volatile float Volume = 1;

    /// <summary>The voice that is being played. Apart from the loudness, only the speakers' thread uses it.</summary>
    public CallSpeech Speech { get; } = new();

    public bool IsConnected => connection != null && !isClosed;

    /// <summary>Starts the connection after the first valid introduction. Later introductions can only add addresses.</summary>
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
            // Sets all three, or none if one of them can't be read.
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
        if (!IsVoiceAllowed || !IsConnected)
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
                Log.Error($"Caller {number} has another certificate than announced.");
                return;
            }
            catch (Exception e) when (isClosed || e is IOException or InvalidDataException or InvalidOperationException)
            {
                if (!isClosed)
                    Log.Warning($"The connection to caller {number} has ended: {e.Message}");
            }
            catch (Exception e)
            {
                // An exception in this thread would end the app, and no other caller must be able to cause that.
                Log.Error($"The connection to caller {number} has failed: {e}");
            }
            connection = null;
            call.WaitForEnd(pause);
        }
    }

    /// <summary>Opens the connection, and receives packets until it breaks.</summary>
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
                throw new IOException("no packets arrive");

            if (length > 5 && packet[0] == VoicePacket)
            {
                if (IsVoiceAllowed)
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
            // The receiving thread detects the lost connection.
        }
    }

    // ---- the transport below the encrypted connection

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

    /// <summary>During the handshake, datagrams are combined, because the parts of one step must arrive in order.</summary>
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

/// <summary>The checks of an address at which another caller may be reached. Times are in milliseconds, 0 for never.</summary>
sealed class AddressCheck
{
    public string Id { get; } = Stun.NewId();

    public double RequestedAt { get; set; }

    public double AnsweredAt { get; set; }
}
