namespace Frolix.Framework;

/// <summary>Maps a progress from 0 to 1 to another progress. The result may go beyond 0 and 1 on the way.</summary>
public delegate float Curve(float t);

/// <summary>The curves for the app's animations.</summary>
public static class Ease
{
    public static readonly Curve Linear = t => t;

    /// <summary>Starts fast and slows down. For things that move or arrive.</summary>
    public static readonly Curve Out = t => 1 - (1 - t) * (1 - t) * (1 - t);

    /// <summary>Starts slowly. For things that leave.</summary>
    public static readonly Curve In = t => t * t * t;

    /// <summary>Goes slightly beyond the target and back. For lively arrivals.</summary>
    public static readonly Curve Pop = t => 1 + 2.4f * MathF.Pow(t - 1, 3) + 1.4f * (t - 1) * (t - 1);

    /// <summary>Goes from 0 to 1 and back to 0.</summary>
    public static readonly Curve Swell = t => MathF.Sin(MathF.PI * t);
}
