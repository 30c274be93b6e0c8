namespace Frolix.Engine;

/// <summary>Where the sound goes: something that asks for samples, or nothing at all.</summary>
public interface ISoundOutput : IDisposable
{
    /// <summary>Nobody will ask for samples; the mixer then lets its sounds pass by the clock.</summary>
    bool IsSilent { get; }

    /// <summary>
    /// Called once, when the first sound is due; must return at once. From then on <paramref name="fill"/> may be called
    /// from any one thread, with room for any number of interleaved stereo samples at 48 kHz.
    /// </summary>
    void Start(Action<Span<float>> fill);
}

/// <summary>No sound.</summary>
public sealed class SilentOutput : ISoundOutput
{
    public bool IsSilent => true;

    public void Start(Action<Span<float>> fill) { }

    public void Dispose() { }
}
