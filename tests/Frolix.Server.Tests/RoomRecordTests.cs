namespace Frolix.Server.Tests;

public sealed class RoomRecordTests : IDisposable
{
    readonly Table table = new();

    [Theory]
    [InlineData("upload_settings", null, "changed_settings [{\"x\":1}]", false, "download_settings", "{\"x\":1}")]
    [InlineData("upload_player", "a", "changed_player [\"a\",{\"x\":1}]", true, "download_players", "{\"a\":{\"x\":1},\"b\":{\"name\":\"B\"}}")]
    [InlineData("upload_player_info", "b", "changed_player_info [\"b\",{\"x\":1}]", false, "download_player_infos", "{\"b\":{\"x\":1}}")]
    [InlineData("upload_player_action", "a", "changed_player_action [\"a\",{\"x\":1}]", true, "download_player_actions", "{\"a\":{\"x\":1}}")]
    [InlineData("upload_event", null, "added_event [{\"x\":1}]", false, "download_events", "[{\"x\":1}]")]
    [InlineData("upload_player_event", null, "added_player_event [{\"x\":1,\"uid\":\"a\"}]", false, "download_events", "[]")]
    public void A_record_is_stored_and_reaches_the_others(
        string upload, string? owner, string heard, bool echoed, string download, string stored)
    {
        var players = table.Seat("playing", "b");
        table.Say(players[0], upload, owner is null ? ["""{"x":1}"""] : [owner, """{"x":1}"""]);
        Assert.Equal([heard], players[1].Heard());
        Assert.Equal(echoed ? [heard] : [], players[0].Heard());
        Assert.Equal(stored, table.Query(players[1], download));
    }

    [Fact]
    public void A_room_without_records_answers_nothing_rather_than_empty_records()
    {
        var host = table.Connect("a");
        host.Connection.Request("host_specific", ["Voice-1", "a"], _ => host.Room = "voice-1");
        table.Network.DeliverAll();
        Assert.Equal(
            ("null", "null", "{}"),
            (table.Query(host, "download_settings"),
                table.Query(host, "download_status"),
                table.Query(host, "download_players")));
        Assert.Equal("failed", table.TryJoin(table.Connect("b"), "other"));
    }

    [Fact]
    public void An_action_with_an_answer_is_confirmed()
    {
        var players = table.Seat("playing", "b");
        Assert.Equal("\"success\"", table.Query(players[1], "upload_player_action_callback", "b", """{"id":"day_vote"}"""));
        Assert.Equal("\"failed\"", table.Query(players[1], "upload_player_action_callback", "a", """{"id":"day_vote"}"""));
        Assert.Equal(["""changed_player_action ["b",{"id":"day_vote"}]"""], players[0].Heard());
    }

    [Theory]
    [InlineData("upload_settings", """{"x":1}""")]
    [InlineData("upload_player", "a", """{"x":1}""")]
    [InlineData("upload_player_info", "b", """{"x":1}""")]
    [InlineData("upload_player_action", "a", """{"x":1}""")]
    [InlineData("upload_event", """{"x":1}""")]
    [InlineData("updated_profile_pic", "a")]
    [InlineData("restart")]
    [InlineData("upload_player", "b")]
    [InlineData("upload_settings", 5L)]
    public void Guests_write_only_what_is_theirs(string name, params object[] arguments)
    {
        var players = table.Seat("playing", "b", "c");
        table.Say(players[1], name, arguments);
        Assert.Empty(players[0].Heard());
        Assert.Empty(players[2].Heard());
    }

    [Fact]
    public void Nobody_reads_or_writes_a_room_from_outside()
    {
        var host = table.Seat("playing")[0];
        var stranger = table.Connect("x");
        stranger.Room = host.Room;
        table.Say(stranger, "upload_player_event", """{"msg":"hi"}""");
        Assert.Empty(host.Heard());
        Assert.Equal("null", table.Query(stranger, "download_players"));
    }

    [Fact]
    public void Restart_and_the_clear_event_forget_the_finished_game()
    {
        var players = table.Seat("playing", "b");
        table.Say(players[0], "upload_event", """{"id":"start_game"}""");
        table.Say(players[0], "upload_event", """{"id":"clear"}""");
        table.Say(players[0], "upload_event", """{"id":"day_start"}""");
        Assert.Equal("""[{"id":"day_start"}]""", table.Query(players[1], "download_events"));

        table.Say(players[0], "upload_player_info", "a", """{"pid":1}""");
        table.Say(players[0], "upload_player_action", "a", """{"id":"day_vote"}""");
        players[1].Heard();
        table.Say(players[0], "restart");
        Assert.Equal(["restart []"], players[1].Heard());
        Assert.Equal(
            ("[]", "{}", "{}"),
            (table.Query(players[1], "download_events"),
                table.Query(players[1], "download_player_infos"),
                table.Query(players[1], "download_player_actions")));
        Assert.Equal("""{"a":{"name":"A"},"b":{"name":"B"}}""", table.Query(players[1], "download_players"));
    }

    [Fact]
    public void A_room_holds_so_many_bytes_and_its_status_always_fits()
    {
        var host = table.Seat("playing")[0];
        var large = $$"""{"x":"{{new string('x', 1_000_000)}}"}""";
        for (var i = 0; i < 20; i++)
        {
            table.Say(host, "upload_event", large);
            table.Say(host, "upload_player_info", $"{i}", large);
        }
        Assert.Equal(8, Count("download_events", "\"x\""));
        Assert.Equal(8, Count("download_player_infos", "\"x\""));

        table.Say(host, "upload_status", """{"host":"a","status":"draw_end"}""");
        table.Say(host, "upload_player_info", "0", """{"pid":1}""");
        Assert.Contains("draw_end", table.Query(host, "download_status"));
        Assert.Equal(1, Count("download_player_infos", "\"pid\""));

        int Count(string download, string text) => table.Query(host, download).Split(text).Length - 1;
    }

    public void Dispose() => table.Dispose();
}
