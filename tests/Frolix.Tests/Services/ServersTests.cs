using Frolix.Services;

namespace Frolix.Tests.Services;

/// <summary>The lines of servers.txt, in the forms in which people write them.</summary>
public sealed class ServersTests : ServiceStage
{
    [Theory]
    [InlineData("")]
    [InlineData("http://")]
    [InlineData("https://")]
    public void Every_address_can_be_written_with_or_without_http(string scheme)
    {
        string[] names = ["rooms", "stun", "links", "search", "app", "pictures", "geolocation", "site", "spreadsheets", "store", "rights1"];
        Servers.ReplaceAddresses(string.Join("\r\n", names.Select(name => $" {name}={scheme}{name}.example:81/ ")));
        Assert.Equal(names[..4].Select(name => $"{name}.example:81"), [Servers.Rooms, Servers.Stun, Servers.Links, Servers.Search]);
        var prefix = scheme.Length == 0 ? "http://" : scheme;
        Assert.Equal(
            names[4..].Select(name => $"{prefix}{name}.example:81"),
            [
                Servers.App, Servers.PictureServerFor(Servers.Rooms), Servers.Geolocation, Servers.Site,
                Servers.Spreadsheets, Servers.Store, Servers.SongRights[0],
            ]);
        Assert.Empty(Stage.Errors);
    }

    /// <summary>Without a port, the app uses the usual port of STUN servers.</summary>
    [Theory]
    [InlineData("stun.example:80")]
    [InlineData("http://stun.example:80/")]
    public void A_STUN_server_can_have_port_80(string written)
    {
        Servers.ReplaceAddresses($"stun = {written}");
        Assert.Equal("stun.example:80", Servers.Stun);
    }

    /// <summary>Some people leave out the port. Chinese keyboards type a wide colon.</summary>
    [Theory]
    [InlineData("203.0.113.10", "203.0.113.10:5005")]
    [InlineData("http://party.example/", "party.example:5005")]
    [InlineData("party.example：5006", "party.example:5006")]
    [InlineData("party.example:80", "party.example")]
    [InlineData("party.example：80/", "party.example")]
    public void The_room_server_has_port_5005_unless_another_port_is_written(string written, string address)
    {
        Servers.ReplaceAddresses($"rooms = {written}");
        Assert.Equal(address, Servers.Rooms);
    }

    [Fact]
    public void An_address_can_be_written_above_the_empty_line_of_the_original_file()
    {
        Servers.ReplaceAddresses("rooms = party.example:5005\nrooms =");
        Assert.Equal("party.example:5005", Servers.Rooms);
    }

    [Fact]
    public void Unreadable_lines_are_logged_and_the_other_lines_apply()
    {
        string[] bad =
        [
            "rooms: 192.168.1.20:5005", "rooms = 192.168.1.20:port", "rooms = party.example/rooms",
            "app = my server", "site = http://", "room = 192.168.1.20:5005",
        ];
        Servers.ReplaceAddresses(
            "# a note\n\nStun = stun.example:3478\nundercover_hk = DOCUMENT 0\nrights5 = mailto:songs@example.com\n"
            + string.Join('\n', bad));

        Assert.Equal(bad.Length, Stage.Errors.Count());
        Assert.Contains(Stage.Errors, error => error.StartsWith("Line 11 of servers.txt has no effect: \"room\" is unknown. The known names are rooms, "));
        Assert.DoesNotContain(Stage.Errors, error => error.Contains("192.168") || error.Contains("my server"));
        Assert.Equal(
            ("stun.example:3478", ("DOCUMENT", "0"), "mailto:songs@example.com", ""),
            (Servers.Stun, Servers.Sheet("undercover_hk"), Servers.SongRights[4], Servers.Site));
    }

    /// <summary>Friends who don't have this file look for photos on the room server.</summary>
    [Theory]
    [InlineData("rooms = rooms.example:5005\napp = app.example", "http://rooms.example:5005")]
    [InlineData("rooms = rooms.example:5005\napp = app.example\npictures = photos.example", "http://photos.example")]
    public void Photos_are_on_the_room_server_unless_another_server_is_named(string lines, string address)
    {
        Servers.ReplaceAddresses(lines);
        Assert.Equal(address, Servers.PictureServerFor(Servers.Rooms));
        Assert.Equal("http://192.168.1.20:5005", Servers.PictureServerFor("192.168.1.20:5005"));
    }
}
