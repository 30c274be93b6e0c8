using Frolix.Engine;

namespace Frolix.Voice;

public enum CallEventKind
{
    /// <summary>The call listens at the address in <see cref="CallEvent.Text"/>.</summary>
    WaitingForIncomingCall,
    CallAccepted,
    CallEnded,
    Message,
    DataMessage,

    /// <summary>A caller was heard, with the loudness in <see cref="CallEvent.Loudness"/>.</summary>
    AudioFrames,
    ConnectionFailed,
    ListeningFailed,
}

/// <param name="Connection">The number of the caller in this call.</param>
/// <param name="Text">The message or the error. For an accepted caller, the proven <see cref="ICall.Certificate"/>.</param>
/// <param name="Loudness">The mean of the absolute 16-bit samples, before the volume is applied.</param>
public readonly record struct CallEvent(
    CallEventKind Kind, int Connection = ICall.WholeCall, string Text = "", byte[]? Data = null, float Loudness = 0);

/// <summary>
/// A call between all callers who listen at the same address.
/// Messages reach all of them, but voices are exchanged only with allowed callers.
/// After the constructor, all members are used on the main thread.
/// </summary>
public interface ICall : IDisposable
{
    const int WholeCall = 0;

    /// <summary>Raised by <see cref="Update"/>.</summary>
    event Action<CallEvent>? CallEvent;

    /// <summary>The certificate of this caller, which no other caller can prove. Empty before the call listens.</summary>
    string Certificate { get; }

    /// <summary>Raises the events since the last frame. Called once a frame.</summary>
    void Update();

    void Listen(string address);

    /// <param name="connection">The receiver. <see cref="WholeCall"/> for all callers.</param>
    /// <param name="reliable">Whether the message must arrive, complete and in order. Otherwise it may be lost.</param>
    void Send(string text, bool reliable = true, int connection = WholeCall);

    void Send(byte[] data, bool reliable, int connection = WholeCall);

    /// <summary>Allows voices in both directions, or none.</summary>
    void SetVoiceAllowed(int connection, bool isAllowed);

    /// <param name="volume">1 is the original volume.</param>
    void SetVolume(int connection, float volume);

    /// <summary>Whether the microphone's sound isn't sent.</summary>
    bool IsMuted { set; }

    /// <summary>
    /// Why the others can't hear this caller, apart from <see cref="IsMuted"/>.
    /// Null while it is unknown whether the microphone works.
    /// </summary>
    MicrophoneError? Trouble { get; }

    /// <summary>Whether this device has no speakers or headphones.</summary>
    bool HasNoSpeakers { get; }
}

/// <summary>Creates calls that use the sound devices of this player.</summary>
public interface ICallFactory
{
    /// <param name="server">Host and port of the server where the callers meet.</param>
    /// <param name="audio">False for a call that carries messages only.</param>
    /// <returns>Null if no call can be created.</returns>
    ICall? Create(string server, bool audio);

    /// <summary>
    /// Whether the others are heard from loudspeakers, which the microphone records too, and not from headphones.
    /// </summary>
    bool HasLoudspeaker { set; }
}

static class CallExtensions
{
    /// <summary>Creates a call and subscribes to its events. Null if no call can be created.</summary>
    public static ICall? Begin(this ICallFactory calls, string server, bool audio, Action<CallEvent> onEvent)
    {
        Log.Info("Setting up ...");
        if (calls.Create(server, audio) is not { } call)
        {
            Log.Error("Failed to create the call");
            return null;
        }
        Log.Info("Call created!");
        call.CallEvent += onEvent;
        return call;
    }

    public static void End(ref ICall? call)
    {
        if (call == null)
            return;
        Log.Info("Destroying call!");
        call.Dispose();
        call = null;
        Log.Info("Call destroyed");
    }
}
