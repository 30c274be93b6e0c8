using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>The 20 ms of a caller's voice that are being played.</summary>
sealed class CallSpeech
{
    const float VolumeSmoothing = .2f;

    readonly float[] sound = new float[JitterBuffer.Frame];
    int position = JitterBuffer.Frame;
    float gain = 1;
    bool isSpoken;

    /// <summary>
    /// The mean of the absolute 16-bit samples of the last 20 ms. -1 if nothing was heard since the last report.
    /// </summary>
    public float Loudness = -1;

    public void Add(Span<float> block, JitterBuffer voice, float volume, double now)
    {
        if (position == sound.Length)
        {
            position = 0;
            isSpoken = voice.Pull(sound, now);
            if (isSpoken)
                Interlocked.Exchange(ref Loudness, JitterBuffer.Loudness(sound) * 32768);
        }

        gain += (volume - gain) * VolumeSmoothing;
        if (isSpoken)
        {
            for (var i = 0; i < Mixer.Block; i++)
            {
                var sample = sound[position + i] * gain;
                block[2 * i] += sample;
                block[2 * i + 1] += sample;
            }
        }
        position += Mixer.Block;
    }
}
