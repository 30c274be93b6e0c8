using Frolix.Engine;

namespace Frolix.Voice;

/// <summary>Part of whatever shows a player: lets it glow while they talk in the voice room.</summary>
/// <param name="uid">Whose voice.</param>
/// <param name="show">Gets the strength, from 0 to 1.</param>
public sealed class TalkingGlow(Func<string> uid, Action<float> show) : Component
{
    /// <summary>The share of the way to darkness that is left after a sixtieth of a second.</summary>
    const float Left = .9f;

    float strength;

    /// <summary>The next frame's strength.</summary>
    public static float Next(float strength, bool talks) => (talks ? 1 : strength) * MathF.Pow(Left, Clocks.UnscaledDelta * 60);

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
