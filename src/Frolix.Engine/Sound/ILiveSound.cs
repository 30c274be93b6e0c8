namespace Frolix.Engine;

/// <summary>
/// Sound that is made while it is played, such as the voices of a call.
/// The methods are called on the sound thread and must not wait.
/// </summary>
public interface ILiveSound
{
    /// <summary>Adds its samples to a block of <see cref="Mixer.Block"/> stereo frames.</summary>
    void MixInto(Span<float> block);

    /// <summary>Called with the finished block that the loudspeakers will play.</summary>
    void OnPlayed(ReadOnlySpan<float> block);
}
