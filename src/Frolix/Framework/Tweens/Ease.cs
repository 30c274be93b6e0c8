namespace Frolix.Framework;

/// <summary>Maps progress from 0 to 1 to another progress; it may leave that range on the way.</summary>
public delegate float Curve(float t);

/// <summary>The app's ways of moving.</summary>
public static class Ease
{
    public static readonly Curve Linear = t => t;

    /// <summary>Starts fast and settles: for things that move or take their place.</summary>
    public static readonly Curve Out = t => 1 - (1 - t) * (1 - t) * (1 - t);

    /// <summary>Starts slowly: for things that leave.</summary>
    public static readonly Curve In = t => t * t * t;

    /// <summary>Goes a little past the mark: for things that arrive, and for joy.</summary>
    public static readonly Curve Pop = t => 1 + 2.4f * MathF.Pow(t - 1, 3) + 1.4f * (t - 1) * (t - 1);

    /// <summary>There and back: 0 at both ends, 1 in the middle.</summary>
    public static readonly Curve Swell = t => MathF.Sin(MathF.PI * t);
}
