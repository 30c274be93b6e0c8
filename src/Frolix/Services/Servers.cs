using System.Runtime.CompilerServices;
using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>The addresses of outside servers, from assets/servers.txt.</summary>
public static class Servers
{
    static readonly Dictionary<string, string> Shipped = Read(Assets.Find("servers.txt") is { } path ? File.ReadLines(path) : []);

    /// <summary>The preferences with the server of friends elsewhere, and with the time when this player was last in a room there.</summary>
    const string Visited = "friends_server", LastVisit = "friends_server_last";

    static readonly ConditionalWeakTable<Platform, Dictionary<string, string>> Others = [];

    /// <summary>Host of the room server, with its port: that of the friends whom this player visits, or the player's own.</summary>
    public static string Rooms => Friends?.Server ?? Own;

    /// <summary>The server of friends elsewhere, when the player has followed an invitation there and opens new rooms there too. Older versions also kept computers at home.</summary>
    public static RoomPlace? Friends => RoomPlace.Read(Preferences.GetString(Visited)) is { } place && !HomeNetwork.IsHome(place.Server) ? place : null;

    /// <summary>The player has followed an invitation to a server that the app's own settings don't name, and still plays there.</summary>
    public static bool IsVisiting => Friends != null;

    /// <summary>That was on another evening.</summary>
    public static bool IsVisitOver => IsVisiting && !(long.TryParse(Preferences.GetString(LastVisit), out var last) && Clocks.UtcNow.Ticks - last < TimeSpan.FromHours(12).Ticks);

    /// <summary>Base of the address of the app's web script. A room server of ours answers for it too.</summary>
    public static string App => Get("app", $"http://{Own}");

    /// <summary>A script of its own hands out the variables, and may name other room servers in them than the app's own settings do.</summary>
    public static bool HasScript => Get("app", "").Length > 0;

    /// <summary>Key of what players read when their server is silent: it belongs to somebody at home, to the makers, or to friends elsewhere.</summary>
    public static string Silence => user.envars.ServerIP.Server == LocalServer.Address ? "error_timeout" : HasScript && !IsVisiting ? "wolf_no_internet" : "error_server";

    /// <summary>Letters to the makers reach somebody: the app's own settings name a server. Else they would stay on the player's machine.</summary>
    public static bool HasMakers => Get("app", Get("rooms", "")).Length > 0;

    /// <summary>Base of the address of the pictures of those in a room; its server keeps them where none is set.</summary>
    /// <param name="room">The room's server.</param>
    public static string Pictures(string room) => user.envars.Names(room) ? Get("pictures", $"http://{room}") : $"http://{room}";

    internal static string Own => Get("rooms", LocalServer.Address);

    /// <summary>The service that names the country of the one who asks; empty for none.</summary>
    public static string Geolocation => Get("geolocation", "");

    /// <summary>The server that says from which address this machine is seen, so that callers behind routers reach each other directly; the room server when empty.</summary>
    public static string Stun => Get("stun", "");

    /// <summary>The app's web site, to which invitations lead; empty for none.</summary>
    public static string Site => Get("site", "");

    /// <summary>Domain of the service that leads a phone from an invitation to the app or its store; empty for none.</summary>
    public static string Links => Get("links", "");

    /// <summary>The app's number in the store that the link service names.</summary>
    public static string AppStoreId => Get("appstore", "");

    /// <summary>Where newer word lists come from; empty for nowhere.</summary>
    public static string Spreadsheets => Get("spreadsheets", "");

    /// <summary>The document and the sheet of a word list such as "undercover_hk"; empty when it has none.</summary>
    public static (string Document, string Sheet) Sheet(string list) => Get(list, "").Split(' ', 2) is [var document, var sheet] ? (document, sheet) : ("", "");

    /// <summary>The app's account with the advertising service.</summary>
    public static string AdvertKey => Get("adverts", "");

    /// <summary>The page from which people get the app; empty for none.</summary>
    public static string Store => Get("store", "");

    /// <summary>Host of the search engine that finds words for charades; empty hides that.</summary>
    public static string Search => Get("search", "");

    /// <summary>What the search engine wants to hear about the browser.</summary>
    public static string SearchClient => Get("searchclient", "");

    /// <summary>Pages about the rights to the songs of the quiz, in the order of their texts; empty ones are left out.</summary>
    public static IReadOnlyList<string> SongRights => [.. Enumerable.Range(1, 5).Select(i => Get($"rights{i}", ""))];

    /// <summary>From now on new rooms open there, and others are looked for there first.</summary>
    /// <param name="place">Null for the player's own server.</param>
    public static void Visit(RoomPlace? place)
    {
        var before = Preferences.GetString(Visited);
        Preferences.SetString(Visited, place == null || place.Server == Own ? "" : $"{place}");
        RememberVisit();
        if (before != Preferences.GetString(Visited))
            ConnectionTester.Instance?.TestConnection().Forget();
    }

    /// <summary>This player is in a room there, or was until now.</summary>
    internal static void RememberVisit() => Preferences.SetString(LastVisit, IsVisiting ? $"{Clocks.UtcNow.Ticks}" : "");

    /// <summary>The lines by which this app goes in place of the file's.</summary>
    internal static void Use(string lines) => Others.AddOrUpdate(Platform.Current, Read(lines.Split('\n')));

    static string Get(string name, string fallback) => (Others.TryGetValue(Platform.Current, out var others) ? others : Shipped).GetValueOrDefault(name) is { Length: > 0 } address ? address : fallback;

    static Dictionary<string, string> Read(IEnumerable<string> lines)
    {
        var addresses = new Dictionary<string, string>();
        foreach (var line in lines.Select(line => line.Trim()).Where(line => line is not ("" or ['#', ..])))
            if (line.Split('=', 2, StringSplitOptions.TrimEntries) is [var name, var text] && Address(name.ToLowerInvariant(), text) is { } address)
                addresses[name.ToLowerInvariant()] = address;
            else
                Log.Error($"servers.txt: this line can't be read: {line}");
        return addresses;
    }

    /// <summary>The host and port of a room server, as the line "rooms" is read; null when the text holds none.</summary>
    internal static string? RoomServer(string text) => Address("rooms", text.Trim());

    /// <summary>Each line takes its address with or without http://. Null when it holds none, or when no server has this name.</summary>
    static string? Address(string name, string text)
    {
        var isHost = name is "rooms" or "stun" or "links" or "search";
        if (!isHost && name is not ("app" or "pictures" or "geolocation" or "site" or "spreadsheets" or "store") && !name.StartsWith("rights"))
            return name is "appstore" or "adverts" or "searchclient" || name.Contains('_') ? text : null;
        if (text.Length == 0)
            return text;
        if (!text.Contains("://") && !text.StartsWith("mailto:"))
            text = $"http://{text}";
        return !Uri.TryCreate(text, UriKind.Absolute, out var address) || text.Contains(' ') ? null
            : name == "stun" ? text.Split("://")[^1].TrimEnd('/') // as a web address it would lose the port 80
            : name == "rooms" && address.AbsolutePath != "/" ? null // no invitation names a path
            : isHost ? (address.Authority + address.AbsolutePath).TrimEnd('/')
            : text.TrimEnd('/');
    }
}
