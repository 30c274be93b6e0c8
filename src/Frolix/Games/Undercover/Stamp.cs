using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>A role, stamped across the chest in a player's picture: the face stays seen.</summary>
sealed class Stamp : Widget
{
    /// <summary>How high it may be, and its width by its height.</summary>
    const float MinHeight = 50, MaxHeight = 104, AspectRatio = 4.1f;

    /// <summary>The room that the role's sign takes before the name, by the height.</summary>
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

    /// <summary>The size and the place of its middle in a picture, from the picture's own. A face ends above the lowest quarter.</summary>
    public static (Vector2 Position, Vector2 Size) PlacementIn(Vector2 pictureSize)
    {
        var height = Math.Clamp(pictureSize.Y * .25f, MinHeight, MaxHeight);
        return (new Vector2(0, (height - pictureSize.Y) / 2), new Vector2(Math.Min(pictureSize.X, height * AspectRatio), height));
    }

    /// <summary>Comes down on the picture.</summary>
    /// <param name="playSound">Of several at once one is heard.</param>
    public void Slam(bool playSound = true)
    {
        Tween.Scale(this, new Vector2(2.6f), Vector2.One, Motion.Scene, ease: Ease.Pop).Play();
        Tween.Fade(this, 0, 1, Motion.Quick).Play();
        if (playSound)
            AudioSet.playSFX("card_push");
    }

    protected override void ArrangeChildren()
    {
        // On a narrow picture the name gets smaller: it is never cut.
        var size = Size.Y * .58f;
        var availableWidth = Size.X - Size.Y * (SignWidthRatio + .45f);
        var fullWidth = name.FitOnOneLine(size, float.PositiveInfinity).Width;
        name.FontSize = size * Math.Min(1, availableWidth / fullWidth);

        // Sign and name together stand in the middle.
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
        p.Frame(2 * lineWidth, 2 * lineWidth, Size.X - 4 * lineWidth, Size.Y - 4 * lineWidth, radius - lineWidth, Colours.Fade(Theme.White, .8f), lineWidth);
        p.Icon(RoleSign.IconOf(Role), signLeft + Size.Y * .27f, Size.Y / 2, Size.Y * .54f, Theme.White);
    }
}
