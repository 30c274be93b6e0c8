using System.Numerics;
using Frolix.Engine;

namespace Frolix.Games.Mastermind;

/// <summary>A column of four slots between a head and a foot. The guesses and the hidden code look like this.</summary>
abstract class MMColumn : Widget
{
    /// <summary>The foot's height includes the line above it.</summary>
    protected const float HeadHeight = 72, FootHeight = 152;

    const float MaxBeadSize = 92;

    protected override bool IsDrawn => false;

    protected float SlotDistance => (Size.Y - HeadHeight - FootHeight) / MMCode.Length;

    /// <summary>As large as the column allows.</summary>
    protected float BeadSize => Math.Min(MaxBeadSize, Math.Min(SlotDistance * .84f, Size.X * .82f));

    /// <summary>The middle of a slot, from the column's middle.</summary>
    protected Vector2 PositionOf(int slot) => new(0, Size.Y / 2 - HeadHeight - SlotDistance * (slot + .5f) + 4);

    protected void ArrangeEnds(Widget head, Widget foot)
    {
        var headSize = head is Label ? new Vector2(Size.X, 60) : new Vector2(head.Width, head.Height);
        PlaceChild(head, new Vector2(0, Size.Y / 2 - HeadHeight / 2 - 4), headSize);
        var footSize = foot is Label ? new Vector2(Size.X - 16, 60) : new Vector2(foot.Width, foot.Height);
        PlaceChild(foot, new Vector2(0, FootHeight / 2 - 8 - Size.Y / 2), footSize);
    }
}
