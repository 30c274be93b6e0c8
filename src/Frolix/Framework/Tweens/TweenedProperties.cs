namespace Frolix.Framework;

/// <summary>
/// The properties that a tweener changes.
/// If two tweeners change the same property, the one that was played later takes it over.
/// </summary>
[Flags]
public enum TweenedProperties
{
    /// <summary>The tweener only calls code.</summary>
    Nothing = 0,
    Place = 1,
    Shift = 2,
    Scale = 4,
    Rotation = 8,
    Alpha = 16,
    Colour = 32,
    Blend = 64,
    Gamma = 128,
    Visible = 256,
    /// <summary>For example the children of a grid, or the number on a label.</summary>
    Content = 512,
}
