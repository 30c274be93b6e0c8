using System.Net;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.WebUtilities;

namespace Frolix.Server.Web;

/// <summary>
/// Where invitations lead that are no more than an address: messengers make only those of the web ready for a tap, and phones scan them.
/// The page says who invites to what, and opens the app.
/// </summary>
static partial class InvitationPage
{
    /// <summary>As much as the app reads. A code with more characters than these has no tile for each.</summary>
    const int MostOfRoom = 40, MostOfName = 100, MostTiles = 8;

    /// <summary>Nothing but what stands in the page itself.</summary>
    public const string Policy = "default-src 'none'; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'";

    static readonly string Page = Read("invitation.html"), Crew = Read("invitation.svg");

    /// <summary>The rows of the app's texts that the page needs hold neither quotes nor commas.</summary>
    static readonly Dictionary<string, string[]> Texts = Read("texts.csv").Split('\n').Select(row => row.TrimEnd('\r').Split(',')).Where(row => row.Length == 3).DistinctBy(row => row[0]).ToDictionary(row => row[0]);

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
        return Placeholder().Replace(Page, match => match.Groups[1].Value switch
        {
            "language" => isChinese ? "zh-Hant" : "en",
            "from" => string.IsNullOrWhiteSpace(name) ? Text("Invitation_from_unknown") : Text("Invitation_from").Replace("$1", WebUtility.HtmlEncode(name)),
            "game" => Text(Texts.ContainsKey(game) ? game : "game_wolf_simple"),
            "label" => Text("Lobby_room"),
            "code" => room.Length > MostTiles ? $"<b class=\"long\">{WebUtility.HtmlEncode(room)}</b>" : string.Concat(room.Select(c => $"<b>{WebUtility.HtmlEncode($"{c}")}</b>")),
            "link" => $"frolix://frolix?param={Uri.EscapeDataString(wrapped)}",
            "open" => Text("Invitation_open"),
            "help" => Text("Invitation_help"),
            _ => Crew,
        });

        string Text(string key) => Texts[key][isChinese ? 2 : 1];
    }

    static string Value(string query, string key, int most) =>
        QueryHelpers.ParseQuery(query).TryGetValue(key, out var values) && values[0] is { } value ? value[..Math.Min(value.Length, most)] : "";

    static string Read(string name)
    {
        using var reader = new StreamReader(typeof(InvitationPage).Assembly.GetManifestResourceStream(name)!);
        return reader.ReadToEnd();
    }

    [GeneratedRegex("{([a-z]+)}")]
    private static partial Regex Placeholder();
}
