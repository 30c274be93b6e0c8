using Frolix.Engine;
using Frolix.Room;
using Frolix.Services;
using Frolix.Tests.Services;

namespace Frolix.Tests.Room;

public sealed class InvitationTests : ServiceStage
{
    [Theory]
    [InlineData("")]
    [InlineData("Ann & Bob = 50% + 1? #1")]
    [InlineData("小明 🎲")]
    public void An_invitation_is_the_same_after_it_was_sent_as_a_link(string name)
    {
        var invitation = new Invitation(Wolf.GameID.draw_phone, "40309", name);
        Assert.All(new[] { "", "https://example.org" }, site => Assert.Equal(invitation, Invitation.Parse(invitation.ToLink(site))));
    }

    /// <summary>A link is shared as a text to paste, or in the address of a messenger's web page.</summary>
    [Theory]
    [InlineData("", "frolix://")]
    [InlineData("friends.example:5005", "http://friends.example:5005/")]
    public void Every_channel_carries_the_whole_link(string server, string site)
    {
        var platform = Platform.Current;
        var shared = new List<string>();
        platform.TryOpenInBrowser = address =>
        {
            shared.Add(address);
            return true;
        };
        ServerFinder.ChooseServer(ServerAddress.Read(server));

        var game = Wolf.GameID.mastermind;
        string room = "40309", name = "A & B=C";
        WolfRoomDynamicLink.ShareTG(game, room, name, "title", "unknown", "text");
        WolfRoomDynamicLink.ShareWtsapp(game, room, name, "title", "unknown", "text");
        WolfRoomDynamicLink.ShareLine(game, room, name, "title", "unknown", "text");
        WolfRoomDynamicLink.ShareFB(game, room, name, "title", "unknown", "text");
        // This messenger accepts no text in an address, so the text is copied.
        shared[^1] = platform.Clipboard.Text;
        WolfRoomDynamicLink.ShareSG(game, room, name, "title", "unknown", "text");
        shared.Add(platform.Clipboard.Text);

        Assert.Equal(5, shared.Count);
        Assert.All(shared, address =>
        {
            var link = TextIn(address).Split('\n')[^1];
            Assert.StartsWith(site, link);
            Assert.Equal(new(Wolf.GameID.mastermind, "40309", "A & B=C", server), Invitation.Parse(link));
        });

        static string TextIn(string address)
        {
            if (address.StartsWith("text"))
                return address;
            var value = address.Split(["url=", "?text=", "text/?"], 2, StringSplitOptions.None)[1].Split('&')[0];
            return Uri.UnescapeDataString(value);
        }
    }

    /// <summary>Some messengers show the link above the text.</summary>
    [Theory]
    [InlineData("english")]
    [InlineData("t.chinese")]
    public void The_text_beside_a_link_does_not_end_with_a_colon(string language)
    {
        user.texts.SetCurrentLanguage(language);
        var platform = Platform.Current;
        var texts = new List<string>();
        platform.TryOpenInBrowser = address =>
        {
            texts.Add(Uri.UnescapeDataString(address.Split("&text=")[1]));
            return true;
        };
        WolfRoomDynamicLink.ShareTG(Wolf.GameID.spy, "40309", "", "title", "unknown", "spy_join_wtsapp");
        WolfRoomDynamicLink.ShareLine(Wolf.GameID.spy, "40309", "", "title", "unknown", "spy_join_wtsapp");
        Assert.Equal(2, texts.Count);
        Assert.All(texts, text => Assert.Matches("40309[^:：]*$", text));
    }

    /// <summary>Covers the lines of servers.txt that affect invitations, and the ways in which people copy texts.</summary>
    [Theory]
    [InlineData("", "", "frolix://frolix?param=")]
    [InlineData("rooms = 192.168.1.20:5005", "192.168.1.20:5005", "http://192.168.1.20:5005/frolix?param=")]
    [InlineData("rooms = 192.168.1.20:5005\nsite = party.example", "192.168.1.20:5005", "http://party.example/frolix?param=")]
    [InlineData("rooms = http://192.168.1.20:5005/\nlinks = https://go.example", "192.168.1.20:5005", "https://go.example/?link=http%3A%2F%2F192.168.1.20")]
    [InlineData("rooms = 192.168.1.20:5005\nlinks = go.example\nsite = https://party.example/", "192.168.1.20:5005", "https://go.example/?link=https%3A%2F%2Fparty.example%2Ffrolix")]
    public void An_invitation_is_found_in_pasted_text(string servers, string server, string start)
    {
        Servers.ReplaceAddresses(servers);
        foreach (var name in new[] { "Ann & 阿樂 Jr.", "" })
        {
            WolfRoomDynamicLink.ShareSG(
                Wolf.GameID.spy, "40309", name,
                "spy_dlink_join_share", "spy_dlink_join_unknown_share", "spy_join_wtsapp");
            var copied = Platform.Current.Clipboard.Text;
            var link = copied.Split('\n')[^1];
            Assert.StartsWith(start, link);

            string[] pasted =
            [
                link, copied, copied + "\n",
                copied + "\r\n\r\nSee you at 8?", copied + ".", copied + "。快啲嚟！",
                $"({link})", $"<{link}>", $"\"{link}\",", $"[Join]({link}) now", $"*{link}*",
                $"[20:15] Ann: {copied}\n[20:16] Bo: https://maps.example/?q=here",
                $"> {copied.Replace("\n", "\n> ")}\n\nI'm coming",
                $"Get it at https://example.org/app?os=any first: {link}",
                $"> {link.Insert(link.LastIndexOf('%'), "\r\n> ")}\n",
                "https://t.me/share/url?url=" + Uri.EscapeDataString(link),
                "https://api.whatsapp.com/send?text=" + Uri.EscapeDataString(copied),
            ];
            Assert.All(pasted, text => Assert.Equal(new(Wolf.GameID.spy, "40309", name, server), Invitation.Find(text)));
        }
    }

    [Fact]
    public void An_endless_link_is_cut()
    {
        var endless = new string('x', 3000);
        var invitation = new Invitation(Wolf.GameID.spy, endless, endless);
        Assert.Equal(new(Wolf.GameID.spy, endless[..40], endless[..100]), Invitation.Parse(invitation.ToLink("")));
    }

    /// <summary>All pasted texts are searched, even very long ones.</summary>
    [Theory]
    [InlineData("://-?")]
    [InlineData("://a?b=")]
    public void A_text_full_of_links_is_searched_quickly(string link) =>
        Assert.Null(Invitation.Find(string.Concat(Enumerable.Repeat(link, 200_000))));

    [Theory]
    [InlineData("192.168.1.20:5005", "192.168.1.20:5005")]
    [InlineData("[fe80::1]:5005", "[fe80::1]:5005")]
    [InlineData("friend:pass@evil.example", "")]
    [InlineData("evil.example/path?x=", "")]
    [InlineData("evil.example:port", "")]
    [InlineData("192.168.1.20\n(your own)", "")]
    public void A_link_names_a_server_and_nothing_else(string server, string read) =>
        Assert.Equal(read, Invitation.Parse(new Invitation(Wolf.GameID.spy, "40309", "", server).ToLink(""))!.Server);

    [Theory]
    [InlineData("https://example.org/frolix?room=12345&game=spy&name=Ann+B", "spy 12345 Ann B")]
    [InlineData("https://example.org/frolix?param=room%3D12345%26game%3Dno%20such%20game", "wolf_simple 12345 ")]
    [InlineData("frolix://frolix?room=12345&game=3", "wolf_simple 12345 ")]
    [InlineData("frolix://frolix?game=spy", null)]
    [InlineData("%%%", null)]
    [InlineData("", null)]
    public void Other_links_are_read_or_ignored(string link, string? expected) =>
        Assert.Equal(expected, Invitation.Parse(link) is { } found ? $"{found.Game} {found.Room} {found.Name}" : null);
}
