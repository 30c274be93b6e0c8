using Frolix.Engine;

namespace Frolix.Room;

/// <summary>An invitation to a room, as a link carries it.</summary>
/// <param name="Name">Who invites; may be empty.</param>
/// <param name="Server">Host and port of the room's server; empty for the one that the app knows.</param>
public sealed record Invitation(Wolf.GameID Game, string Room, string Name, string Server = "")
{
    const string Path = "frolix";

    const int MostOfServer = 100;

    /// <summary>The room is on another server than the one on which this player plays.</summary>
    public bool IsElsewhere => Server.Length > 0 && !Server.Equals(user.envars.ServerIPForJoining(Room), StringComparison.OrdinalIgnoreCase);

    /// <summary>The player is in the room already.</summary>
    internal bool LeadsTo(SharedRoom room) => !IsElsewhere && !room.HasLeft() && room.ID.Equals(Room, StringComparison.OrdinalIgnoreCase);

    /// <param name="site">The address that the link belongs to; empty makes a link that only this app understands.</param>
    public string ToLink(string site)
    {
        var inner = Web.WithQuery("", ("room", Room), ("game", Game.ToString()), ("name", Name));
        if (Server.Length > 0)
            inner = Web.WithQuery(inner, ("server", Server));
        return Web.WithQuery($"{(site.Length == 0 ? "frolix:/" : site)}/{Path}", ("param", inner[1..]));
    }

    /// <summary>Reads a link; null when it is no invitation. A game that this version doesn't know counts as moderated werewolf.</summary>
    public static Invitation? Parse(string link)
    {
        var values = Query(link);
        if (values.TryGetValue("param", out var wrapped))
            values = Query("?" + wrapped);
        if (values.GetValueOrDefault("room") is not { Length: > 0 } room || values.GetValueOrDefault("game") is not { Length: > 0 } game)
        {
            Log.Error($"This link is no invitation: {link}");
            return null;
        }
        return new(Enum.GetNames<Wolf.GameID>().Contains(game) ? Enum.Parse<Wolf.GameID>(game) : Wolf.GameID.wolf_simple,
            Wolf.Cut(room, Wolf.MostOfCode), Wolf.Line(values.GetValueOrDefault("name") ?? "", Wolf.MostOfName), Host(values.GetValueOrDefault("server") ?? ""));
    }

    /// <summary>The text when it is a host with perhaps a port, and nothing that would lead elsewhere than it says; else empty.</summary>
    static string Host(string text) =>
        text.Length <= MostOfServer && text.All(c => char.IsAsciiLetterOrDigit(c) || c is '.' or '-' or ':' or '[' or ']') && Uri.TryCreate($"http://{text}", UriKind.Absolute, out var address) ? address.Authority : "";

    /// <summary>Split first and decoded then, so that a value may hold any character.</summary>
    static Dictionary<string, string> Query(string link)
    {
        var values = new Dictionary<string, string>();
        foreach (var pair in link[(link.IndexOf('?') + 1)..].Split('#')[0].Split('&'))
            if (pair.Split('=', 2) is [var name, var value])
                values[name] = Uri.UnescapeDataString(value.Replace('+', ' '));
        return values;
    }
}
