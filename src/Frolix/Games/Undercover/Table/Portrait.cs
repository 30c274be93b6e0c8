using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A player's picture with the name below it. If there is more width than height, the name is beside it.</summary>
sealed class Portrait : Widget
{
    readonly Avatar picture = new();
    readonly Label name;

    public Portrait(PlayerFace player)
    {
        picture.ShowFace(player);
        Add(picture);
        Add(name = new Label { Text = player.Name, Heavy = true, Colour = Theme.Ink, AllowsTruncation = true });
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var isHorizontal = Size.X > Size.Y;
        var pictureSize = Math.Min(Size.X, Size.Y);
        // In a list, this gap separates a long name from the next picture.
        var nameSize = isHorizontal
            ? Size - new Vector2(pictureSize + 2 * Theme.Gap3, 0)
            : Size with { Y = Size.Y - pictureSize };

        // A long name shrinks to 80 %, and must still be readable.
        name.FontSize = Math.Clamp(nameSize.Y * .7f, Theme.Body + 1, isHorizontal ? Theme.Lead : Theme.H2);
        name.Align = isHorizontal ? TextAlign.Left : TextAlign.Centre;
        PlaceChild(picture, new Vector2(pictureSize - Size.X, Size.Y - pictureSize) / 2, new Vector2(pictureSize));
        PlaceChild(name, new Vector2(isHorizontal ? pictureSize / 2 : 0, (nameSize.Y - Size.Y) / 2), nameSize);
    }
}
