using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>Lets a widget glow while the player that it shows talks in the voice room.</summary>
/// <param name="uid">Returns the player's id.</param>
/// <param name="show">Called with the strength of the glow, from 0 to 1.</param>
public sealed class TalkingGlow(Func<string> uid, Action<float> show) : Component
{
    /// <summary>The fraction of the glow that is left after a sixtieth of a second.</summary>
    const float RemainingFraction = .9f;

    float strength;

    /// <summary>The strength in the next frame.</summary>
    public static float Next(float strength, bool talks) =>
        (talks ? 1 : strength) * MathF.Pow(RemainingFraction, Clocks.UnscaledDelta * 60);

    protected override void OnStep()
    {
        var next = RemoteManager.Instance is { connected: true } call ? Next(strength, call.Talking(uid())) : 0;
        if (next < .01f)
            next = 0;
        if (next == strength)
            return;
        strength = next;
        show(next);
    }
}
