using System.Globalization;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>Turns the numbers of an avatar's parts, or the text that carries them in rooms and settings, into its picture.</summary>
public sealed class IconController
{
    public static IconController Instance { get; } = new();

    /// <param name="x">Number of the head, from 0; y of the body.</param>
    public void set(Avatar avatar, int x, int y, int bg = 0) => avatar.Look = new AvatarLook(x, y, bg);

    /// <param name="xyz">Head, body and perhaps background as numbers with commas; anything else is the first of each.</param>
    public void set(Avatar avatar, string? xyz) => avatar.Look = Parse(xyz);

    public static AvatarLook Parse(string? xyz)
    {
        var parts = (xyz ?? "").Split(',');
        return parts.Length switch
        {
            2 => new AvatarLook(Number(parts[0]), Number(parts[1]), 0),
            3 => new AvatarLook(Number(parts[0]), Number(parts[1]), Number(parts[2])),
            _ => default,
        };

        static int Number(string text) => int.TryParse(text, NumberStyles.AllowLeadingSign | NumberStyles.AllowLeadingWhite | NumberStyles.AllowTrailingWhite, CultureInfo.InvariantCulture, out var number) ? number : 0;
    }
}
