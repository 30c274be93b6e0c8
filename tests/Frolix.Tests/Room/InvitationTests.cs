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
