using System.Net;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>What a player's own server knows of those who come to it, and when it forgets their rooms.</summary>
public sealed class EveningTests : IDisposable
{
    const double Minute = 60, Night = 20 * 3600;

    readonly Table table = new(isPlayers: true);
    readonly ManualPeer host, guest;
    readonly string code;

    public EveningTests()
    {
        table.Rooms.Keep(Journals);
        host = new(table.Rooms);
        guest = new(table.Rooms, "192.168.1.7");

        // Hosting answers with the new room's code, joining with "joined", and a refusal of either
        // with "failed".
        code = host.Enter("host", "a", "a's secret");
        Seat(host, "a");
        table.Rooms.Receive(host, Packet.Event("upload_status", [code, new WireMap { ["host"] = "a", ["status"] = "playing" }]));
        Assert.Equal("joined", guest.Enter("join", code, "b", "b's secret"));
        Seat(guest, "b");
        table.Pass(1);
    }

    string Journals => Path.Combine(table.Data, "rooms");

    /// <summary>
    /// The numbers are seconds between one server's end and the next one's start. 29 minutes keep
    /// the room and 31 lose it; 20 and then 11 lose it too, so a restart in between doesn't begin
    /// the count anew. A clock set back by a night keeps it.
    /// </summary>
    [Theory]
    [InlineData(true, 29 * Minute)]
    [InlineData(false, 31 * Minute)]
    [InlineData(false, Night)]
    [InlineData(true, -Night)]
    [InlineData(false, 20 * Minute, 11 * Minute)]
    public void A_server_that_starts_anew_takes_up_no_room_of_yesterday(bool goesOn, params double[] off)
    {
        foreach (var seconds in off)
            Restart(seconds);
        Assert.Equal(goesOn, table.Rooms.Exists(code));
        Assert.Equal(goesOn, Directory.GetFiles(Journals, "*.room").Length > 0);
    }

    /// <summary>Closed in the middle of a game, after it, or while a friend's line was just gone.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    [InlineData(null)]
    public void A_laptop_that_slept_all_night_has_no_room_of_yesterday(bool? hasLeft)
    {
        // Null leaves both lines open, as in a game that is still going on when the lid is shut.
        if (hasLeft != null)
        {
            table.Rooms.Leave(host, goodbye: hasLeft.Value);
            table.Rooms.Leave(guest, goodbye: hasLeft.Value);
        }

        table.Sleep(29 * Minute);
        Assert.True(table.Rooms.Exists(code));
        table.Sleep(Night);

        // Friends who have opened their lids before look for it in this moment.
        Assert.False(table.Rooms.Exists(code));
        Assert.Equal("failed", new ManualPeer(table.Rooms, "192.168.1.8").Enter("join", code, "c"));
        guest.Questions.ForEach(answer => answer(false));
        Assert.False(table.Rooms.Exists(code));
        Assert.Equal((false, 0), (table.Rooms.HasPlayers, table.Rooms.Guests));

        var next = new ManualPeer(table.Rooms);
        Assert.NotEqual("failed", next.Enter("host", "a"));
        table.Pass(1);
        Assert.True(table.Rooms.HasPlayers);
    }

    [Fact]
    public void A_game_bears_a_clock_that_is_set_while_it_is_played()
    {
        table.Sleep(Night);
        guest.Questions.ForEach(answer => answer(true));
        // One night forward and two back leave the clock 20 hours behind its start, yet no line is
        // closed and the room is still taken up after a restart.
        table.Sleep(-2 * Night);
        table.Pass(1);
        Assert.False(host.IsClosed || guest.IsClosed);
        Restart(Minute);
        Assert.True(table.Rooms.Exists(code));
    }

    [Fact]
    public void Whoever_came_from_another_computer_is_a_guest_until_they_say_goodbye_or_are_gone_for_half_a_minute()
    {
        var window = new ManualPeer(table.Rooms);
        Assert.Equal("joined", window.Enter("join", code, "c", "c's secret"));
        Seat(window, "c");
        // A second line from the guest's address adds no second guest, and its goodbye doesn't
        // take away the one who stays.
        var voice = new ManualPeer(table.Rooms, "192.168.1.7");
        voice.Enter("host", "b");
        Assert.Equal(1, table.Rooms.Guests);
        table.Rooms.Leave(voice, goodbye: true);

        table.Rooms.Leave(guest, goodbye: false);
        table.Pass(25);
        Assert.Equal(1, table.Rooms.Guests);
        // 25 and 85 seconds make 110 since the line was lost: the guest no longer counts, while
        // the room still has players.
        table.Pass(85);
        Assert.Equal((true, 0), (table.Rooms.HasPlayers, table.Rooms.Guests));

        // The next server ends with its window when nobody has come back.
        Restart(Minute);
        Assert.False(table.Rooms.HasPlayers);
        var back = new ManualPeer(table.Rooms, "192.168.1.7");
        Assert.Equal("joined", back.Enter("join", code, "b", "b's secret"));
        table.Pass(121);
        Assert.Equal(1, table.Rooms.Guests);
        table.Rooms.Leave(back, goodbye: true);
        Assert.Equal(0, table.Rooms.Guests);
    }

    /// <summary>
    /// The address is new, so only the secret given on joining can show that this is "b". A uid
    /// that never entered the room is refused even with a secret.
    /// </summary>
    [Theory]
    [InlineData("b", "b's secret", true)]
    [InlineData("b", null, false)]
    [InlineData("c", "c's secret", false)]
    public void Who_plugs_in_a_cable_while_talking_may_open_the_next_room(string uid, string? secret, bool may) =>
        Assert.Equal(may, new ManualPeer(table.Rooms, "192.168.1.8").Enter("host", uid, secret) != "failed");

    [Fact]
    public async Task Only_this_machine_hears_how_many_guests_there_are()
    {
        var friend = new MemoryNetwork(new(table, isPlayers: true), table.Data) { Home = table.Network.Home };
        // It has the same rooms as the player's server but is made without isPlayers, so its
        // refusal below doesn't come from the rooms.
        var everybody = new MemoryNetwork(table.Rooms, table.Data);
        table.Network.Home["192.168.1.10:5005"] = table.Network;
        table.Network.Home["192.168.1.7:5005"] = friend;

        Assert.Equal("""{"guests":1}""", await new HttpClient(table.Network.Http).GetStringAsync("http://127.0.0.1:5005/guests"));
        Assert.Equal(HttpStatusCode.NotFound, (await new HttpClient(friend.Http).GetAsync("http://192.168.1.10:5005/guests")).StatusCode);
        Assert.Equal(HttpStatusCode.NotFound, (await new HttpClient(everybody.Http).GetAsync("http://127.0.0.1:5005/guests")).StatusCode);
    }

    void Seat(ManualPeer player, string uid) =>
        table.Rooms.Receive(player, Packet.Event("upload_player", [code, uid, new WireMap()]));

    /// <summary>The server's process ends, and another one begins so many seconds later.</summary>
    void Restart(double seconds)
    {
        table.Pass(.1);
        table.Network.Kill();
        table.Pass(seconds);
        table.Begin();
        table.Rooms.Keep(Journals);
        table.Pass(0);
    }

    public void Dispose() => table.Dispose();
}
