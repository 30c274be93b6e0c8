using System.Globalization;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>Turns the text that carries an avatar's parts in rooms and settings into its picture.</summary>
public sealed class IconController
{
    public static IconController Instance { get; } = new();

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

        static int Number(string text) =>
            int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : 0;
    }
}
