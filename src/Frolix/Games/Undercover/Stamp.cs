using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>A role that is stamped on a player's picture, low enough for the face to stay visible.</summary>
sealed class Stamp : Widget
{
    const float MinHeight = 50, MaxHeight = 104, AspectRatio = 4.1f;

    /// <summary>The width of the role's sign with its gap, in proportion to the height of the stamp.</summary>
    const float SignWidthRatio = .64f;

    readonly Label name;
    float signLeft;

    public Stamp(CoverGame.Role role)
    {
        Role = role;
        Rotation = 4;
        FadesAsOne = true;

        var key = role switch
        {
            CoverGame.Role.Normal => "Cover_Playing_normal",
            CoverGame.Role.Cover => "Cover_Playing_cover",
            _ => "Cover_Playing_white",
        };
        Add(name = new Label(key) { Heavy = true });
    }

    public CoverGame.Role Role { get; }

    /// <summary>
    /// The position of the stamp's middle, from the picture's middle, and the stamp's size.
    /// The stamp is at the lower edge, below the face.
    /// </summary>
    public static (Vector2 Position, Vector2 Size) PlacementIn(Vector2 pictureSize)
    {
        var height = Math.Clamp(pictureSize.Y * .25f, MinHeight, MaxHeight);
        return (new Vector2(0, (height - pictureSize.Y) / 2), new Vector2(Math.Min(pictureSize.X, height * AspectRatio), height));
    }

    /// <summary>Animates the stamp as it comes down on the picture.</summary>
    /// <param name="playSound">False if another stamp makes the sound.</param>
    public void Slam(bool playSound = true)
    {
        Tween.Scale(this, new Vector2(2.6f), Vector2.One, Motion.Scene, ease: Ease.Pop).Play();
        Tween.Fade(this, 0, 1, Motion.Quick).Play();
        if (playSound)
            AudioSet.playSFX("card_push");
    }

    protected override void ArrangeChildren()
    {
        // On a narrow picture, the name gets smaller instead of being cut.
        var size = Size.Y * .58f;
        var availableWidth = Size.X - Size.Y * (SignWidthRatio + .45f);
        var fullWidth = name.FitOnOneLine(size, float.PositiveInfinity).Width;
        name.FontSize = size * Math.Min(1, availableWidth / fullWidth);

        // The sign and the name are centred together.
        var width = Math.Min(fullWidth + 1, availableWidth);
        signLeft = (Size.X - width - Size.Y * SignWidthRatio) / 2;
        PlaceChild(name, new Vector2(Size.Y * SignWidthRatio / 2, 0), new Vector2(width, Size.Y));
    }

    protected override void Draw(Painter p)
    {
        var colour = RoleSign.ColourOf(Role);
        var radius = Size.Y * .24f;
        var lineWidth = Size.Y * .05f;
        p.Box(0, 0, Size.X, Size.Y, radius, colour);
        p.Frame(
            2 * lineWidth, 2 * lineWidth, Size.X - 4 * lineWidth, Size.Y - 4 * lineWidth, radius - lineWidth,
            Colours.Fade(Theme.White, .8f), lineWidth);
        p.Icon(RoleSign.IconOf(Role), signLeft + Size.Y * .27f, Size.Y / 2, Size.Y * .54f, Theme.White);
    }
}
