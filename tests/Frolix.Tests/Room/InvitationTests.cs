using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Tests.Room;

public class InvitationTests
{
    [Theory]
    [InlineData("")]
    [InlineData("Ann & Bob = 50% + 1? #1")]
    [InlineData("小明 🎲")]
    public void A_name_survives_its_link(string name)
    {
        var invitation = new Invitation(Wolf.GameID.draw_phone, "40309", name);
        Assert.All(new[] { "", "https://example.org" }, site => Assert.Equal(invitation, Invitation.Parse(invitation.ToLink(site))));
    }

    /// <summary>A text to paste, or an address of a messenger with the text within it.</summary>
    [Fact]
    public void Every_channel_carries_the_whole_link()
    {
        using var table = new Table();
        var shared = new List<string>();
        table.Sit("a").Do(_ =>
        {
            var platform = Platform.Current;
            platform.Browser = address =>
            {
                shared.Add(address);
                return true;
            };
            var (game, room, name) = (Wolf.GameID.mastermind, "40309", "A & B=C");
            WolfRoomDynamicLink.ShareTG(game, room, name, "title", "unknown", "text");
            WolfRoomDynamicLink.ShareWtsapp(game, room, name, "title", "unknown", "text");
            WolfRoomDynamicLink.ShareFB(game, room, name, "title", "unknown");
            WolfRoomDynamicLink.ShareLine(game, room, name, "title", "unknown", "text");
            WolfRoomDynamicLink.ShareSG(game, room, name, "title", "unknown", "text");
            shared.Add(platform.Clipboard.Text);
        });
        Assert.Equal(5, shared.Count);
        Assert.All(shared, address =>
        {
            var value = address.StartsWith("text") ? address : Uri.UnescapeDataString(address.Split(["url=", "link=", "?text=", "text/?"], 2, StringSplitOptions.None)[1].Split('&')[0]);
            Assert.Equal(new(Wolf.GameID.mastermind, "40309", "A & B=C"), Invitation.Parse(value.Split('\n')[^1]));
        });
    }

    [Fact]
    public void An_endless_link_is_cut()
    {
        var endless = new string('x', 3000);
        Assert.Equal(new(Wolf.GameID.spy, endless[..40], endless[..100]), Invitation.Parse(new Invitation(Wolf.GameID.spy, endless, endless).ToLink("")));
    }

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
