namespace Frolix.Engine;

/// <summary>The destination of the mixed sound: a device that requests samples, or nothing.</summary>
public interface ISoundOutput : IDisposable
{
    /// <summary>Whether no device requests samples. The mixer then advances its sounds as time passes.</summary>
    bool IsSilent { get; }

    /// <summary>
    /// Called once, before the first sound. Must return immediately.
    /// Afterwards <paramref name="fill"/> can be called from any thread, but only from one at a time.
    /// It fills any number of interleaved stereo samples at 48 kHz.
    /// </summary>
    void Start(Action<Span<float>> fill);
}

/// <summary>An output without a device.</summary>
public sealed class SilentOutput : ISoundOutput
{
    public bool IsSilent => true;

    public void Start(Action<Span<float>> fill) { }

    public void Dispose() { }
}
