using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>A role, stamped across the chest in a player's picture: the face stays seen.</summary>
sealed class Stamp : Widget
{
    /// <summary>How high it may be, and its width by its height.</summary>
    const float Least = 50, Most = 104, Shape = 4.1f;

    /// <summary>The room that the role's sign takes before the name, by the height.</summary>
    const float Sign = .64f;

    readonly Label name;
    float left;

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
    public static (Vector2 At, Vector2 Size) Within(Vector2 picture)
    {
        var height = Math.Clamp(picture.Y * .25f, Least, Most);
        return (new Vector2(0, (height - picture.Y) / 2), new Vector2(Math.Min(picture.X, height * Shape), height));
    }

    /// <summary>Comes down on the picture.</summary>
    /// <param name="thuds">Of several at once one is heard.</param>
    public void Slam(bool thuds = true)
    {
        Tween.Scale(this, new Vector2(2.6f), Vector2.One, Motion.Scene, ease: Ease.Pop).Play();
        Tween.Fade(this, 0, 1, Motion.Quick).Play();
        if (thuds)
            AudioSet.playSFX("card_push");
    }

    protected override void ArrangeChildren()
    {
        // On a narrow picture the name gets smaller: it is never cut.
        var size = Size.Y * .58f;
        var room = Size.X - Size.Y * (Sign + .45f);
        var wanted = name.Shrunk(size, float.PositiveInfinity).Width;
        name.FontSize = size * Math.Min(1, room / wanted);

        // Sign and name together stand in the middle.
        var width = Math.Min(wanted + 1, room);
        left = (Size.X - width - Size.Y * Sign) / 2;
        PlaceChild(name, new Vector2(Size.Y * Sign / 2, 0), new Vector2(width, Size.Y));
    }

    protected override void Draw(Painter p)
    {
        var colour = RoleSign.ColourOf(Role);
        var radius = Size.Y * .24f;
        var line = Size.Y * .05f;
        p.Box(0, 0, Size.X, Size.Y, radius, colour);
        p.Frame(2 * line, 2 * line, Size.X - 4 * line, Size.Y - 4 * line, radius - line, Colours.Fade(Theme.White, .8f), line);
        p.Icon(RoleSign.IconOf(Role), left + Size.Y * .27f, Size.Y / 2, Size.Y * .54f, Theme.White);
    }
}
