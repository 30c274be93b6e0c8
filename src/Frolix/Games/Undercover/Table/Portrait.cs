using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A picture with the name below it, or beside it where there is more width than height.</summary>
sealed class Portrait : Widget
{
    readonly Avatar picture = new();
    readonly Label name;

    public Portrait(PlayerFace player)
    {
        picture.Wear(player);
        Add(picture);
        Add(name = new Label { Text = player.Name, Heavy = true, Colour = Theme.Ink, MayBeCut = true });
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var isLying = Size.X > Size.Y;
        var side = Math.Min(Size.X, Size.Y);
        // In a list, a long name keeps away from the next picture.
        var rest = isLying ? Size - new Vector2(side + 2 * Theme.Gap3, 0) : Size with { Y = Size.Y - side };

        // A long name shrinks, but never below what can be read.
        name.FontSize = Math.Clamp(rest.Y * .7f, Theme.Body + 1, isLying ? Theme.Lead : Theme.H2);
        name.Align = isLying ? TextAlign.Left : TextAlign.Centre;
        PlaceChild(picture, new Vector2(side - Size.X, Size.Y - side) / 2, new Vector2(side));
        PlaceChild(name, new Vector2(isLying ? side / 2 : 0, (rest.Y - Size.Y) / 2), rest);
    }
}
