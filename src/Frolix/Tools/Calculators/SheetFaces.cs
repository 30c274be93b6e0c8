using Frolix.Framework;

namespace Frolix.Tools.Calculators;

/// <summary>The avatars of a score sheet's seats, the same on all of its screens.</summary>
static class SheetFaces
{
    static readonly AvatarLook[] Looks =
    [
        AvatarLook.Of("tiger", "tang", "sunburst"),
        AvatarLook.Of("panda", "sailor", "waves"),
        AvatarLook.Of("fox", "hoodie", "leaves"),
        AvatarLook.Of("pig", "pinafore", "dots"),
    ];

    public static AvatarLook LookOf(int seat) => Looks[seat];

    public static PlayerFace Of(string name, int seat) => new(name, LookOf(seat));

    /// <summary>The colour for a positive amount, a negative amount, or zero.</summary>
    public static SkiaSharp.SKColor ColourOf(decimal amount) => amount switch
    {
        > 0 => Theme.Jade,
        < 0 => Theme.Red,
        _ => Theme.Ink2,
    };
}
