using System.Runtime.CompilerServices;
using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>The addresses of outside servers, from assets/servers.txt.</summary>
public static class Servers
{
    static readonly Dictionary<string, string> DefaultAddresses = Read(Assets.Find("servers.txt") is { } path ? File.ReadLines(path) : []);

    static readonly ConditionalWeakTable<Platform, Dictionary<string, string>> AddressesForTests = [];

    /// <summary>Host of the room server, with its port.</summary>
    public static string Rooms => Get("rooms", LocalServer.Address);

    /// <summary>Base of the address of the app's web script. A room server of ours answers for it too.</summary>
    public static string App => Get("app", $"http://{Rooms}");

    /// <summary>
    /// A script of its own hands out the variables, and may name other room servers in them than the app's own settings do.
    /// </summary>
    public static bool HasAppServer => Get("app", "").Length > 0;

    /// <summary>
    /// Letters to the makers reach somebody: the app's own settings name a server.
    /// Else they would stay on the player's machine.
    /// </summary>
    public static bool CanSendFeedback => Get("app", Get("rooms", "")).Length > 0;

    /// <summary>Base of the address of the pictures of those in a room; its server keeps them where none is set.</summary>
    /// <param name="roomServer">The room's server.</param>
    public static string PictureServerFor(string roomServer) => user.envars.IsConfiguredServer(roomServer) ? Get("pictures", $"http://{roomServer}") : $"http://{roomServer}";

    /// <summary>The service that names the country of the one who asks; empty for none.</summary>
    public static string Geolocation => Get("geolocation", "");

    /// <summary>
    /// The server that says from which address this machine is seen, so that callers behind routers
    /// reach each other directly; the room server when empty.
    /// </summary>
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
    public static (string Document, string Sheet) Sheet(string list) =>
        Get(list, "").Split(' ', 2) is [var document, var sheet] ? (document, sheet) : ("", "");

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

    /// <summary>The lines by which this app goes in place of the file's.</summary>
    internal static void ReplaceAddresses(string lines) => AddressesForTests.AddOrUpdate(Platform.Current, Read(lines.Split('\n')));

    static string Get(string name, string fallback)
    {
        var addresses = AddressesForTests.TryGetValue(Platform.Current, out var testAddresses) ? testAddresses : DefaultAddresses;
        return addresses.GetValueOrDefault(name) is { Length: > 0 } address ? address : fallback;
    }

    static Dictionary<string, string> Read(IEnumerable<string> lines)
    {
        Dictionary<string, string> addresses = [];
        foreach (var line in lines.Select(line => line.Trim()).Where(line => line is not ("" or ['#', ..])))
        {
            if (line.Split('=', 2, StringSplitOptions.TrimEntries) is [var name, var text]
                && ParseAddress(name.ToLowerInvariant(), text) is { } address)
            {
                addresses[name.ToLowerInvariant()] = address;
            }
            else
            {
                Log.Error($"servers.txt: this line can't be read: {line}");
            }
        }
        return addresses;
    }

    /// <summary>The host and port of a room server, as the line "rooms" is read; null when the text holds none.</summary>
    internal static string? ParseRoomServer(string text) => ParseAddress("rooms", text.Trim());

    /// <summary>Each line takes its address with or without http://. Null when it holds none, or when no server has this name.</summary>
    static string? ParseAddress(string name, string text)
    {
        var isHost = name is "rooms" or "stun" or "links" or "search";
        var isWebAddress = name is "app" or "pictures" or "geolocation" or "site" or "spreadsheets" or "store"
            || name.StartsWith("rights");
        if (!isHost && !isWebAddress)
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
