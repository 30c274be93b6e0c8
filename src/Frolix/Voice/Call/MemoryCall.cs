using System.Buffers.Binary;
using System.Text;
using Frolix.Engine;
using Frolix.Server;
using Frolix.Server.Calls;
using Frolix.Wire;

namespace Frolix.Voice;

/// <summary>Creates calls between players in one process, without sound. <see cref="Speak"/> simulates a voice.</summary>
/// <param name="network">The network where the callers meet.</param>
public sealed class MemoryCallFactory(MemoryNetwork network) : ICallFactory
{
    MemoryCall? current;

    public bool HasLoudspeaker { get; set; }

    /// <summary>The state of this player's microphone and speakers.</summary>
    public (MicrophoneError? Microphone, bool IsSilent) Devices { get; set; } = (MicrophoneError.None, false);

    /// <summary>Simulates this player's voice for the callers who may hear it.</summary>
    public void Speak(float loudness) => current?.Speak(loudness);

    public ICall Create(string server, bool audio)
    {
        var call = new MemoryCall(network, server, this);
        if (audio)
            current = call;
        return call;
    }
}

sealed class MemoryCall(MemoryNetwork network, string server = "", MemoryCallFactory? factory = null) : ICall
{
    enum Kind : byte { Text, Data, Voice }

    readonly Queue<CallEvent> events = new();
    readonly HashSet<ushort> others = [], allowedVoices = [];
    CallMember? member;
    bool isDisposed;

    public event Action<CallEvent>? CallEvent;

    /// <summary>The number that the network assigns.</summary>
    public string Certificate => member == null ? "" : $"{member.Number}";

    public bool IsMuted { get; set; }

    public MicrophoneError? Trouble => factory?.Devices.Microphone;

    public bool HasNoSpeakers => factory?.Devices.IsSilent == true;

    public void Update()
    {
        while (events.TryDequeue(out var callEvent))
            CallEvent?.Invoke(callEvent);
    }

    public void Listen(string address)
    {
        member = network.JoinCall(address, Receive, server);
        events.Enqueue(member == null
            ? new(CallEventKind.ListeningFailed, Text: "refused")
            : new(CallEventKind.WaitingForIncomingCall, Text: address));
    }

    public void Send(string text, bool reliable, int connection) => Send(Kind.Text, Encoding.UTF8.GetBytes(text), connection);

    public void Send(byte[] data, bool reliable, int connection) => Send(Kind.Data, data, connection);

    public void SetVoiceAllowed(int connection, bool isAllowed)
    {
        if (isAllowed)
            allowedVoices.Add((ushort)connection);
        else
            allowedVoices.Remove((ushort)connection);
    }

    public void SetVolume(int connection, float volume) { }

    public void Speak(float loudness)
    {
        if (IsMuted)
            return;
        var voice = new byte[4];
        BinaryPrimitives.WriteSingleBigEndian(voice, loudness);
        foreach (var other in allowedVoices)
            Send(Kind.Voice, voice, other);
    }

    void Send(Kind kind, byte[] data, int connection)
    {
        foreach (var other in others)
            if (connection == ICall.WholeCall || connection == other)
                member?.PassOn([(byte)(other >> 8), (byte)other, (byte)kind, .. data]);
    }

    void Receive(byte[] frame)
    {
        if (isDisposed)
            return;
        if (frame.Length == 0)
        {
            events.Enqueue(new(CallEventKind.ConnectionFailed, Text: ConnectionErrors.Cut));
            return;
        }

        var from = BinaryPrimitives.ReadUInt16BigEndian(frame);
        if (from == 0)
            HandleNotice((CallNotice)frame[2], frame.AsSpan(3));
        else if ((Kind)frame[2] == Kind.Text)
            events.Enqueue(new(CallEventKind.Message, from, Encoding.UTF8.GetString(frame, 3, frame.Length - 3)));
        else if ((Kind)frame[2] == Kind.Data)
            events.Enqueue(new(CallEventKind.DataMessage, from, Data: frame[3..]));
        else if (allowedVoices.Contains(from))
            events.Enqueue(new(CallEventKind.AudioFrames, from, Loudness: BinaryPrimitives.ReadSingleBigEndian(frame.AsSpan(3))));
    }

    void HandleNotice(CallNotice notice, ReadOnlySpan<byte> numbers)
    {
        for (var i = notice == CallNotice.Listening ? 2 : 0; i < numbers.Length; i += 2)
        {
            var other = BinaryPrimitives.ReadUInt16BigEndian(numbers[i..]);
            if (notice == CallNotice.Left)
            {
                others.Remove(other);
                events.Enqueue(new(CallEventKind.CallEnded, other));
            }
            else
            {
                others.Add(other);
                events.Enqueue(new(CallEventKind.CallAccepted, other, $"{other}"));
            }
        }
    }

    public void Dispose()
    {
        isDisposed = true;
        member?.Leave();
    }
}
