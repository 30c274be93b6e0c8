namespace Frolix.Engine;

/// <summary>
/// Keeps the sum of many sounds below full scale by turning it down for a moment.
/// The output is one block late, so that the volume is already lower when a peak arrives.
/// </summary>
sealed class Limiter
{
    const float Ceiling = .97f;

    /// <summary>How much the volume rises again in one block: 6 dB take about 0.2 s.</summary>
    const float RecoveryPerBlock = .0035f;

    readonly float[] lastBlock = new float[PlayingClip.Block * 2];
    float gain = 1, lastBlockGain = 1;

    /// <summary>Replaces the block by the previous one, and keeps the new one for the next call.</summary>
    public void Process(Span<float> block)
    {
        var peak = 0f;
        foreach (var sample in block)
            peak = Math.Max(peak, Math.Abs(sample));
        var blockGain = peak > Ceiling ? Ceiling / peak : 1;

        var nextGain = Math.Min(Math.Min(blockGain, lastBlockGain), gain + RecoveryPerBlock);
        var slope = (nextGain - gain) / PlayingClip.Block;
        for (var i = 0; i < block.Length; i++)
            (block[i], lastBlock[i]) = (lastBlock[i] * (gain + slope * (i / 2 + 1)), block[i]);
        gain = nextGain;
        lastBlockGain = blockGain;
    }
}
