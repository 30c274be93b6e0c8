using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Server.Calls;
using Frolix.Wire;

namespace Frolix.Voice;

/// <summary>A call over the network. The callers meet at the room server, and then exchange encrypted datagrams.</summary>
sealed partial class NetCall : ICall
{
    /// <summary>The first byte of an introduction. Encrypted datagrams begin with 20 or more.</summary>
    const byte IntroductionFrame = 0;
    const int MaxWaitingFrames = 512;

    readonly string server;
    readonly Platform app = Platform.Current;
    readonly TimeProvider clock = Clocks.AppTimeProvider;
    readonly CallSound? sound;
    readonly ConcurrentDictionary<ushort, CallPeer> peers = new();
    readonly ConcurrentQueue<CallEvent> events = new();
    readonly CancellationTokenSource cancellation = new();
    readonly ManualResetEventSlim ended = new();
    readonly Channel<byte[]> outbox = Channel.CreateBounded<byte[]>(MaxWaitingFrames);

    /// <param name="audio">False for a call without voices.</param>
    public NetCall(string server, string stun, bool audio)
    {
        this.server = server;
        this.stunServer = stun;
        Time = new(clock);
        if (audio)
            sound = new(this, app);
    }

    public event Action<CallEvent>? CallEvent;

    internal CallTime Time { get; }

    /// <summary>How long the server may be silent before the connection counts as lost.</summary>
    internal TimeSpan ServerTimeout { get; init; } = TimeSpan.FromSeconds(6);

    internal CallIdentity Identity { get; private set; } = null!;

    public string Certificate => Identity?.Fingerprint ?? "";

    /// <summary>The number of this caller in the call.</summary>
    internal ushort Number { get; private set; }

    internal ICollection<CallPeer> Peers => peers.Values;

    public bool IsMuted
    {
        set => sound?.IsMuted = value;
    }

    public MicrophoneError? Trouble => sound == null ? MicrophoneError.None : sound.Trouble;

    public bool HasNoSpeakers => sound?.HasNoSpeakers == true;

    public bool HasLoudspeaker
    {
        set => sound?.HasLoudspeaker = value;
    }

    public void Update()
    {
        while (events.TryDequeue(out var callEvent))
            CallEvent?.Invoke(callEvent);
        sound?.Update(loudness => CallEvent?.Invoke(loudness));
    }

    public void Listen(string address) => Task.Run(() => ListenAsync(address));

    public void Send(string text, bool reliable, int connection) => Send(Encoding.UTF8.GetBytes(text), true, reliable, connection);

    public void Send(byte[] data, bool reliable, int connection) => Send(data, false, reliable, connection);

    void Send(byte[] message, bool text, bool reliable, int connection)
    {
        foreach (var peer in Peers)
            if (connection == ICall.WholeCall || connection == peer.Number)
                peer.Send(message, text, reliable);
    }

    public void SetVoiceAllowed(int connection, bool isAllowed)
    {
        if (peers.TryGetValue((ushort)connection, out var peer))
            peer.IsVoiceAllowed = isAllowed;
    }

    public void SetVolume(int connection, float volume)
    {
        if (peers.TryGetValue((ushort)connection, out var peer))
            peer.Volume = volume;
    }

    internal void Report(CallEvent callEvent)
    {
        events.Enqueue(callEvent);
        app.Post(static () => { });
    }

    /// <summary>Waits until the call ends. False if it hasn't ended after these milliseconds.</summary>
    internal bool WaitForEnd(int milliseconds) => ended.Wait(milliseconds);

    public void Dispose()
    {
        sound?.Dispose();
        cancellation.Cancel();
        ended.Set();
        foreach (var peer in Peers)
            peer.Close();
        udp?.Dispose();
    }

    // ---- meeting the others

    async Task ListenAsync(string address)
    {
        var isListening = false;
        try
        {
            using var socket = new ClientWebSocket();
            socket.Options.Proxy = null;
            socket.Options.KeepAliveInterval = TimeSpan.FromSeconds(3);
            socket.Options.KeepAliveTimeout = ServerTimeout;
            await socket.ConnectAsync(new Uri($"ws://{server}/conferenceapp"), cancellation.Token);

            Identity = new(clock.GetUtcNow());
            OpenUdpSocket();
            await socket.SendAsync(Encoding.UTF8.GetBytes(address), WebSocketMessageType.Text, true, cancellation.Token);
            ForwardAsync(socket).Forget();

            var buffer = new byte[CallStore.MaxFrame];
            while (true)
            {
                var length = 0;
                ValueWebSocketReceiveResult part;
                do
                {
                    part = await socket.ReceiveAsync(buffer.AsMemory(length), cancellation.Token);
                    length += part.Count;
                }
                while (!part.EndOfMessage && length < buffer.Length);
                if (part.MessageType != WebSocketMessageType.Binary || !part.EndOfMessage)
                    throw new WebSocketException("The server has ended the call.");

                if (length < 3)
                    continue;
                var from = BinaryPrimitives.ReadUInt16BigEndian(buffer);
                if (from != 0)
                {
                    Receive(from, buffer.AsSpan(2, length - 2));
                }
                else if (HandleNotice(buffer.AsSpan(2, length - 2)) && !isListening)
                {
                    isListening = true;
                    Report(new(CallEventKind.WaitingForIncomingCall, Text: address));
                }
            }
        }
        catch (Exception e)
        {
            if (!cancellation.IsCancellationRequested)
            {
                var kind = isListening ? CallEventKind.ConnectionFailed : CallEventKind.ListeningFailed;
                Report(new(kind, Text: ConnectionErrors.Describe(e)));
            }
        }
        finally
        {
            // The call may have ended while the UDP socket was being opened.
            if (cancellation.IsCancellationRequested)
                udp?.Dispose();
        }
    }

    async Task ForwardAsync(ClientWebSocket socket)
    {
        try
        {
            await foreach (var frame in outbox.Reader.ReadAllAsync(cancellation.Token))
                await socket.SendAsync(frame, WebSocketMessageType.Binary, true, cancellation.Token);
        }
        catch (Exception e)
            when (e is WebSocketException or OperationCanceledException or ObjectDisposedException or InvalidOperationException)
        {
            // The loop that reads from the socket detects the lost connection too.
        }
    }

    /// <summary>Adds or removes other callers. True if this caller now listens.</summary>
    bool HandleNotice(ReadOnlySpan<byte> notice)
    {
        var numbers = new ushort[(notice.Length - 1) / 2];
        for (var i = 0; i < numbers.Length; i++)
            numbers[i] = BinaryPrimitives.ReadUInt16BigEndian(notice[(1 + 2 * i)..]);
        switch ((CallNotice)notice[0])
        {
            case CallNotice.Listening when numbers.Length > 0:
                Number = numbers[0];
                foreach (var other in numbers[1..])
                    AddPeer(other);
                return true;
            case CallNotice.Joined when numbers.Length == 1:
                AddPeer(numbers[0]);
                break;
            case CallNotice.Left when numbers.Length == 1 && peers.TryRemove(numbers[0], out var gone):
                gone.Close();
                foreach (var (address, _) in senders.Where(sender => sender.Value == gone))
                    senders.TryRemove(address, out _);
                Report(new(CallEventKind.CallEnded, gone.Number));
                break;
        }
        return false;
    }

    void AddPeer(ushort number)
    {
        if (peers.Count >= CallStore.MaxMembers || !peers.TryAdd(number, new(this, number)))
            return;
        SendIntroduction(peers[number]);
    }

    void SendIntroduction(CallPeer peer)
    {
        peer.IntroducedAt = Time.Now;
        var introduction = new CallIntroduction
        {
            fingerprint = Identity.Fingerprint,
            user = peer.StunUser,
            key = Convert.ToHexString(peer.StunKey),
            ways = OwnAddresses,
        };
        Relay(peer.Number, [IntroductionFrame, .. Encoding.UTF8.GetBytes(Json.Write(introduction))]);
    }

    void Receive(ushort from, ReadOnlySpan<byte> frame)
    {
        if (!peers.TryGetValue(from, out var peer))
            return;
        if (frame[0] != IntroductionFrame)
            peer.AddReceived(frame.ToArray());
        else if (Json.TryRead<CallIntroduction>(Encoding.UTF8.GetString(frame[1..]), out var introduction))
            peer.AcceptIntroduction(introduction);
    }

    void Relay(ushort to, ReadOnlySpan<byte> data)
    {
        var frame = new byte[2 + data.Length];
        BinaryPrimitives.WriteUInt16BigEndian(frame, to);
        data.CopyTo(frame.AsSpan(2));
        outbox.Writer.TryWrite(frame);
    }
}
