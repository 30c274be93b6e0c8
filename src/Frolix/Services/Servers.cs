using System.Runtime.CompilerServices;
using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Services;

/// <summary>The addresses of servers, from assets/servers.txt.</summary>
public static class Servers
{
    /// <summary>The names in servers.txt. Names of word lists contain an underscore.</summary>
    static readonly string[]
        HostNames = ["rooms", "stun", "links", "search"],
        WebAddressNames =
        [
            "app", "pictures", "geolocation", "site", "spreadsheets", "store",
            "rights1", "rights2", "rights3", "rights4", "rights5",
        ],
        TextNames = ["appstore", "adverts", "searchclient"],
        KnownNames = [.. HostNames, .. WebAddressNames, .. TextNames];

    static readonly Dictionary<string, string> DefaultAddresses =
        Read(Assets.Find("servers.txt") is { } path ? File.ReadLines(path) : []);

    static readonly ConditionalWeakTable<Platform, Dictionary<string, string>> AddressesForTests = [];

    /// <summary>The room server's host and port.</summary>
    public static string Rooms => Get("rooms", LocalServer.Address);

    /// <summary>The base address of the app's web script. By default, the room server answers these requests.</summary>
    public static string App => Get("app", $"http://{Rooms}");

    /// <summary>
    /// Whether there is a separate web script. Its remote variables may name other room servers than servers.txt.
    /// </summary>
    public static bool HasAppServer => Get("app", "").Length > 0;

    /// <summary>
    /// Whether feedback reaches the developers.
    /// Without a server in servers.txt, it would stay on the player's computer.
    /// </summary>
    public static bool CanSendFeedback => Get("app", Get("rooms", "")).Length > 0;

    /// <summary>
    /// The base address of players' photos.
    /// Each room server stores the photos of its players, unless servers.txt names a separate server.
    /// </summary>
    /// <param name="roomServer">The room server's host and port.</param>
    public static string PictureServerFor(string roomServer) =>
        user.envars.IsConfiguredServer(roomServer) ? Get("pictures", $"http://{roomServer}") : $"http://{roomServer}";

    /// <summary>The service that finds the user's country. Empty if there is none.</summary>
    public static string Geolocation => Get("geolocation", "");

    /// <summary>
    /// The STUN server, which finds this device's public address, so that callers can connect directly.
    /// If empty, the room server does this.
    /// </summary>
    public static string Stun => Get("stun", "");

    /// <summary>The app's website, to which invitations lead. Empty if there is none.</summary>
    public static string Site => Get("site", "");

    /// <summary>
    /// The domain of the link service.
    /// On phones, it opens invitations in the app or in its store. Empty if there is none.
    /// </summary>
    public static string Links => Get("links", "");

    /// <summary>The app's ID in the store that the link service opens.</summary>
    public static string AppStoreId => Get("appstore", "");

    /// <summary>The server with newer word lists. Empty if there is none.</summary>
    public static string Spreadsheets => Get("spreadsheets", "");

    /// <summary>
    /// The document and the sheet of a word list such as "undercover_hk".
    /// Both are empty if servers.txt doesn't name them.
    /// </summary>
    public static (string Document, string Sheet) Sheet(string list) =>
        Get(list, "").Split(' ', 2) is [var document, var sheet] ? (document, sheet) : ("", "");

    /// <summary>The app's account with the advertising service.</summary>
    public static string AdvertKey => Get("adverts", "");

    /// <summary>The page on which people get the app. Empty if there is none.</summary>
    public static string Store => Get("store", "");

    /// <summary>The host of the search engine that finds words for Charades. If empty, the search is hidden.</summary>
    public static string Search => Get("search", "");

    /// <summary>
    /// The request header "x-client-data", with which the search engine expects a description of the browser.
    /// </summary>
    public static string SearchClient => Get("searchclient", "");

    /// <summary>Pages about the rights to the songs of the quiz, in the order of their texts. Some may be empty.</summary>
    public static IReadOnlyList<string> SongRights => [.. Enumerable.Range(1, 5).Select(i => Get($"rights{i}", ""))];

    /// <summary>Replaces the addresses of servers.txt for this app only. Used by tests.</summary>
    internal static void ReplaceAddresses(string lines) =>
        AddressesForTests.AddOrUpdate(Platform.Current, Read(lines.Split('\n')));

    static string Get(string name, string fallback)
    {
        var addresses = AddressesForTests.TryGetValue(Platform.Current, out var testAddresses) ? testAddresses : DefaultAddresses;
        return addresses.GetValueOrDefault(name) is { Length: > 0 } address ? address : fallback;
    }

    static Dictionary<string, string> Read(IEnumerable<string> lines)
    {
        Dictionary<string, string> addresses = [];
        foreach (var (index, line) in lines.Index())
            if (ReadLine(line.Trim(), addresses) is { } problem)
                Log.Error($"Line {index + 1} of servers.txt has no effect: {problem}.");
        return addresses;
    }

    /// <summary>
    /// Adds the address in a line. Returns the problem for the log if the line is wrong.
    /// The problem never contains the text after the name, which may be a key.
    /// </summary>
    static string? ReadLine(string line, Dictionary<string, string> addresses)
    {
        if (line is "" or ['#', ..])
            return null;
        if (line.Split('=', 2, StringSplitOptions.TrimEntries) is not [var name, var text])
            return "it contains no \"=\"";
        name = name.ToLowerInvariant();
        if (!IsKnown(name))
            return $"\"{name}\" is unknown. The known names are {string.Join(", ", KnownNames)}, and those of word lists";
        if (ParseAddress(name, text) is not { } address)
            return $"\"{name}\" has no valid address";

        // Without a port, the address would mean port 80.
        var hasPort = text.Split("://")[^1].IndexOfAny([':', '：']) >= 0;
        if (name == "rooms" && address.Length > 0 && !hasPort)
            address += ":5005";

        // People also write an address above the empty line of the original file.
        if (address.Length > 0)
            addresses[name] = address;
        return null;
    }

    static bool IsKnown(string name) => KnownNames.Contains(name) || name.Contains('_');

    /// <summary>Parses the host and port of a room server, as in the line "rooms". Null if the text is invalid.</summary>
    internal static string? ParseRoomServer(string text) => ParseAddress("rooms", text.Trim());

    /// <summary>Parses the text after a known name. Addresses can begin with http://. Null if the address is invalid.</summary>
    static string? ParseAddress(string name, string text)
    {
        // Chinese keyboards type a wide colon.
        text = text.Replace('：', ':');
        var isHost = HostNames.Contains(name);
        if (text.Length == 0 || !isHost && !WebAddressNames.Contains(name))
            return text;
        if (!text.Contains("://") && !text.StartsWith("mailto:"))
            text = $"http://{text}";

        return !Uri.TryCreate(text, UriKind.Absolute, out var address) || text.Contains(' ') ? null
            : name == "stun" ? text.Split("://")[^1].TrimEnd('/') // a web address would lose port 80
            : name == "rooms" && address.AbsolutePath != "/" ? null // invitations can't contain a path
            : isHost ? (address.Authority + address.AbsolutePath).TrimEnd('/')
            : text.TrimEnd('/');
    }
}
