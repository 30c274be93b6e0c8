using System.Text.RegularExpressions;
using Frolix.Engine;

namespace Frolix.Room;

/// <summary>An invitation to a room, as a link carries it.</summary>
/// <param name="Name">Who invites; may be empty.</param>
/// <param name="Server">Host and port of the room's server; empty for the one that the app knows.</param>
public sealed partial record Invitation(Wolf.GameID Game, string Room, string Name, string Server = "")
{
    const string Path = "frolix";

    const int MaxServerLength = 100;

    /// <summary>How many links may lie around an invitation: one of a link service, in one of a messenger, and some to spare.</summary>
    const int MaxNestedLinks = 4;

    /// <summary>The room is on another server than the one that this player knows for it.</summary>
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

    /// <summary>The player is in the room already.</summary>
    internal bool LeadsTo(SharedRoom room) => !room.HasLeft() && LeadsTo(room.ID);

    /// <summary>In one house there are no two of the same code, but a computer may have several addresses.</summary>
    internal bool LeadsTo(string room) =>
        (!IsOnOtherServer || ServerFinder.IsInHomeNetwork(Server)) && room.Equals(Room, StringComparison.OrdinalIgnoreCase);

    /// <param name="site">The address that the link belongs to; empty makes a link that only this app understands.</param>
    public string ToLink(string site)
    {
        var inner = Web.WithQuery("", ("room", Room), ("game", Game.ToString()), ("name", Name));
        if (Server.Length > 0)
            inner = Web.WithQuery(inner, ("server", Server));
        var start = site.Length == 0 ? "frolix:/" : site;
        var link = Web.WithQuery($"{start}/{Path}", ("param", inner[1..]));
        // A full stop at the end would be taken for that of a sentence.
        return char.IsAsciiLetterOrDigit(link[^1]) ? link : link[..^1] + Uri.HexEscape(link[^1]);
    }

    /// <summary>
    /// The invitation of a link that somebody has opened, as <see cref="Find(string)"/> does it.
    /// One that is none is named in the log.
    /// </summary>
    public static Invitation? Parse(string link)
    {
        if (Find(link) is { } found)
            return found;
        Log.Error($"This link is no invitation: {Wolf.Truncate(link, 300)}");
        return null;
    }

    /// <summary>
    /// Finds the invitation in a link, or in the text around one; null when there is none. It may be wrapped in the link of a
    /// link service or a messenger. A game that this version doesn't know counts as moderated werewolf.
    /// </summary>
    public static Invitation? Find(string text) => Find(text, MaxNestedLinks);

    static Invitation? Find(string text, int remainingNestedLinks)
    {
        foreach (Match link in LinkPattern().Matches(text))
        {
            // What follows the last word belongs to the text around the link.
            var values = ParseQuery(LineBreakPattern().Replace(link.Groups[1].Value, "").TrimEnd([.. "%&+.~_:/?-"]));
            // On its way it may have been decoded: then some of its values stand beside it.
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
                && values.Values.Select(value => Find(value, remainingNestedLinks - 1)).FirstOrDefault(inner => inner != null) is { } nestedInvitation)
            {
                return nestedInvitation;
            }
        }
        return null;
    }

    /// <summary>
    /// What follows the question mark of an address. Mails break it into lines, and quote these.
    /// Nothing has to follow it, so that it never goes back in a long text.
    /// </summary>
    [GeneratedRegex(
        @"://[^\s?]{1,300}\?((?:[a-z0-9%&=+.~_:/?-]|\s[\s>]*(?=[a-z0-9.~_-]*%[0-9a-f]{2}))*)",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex LinkPattern();

    [GeneratedRegex(@"[\s>]+")]
    private static partial Regex LineBreakPattern();

    /// <summary>The text when it is a host with perhaps a port, and nothing that would lead elsewhere than it says; else empty.</summary>
    internal static string HostOnly(string text)
    {
        if (text.Length > MaxServerLength || !text.All(c => char.IsAsciiLetterOrDigit(c) || c is '.' or '-' or ':' or '[' or ']'))
            return "";
        return Uri.TryCreate($"http://{text}", UriKind.Absolute, out var address) ? address.Authority : "";
    }

    /// <summary>Split first and decoded then, so that a value may hold any character.</summary>
    static Dictionary<string, string> ParseQuery(string query)
    {
        Dictionary<string, string> values = [];
        foreach (var pair in query.Split('&'))
            if (pair.Split('=', 2) is [var name, var value])
                values[name] = Uri.UnescapeDataString(value.Replace('+', ' '));
        return values;
    }
}
