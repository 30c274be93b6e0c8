using Frolix.Framework;

namespace Frolix.Tools.Calculators;

/// <summary>Who sits in the seats of a score sheet: the same four on all of its screens.</summary>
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

    /// <summary>The colour of a sum on paper: won, lost or neither.</summary>
    public static SkiaSharp.SKColor ColourOf(decimal amount) => amount switch
    {
        > 0 => Theme.Jade,
        < 0 => Theme.Red,
        _ => Theme.Ink2,
    };
}
