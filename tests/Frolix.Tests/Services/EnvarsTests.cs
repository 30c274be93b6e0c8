using Frolix.Services;

namespace Frolix.Tests.Services;

public sealed class EnvarsTests : ServiceStage
{
    void Fetch(int status, string body)
    {
        Server.Answer = (_, form) => form == "command=getvars" ? (status, body) : (400, "");
        RunTask(user.envars.CheckEnvars);
    }

    [Fact]
    public void An_invalid_response_keeps_the_previous_variables()
    {
        Assert.Equal(EnvarsController.defaultServerIP, user.envars.ServerIP.Server);
        Assert.False(user.envars.Contains("wolf_disabled", "true"));
        Fetch(200, """{"result":"Success","number":5,"wolf_disabled":"true"}""");

        (int, string)[] invalidResponses =
        [
            (200, """{"result":"success"}"""), (500, """{"result":"Success"}"""), (200, ""), (200, "oops"), (200, "[]"),
        ];
        foreach (var (status, body) in invalidResponses)
        {
            Fetch(status, body);
            Assert.Equal("5", user.envars.Get("number"));
            Assert.True(user.envars.Contains("wolf_disabled", "true"));
        }
        Assert.Equal("", user.envars.Get("none"));
    }

    /// <summary>An unreadable value would cause an error when a game is opened.</summary>
    [Theory]
    [InlineData("{'result':'Success','wolf_status':'new'}", "new")]
    [InlineData("\u00EF\u00BB\u00BF{'result':'Success','wolf_status':'new'}", "new")]
    [InlineData("{'result':'Success','wolf_status':true}", "true")]
    [InlineData("{'result':'Success','wolf_status':'\u00A7\u00DA'}", "old")]
    [InlineData("{'result':'Success','wolf_status':'\\ud83d'}", "old")]
    [InlineData("{'result':'Success','wolf_status':'new','\\ud83d':''}", "old")]
    [InlineData("{'result':'Success','wolf_status':'n", "old")]
    [InlineData("<html>Sign in</html>", "old")]
    public void Every_value_of_an_accepted_response_can_be_read(string latin, string status)
    {
        Fetch(200, """{"result":"Success","wolf_status":"old"}""");
        Server.Bytes = System.Text.Encoding.Latin1.GetBytes(latin.Replace('\'', '"'));
        RunTask(user.envars.CheckEnvars);
        Assert.Equal(status, user.envars.Get("wolf_status"));
        Assert.True(user.envars.Contains("wolf_status", status));
    }

    [Fact]
    public void An_unreadable_list_does_not_affect_the_others()
    {
        var eventCount = 0;
        void Count(System.Text.Json.JsonElement _) => eventCount++;
        user.envars.OnUpdatedEnvars += Count;

        Fetch(200, """{"result":"Success","category_orvasq_hot":"[\"a\"]","category_song_new":"[\"s\"]"}""");
        Fetch(200, """{"result":"Success","category_orvasq_hot":"[broken","category_orvasq_new":"[\"b\"]","rm_msg_test":"{\"hk\":[\"快啲啦\"]}"}""");
        user.envars.OnUpdatedEnvars -= Count;

        Assert.Equal(2, eventCount);
        Assert.True(user.envars.IsOrvasqHot("a") && user.envars.IsOrvasqNew("b") && user.envars.IsSongNew("s"));
        Assert.Equal(["快啲啦"], user.envars.d_rm_test_msg["hk"]);
        Assert.Contains(Logged, l => l.Contains("category_orvasq_hot"));
    }

    [Fact]
    public void Rooms_are_joined_on_the_server_that_created_them()
    {
        Fetch(200, """{"result":"Success","server_endpoint":"one","server_use_2nd_endpoint":"true"}""");
        Assert.Equal("one", user.envars.ServerIP.Server);

        Fetch(200, """{"result":"Success","server_endpoint":"one","server_endpoint_2nd":"two","server_use_2nd_endpoint":"true"}""");
        Assert.Equal(
            ("two", "one", "two"),
            (user.envars.ServerIP.Server, user.envars.ServerIPForJoining("abcde").Server, user.envars.ServerIPForJoining("abcdef").Server));

        Fetch(200, """{"result":"Success","server_endpoint":"","server_endpoint_2nd":"","server_use_2nd_endpoint":"true"}""");
        Assert.Equal(
            [EnvarsController.defaultServerIP],
            new[] { user.envars.ServerIP, user.envars.ServerIP1st, user.envars.ServerIP2nd }.Select(address => address.Server).Distinct());
    }

    /// <summary>The variables accept the same addresses as servers.txt.</summary>
    [Theory]
    [InlineData("http://rooms.example:5005/", "rooms.example:5005")]
    [InlineData(" rooms.example:5005 ", "rooms.example:5005")]
    [InlineData("https://rooms.example", "rooms.example")]
    [InlineData("my server", null)]
    [InlineData("http://", null)]
    [InlineData("rooms.example:port", null)]
    public void The_address_of_a_room_server_can_be_written_in_several_ways(string written, string? server)
    {
        Servers.ReplaceAddresses("rooms = own.example:5005");
        Fetch(200, $$"""{"result":"Success","server_endpoint":"{{written}}"}""");
        Assert.Equal(server ?? "own.example:5005", user.envars.ServerIP.Server);
        Fetch(200, $$"""{"result":"Success","server_endpoint":"first.example","server_endpoint_2nd":"{{written}}","server_use_2nd_endpoint":"true"}""");
        Assert.Equal(
            (server ?? "first.example", server ?? "own.example:5005"),
            (user.envars.ServerIP.Server, user.envars.ServerIPForJoining("abcdef").Server));
        Assert.Equal(server == null ? 2 : 0, Stage.Errors.Count(error => error.Contains("server_endpoint")));
    }

    [Fact]
    public void The_variables_are_fetched_once_and_again_after_sleep()
    {
        Stage.Platform.ReportSleep(false);
        using (Stage.Platform.Enter())
        {
            user.envars.Init();
            user.envars.Init();
        }
        Stage.RunFrame();
        Assert.Single(Server.Requests);
        Stage.Platform.ReportSleep(true);
        Stage.Platform.ReportSleep(false);
        Stage.RunFrame();
        Assert.Equal(2, Server.Requests.Count);
    }
}
