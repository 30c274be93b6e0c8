namespace Frolix.Framework;

/// <summary>What a tweener changes of its object. Of two that change the same, the one that was played later goes on.</summary>
[Flags]
public enum TweenedProperties
{
    /// <summary>Only what code does with it.</summary>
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
    /// <summary>What the object holds: the children of a grid, the number on a label.</summary>
    Content = 512,
}
