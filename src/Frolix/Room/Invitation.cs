using System.Text.RegularExpressions;
using Frolix.Engine;

namespace Frolix.Room;

/// <summary>An invitation to a room, which is sent as a link.</summary>
/// <param name="Name">The name of the player who invites; may be empty.</param>
/// <param name="Server">
/// Host and port of the room's server. Empty for the server that the app uses for this room anyway.
/// </param>
public sealed partial record Invitation(Wolf.GameID Game, string Room, string Name, string Server = "")
{
    const string Path = "frolix";

    const int MaxServerLength = 100;

    /// <summary>How many links may be wrapped around an invitation. A link service and a messenger add one each.</summary>
    const int MaxNestedLinks = 4;

    /// <summary>Whether the invitation names another server than the app would use for this room.</summary>
    public bool IsOnOtherServer
    {
        get
        {
            if (Server.Length == 0)
                return false;
            var knownServer = user.envars.ServerIPForJoining(Room).Server;
            if (Server.Equals(knownServer, StringComparison.OrdinalIgnoreCase))
                return false;
            return knownServer != LocalServer.Address || !user.serverFinder.IsOwnServer(Server);
        }
    }

    /// <summary>Whether the invitation is for this room, and the player is still in it.</summary>
    internal bool LeadsTo(SharedRoom room) => !room.HasLeft() && LeadsTo(room.ID);

    /// <summary>
    /// Whether the invitation is for this room.
    /// The address doesn't matter in the home network: a computer may have several, but each code exists only once.
    /// </summary>
    internal bool LeadsTo(string room) =>
        (!IsOnOtherServer || ServerFinder.IsInHomeNetwork(Server)) && room.Equals(Room, StringComparison.OrdinalIgnoreCase);

    /// <param name="site">The website that the link begins with. If it is empty, only this app understands the link.</param>
    public string ToLink(string site)
    {
        var inner = Web.WithQuery("", ("room", Room), ("game", Game.ToString()), ("name", Name));
        if (Server.Length > 0)
            inner = Web.WithQuery(inner, ("server", Server));
        var start = site.Length == 0 ? "frolix:/" : site;
        var link = Web.WithQuery($"{start}/{Path}", ("param", inner[1..]));
        // A full stop at the end would look like the end of a sentence.
        return char.IsAsciiLetterOrDigit(link[^1]) ? link : link[..^1] + Uri.HexEscape(link[^1]);
    }

    /// <summary>
    /// Returns the invitation in a link that the player has opened, like <see cref="Find(string)"/>.
    /// Logs an error if there is none.
    /// </summary>
    public static Invitation? Parse(string link)
    {
        if (Find(link) is { } found)
            return found;
        Log.Error($"This link is no invitation: {Wolf.Truncate(link.Split('?')[0], 300)}");
        return null;
    }

    /// <summary>
    /// Finds the invitation in a link or in a text with a link.
    /// Null if there is none. The link may be wrapped in the link of a link service or a messenger.
    /// A game that this version doesn't know is replaced by moderated werewolf.
    /// </summary>
    public static Invitation? Find(string text) => Find(text, MaxNestedLinks);

    static Invitation? Find(string text, int remainingNestedLinks)
    {
        foreach (Match link in LinkPattern().Matches(text))
        {
            // Punctuation at the end belongs to the surrounding text.
            var values = ParseQuery(LineBreakPattern().Replace(link.Groups[1].Value, "").TrimEnd([.. "%&+.~_:/?-"]));
            // A messenger may have decoded the nested query. Then some of its values are parameters of the outer link.
            if (values.TryGetValue("param", out var nestedQuery))
                foreach (var (key, value) in ParseQuery(nestedQuery))
                    values[key] = value;

            if (values.GetValueOrDefault("room") is { Length: > 0 } room
                && values.GetValueOrDefault("game") is { Length: > 0 } game)
            {
                var isKnown = Enum.GetNames<Wolf.GameID>().Contains(game);
                return new(
                    isKnown ? Enum.Parse<Wolf.GameID>(game) : Wolf.GameID.wolf_simple,
                    Wolf.Truncate(room, Wolf.MaxCodeLength),
                    Wolf.ToSingleLine(values.GetValueOrDefault("name") ?? "", Wolf.MaxNameLength),
                    HostOnly(values.GetValueOrDefault("server") ?? ""));
            }
            if (remainingNestedLinks > 0
                && values.Values
                    .Select(value => Find(value, remainingNestedLinks - 1))
                    .FirstOrDefault(inner => inner != null) is { } nestedInvitation)
            {
                return nestedInvitation;
            }
        }
        return null;
    }

    /// <summary>
    /// Matches the query of a link, after the question mark. Mail programs break long queries into lines
    /// and add quote marks. Nothing is required after the query, so that the search never backtracks in a long text.
    /// </summary>
    [GeneratedRegex(
        @"://[^\s?]{1,300}\?((?:[a-z0-9%&=+.~_:/?-]|\s[\s>]*(?=[a-z0-9.~_-]*%[0-9a-f]{2}))*)",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex LinkPattern();

    [GeneratedRegex(@"[\s>]+")]
    private static partial Regex LineBreakPattern();

    /// <summary>
    /// Returns the text if it is only a host with an optional port.
    /// Otherwise empty, so that a link can't lead to an unexpected address.
    /// </summary>
    internal static string HostOnly(string text)
    {
        if (text.Length > MaxServerLength || !text.All(c => char.IsAsciiLetterOrDigit(c) || c is '.' or '-' or ':' or '[' or ']'))
            return "";
        return Uri.TryCreate($"http://{text}", UriKind.Absolute, out var address) ? address.Authority : "";
    }

    /// <summary>Splits the query before decoding it, so that a value can contain any character.</summary>
    static Dictionary<string, string> ParseQuery(string query)
    {
        Dictionary<string, string> values = [];
        foreach (var pair in query.Split('&'))
            if (pair.Split('=', 2) is [var name, var value])
                values[name] = Uri.UnescapeDataString(value.Replace('+', ' '));
        return values;
    }
}
