namespace Frolix.Engine;

/// <summary>
/// Keeps the sum of many sounds below full scale by turning it down for a moment.
/// It gives each block out one block late, so that the volume is already down when a peak arrives.
/// </summary>
sealed class Limiter
{
    const float Ceiling = .97f;

    /// <summary>What the volume regains in one block: all of 6 dB in about 0.2 s.</summary>
    const float Recovery = .0035f;

    readonly float[] waiting = new float[Voice.Block * 2];
    float gain = 1, waitingNeed = 1;

    /// <summary>Takes a block in and puts the one before in its place.</summary>
    public void Process(Span<float> block)
    {
        var peak = 0f;
        foreach (var sample in block)
            peak = Math.Max(peak, Math.Abs(sample));
        var need = peak > Ceiling ? Ceiling / peak : 1;

        var next = Math.Min(Math.Min(need, waitingNeed), gain + Recovery);
        var slope = (next - gain) / Voice.Block;
        for (var i = 0; i < block.Length; i++)
            (block[i], waiting[i]) = (waiting[i] * (gain + slope * (i / 2 + 1)), block[i]);
        gain = next;
        waitingNeed = need;
    }
}
