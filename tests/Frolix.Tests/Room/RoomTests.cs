using System.Net;
using Frolix.Room;
using Frolix.Server;
using Frolix.Wire;

namespace Frolix.Tests.Room;

public class RoomTests
{
    [Fact]
    public void Changes_by_any_player_reach_everybody()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        var news = new List<string>();
        a.Room.OnPlayerChanged += () => throw new InvalidOperationException("a screen that fails");
        a.Room.OnPlayerChanged += () => news.Add("player");
        a.Room.OnRoomStatusChanged += () => news.Add("status");
        b.Room.OnRoomSettingsChanged += () => news.Add("settings");
        b.Room.OnRoomEvent += e => news.Add($"event {e.id}");
        b.Room.OnPlayerEvent += e => news.Add($"{e.uid}: {e.msg}");

        b.Do(room =>
        {
            room.selfPlayer.ready = true;
            room.UploadPlayer(room.selfPlayer);
        });
        table.Run();
        Assert.True(a.Room.Player("b").ready);
        Assert.Equal(["player"], news);

        a.Do(room =>
        {
            room.UploadRoomEvent(Wolf.EventID.start_game, "x", null);
            room.settings.mastermind_total_colors = 10;
            room.UploadSettings(room.settings);
            room.ToSettings();
            room.UploadSelfPlayerEvent("hello", 1);
        });
        table.Run();
        Assert.Equal(["player", "status", "a: hello", "settings", "event start_game"], news);
        Assert.Equal((10, Wolf.StatusID.setting), (b.Room.settings.mastermind_total_colors, b.Room.roomStatus.status));

        // The player's own action is stored when it returns from the server.
        b.Do(room => room.SetSelfPlayerAction(Wolf.PlayerActionID.draw_ready, () => news.Add("done")));
        Assert.Null(b.Room.PlayerAction("b"));
        table.Run();
        Assert.Equal(Wolf.PlayerActionID.draw_ready, b.Room.PlayerAction("b")?.id);
        Assert.Equal("done", news[^1]);
    }

    [Fact]
    public void A_room_is_refused_with_its_reason()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        var stranger = table.AddSeat("c");
        var id = a.Room.ID;

        Assert.Equal(Wolf.ResponseCode.ROOM_NOT_FOUND, Join("99999"));
        var mismatch = table.Wait(stranger.Do(room => room.JoinGame(Wolf.GameID.wolf, id)));
        Assert.Equal((Wolf.ResponseCode.ROOM_TYPE_MISMATCH, Wolf.GameID.mastermind), (mismatch.code, mismatch.game));

        a.Do(room =>
        {
            room.roomStatus.version = SharedRoom.kVersion + 1;
            room.UploadRoomStatus(room.roomStatus);
        });
        Assert.Equal(Wolf.ResponseCode.VERSION_MISMATCH, Join(id));

        // A later version may have a game that this version doesn't know.
        a.Do(room => room.socket.Emit("upload_settings", new WireMap { ["game"] = "later" }));
        Assert.Equal(Wolf.ResponseCode.VERSION_MISMATCH, Join(id));

        a.Do(room => room.UploadSettings(room.settings));
        a.Do(room =>
        {
            room.roomStatus.version = SharedRoom.kVersion;
            room.roomStatus.status = Wolf.StatusID.playing;
            room.UploadRoomStatus(room.roomStatus);
        });
        Assert.Equal(Wolf.ResponseCode.ROOM_ALREADY_STARTED, Join(id));

        a.Do(room =>
        {
            room.settings.limit = 2;
            room.UploadSettings(room.settings);
        });
        Assert.Equal(Wolf.ResponseCode.ROOM_FULL, Join(id));

        Assert.False(stranger.Room.connected);
        Assert.True(stranger.Room.HasLeft());

        Wolf.ResponseCode Join(string room) => table.Wait(stranger.Do(r => r.JoinGame(Wolf.GameID.mastermind, room))).code;
    }

    [Fact]
    public void Leaving_cancels_a_join()
    {
        using var table = new Table();
        var (a, _) = Pair(table);
        var c = table.AddSeat("c");
        var joining = c.Do(room => room.JoinGame(Wolf.GameID.mastermind, a.Room.ID));
        table.Run(0.05);
        c.Do(room => room.Leave());
        Assert.Equal(Wolf.ResponseCode.DISCONNECTED, table.Wait(joining).code);
        table.Run(5);
        Assert.Equal((true, false), (c.Room.HasLeft(), c.Room.connected));
        Assert.DoesNotContain("c", a.Room.d_players.Keys);
    }

    /// <summary>The failure must be reported, because nothing else would reconnect the player.</summary>
    [Fact]
    public void A_join_fails_if_the_connection_is_lost_meanwhile()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        a.Do(room => room.ToSettings());
        var worked = 0;
        for (var frames = 1; worked == 0; frames++)
        {
            b.Do(room => room.Leave());
            table.Run(.5);
            var joining = b.Do(room => room.JoinGame(Wolf.GameID.mastermind, a.Room.ID));
            for (var frame = 0; frame < frames && !joining.IsCompleted; frame++)
                table.Run(1 / 60.0);

            if (joining.IsCompleted)
                worked++;
            else if (b.Connection is { } connection)
                MemoryNetwork.Break(connection);
            Assert.True(table.Wait(joining).failed || b.Room.connected, $"after {frames} frames");
        }
    }

    /// <summary>The response to the download is older than the change by this device.</summary>
    [Fact]
    public void A_download_never_undoes_what_the_host_writes_meanwhile()
    {
        using var table = new Table();
        var (a, _) = Pair(table);
        var check = a.Do(room => room.DisconnectionCheck(new()));
        table.Run(0.02);
        a.Do(room => room.ToSettings());
        Assert.True(table.Wait(check));
        Assert.Equal(Wolf.StatusID.setting, a.Room.roomStatus.status);
    }

    [Fact]
    public void The_host_role_can_be_transferred_and_only_one_device_has_it()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        var changes = new List<string>();
        a.Room.OnChangedToClient += () => changes.Add("a client");
        b.Room.OnChangedToHost += () => changes.Add("b host");

        HandOver(a, "b");
        table.Run(1);
        Assert.Equal((false, true), (a.Room.isHost, b.Room.isHost));
        Assert.Equal(["a client", "b host"], changes);

        b.Do(room => room.ToSettings());
        table.Run();
        Assert.Equal(Wolf.StatusID.setting, a.Room.roomStatus.status);

        MemoryNetwork.Break(a.Connection!);
        HandOver(b, "a");
        table.Run(1);
        Assert.Equal((true, "b"), (b.Room.isHost, b.Room.roomStatus.host));

        // Like a lobby, sends the new status before the server has confirmed the new host.
        static void HandOver(Seat from, string to) => from.Do(room =>
        {
            room.roomStatus.host = to;
            room.TransferHost(to);
            room.UploadRoomStatus(room.roomStatus);
        });
    }

    [Fact]
    public void A_status_download_during_a_change_of_host_makes_no_second_host()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        a.IsSlow = true;
        _ = a.Do(room => room.DownloadRoomStatus(true));
        table.Run();
        a.Do(room => room.TransferHost("b"));
        table.Run();
        a.IsSlow = false;
        a.Receive();
        table.Run(1);
        Assert.Equal((false, true), (a.Room.isHost, b.Room.isHost));
    }

    [Fact]
    public void Only_players_who_become_the_host_are_notified()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        var told = new List<string>();
        a.Room.OnNamedHost += () => told.Add("a");
        b.Room.OnNamedHost += () => told.Add("b");
        var id = a.Room.ID;

        b.Do(room => room.Leave());
        table.Run();
        a.Do(room => room.ToSettings());
        ComeBack(a);
        Assert.True(a.Room.isHost);
        Assert.Empty(told);

        a.Do(room => room.BackFromSettings());
        ComeBack(b);
        a.Do(room => room.Leave());
        table.Run(1);
        ComeBack(a);
        b.Do(room => room.TransferHost("a"));
        table.Run(1);
        Assert.Equal(["b", "a"], told);

        void ComeBack(Seat seat)
        {
            seat.Do(room => room.Leave());
            table.Run();
            Assert.False(table.Wait(seat.Do(room => room.JoinGame(Wolf.GameID.mastermind, id))).failed);
            table.Run(1);
        }
    }

    [Fact]
    public void Players_who_join_together_have_the_same_order_on_all_devices()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        Seat[] late = [table.AddSeat("d"), table.AddSeat("c")];
        foreach (var joining in late.Select(seat => seat.Do(room => room.JoinGame(Wolf.GameID.mastermind, a.Room.ID))).ToArray())
            Assert.False(table.Wait(joining).failed);
        table.Run();
        Assert.All([b, .. late], seat => Assert.Equal(a.Room.d_players.Keys, seat.Room.d_players.Keys));
    }

    /// <summary>Ten thousand letters would freeze a window, and calculations with huge times would fail.</summary>
    [Fact]
    public void Long_texts_and_times_from_other_devices_are_limited()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        var endless = string.Concat(Enumerable.Repeat("🎲", 5000));
        var message = "";
        a.Room.OnPlayerEvent += e => message = e.msg;

        b.Do(room =>
        {
            room.UploadPlayer(new()
            {
                uid = "b", name = "Bo\r\nbob" + endless,
                pause_time = long.MaxValue, pause_start = double.MaxValue,
            });
            room.SetSelfPlayerAction(Wolf.PlayerActionID.draw_phone_topic_assign, endless);
            room.UploadSelfPlayerEvent(endless, 0);
        });
        a.Do(room =>
        {
            room.roomStatus.state_end = long.MaxValue;
            room.roomStatus.extra_round_time = int.MaxValue;
            room.settings.action_time = int.MaxValue;
            room.UploadSettings(room.settings);
            room.UploadRoomStatus(room.roomStatus);
        });
        table.Run();

        Assert.Equal((100, 500, 500), (a.Room.Player("b").name.Length, a.Room.PlayerAction("b")!.target!.Length, message.Length));
        Assert.StartsWith("Bo bob", a.Room.Player("b").name);
        Assert.InRange(b.Do(room => room.TimeLeft), 1, long.MaxValue / 1000);
        Assert.InRange(b.Room.TotalRoundTime, 1, int.MaxValue);
        Assert.InRange(a.Do(room => room.PlayerNow("b")), -1e13, 1e13);
    }

    /// <summary>All players lose their connections for a while, and the game's clock stops.</summary>
    [Fact]
    public void The_clock_stops_while_no_player_is_connected()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        a.Do(room => room.ToSettings());
        table.Run();
        var id = a.Room.ID;
        MemoryNetwork.Break(b.Connection!);
        MemoryNetwork.Break(a.Connection!);
        var before = a.Do(room => room.GameNow);
        table.Run(70);

        Assert.False(table.Wait(b.Do(room => room.JoinGame(Wolf.GameID.mastermind, id))).failed);
        Assert.InRange(b.Do(room => room.GameNow), before - 50, before + 50);
        table.Run(1);
        Assert.True(b.Room.isHost);
        Assert.False(b.Room.roomStatus.suspended);
        Assert.InRange(b.Do(room => room.GameNow), before + 600, before + 1100);
        Assert.False(table.Wait(a.Do(room => room.JoinGame(Wolf.GameID.mastermind, id))).failed);
        Assert.Equal(b.Do(room => room.GameNow), a.Do(room => room.GameNow), 20d);
    }

    [Fact]
    public void Pauses_stop_the_clocks_they_are_meant_for()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        a.Do(room =>
        {
            room.settings.action_time = 60_000;
            room.UploadSettings(room.settings);
            room.StartGame();
        });
        table.Run(10);

        b.Do(room => room.SetSelfPlayerPause(true));
        table.Run(5);
        Assert.Equal(50_000, a.Do(room => room.TimeLeftForPlayer("b")), 100d);
        Assert.Equal(45_000, a.Do(room => room.TimeLeftForPlayer("a")), 100d);

        b.Do(room => room.SetSelfPlayerPause(false));
        a.Do(room => room.SetGamePause(true));
        table.Run(20);
        Assert.Equal(45_000, b.Do(room => room.TimeLeft), 100d);

        a.Do(room => room.SetGamePause(false));
        table.Run(5);
        Assert.Equal(45_000, b.Do(room => room.TimeLeftForPlayer("b")), 100d);
        Assert.Equal(40_000, b.Do(room => room.TimeLeft), 100d);

        // A pause counts only in the day in which it was made.
        a.Do(room =>
        {
            room.roomStatus.day = 2;
            room.UploadRoomStatus(room.roomStatus);
        });
        table.Run();
        Assert.Equal(b.Do(room => room.TimeLeft), b.Do(room => room.TimeLeftForPlayer("b")));
    }

    [Fact]
    public void A_silent_server_is_noticed_but_not_right_after_a_sleep()
    {
        using var table = new Table();
        var (_, b) = Pair(table);
        var silences = 0;
        b.Room.OnSyncTimeout += () => silences++;

        table.IsSilent = true;
        b.Platform.ReportSleep(true);
        b.Platform.ReportSleep(false);
        table.Run(20);
        Assert.Equal(0, silences);
        table.Run(5);
        Assert.Equal(1, silences);
        table.Run(7);
        Assert.Equal(2, silences);
    }

    [Fact]
    public void A_late_response_does_not_change_the_clock()
    {
        using var table = new Table();
        var (_, b) = Pair(table);
        table.Run(19);
        table.IsSilent = true;
        table.Run(3);
        table.IsSilent = false;
        table.Run(.5);
        Assert.Equal(table.Time.GetUtcNow().ToUnixTimeMilliseconds(), b.Do(room => room.ServerNow), 50d);
    }

    [Fact]
    public void Only_a_valid_response_means_that_a_room_is_gone()
    {
        using var table = new Table();
        var (a, b) = Pair(table);
        var id = a.Room.ID;
        Assert.Equal(Wolf.ResponseCode.OK, Query(id));
        Assert.Equal(Wolf.ResponseCode.ROOM_NOT_FOUND, Query("1/../" + id));

        b.Platform.Web.Handler = new FakeWebServer("""{"exists":"yes"}""", "no json");
        Assert.Equal(Wolf.ResponseCode.SERVER_ERROR, Query(id));
        Assert.Equal(Wolf.ResponseCode.SERVER_ERROR, Query(id));

        // A drawing is requested up to three times.
        b.Platform.Web.Handler = new FakeWebServer(null, "zz", "");
        Assert.False(table.Wait(b.Do(room => room.DownloadPlayerBucketAll(null, true))).failed);
        b.Platform.Web.Handler = new FakeWebServer(null, "");
        Assert.True(table.Wait(b.Do(room => room.DownloadPlayerBucketAll(null, false))).failed);

        Wolf.ResponseCode Query(string room) => table.Wait(b.Do(r => r.Query(room, false)));
    }

    static (Seat A, Seat B) Pair(Table table) => table.OpenRoom(Wolf.GameID.mastermind, "b") is [var a, var b] ? (a, b) : default;

    /// <summary>A web server that returns these responses one after another. Null is an error.</summary>
    sealed class FakeWebServer(params string?[] bodies) : HttpMessageHandler
    {
        int next;

        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            var body = bodies[next++];
            var status = body == null ? HttpStatusCode.BadGateway : HttpStatusCode.OK;
            return Task.FromResult(new HttpResponseMessage(status) { Content = new StringContent(body ?? "") });
        }
    }
}
