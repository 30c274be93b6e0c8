using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Room;

/// <summary>
/// Invites friends to a room through a messenger, a copied text or a QR code.
/// Titles and texts are given as text keys. In a title, $1 is the host's name. In a text, it is the room's code.
/// </summary>
public static class WolfRoomDynamicLink
{
    /// <summary>
    /// Creates a link that opens the app and joins the room. If a link service is configured,
    /// its page can show the title, the description and a picture first (<paramref name="preview"/>).
    /// </summary>
    /// <param name="src">The channel through which the link is sent, for logged events.</param>
    public static string GetSharableLink(Wolf.GameID game, string id, string name, bool preview, string st, string sd, string src)
    {
        var server = user.envars.ServerIPForJoining(id).Server;
        var site = user.envars.IsConfiguredServer(server) ? Servers.Site : "";
        if (server == LocalServer.Address)
            server = user.serverFinder.OwnAddress;
        // The room server has a page for invitations too.
        // Without a home network, the server on this computer has no address that others could open.
        if (site.Length == 0 && server.Length > 0)
            site = $"http://{server}";

        var link = new Invitation(game, id, name, server).ToLink(site);
        if (Servers.Links.Length == 0)
            return link;
        return Web.WithQuery(
            $"https://{Servers.Links}/",
            ("link", link),
            ("apn", "com.quorvat.google.frolix"),
            ("isi", Servers.AppStoreId),
            ("ibi", "com.quorvat.itunes.frolix"),
            ("ofl", link),
            ("efl", "1"),
            ("efr", preview ? "0" : "1"),
            ("si", $"{Servers.Site}/frolix_app/preview.jpg"),
            ("st", st),
            ("sd", sd),
            ("utm_source", src));
    }

    public static void ShareTG(Wolf.GameID game, string room, string name, string title, string title_unknown, string text) =>
        Open(Web.WithQuery(
            "https://t.me/share/url",
            ("url", Link(game, room, name, title, title_unknown, "tg")),
            ("text", TextWithoutColon(text, room))));

    public static void ShareWtsapp(Wolf.GameID game, string room, string name, string title, string title_unknown, string text) =>
        Open(Web.WithQuery(
            "https://api.whatsapp.com/send",
            ("text", Message(game, room, name, title, title_unknown, text, "wtsapp"))));

    /// <summary>This messenger accepts no text in a link. So the text is copied, and the player pastes it.</summary>
    public static void ShareFB(Wolf.GameID game, string room, string name, string title, string title_unknown, string text)
    {
        Open("https://www.facebook.com/messages/");
        Platform.Current.Clipboard.Text = Message(game, room, name, title, title_unknown, text, "fb");
    }

    /// <summary>
    /// Opens the messenger's page for websites, because its other links only work on phones.
    /// The text is copied too, in case the page refuses a link to a home network.
    /// </summary>
    public static void ShareLine(Wolf.GameID game, string room, string name, string title, string title_unknown, string text)
    {
        Open(Web.WithQuery(
            "https://social-plugins.line.me/lineit/share",
            ("url", Link(game, room, name, title, title_unknown, "line")),
            ("text", TextWithoutColon(text, room))));
        Platform.Current.Clipboard.Text = Message(game, room, name, title, title_unknown, text, "line");
    }

    /// <summary>Copies the text, so that the player can paste it anywhere.</summary>
    public static void ShareSG(Wolf.GameID game, string room, string name, string title, string title_unknown, string text) =>
        Platform.Current.Clipboard.Text = Message(game, room, name, title, title_unknown, text, "sg");

    /// <summary>A QR code of the link. Dispose it after use.</summary>
    public static SKImage ShareQR(Wolf.GameID game, string room, string name, string title, string title_unknown) =>
        JUtils.GenerateBarcode(Link(game, room, name, title, title_unknown, "qr"));

    static string Message(Wolf.GameID game, string room, string name, string title, string title_unknown, string text, string src) =>
        Text(text, room) + "\n" + Link(game, room, name, title, title_unknown, src);

    static string Link(Wolf.GameID game, string room, string name, string title, string title_unknown, string src)
    {
        var isNameUnknown = name.Length == 0 || name == user.loc("default_player");
        var heading = isNameUnknown ? user.loc(title_unknown) : Text(title, name);
        return GetSharableLink(game, room, name, src == "line", heading, Text("wolf_setting_room_num", room), src);
    }

    static string Text(string key, string value) => user.loc(key, value);

    /// <summary>The text for messengers that may show the link above it.</summary>
    static string TextWithoutColon(string key, string value) => Text(key, value).TrimEnd(':', '：');

    static void Open(string address) => Platform.Current.OpenAddress(address);
}
