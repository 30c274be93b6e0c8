using System.Globalization;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>Converts an avatar's text form, which rooms and settings contain, to its look.</summary>
public sealed class IconController
{
    public static IconController Instance { get; } = new();

    /// <param name="xyz">
    /// The numbers of head, body and optionally background, separated by commas.
    /// Any other text means the first of each.
    /// </param>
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

        static int Number(string text) =>
            int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : 0;
    }
}
