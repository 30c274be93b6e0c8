/*
 * Checks how a room's records are stored, relayed and guarded, using the in-memory ServerStage
 * instead of sockets. A test opens a room with CreateRoom, which puts host "a" at index 0 and
 * takes the setup events before returning, so a later TakeEvents shows what the test itself
 * caused. Emit and RequestJson add the player's room as first argument and deliver all traffic
 * before they return, so assertions follow without waiting.
 */
namespace Frolix.Server.Tests;

public sealed class RoomRecordTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so no case sees the rooms of
    /// another.
    /// </summary>
    readonly ServerStage server = new();

    /// <summary>
    /// The upload_player row shows that a record is replaced, not merged: the stored "a" has lost
    /// the name that CreateRoom gave it, while "b" keeps its own. In the upload_player_event row
    /// the server adds the sender's uid and only relays the event, so download_events stays empty.
    /// </summary>
    [Theory]
    [InlineData("upload_settings", null, "changed_settings [{\"x\":1}]", false, "download_settings", "{\"x\":1}")]
    [InlineData("upload_player", "a", "changed_player [\"a\",{\"x\":1}]", true, "download_players", "{\"a\":{\"x\":1},\"b\":{\"name\":\"B\"}}")]
    [InlineData("upload_player_info", "b", "changed_player_info [\"b\",{\"x\":1}]", false, "download_player_infos", "{\"b\":{\"x\":1}}")]
    [InlineData("upload_player_action", "a", "changed_player_action [\"a\",{\"x\":1}]", true, "download_player_actions", "{\"a\":{\"x\":1}}")]
    [InlineData("upload_event", null, "added_event [{\"x\":1}]", false, "download_events", "[{\"x\":1}]")]
    [InlineData("upload_player_event", null, "added_player_event [{\"x\":1,\"uid\":\"a\"}]", false, "download_events", "[]")]
    public void A_record_is_stored_and_sent_to_the_other_players(
        string upload, string? owner, string sentEvent, bool isSentBack, string download, string stored)
    {
        var players = server.CreateRoom("playing", "b");
        // Emit parses the text that starts with a brace into a record, while the owner stays a
        // plain string.
        server.Emit(players[0], upload, owner is null ? ["""{"x":1}"""] : [owner, """{"x":1}"""]);
        Assert.Equal([sentEvent], players[1].TakeEvents());
        Assert.Equal(isSentBack ? [sentEvent] : [], players[0].TakeEvents());
        Assert.Equal(stored, server.RequestJson(players[1], download));
    }

    [Fact]
    public void A_new_room_has_no_settings_no_status_and_no_players()
    {
        // CreateRoom would upload settings, a status and a player, so the room is opened by hand
        // here.
        var host = server.Connect("a");
        // The room is requested as "Voice-1" but addressed in lower case afterwards, so the
        // downloads below succeed only if the server lowers the name.
        host.Connection.Request("host_specific", ["Voice-1", "a"], _ => host.Room = "voice-1");
        server.Network.DeliverAll();
        // The "{}" proves that the host is a member of the room, because a player outside gets
        // "null" for the same download.
        Assert.Equal(
            ("null", "null", "{}"),
            (server.RequestJson(host, "download_settings"),
                server.RequestJson(host, "download_status"),
                server.RequestJson(host, "download_players")));
        Assert.Equal("failed", server.TryJoin(server.Connect("b"), "other"));
    }

    [Fact]
    public void An_action_that_requests_a_response_is_confirmed()
    {
        var players = server.CreateRoom("playing", "b");
        Assert.Equal(
            "\"success\"",
            server.RequestJson(players[1], "upload_player_action_callback", "b", """{"id":"day_vote"}"""));
        Assert.Equal("\"failed\"", server.RequestJson(players[1], "upload_player_action_callback", "a", """{"id":"day_vote"}"""));
        // A single event shows that the refused action for "a" was not relayed.
        Assert.Equal(["""changed_player_action ["b",{"id":"day_vote"}]"""], players[0].TakeEvents());
    }

    /// <summary>
    /// The sender is guest "b". Even the player info of "b" itself is refused, because only the
    /// host uploads infos. The last two rows are malformed: one lacks the record, the other has a
    /// number in its place.
    /// </summary>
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
    public void Only_the_host_can_change_records_of_other_players_or_of_the_room(string name, params object[] arguments)
    {
        var players = server.CreateRoom("playing", "b", "c");
        server.Emit(players[1], name, arguments);
        Assert.Empty(players[0].TakeEvents());
        Assert.Empty(players[2].TakeEvents());
    }

    [Fact]
    public void A_player_outside_of_a_room_can_neither_read_nor_change_it()
    {
        var host = server.CreateRoom("playing")[0];
        var stranger = server.Connect("x");
        // The room is set without a join, so the requests name an existing room of which the
        // server does not count "x" as a member.
        stranger.Room = host.Room;
        server.Emit(stranger, "upload_player_event", """{"msg":"hi"}""");
        Assert.Empty(host.TakeEvents());
        Assert.Equal("null", server.RequestJson(stranger, "download_players"));
    }

    [Fact]
    public void A_restart_and_the_clear_event_delete_the_records_of_the_finished_game()
    {
        var players = server.CreateRoom("playing", "b");
        server.Emit(players[0], "upload_event", """{"id":"start_game"}""");
        server.Emit(players[0], "upload_event", """{"id":"clear"}""");
        server.Emit(players[0], "upload_event", """{"id":"day_start"}""");
        // The clear event removes start_game and is not stored itself, so only the later day_start
        // remains.
        Assert.Equal("""[{"id":"day_start"}]""", server.RequestJson(players[1], "download_events"));

        server.Emit(players[0], "upload_player_info", "a", """{"pid":1}""");
        server.Emit(players[0], "upload_player_action", "a", """{"id":"day_vote"}""");
        // Takes the events of the two uploads, so that the next assertion sees the restart alone.
        players[1].TakeEvents();
        server.Emit(players[0], "restart");
        Assert.Equal(["restart []"], players[1].TakeEvents());
        Assert.Equal(
            ("[]", "{}", "{}"),
            (server.RequestJson(players[1], "download_events"),
                server.RequestJson(players[1], "download_player_infos"),
                server.RequestJson(players[1], "download_player_actions")));
        // Players outlast a restart, unlike events, infos and actions.
        Assert.Equal("""{"a":{"name":"A"},"b":{"name":"B"}}""", server.RequestJson(players[1], "download_players"));
    }

    [Fact]
    public void The_memory_of_a_room_is_limited_but_its_status_always_fits()
    {
        var host = server.CreateRoom("playing")[0];
        // Each record has 1,000,008 characters. The loop sends 20 as events and 20 as infos under
        // different keys, and 8 of each are kept.
        var large = $$"""{"x":"{{new string('x', 1_000_000)}}"}""";
        for (var i = 0; i < 20; i++)
        {
            server.Emit(host, "upload_event", large);
            server.Emit(host, "upload_player_info", $"{i}", large);
        }
        Assert.Equal(8, Count("download_events", "\"x\""));
        Assert.Equal(8, Count("download_player_infos", "\"x\""));

        // The room is full by now, yet the status is accepted, and so is a small info under the
        // key "0" that the first round used.
        server.Emit(host, "upload_status", """{"host":"a","status":"draw_end"}""");
        server.Emit(host, "upload_player_info", "0", """{"pid":1}""");
        Assert.Contains("draw_end", server.RequestJson(host, "download_status"));
        Assert.Equal(1, Count("download_player_infos", "\"pid\""));

        // Counts occurrences as pieces minus one: 8 matches split the text into 9 pieces. The
        // filler has no quotes, so a quoted key matches once per record.
        int Count(string download, string text) => server.RequestJson(host, download).Split(text).Length - 1;
    }

    public void Dispose() => server.Dispose();
}
