using System.Net;
using System.Text.RegularExpressions;
using Frolix.Wire;
using Microsoft.AspNetCore.WebUtilities;

namespace Frolix.Server.Web;

/// <summary>
/// The web page to which invitations lead. Messengers let users tap only web links, and phones can scan them.
/// The page shows the sender and the game, and opens the app.
/// </summary>
static partial class InvitationPage
{
    /// <summary>
    /// The first two limits are the same as in the app.
    /// Codes with more than <c>MaxCodeTiles</c> characters are shown without tiles.
    /// </summary>
    const int MaxCodeLength = 40, MaxNameLength = 100, MaxCodeTiles = 8;

    /// <summary>The Content-Security-Policy. It allows only the page's own styles.</summary>
    public const string Policy =
        "default-src 'none'; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'";

    static readonly string Page = ReadResource("invitation.html"), CrewPicture = ReadResource("invitation.svg");

    static readonly Dictionary<string, List<string>> Texts = CsvReader.Rows(ReadResource("texts.csv")).ToDictionary(row => row[0]);

    /// <param name="target">The requested address.</param>
    /// <param name="languages">The languages that the browser prefers, the best first.</param>
    /// <returns>Null if the address isn't an invitation.</returns>
    public static string? Write(string target, string languages)
    {
        var invitation = ReadParameter(target[(target.IndexOf('?') + 1)..], "param", int.MaxValue);
        var room = ReadParameter(invitation, "room", MaxCodeLength);
        if (room.Length == 0)
            return null;

        var isChinese = languages.StartsWith("zh", StringComparison.OrdinalIgnoreCase);
        var name = ReadParameter(invitation, "name", MaxNameLength);
        var game = $"game_{ReadParameter(invitation, "game", MaxNameLength)}";
        if (game is "game_title" or "game_none" || !Texts.ContainsKey(game))
            game = "game_wolf_simple";

        return Placeholder().Replace(Page, match => match.Groups[1].Value switch
        {
            "crew" => CrewPicture,
            "code" when room.Length > MaxCodeTiles => $"<b class=\"long\">{WebUtility.HtmlEncode(room)}</b>",
            "code" => string.Concat(room.EnumerateRunes().Select(letter => $"<b>{WebUtility.HtmlEncode($"{letter}")}</b>")),
            var part => WebUtility.HtmlEncode(part switch
            {
                "language" => isChinese ? "zh-Hant" : "en",
                "from" => string.IsNullOrWhiteSpace(name)
                    ? Text("Invitation_from_unknown")
                    : Text("Invitation_from").Replace("$1", name),
                "game" => Text(game),
                "label" => Text("Lobby_room"),
                "help" when game == "game_remote" => Text("Invitation_help_voice"),
                "link" => $"frolix://frolix?param={Uri.EscapeDataString(invitation)}",
                _ => Text($"Invitation_{part}"),
            }),
        });

        string Text(string key) => Texts[key][isChinese ? 2 : 1];
    }

    static string ReadParameter(string query, string key, int maxLength)
    {
        if (!QueryHelpers.ParseQuery(query).TryGetValue(key, out var values) || values[0] is not { } value)
            return "";
        return string.Concat(value.EnumerateRunes().Take(maxLength));
    }

    static string ReadResource(string name)
    {
        using var reader = new StreamReader(typeof(InvitationPage).Assembly.GetManifestResourceStream(name)!);
        return reader.ReadToEnd();
    }

    [GeneratedRegex("{([a-z]+)}")]
    private static partial Regex Placeholder();
}
