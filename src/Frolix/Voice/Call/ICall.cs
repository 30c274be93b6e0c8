using Frolix.Engine;

namespace Frolix.Voice;

public enum CallEventKind
{
    /// <summary>The call listens at its address; with that in the text.</summary>
    WaitingForIncomingCall,
    CallAccepted,
    CallEnded,
    Message,
    DataMessage,

    /// <summary>Somebody's sound was heard; with its loudness.</summary>
    AudioFrames,
    ConnectionFailed,
    ListeningFailed,
}

/// <param name="Connection">Whom it is about: a number that holds for this call.</param>
/// <param name="Text">The message or the trouble; for somebody who was accepted, the proven <see cref="ICall.Certificate"/>.</param>
/// <param name="Loudness">The mean of the absolute 16-bit samples, before any volume.</param>
public readonly record struct CallEvent(
    CallEventKind Kind, int Connection = ICall.WholeCall, string Text = "", byte[]? Data = null, float Loudness = 0);

/// <summary>
/// A conference: whoever listens at one address talks to everybody else there. Voices go only to and come only from those
/// who were let in; messages go to all. Everything but the construction happens on the main thread.
/// </summary>
public interface ICall : IDisposable
{
    const int WholeCall = 0;

    /// <summary>Raised by <see cref="Update"/>.</summary>
    event Action<CallEvent>? CallEvent;

    /// <summary>What this caller proves to everybody, and nobody else can prove; empty before the call listens.</summary>
    string Certificate { get; }

    /// <summary>Delivers what has happened; called once a frame.</summary>
    void Update();

    void Listen(string address);

    /// <param name="connection">To whom; everybody when <see cref="WholeCall"/>.</param>
    /// <param name="reliable">Arrives whole and in order. Otherwise it may be lost.</param>
    void Send(string text, bool reliable = true, int connection = WholeCall);

    void Send(byte[] data, bool reliable, int connection = WholeCall);

    /// <summary>Lets voices go both ways.</summary>
    void SetVoiceAllowed(int connection, bool isAllowed);

    /// <param name="volume">1 is as it was spoken.</param>
    void SetVolume(int connection, float volume);

    /// <summary>Sends nothing of what the microphone hears.</summary>
    bool IsMuted { set; }

    /// <summary>Why the others can't hear this caller, muted or not; null while the microphone has yet to say anything.</summary>
    MicrophoneError? Trouble { get; }

    /// <summary>This machine has nothing on which the others could be heard.</summary>
    bool HasNoSpeakers { get; }
}

/// <summary>Makes calls, and knows how this machine sounds.</summary>
public interface ICallFactory
{
    /// <param name="server">Host and port of the server where the callers meet.</param>
    /// <param name="audio">False for a call that carries messages only.</param>
    /// <returns>Null when no call can be made.</returns>
    ICall? Create(string server, bool audio);

    /// <summary>The others are heard from loudspeakers, which the microphone hears too. Without it they are in headphones.</summary>
    bool HasLoudspeaker { set; }
}

static class CallExtensions
{
    /// <summary>Makes a call and hears what happens in it; null when none can be made.</summary>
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
