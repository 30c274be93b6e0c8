using System.Net;
using System.Text;
using System.Text.Json;
using Frolix.Server.Web;

namespace Frolix.Server.Tests;

public sealed class WebTests : IDisposable
{
    readonly ServerStage server = new();
    readonly HttpClient http;

    public WebTests() => http = new(server.Network.Http) { BaseAddress = new("http://room") };

    [Fact]
    public async Task Drawings_are_stored_per_board_in_the_order_they_were_drawn()
    {
        var players = server.CreateRoom("playing", "b");
        byte[] three = CreateBucket(3), none = CreateBucket(0);
        server.Emit(players[1], "upload_player_bucket", "1_2_1_board", three);
        server.Emit(players[1], "upload_player_bucket", "1_1_2_board", none);
        server.Emit(players[1], "upload_player_bucket", "1_2_1_board", none);
        server.Emit(players[1], "upload_player_bucket", "1_2_1_board", three[1..]);
        Assert.Equal(3, players[0].TakeEvents().Length);
        Assert.Equal("""["1_2_1_board","1_1_2_board"]""", server.RequestJson(players[0], "shared_binaries_list"));

        byte[] drawing = [.. three, .. none];
        Assert.Equal(drawing, await http.GetByteArrayAsync($"binary/{players[0].Room}/1_2_1_board"));
        Assert.Empty(await http.GetByteArrayAsync($"binary_sync/{players[0].Room}/none"));
        byte[] board = [.. Encoding.ASCII.GetBytes("0b1_2_1_board0000004e"), .. drawing];
        byte[] both = [.. board, .. Encoding.ASCII.GetBytes("0b1_1_2_board0000000c"), .. none];
        Assert.Equal(board, await http.GetByteArrayAsync($"binary_all/{players[0].Room}/1/2"));
        Assert.Equal(both, await http.GetByteArrayAsync($"binary_all/{players[0].Room}"));

        // Several downloads at the same time share one copy, which doesn't change if players continue to draw.
        var kept = server.Rooms.ReadBoard(players[0].Room, "1_2_1_board")!;
        Assert.Equal(kept, server.Rooms.ReadBoard(players[0].Room, "1_2_1_board"));
        server.Emit(players[1], "upload_player_bucket", "1_2_1_board", three);
        Assert.Equal(drawing, Assert.Single(kept).ToArray());

        server.Emit(players[0], "clear_player_bucket");
        Assert.Equal("[]", server.RequestJson(players[0], "shared_binaries_list"));
        Assert.False((await http.GetAsync("binary/none/1")).IsSuccessStatusCode);
    }

    [Fact]
    public async Task The_server_returns_whether_a_room_exists_and_a_short_description()
    {
        var room = server.CreateRoom("playing")[0].Room;
        foreach (var path in (string[])["query", "query_empty"])
        {
            Assert.Equal("""{"exists":true}""", await http.GetStringAsync($"{path}/{room}"));
            Assert.Equal("""{"exists":false}""", await http.GetStringAsync($"{path}/{room}x"));
        }
        Assert.Contains("status: playing", await http.GetStringAsync($"inspect/{room}"));
    }

    [Fact]
    public void A_key_that_cannot_be_saved_leaves_no_file_behind()
    {
        // The folder has the name of the key's file.
        Directory.CreateDirectory(Path.Combine(server.DataFolder, "key"));
        Assert.NotEmpty(new ServerKey(server.DataFolder).Prove("", new(IPAddress.Loopback, 1)).Key);
        Assert.Empty(Directory.GetFiles(server.DataFolder));
    }

    [Fact]
    public async Task The_invitation_page_shows_the_sender_and_the_game_and_opens_the_app()
    {
        const string Invitation = "room=40309&game=mastermind&name=Ann%20B";
        var page = await http.GetStringAsync($"frolix?param={Uri.EscapeDataString(Invitation)}");
        Assert.Contains("Ann B has invited you to join", page);
        Assert.Contains("<h1>Mastermind</h1>", page);
        Assert.Contains($"href=\"frolix://frolix?param={Uri.EscapeDataString(Invitation)}\"", page);
        Assert.Contains("<h1>珠璣妙算</h1>", InvitationPage.Write($"?param={Uri.EscapeDataString(Invitation)}", "zh-HK,en;q=0.8"));

        // The home screen's microphone leads to voice rooms, and each game has its own "Join a room".
        Assert.Contains("tap the microphone", InvitationPage.Write("?param=room%3D1%26game%3Dremote", "en"));

        var unusual = Uri.EscapeDataString($"room=骰子🎲&name={new string('a', 99)}🎲&game=none");
        page = await http.GetStringAsync($"frolix?param={unusual}");
        Assert.Contains("<b>子</b><b>&#127922;</b>", page);
        Assert.Contains("a&#127922; has invited", page);

        foreach (var unknownGame in (string[])["none", "title", "chess"])
            Assert.Contains("<h1>Moderated Werewolf</h1>", InvitationPage.Write($"?param=room%3D1%26game%3D{unknownGame}", "en"));
        Assert.False((await http.GetAsync("frolix?param=game%3Dspy")).IsSuccessStatusCode);
    }

    [Fact]
    public async Task The_invitation_page_escapes_all_markup_in_an_invitation()
    {
        const string Hostile = "\"'><script>alert(1)</script>{link}";
        var escaped = Uri.EscapeDataString(Hostile);
        string[] invitations =
        [
            $"room=40309&name={escaped}",
            $"room={escaped}",
            $"room=40309&game={escaped}",
            $"room=40309&{Hostile}",
        ];
        foreach (var invitation in invitations)
        {
            var page = await http.GetStringAsync($"frolix?param={Uri.EscapeDataString(invitation)}");
            Assert.DoesNotContain("<script", page);
            Assert.DoesNotContain("\"'", page);
            Assert.Single(page.Split("frolix://")[1..]);
        }
    }

    [Fact]
    public async Task The_web_script_returns_the_remote_variables()
    {
        using var variables = JsonDocument.Parse(await CommandAsync("getvars"));
        Assert.Equal("Success", variables.RootElement.GetProperty("result").GetString());
        Assert.Equal(JsonValueKind.String, variables.RootElement.GetProperty("wolf_greetings_msg_t.chinese").ValueKind);
        Assert.Equal("", await CommandAsync("format"));
    }

    [Fact]
    public async Task Feedback_is_stored_or_refused()
    {
        Assert.Equal("", await CommandAsync("mail", " "));
        Assert.Contains("Success", await CommandAsync("mail", "The dice are loaded 骰子"));
        Assert.Contains("Success", await CommandAsync("mail", new string('x', 500_000)));

        var folder = Path.Combine(server.DataFolder, "feedback");
        var files = Directory.GetFiles(folder).Select(File.ReadAllText).OrderBy(letter => letter.Length).ToArray();
        Assert.Equal("../../uid\nmail: me@example.org\ntel: \n\nThe dice are loaded 骰子\n", files[0]);
        Assert.Equal(200_000, files[1].Length);

        Directory.Delete(folder, recursive: true);
        await File.WriteAllTextAsync(folder, "no folder");
        Assert.Equal("", await CommandAsync("mail", "lost"));
    }

    async Task<string> CommandAsync(string command, string content = "")
    {
        var response = await http.PostAsync("frolix_app.php", new FormUrlEncodedContent(
            [new("command", command), new("uid", "../../uid"), new("mail", "me@example.org"), new("content", content)]));
        return response.IsSuccessStatusCode ? await response.Content.ReadAsStringAsync() : "";
    }

    static byte[] CreateBucket(byte stepCount) =>
        [stepCount, 0, 0, 0, .. new byte[8], .. Encoding.ASCII.GetBytes(new string('s', stepCount * 18))];

    public void Dispose() => server.Dispose();
}
