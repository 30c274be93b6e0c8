using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text.RegularExpressions;

namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>Converts a version into a number, so that versions can be compared. 1.10.3 becomes 10100.03.</summary>
    public static float GetVersionVal(string version)
    {
        float value = 0, factor = 10000;
        foreach (var part in version.Split('.'))
        {
            var digits = part.SkipWhile(c => !char.IsAsciiDigit(c)).TakeWhile(char.IsAsciiDigit).ToArray();
            if (!int.TryParse(digits, NumberStyles.None, CultureInfo.InvariantCulture, out var number))
                DebugLog.LogError($"error ver: {part} {version}");
            value += factor * number;
            factor *= .001f;
        }
        return value;
    }

    /// <summary>Hours and minutes, for example 26:05.</summary>
    public static string TimeSpanToHourMinString(TimeSpan time) => $"{(int)time.TotalHours:D2}:{time.Minutes:D2}";

    /// <summary>Minutes and seconds, for example 02:03. Full hours are left out.</summary>
    public static string TimeSpanToMinString(TimeSpan time) => $"{time.Minutes:D2}:{time.Seconds:D2}";

    public static string SecondsToString(float seconds) =>
        TimeSpanToMinString(TimeSpan.FromMilliseconds(Math.Round(seconds * 1000.0)));

    /// <summary>Converts seconds since 1970 into a UTC time.</summary>
    public static DateTime UnixTimeStampToDateTime(double seconds) => DateTime.UnixEpoch.AddSeconds(seconds);

    public static DateTime UnixTimeStampToDateTime_Local(double seconds) => UnixTimeStampToDateTime(seconds).ToLocalTime();

    /// <summary>Converts a time into seconds since 1970. A time of unspecified kind counts as local.</summary>
    public static double DateTimeToUnixTimestamp(DateTime time) => (time.ToUniversalTime() - DateTime.UnixEpoch).TotalSeconds;

    public static double DateTimeToUnixTimestampMs(DateTime time) => (time.ToUniversalTime() - DateTime.UnixEpoch).TotalMilliseconds;

    /// <summary>Puts spaces around a single digit, so that it is about as wide as two digits.</summary>
    public static string digit_str(int number) => number < 10 ? $" {number} " : $"{number}";

    public static bool IsBlank([NotNullWhen(false)] string? text) => string.IsNullOrWhiteSpace(text);

    public static bool IsNotBlank([NotNullWhen(true)] string? text) => !IsBlank(text);

    public static bool IsDigitsOnly(string text) => text.All(char.IsAsciiDigit);

    public static bool NameValidation(string? name, int charLimit) => name?.Length >= 1 && name.Length <= charLimit;

    /// <summary>The language's name in that language.</summary>
    public static string LangToLabel(string language) => Language(language).Label;

    /// <summary>The suffix of the language's files.</summary>
    public static string LangToSuffix(string language) => Language(language).Suffix;

    static (string Label, string Suffix) Language(string name) => name switch
    {
        "t.chinese" => ("繁體中文", "_tc"),
        "s.chinese" => ("简体中文", "_sc"),
        "korean" => ("한국어", "_kr"),
        "japanese" => ("日本語", "_jp"),
        "thai" => ("ไทย", "_th"),
        "brazilian portuguese" => ("Português", "_pr"),
        "russian" => ("Русский", "_ru"),
        "French" => ("Français", "_fr"),
        "German" => ("Deutsch", "_ge"),
        _ => ("English", "_en"),
    };

    public static bool ValidateVideoId([NotNullWhen(true)] string? id) =>
        id?.Length == 11 && id.All(c => char.IsAsciiLetterOrDigit(c) || c is '_' or '-');

    /// <summary>Finds the video's id in an address: of its page, its short link, or its embedded player.</summary>
    public static bool TryParseVideoId(string? videoUrl, [NotNullWhen(true)] out string? videoId)
    {
        videoId = null;
        if (IsBlank(videoUrl))
            return false;
        foreach (var link in (Regex[])[WatchLink(), ShortLink(), EmbedLink()])
        {
            var id = link.Match(videoUrl).Groups[1].Value;
            if (!ValidateVideoId(id))
                continue;
            videoId = id;
            return true;
        }
        return false;
    }

    [GeneratedRegex(@"youtube\..+?/watch.*?v=(.*?)(?:&|/|$)")]
    private static partial Regex WatchLink();

    [GeneratedRegex(@"youtu\.be/(.*?)(?:\?|&|/|$)")]
    private static partial Regex ShortLink();

    [GeneratedRegex(@"youtube\..+?/embed/(.*?)(?:\?|&|/|$)")]
    private static partial Regex EmbedLink();
}
