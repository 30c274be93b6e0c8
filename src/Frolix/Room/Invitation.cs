using Frolix.Engine;

namespace Frolix.Room;

/// <summary>An invitation to a room, as a link carries it.</summary>
/// <param name="Name">Who invites; may be empty.</param>
public sealed record Invitation(Wolf.GameID Game, string Room, string Name)
{
    const string Path = "frolix";

    /// <param name="site">The address that the link belongs to; empty makes a link that only this app understands.</param>
    public string ToLink(string site) =>
        Web.WithQuery($"{(site.Length == 0 ? "frolix:/" : site)}/{Path}", ("param", Web.WithQuery("", ("room", Room), ("game", Game.ToString()), ("name", Name))[1..]));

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
            Wolf.Cut(room, Wolf.MostOfCode), Wolf.Line(values.GetValueOrDefault("name") ?? "", Wolf.MostOfName));
    }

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
