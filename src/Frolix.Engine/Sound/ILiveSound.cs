namespace Frolix.Engine;

/// <summary>
/// Sound that is made while it is played, such as the voices of a call.
/// Called on the thread of the sound, which must not wait.
/// </summary>
public interface ILiveSound
{
    /// <summary>Adds itself to the next <see cref="Mixer.Block"/> frames of two samples.</summary>
    void MixInto(Span<float> block);

    /// <summary>Hears what the speakers get.</summary>
    void OnPlayed(ReadOnlySpan<float> block);
}
