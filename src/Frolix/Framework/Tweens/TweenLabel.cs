using System.Globalization;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Counts a label to a number, digit by digit from the highest place.
/// Large numbers change quickly this way, and each digit is still visible.
/// </summary>
public sealed class TweenLabel : UITweener
{
    public float from, to;
    /// <summary>A number format, for example "F1". Empty for the plain number.</summary>
    public string s_toStringFormat = "";
    /// <summary>
    /// The minimum number of characters. If the number has fewer, <see cref="c_paddingChar"/> is added on the left.
    /// </summary>
    public int i_padding;
    public char c_paddingChar = ' ';
    /// <summary>A text around the number, for example "x{0}".</summary>
    public string s_format = "";
    public bool b_CeilToInt = true;
    public bool b_FloorToInt, b_RoundToInt;
    /// <summary>Counts at a constant speed instead of digit by digit.</summary>
    public bool b_disableTenth;

    protected override TweenedProperties ChangedProperties => TweenedProperties.Content;

    protected override void OnUpdate(float factor, bool isFinished)
    {
        var value = b_disableTenth ? from + (to - from) * factor
            : tweenFactor >= 1 ? to
            : CountByDigits();
        // If a value is within half a thousandth of a whole number, it counts as that number.
        value = b_FloorToInt ? MathF.Floor(value + .0005f)
            : b_CeilToInt ? MathF.Ceiling(value - .0005f)
            : b_RoundToInt ? MathF.Round(value)
            : value;

        // Negative zero would be shown as "-0".
        var text = (value == 0 ? 0 : value)
            .ToString(s_toStringFormat, CultureInfo.InvariantCulture)
            .PadLeft(i_padding, c_paddingChar);
        ((Label)Object).Text = s_format.Length > 0 ? string.Format(CultureInfo.InvariantCulture, s_format, text) : text;
    }

    float CountByDigits()
    {
        var distance = (long)Math.Abs(to - from);
        long highestPlace = 1, digitSum = 0;
        for (var rest = distance; rest > 0; rest /= 10)
        {
            digitSum += rest % 10;
            if (rest >= 10)
                highestPlace *= 10;
        }

        // The time for each place depends on its digit: a 6 takes twice as long as a 3.
        var remainingSum = tweenFactor * digitSum;
        var counted = 0f;
        for (var place = highestPlace; place > 0; place /= 10)
        {
            var digit = distance / place % 10;
            if (remainingSum <= digit)
            {
                if (digit > 0)
                {
                    var digitProgress = remainingSum / digit;
                    counted += (animationCurve?.Invoke(digitProgress) ?? digitProgress) * digit * place;
                }
                break;
            }
            remainingSum -= digit;
            counted += digit * place;
        }
        return from + MathF.Sign(to - from) * counted;
    }
}
