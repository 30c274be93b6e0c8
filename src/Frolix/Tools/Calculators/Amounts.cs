using System.Globalization;

namespace Frolix.Tools.Calculators;

/// <summary>Calculates and formats points and money. Decimals keep the sums exact to the cent.</summary>
static class Amounts
{
    /// <summary>Much higher than any real amount.</summary>
    const float MaxAmount = 1_000_000;

    /// <summary>Converts a stored number to the decimal number that was typed: 0.1 becomes exactly a tenth.</summary>
    public static decimal ToDecimal(float value) =>
        float.IsFinite(value) ? (decimal)Math.Clamp(value, -MaxAmount * MaxAmount, MaxAmount * MaxAmount) : 0;

    public static decimal Rounded(decimal amount) => Math.Round(amount, 4);

    public static string Format(decimal amount) =>
        Rounded(amount).ToString("0.####", CultureInfo.InvariantCulture).Replace('-', '−');

    public static string Format(float value) => Format(ToDecimal(value));

    /// <summary>Adds a plus to positive amounts.</summary>
    public static string FormatSigned(decimal amount) => Rounded(amount) > 0 ? "+" + Format(amount) : Format(amount);

    /// <summary>Parses a typed amount, with a decimal point or comma. Null if it isn't a number or is too high.</summary>
    public static float? Parse(string text)
    {
        var plain = text.Trim().Replace(',', '.');
        var isNumber = float.TryParse(plain, NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var value);
        return isNumber && value <= MaxAmount ? value : null;
    }

    /// <summary>Filters typed text. Keeps digits, points and commas, and converts full-width characters.</summary>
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
