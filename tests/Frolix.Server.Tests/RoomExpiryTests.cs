/*
 * Tests a player-owned server on a clock that the tests move by hand. The constructor opens a room
 * with a host on the same computer and a guest from another address, and each test starts from
 * this game. Restart ends the server and lets a new one read the same journal folder, while Sleep
 * and AdvanceSystemClock imitate a sleeping computer and a changed clock. The results are read
 * from the server's rooms, from the answers to players and from the journal files.
 */
using System.Net;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>A player's own server: when its rooms expire, and which players count as guests.</summary>
public sealed class RoomExpiryTests : IDisposable
{
    /// <summary>
    /// In seconds, like the arguments of Advance, Sleep and Restart.
    /// </summary>
    const double Minute = 60, Night = 20 * 3600;

    readonly ServerStage server = new(isPlayerOwned: true);
    /// <summary>
    /// The host has no address given and isn't counted as a guest. The address of the guest makes
    /// it one.
    /// </summary>
    readonly ManualPeer host, guest;
    readonly string code;

    public RoomExpiryTests()
    {
        // Has to use the same folder as Restart, or the new server wouldn't find the room.
        server.Rooms.OpenJournals(JournalFolder);
        host = new(server.Rooms);
        guest = new(server.Rooms, "192.168.1.7");

        // Enter returns the code of the new room here. For "join" it returns "joined", and after a
        // refusal "failed".
        code = host.Enter("host", "a", "a's secret");
        TakeSeat(host, "a");
        server.Rooms.Receive(host, Packet.Event("upload_status", [code, new WireMap { ["host"] = "a", ["status"] = "playing" }]));
        Assert.Equal("joined", guest.Enter("join", code, "b", "b's secret"));
        TakeSeat(guest, "b");
        server.Advance(1);
    }

    string JournalFolder => Path.Combine(server.DataFolder, "rooms");

    /// <summary>
    /// Half an hour is the limit, so 29 minutes are short enough and 31 are not. Pauses of 20 and
    /// 11 minutes add up to 31, because a restart doesn't count as use. If the clock has gone back,
    /// the last use lies in the future, and the room is kept.
    /// </summary>
    [Theory]
    [InlineData(true, 29 * Minute)]
    [InlineData(false, 31 * Minute)]
    [InlineData(false, Night)]
    [InlineData(true, -Night)]
    [InlineData(false, 20 * Minute, 11 * Minute)]
    public void A_restarted_server_restores_a_room_only_if_it_was_used_in_the_last_half_hour(
        bool isRestored, params double[] pauses)
    {
        foreach (var seconds in pauses)
            Restart(seconds);
        Assert.Equal(isRestored, server.Rooms.Exists(code));
        // An expired room must also lose its file, or a later start would find it again.
        Assert.Equal(isRestored, Directory.GetFiles(JournalFolder, "*.room").Length > 0);
    }

    /// <summary>
    /// The laptop falls asleep after the players have left, after they have lost the connection,
    /// or in the middle of a game.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    [InlineData(null)]
    public void A_laptop_that_slept_all_night_no_longer_has_its_room(bool? hasLeft)
    {
        // With null, nobody leaves and both connections stay open. Even then the room must expire.
        if (hasLeft != null)
        {
            server.Rooms.Leave(host, goodbye: hasLeft.Value);
            server.Rooms.Leave(guest, goodbye: hasLeft.Value);
        }

        server.Advance(29 * Minute);
        Assert.True(server.Rooms.Exists(code));
        server.Sleep(Night);
        // The app on this computer may notice the sleep before the server does.
        server.Rooms.Leave(host, goodbye: true);

        // Friends may look for the room before the server has removed it.
        Assert.False(server.Rooms.Exists(code));
        // A failed attempt to join must not count as use and bring the room back, so the room is
        // checked before and after it.
        Assert.Equal("failed", new ManualPeer(server.Rooms, "192.168.1.8").Enter("join", code, "c"));
        Assert.False(server.Rooms.Exists(code));
        // No time passes, but work that is due can run, and now the players are gone too.
        server.Advance(0);
        Assert.Equal((false, 0), (server.Rooms.HasPlayers, server.Rooms.GuestCount));

        var next = new ManualPeer(server.Rooms);
        Assert.NotEqual("failed", next.Enter("host", "a"));
        server.Advance(1);
        Assert.True(server.Rooms.HasPlayers);
    }

    [Fact]
    public void A_game_continues_if_the_system_clock_is_changed()
    {
        // Together, these steps leave the system clock 20 hours behind. Neither jump may close a
        // connection or end the room.
        server.AdvanceSystemClock(Night);
        server.AdvanceSystemClock(-2 * Night);
        server.Advance(1);
        Assert.False(host.IsClosed || guest.IsClosed);
        Restart(Minute);
        Assert.True(server.Rooms.Exists(code));
    }

    [Fact]
    public void A_player_from_another_computer_counts_as_a_guest_until_half_a_minute_after_losing_the_connection()
    {
        // This player is on the server's computer, so the count stays at 1.
        var window = new ManualPeer(server.Rooms);
        Assert.Equal("joined", window.Enter("join", code, "c", "c's secret"));
        TakeSeat(window, "c");
        // A second connection of the same guest. The player is counted once, and is still there
        // when this connection ends.
        var voice = new ManualPeer(server.Rooms, "192.168.1.7");
        voice.Enter("host", "b");
        Assert.Equal(1, server.Rooms.GuestCount);
        server.Rooms.Leave(voice, goodbye: true);

        server.Rooms.Leave(guest, goodbye: false);
        server.Advance(25);
        Assert.Equal(1, server.Rooms.GuestCount);
        // 110 seconds after the loss the guest no longer counts, but the host and the window are
        // still players.
        server.Advance(85);
        Assert.Equal((true, 0), (server.Rooms.HasPlayers, server.Rooms.GuestCount));

        // A restarted server doesn't wait for guests, so it can end with its window.
        Restart(Minute);
        Assert.False(server.Rooms.HasPlayers);
        var returned = new ManualPeer(server.Rooms, "192.168.1.7");
        Assert.Equal("joined", returned.Enter("join", code, "b", "b's secret"));
        server.Advance(121);
        Assert.Equal(1, server.Rooms.GuestCount);
        // With a goodbye, the guest stops counting at once, without the half minute.
        server.Rooms.Leave(returned, goodbye: true);
        Assert.Equal(0, server.Rooms.GuestCount);
    }

    /// <summary>
    /// From an unknown address, "b" is recognised by the secret used in the constructor. "c" has
    /// never been on this server, so its secret proves nothing.
    /// </summary>
    [Theory]
    [InlineData("b", "b's secret", true)]
    [InlineData("b", null, false)]
    [InlineData("c", "c's secret", false)]
    public void A_guest_with_a_new_address_needs_the_old_secret_to_open_a_room(string uid, string? secret, bool canOpen) =>
        Assert.Equal(canOpen, new ManualPeer(server.Rooms, "192.168.1.8").Enter("host", uid, secret) != "failed");

    [Fact]
    public async Task Only_apps_on_the_same_computer_can_request_the_guest_count()
    {
        // A computer with rooms of its own. It shares the table of addresses, so that its request
        // reaches the tested server.
        var friendsComputer = new MemoryNetwork(new(server, isPlayerOwned: true), server.DataFolder)
        {
            Computers = server.Network.Computers,
        };
        // Uses the same rooms, but its request is refused even through the loopback address.
        var publicServer = new MemoryNetwork(server.Rooms, server.DataFolder);
        server.Network.Computers["192.168.1.10:5005"] = server.Network;
        server.Network.Computers["192.168.1.7:5005"] = friendsComputer;

        Assert.Equal("""{"guests":1}""", await new HttpClient(server.Network.Http).GetStringAsync("http://127.0.0.1:5005/guests"));
        Assert.Equal(
            HttpStatusCode.NotFound,
            (await new HttpClient(friendsComputer.Http).GetAsync("http://192.168.1.10:5005/guests")).StatusCode);
        Assert.Equal(
            HttpStatusCode.NotFound,
            (await new HttpClient(publicServer.Http).GetAsync("http://127.0.0.1:5005/guests")).StatusCode);
    }

    void TakeSeat(ManualPeer player, string uid) =>
        server.Rooms.Receive(player, Packet.Event("upload_player", [code, uid, new WireMap()]));

    /// <summary>Ends the server like a crash, and starts another one after this time.</summary>
    void Restart(double seconds)
    {
        // The order matters: time passes while no server runs, so none can remove the room during
        // the pause. The new server has to decide from the journals alone. Players from before
        // belong to the ended server, so tests create new ones afterwards.
        server.Advance(.1);
        server.Network.KillServer();
        server.Advance(seconds);
        server.StartAgain();
        server.Rooms.OpenJournals(JournalFolder);
        server.Advance(0);
    }

    public void Dispose() => server.Dispose();
}
