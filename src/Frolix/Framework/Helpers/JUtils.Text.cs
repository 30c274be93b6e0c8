using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text.RegularExpressions;

namespace Frolix.Framework;

public static partial class JUtils
{
    /// <summary>A number that grows with a version such as 1.10.3, so that versions can be compared: 10100.03.</summary>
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

    /// <summary>Whole hours and minutes, as in 26:05.</summary>
    public static string TimeSpanToHourMinString(TimeSpan time) => $"{(int)time.TotalHours:D2}:{time.Minutes:D2}";

    /// <summary>Minutes of the hour and seconds, as in 02:03.</summary>
    public static string TimeSpanToMinString(TimeSpan time) => $"{time.Minutes:D2}:{time.Seconds:D2}";

    public static string SecondsToString(float seconds) =>
        TimeSpanToMinString(TimeSpan.FromMilliseconds(Math.Round(seconds * 1000.0)));

    /// <summary>Seconds since 1970 as a UTC time.</summary>
    public static DateTime UnixTimeStampToDateTime(double seconds) => DateTime.UnixEpoch.AddSeconds(seconds);

    public static DateTime UnixTimeStampToDateTime_Local(double seconds) => UnixTimeStampToDateTime(seconds).ToLocalTime();

    /// <summary>Seconds since 1970. A time that doesn't say what it is counts as local.</summary>
    public static double DateTimeToUnixTimestamp(DateTime time) => (time.ToUniversalTime() - DateTime.UnixEpoch).TotalSeconds;

    public static double DateTimeToUnixTimestampMs(DateTime time) => (time.ToUniversalTime() - DateTime.UnixEpoch).TotalMilliseconds;

    /// <summary>A number with room for two digits.</summary>
    public static string digit_str(int number) => number < 10 ? $" {number} " : $"{number}";

    public static bool IsBlank([NotNullWhen(false)] string? text) => string.IsNullOrWhiteSpace(text);

    public static bool IsNotBlank([NotNullWhen(true)] string? text) => !IsBlank(text);

    public static bool IsDigitsOnly(string text) => text.All(char.IsAsciiDigit);

    public static bool NameValidation(string? name, int charLimit) => name?.Length >= 1 && name.Length <= charLimit;

    /// <summary>How a language is called in itself.</summary>
    public static string LangToLabel(string language) => Language(language).Label;

    /// <summary>The ending of a language's files.</summary>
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

    /// <summary>Finds the video's id in a link to watch it, a short link or a link to embed it.</summary>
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
