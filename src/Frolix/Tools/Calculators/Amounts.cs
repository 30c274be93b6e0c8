using System.Globalization;

namespace Frolix.Tools.Calculators;

/// <summary>Points and money: counted as they are written on paper, so that a hundred hands add up to the cent.</summary>
static class Amounts
{
    /// <summary>Far more than anybody plays for.</summary>
    const float MaxAmount = 1_000_000;

    /// <summary>A stored number as it was typed: 0.1 is a tenth.</summary>
    public static decimal ToDecimal(float value) => float.IsFinite(value) ? (decimal)Math.Clamp(value, -MaxAmount * MaxAmount, MaxAmount * MaxAmount) : 0;

    public static decimal Rounded(decimal amount) => Math.Round(amount, 4);

    public static string Format(decimal amount) =>
        Rounded(amount).ToString("0.####", CultureInfo.InvariantCulture).Replace('-', '−');

    public static string Format(float value) => Format(ToDecimal(value));

    /// <summary>With a plus before what was won.</summary>
    public static string FormatSigned(decimal amount) => Rounded(amount) > 0 ? "+" + Format(amount) : Format(amount);

    /// <summary>What somebody typed, with a point or a comma. Null when it is no number, or one that nobody can mean.</summary>
    public static float? Parse(string text)
    {
        var plain = text.Trim().Replace(',', '.');
        var isNumber = float.TryParse(plain, NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var value);
        return isNumber && value <= MaxAmount ? value : null;
    }

    /// <summary>A filter for fields: digits, and a point or comma between them.</summary>
    public static string AmountCharactersOnly(string typed)
    {
        return string.Concat(typed.Select(ToHalfWidth).Where(c => char.IsAsciiDigit(c) || c is '.' or ','));

        static char ToHalfWidth(char c) => c switch
        {
            >= '０' and <= '９' => (char)(c - '０' + '0'),
            '。' or '．' or '，' => '.',
            _ => c,
        };
    }
}
