using System.Net;
using System.Text.RegularExpressions;
using Frolix.Wire;
using Microsoft.AspNetCore.WebUtilities;

namespace Frolix.Server.Web;

/// <summary>
/// Where invitations lead that are no more than an address: messengers make only those of the web ready for a tap,
/// and phones scan them. The page says who invites to what, and opens the app.
/// </summary>
static partial class InvitationPage
{
    /// <summary>As much as the app reads. A code with more characters than these has no tile for each.</summary>
    const int MostOfRoom = 40, MostOfName = 100, MostTiles = 8;

    /// <summary>Nothing but what stands in the page itself.</summary>
    public const string Policy =
        "default-src 'none'; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'";

    static readonly string Page = Read("invitation.html"), Crew = Read("invitation.svg");

    static readonly Dictionary<string, List<string>> Texts = CsvReader.Rows(Read("texts.csv")).ToDictionary(row => row[0]);

    /// <param name="target">The address that was asked for.</param>
    /// <param name="languages">What the browser prefers, the best first.</param>
    /// <returns>Null when the address is no invitation.</returns>
    public static string? Write(string target, string languages)
    {
        var wrapped = Value(target[(target.IndexOf('?') + 1)..], "param", int.MaxValue);
        var room = Value(wrapped, "room", MostOfRoom);
        if (room.Length == 0)
            return null;

        var isChinese = languages.StartsWith("zh", StringComparison.OrdinalIgnoreCase);
        var name = Value(wrapped, "name", MostOfName);
        var game = $"game_{Value(wrapped, "game", MostOfName)}";
        if (game is "game_title" or "game_none" || !Texts.ContainsKey(game))
            game = "game_wolf_simple";

        return Placeholder().Replace(Page, match => match.Groups[1].Value switch
        {
            "crew" => Crew,
            "code" when room.Length > MostTiles => $"<b class=\"long\">{WebUtility.HtmlEncode(room)}</b>",
            "code" => string.Concat(room.EnumerateRunes().Select(letter => $"<b>{WebUtility.HtmlEncode($"{letter}")}</b>")),
            var part => WebUtility.HtmlEncode(part switch
            {
                "language" => isChinese ? "zh-Hant" : "en",
                "from" => string.IsNullOrWhiteSpace(name)
                    ? Text("Invitation_from_unknown")
                    : Text("Invitation_from").Replace("$1", name),
                "game" => Text(game),
                "label" => Text("Lobby_room"),
                "link" => $"frolix://frolix?param={Uri.EscapeDataString(wrapped)}",
                _ => Text($"Invitation_{part}"),
            }),
        });

        string Text(string key) => Texts[key][isChinese ? 2 : 1];
    }

    static string Value(string query, string key, int most)
    {
        if (!QueryHelpers.ParseQuery(query).TryGetValue(key, out var values) || values[0] is not { } value)
            return "";
        return string.Concat(value.EnumerateRunes().Take(most));
    }

    static string Read(string name)
    {
        using var reader = new StreamReader(typeof(InvitationPage).Assembly.GetManifestResourceStream(name)!);
        return reader.ReadToEnd();
    }

    [GeneratedRegex("{([a-z]+)}")]
    private static partial Regex Placeholder();
}
