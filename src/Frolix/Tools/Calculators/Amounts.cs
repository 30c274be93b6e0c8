using System.Globalization;

namespace Frolix.Tools.Calculators;

/// <summary>Points and money: counted as they are written on paper, so that a hundred hands add up to the cent.</summary>
static class Amounts
{
    /// <summary>Far more than anybody plays for.</summary>
    const float Most = 1_000_000;

    /// <summary>A stored number as it was typed: 0.1 is a tenth.</summary>
    public static decimal Exact(float value) => float.IsFinite(value) ? (decimal)Math.Clamp(value, -Most * Most, Most * Most) : 0;

    public static decimal Rounded(decimal amount) => Math.Round(amount, 4);

    public static string Text(decimal amount) =>
        Rounded(amount).ToString("0.####", CultureInfo.InvariantCulture).Replace('-', '−');

    public static string Text(float value) => Text(Exact(value));

    /// <summary>With a plus before what was won.</summary>
    public static string Signed(decimal amount) => Rounded(amount) > 0 ? "+" + Text(amount) : Text(amount);

    /// <summary>What somebody typed, with a point or a comma. Null when it is no number, or one that nobody can mean.</summary>
    public static float? Parse(string text)
    {
        var plain = text.Trim().Replace(',', '.');
        var isNumber = float.TryParse(plain, NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var value);
        return isNumber && value <= Most ? value : null;
    }

    /// <summary>A filter for fields: digits, and a point or comma between them.</summary>
    public static string Digits(string typed)
    {
        return string.Concat(typed.Select(Narrow).Where(c => char.IsAsciiDigit(c) || c is '.' or ','));

        static char Narrow(char c) => c switch
        {
            >= '０' and <= '９' => (char)(c - '０' + '0'),
            '。' or '．' or '，' => '.',
            _ => c,
        };
    }
}
