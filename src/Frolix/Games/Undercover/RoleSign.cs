using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>The sign of a role, with its icon and colour.</summary>
sealed class RoleSign : Widget
{
    readonly CoverGame.Role role;

    public RoleSign(CoverGame.Role role, float size)
    {
        this.role = role;
        Width = Height = size;
    }

    public static string IconOf(CoverGame.Role role) => role switch
    {
        CoverGame.Role.Normal => "players",
        CoverGame.Role.Cover => "eye-off",
        _ => "blank",
    };

    public static SKColor ColourOf(CoverGame.Role role) => role switch
    {
        CoverGame.Role.Normal => Theme.Jade,
        CoverGame.Role.Cover => Theme.Red,
        _ => Theme.Ink,
    };

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Size.X * .28f, ColourOf(role));
        p.Icon(IconOf(role), Size.X / 2, Size.Y / 2, Size.X * .64f, Theme.White);
    }
}
