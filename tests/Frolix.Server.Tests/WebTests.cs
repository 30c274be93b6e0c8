using System.Text;
using System.Text.Json;
using Frolix.Server.Web;

namespace Frolix.Server.Tests;

public sealed class WebTests : IDisposable
{
    readonly Table table = new();
    readonly HttpClient http;

    public WebTests() => http = new(table.Network.Http) { BaseAddress = new("http://room") };

    [Fact]
    public async Task Drawings_are_stored_per_board_in_the_order_they_were_drawn()
    {
        var players = table.Seat("playing", "b");
        byte[] three = Bucket(3), none = Bucket(0);
        table.Say(players[1], "upload_player_bucket", "1_2_1_board", three);
        table.Say(players[1], "upload_player_bucket", "1_1_2_board", none);
        table.Say(players[1], "upload_player_bucket", "1_2_1_board", none);
        table.Say(players[1], "upload_player_bucket", "1_2_1_board", three[1..]);
        Assert.Equal(3, players[0].Heard().Length);
        Assert.Equal("""["1_2_1_board","1_1_2_board"]""", table.Query(players[0], "shared_binaries_list"));

        byte[] drawing = [.. three, .. none];
        Assert.Equal(drawing, await http.GetByteArrayAsync($"binary/{players[0].Room}/1_2_1_board"));
        Assert.Empty(await http.GetByteArrayAsync($"binary_sync/{players[0].Room}/none"));
        byte[] board = [.. Encoding.ASCII.GetBytes("0b1_2_1_board0000004e"), .. drawing];
        byte[] both = [.. board, .. Encoding.ASCII.GetBytes("0b1_1_2_board0000000c"), .. none];
        Assert.Equal(board, await http.GetByteArrayAsync($"binary_all/{players[0].Room}/1/2"));
        Assert.Equal(both, await http.GetByteArrayAsync($"binary_all/{players[0].Room}"));

        // However many download it at once, there is one copy; and it stays as it is when somebody goes on drawing.
        var kept = table.Rooms.Board(players[0].Room, "1_2_1_board")!;
        Assert.Equal(kept, table.Rooms.Board(players[0].Room, "1_2_1_board"));
        table.Say(players[1], "upload_player_bucket", "1_2_1_board", three);
        Assert.Equal(drawing, Assert.Single(kept).ToArray());

        table.Say(players[0], "clear_player_bucket");
        Assert.Equal("[]", table.Query(players[0], "shared_binaries_list"));
        Assert.False((await http.GetAsync("binary/none/1")).IsSuccessStatusCode);
    }

    [Fact]
    public async Task A_room_can_be_looked_up()
    {
        var room = table.Seat("playing")[0].Room;
        foreach (var path in (string[])["query", "query_empty"])
        {
            Assert.Equal("""{"exists":true}""", await http.GetStringAsync($"{path}/{room}"));
            Assert.Equal("""{"exists":false}""", await http.GetStringAsync($"{path}/{room}x"));
        }
        Assert.Contains("status: playing", await http.GetStringAsync($"inspect/{room}"));
    }

    [Fact]
    public async Task The_page_of_an_invitation_says_who_invites_to_what_and_opens_the_app()
    {
        const string Wrapped = "room=40309&game=mastermind&name=Ann%20B";
        var page = await http.GetStringAsync($"frolix?param={Uri.EscapeDataString(Wrapped)}");
        Assert.Contains("Ann B invites you to", page);
        Assert.Contains("<h1>Mastermind</h1>", page);
        Assert.Contains($"href=\"frolix://frolix?param={Uri.EscapeDataString(Wrapped)}\"", page);
        Assert.Contains("<h1>珠璣妙算</h1>", InvitationPage.Write($"?param={Uri.EscapeDataString(Wrapped)}", "zh-HK,en;q=0.8"));

        var odd = Uri.EscapeDataString($"room=骰子🎲&name={new string('a', 99)}🎲&game=none");
        page = await http.GetStringAsync($"frolix?param={odd}");
        Assert.Contains("<b>子</b><b>&#127922;</b>", page);
        Assert.Contains("a&#127922; invites", page);

        foreach (var invented in (string[])["none", "title", "chess"])
            Assert.Contains("<h1>Moderated Werewolf</h1>", InvitationPage.Write($"?param=room%3D1%26game%3D{invented}", "en"));
        Assert.False((await http.GetAsync("frolix?param=game%3Dspy")).IsSuccessStatusCode);
    }

    [Fact]
    public async Task The_page_of_an_invitation_shows_whatever_it_says_as_text()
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
        foreach (var wrapped in invitations)
        {
            var page = await http.GetStringAsync($"frolix?param={Uri.EscapeDataString(wrapped)}");
            Assert.DoesNotContain("<script", page);
            Assert.DoesNotContain("\"'", page);
            Assert.Single(page.Split("frolix://")[1..]);
        }
    }

    [Fact]
    public async Task The_web_script_hands_out_variables()
    {
        using var variables = JsonDocument.Parse(await CommandAsync("getvars"));
        Assert.Equal("Success", variables.RootElement.GetProperty("result").GetString());
        Assert.Equal(JsonValueKind.String, variables.RootElement.GetProperty("wolf_greetings_msg_t.chinese").ValueKind);
        Assert.Equal("", await CommandAsync("format"));
    }

    [Fact]
    public async Task Letters_are_kept_or_refused()
    {
        Assert.Equal("", await CommandAsync("mail", " "));
        Assert.Contains("Success", await CommandAsync("mail", "The dice are loaded 骰子"));
        Assert.Contains("Success", await CommandAsync("mail", new string('x', 500_000)));

        var folder = Path.Combine(table.Data, "feedback");
        var letters = Directory.GetFiles(folder).Select(File.ReadAllText).OrderBy(letter => letter.Length).ToArray();
        Assert.Equal("../../uid\nmail: me@example.org\ntel: \n\nThe dice are loaded 骰子\n", letters[0]);
        Assert.Equal(200_000, letters[1].Length);

        Directory.Delete(folder, recursive: true);
        await File.WriteAllTextAsync(folder, "no folder");
        Assert.Equal("", await CommandAsync("mail", "lost"));
    }

    async Task<string> CommandAsync(string command, string content = "")
    {
        var answer = await http.PostAsync("frolix_app.php", new FormUrlEncodedContent(
            [new("command", command), new("uid", "../../uid"), new("mail", "me@example.org"), new("content", content)]));
        return answer.IsSuccessStatusCode ? await answer.Content.ReadAsStringAsync() : "";
    }

    static byte[] Bucket(byte steps) => [steps, 0, 0, 0, .. new byte[8], .. Encoding.ASCII.GetBytes(new string('s', steps * 18))];

    public void Dispose() => table.Dispose();
}
