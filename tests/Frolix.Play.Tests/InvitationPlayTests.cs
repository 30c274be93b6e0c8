using System.Net;
using Frolix.Engine;
using Frolix.Room;
using Frolix.Server;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Play.Tests;

/// <summary>A friend without a server in the settings uses the server from an invitation.</summary>
public sealed class InvitationPlayTests() : OnlinePlay(2)
{
    const string Server = "friends.example:5005", Question = "Where are your friends now?";

    [Fact]
    public void A_pasted_invitation_also_sets_the_server_for_later_rooms()
    {
        players.Network.Address = Server;
        players.Do(0, () => ServerFinder.ChooseServer(Server));
        // The button copies a whole invitation, because a code alone would not lead to this server.
        var invitation = HostRoom(0);
        var code = Ask(0, room => room.ID);
        Assert.Contains($"\nhttp://{Server}/frolix?param=", invitation);

        Tap(1, "Main_btn_join");
        players[1].Platform.Clipboard.Text = invitation;
        players[1].Press(Key.V, control: true);
        players[1].Press(Key.Enter);
        players.WaitUntil(() => Sees(1, $"P0 has invited you to play Mastermind. Join the room?\nThe room is on another server: {Server}"));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => !Sees(1, "Not now"));
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => Sees(0, "Players: 2") && Sees(1, Ready));

        Tap(0, "Lobby_voice_open");
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Sees(0, "Speakers, no headphones") && Sees(1, "Speakers, no headphones"));
        players[0].Press(Key.Escape);
        players[1].Press(Key.Escape);
        Tap(0, Ready);
        Tap(1, Ready);
        Tap(0, Next);
        players.WaitUntil(() => Sees(1, "P0 is choosing the settings"));

        players.Stop(1);
        players.Run(1);
        players.Start(1);
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, "P0 is choosing the settings"));
        players[0].Press(Key.Escape);
        Tap(0, "RoomSetting_btn_lobby");
        Tap(1, "Lobby_voice_join");
        players.WaitUntil(() => Sees(1, "Speakers, no headphones"));
        players[1].Press(Key.Escape);

        // Now the guest hosts the next game.
        LeaveLobby(1);
        LeaveLobby(0);
        Tap(1, "ChooseGame_mm");
        HostRoom(1);
        var nextCode = Ask(1, room => room.ID);
        Assert.NotEqual(code, nextCode);
        Tap(0, "ChooseGame_mm");
        Join(0, nextCode);
        players.WaitUntil(() => Sees(1, "Players: 2"));

        // Changing back to the player's own server keeps the current room.
        OpenSettings(1);
        players.WaitUntil(() => Sees(1, $"New rooms open on {Server}"));
        Tap(1, "Settings_btn_own_server");
        players.Run(1);
        Assert.Equal(
            (nextCode, true, false),
            players.Ask(1, () => (user.room.ID, user.room.connected, ServerFinder.FriendsServer != null)));
        Assert.True(Sees(1, "Settings") && !Sees(1, "Change back"));
    }

    /// <summary>The friend has the default settings and pastes the whole message over another code.</summary>
    [Theory]
    [InlineData("")]
    [InlineData("site = party.example")]
    [InlineData("links = go.example")]
    public void Invitations_work_with_every_server_setting_of_the_host(string setting)
    {
        players.Network.Address = Server;
        players.Do(0, () => Servers.ReplaceAddresses($"rooms = {Server}\n{setting}"));
        HostRoom(0);
        var code = Ask(0, room => room.ID);
        Tap(0, "Lobby_btn_qr");
        Tap(0, "Lobby_btn_sg");

        Tap(1, "Main_btn_join");
        players[1].Type("12345");
        players[1].Platform.Clipboard.Text = $"> {players[0].Platform.Clipboard.Text}.\n\nSee you there!\n";
        players[1].Press(Key.V, control: true);
        players[1].Press(Key.Enter);

        players.WaitUntil(() => players[1].Texts().Any(text => text.EndsWith($"The room is on another server: {Server}")));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => !Sees(1, "Not now"));
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => Sees(1, "Players: 2") && Sees(1, Ready));
        Assert.Equal(code, Ask(1, room => room.ID));
    }

    [Fact]
    public void Players_keep_their_room_if_a_friends_server_does_not_answer_and_can_try_again()
    {
        var friendsCode = HostRoom(0);
        var ownCode = HostRoom(1);
        players.Network.Address = players.Ask(1, () => user.envars.ServerIP.Server);
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, friendsCode, "P0", Server).ToLink("")));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, "The room server isn't answering. Are you online, and is it running?"));
        Assert.Equal((ownCode, true), Ask(1, room => (room.ID, room.connected)));

        players.Network.Address = null;
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => !Sees(1, "Not now"));
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => Sees(0, "Players: 2"));
    }

    /// <summary>On another evening, the player may meet other friends, who would not find the room on that server.</summary>
    [Theory]
    [InlineData("Somewhere else", true, false)]
    [InlineData("All here with me", false, false)]
    [InlineData("All here with me", false, true)]
    public void On_another_evening_players_choose_whether_to_use_the_friends_server_again(
        string answer, bool usesFriendsServer, bool restartsApp)
    {
        players.Do(0, () => ServerFinder.ChooseServer(Server));
        HostRoom(0);
        players.Run(1);
        if (restartsApp)
            players.Close(0);
        else
            players.Do(0, () => user.menu.Wolf_Quit(UIView.MM_Lobby));

        players.Run(13 * 60 * 60, frameTime: 60);
        if (restartsApp)
        {
            players.Start(0);
            players.Run(5);
            Tap(0, "Title_btn_start");
            Tap(0, "Locale_btn_confirm");
        }
        Tap(0, "ChooseGame_mm");
        if (restartsApp)
            Tap(0, "ok"); // closes a greeting
        Tap(0, "Main_btn_host");
        players.WaitUntil(() => Sees(0, Question));

        players[0].Press(Key.Escape);
        players.Run(1);
        Assert.True(Ask(0, room => room.HasLeft()) && Sees(0, "New room"));

        Tap(0, "Main_btn_host");
        Tap(0, answer);
        players.WaitUntil(() => Sees(0, Ready));
        Assert.Equal(
            (usesFriendsServer ? Server : LocalServer.Address, usesFriendsServer),
            players.Ask(0, () => (user.room.ip, ServerFinder.FriendsServer != null)));
    }

    [Fact]
    public void Changing_the_server_back_cancels_a_room_that_is_being_opened()
    {
        players.Network.Address = Server;
        players.Do(0, () => ServerFinder.ChooseServer(Server));
        players.Run(1);
        players.Network.KillServer();

        players[0].Tap("Main_btn_host");
        OpenSettings(0);
        Tap(0, "Settings_btn_own_server");
        players.KeepRooms();
        players.Run(10);

        Assert.True(players.Ask(0, () => user.room.HasLeft() && ServerFinder.FriendsServer == null));
        players[0].Press(Key.Escape);
        players.Run(1);
        Assert.True(Sees(0, "Open a room and invite the others."));
    }

    /// <summary>
    /// A slow script names the room server for both players. If the script fails, they use the default server.
    /// </summary>
    [Theory]
    [InlineData(HttpStatusCode.OK, Server)]
    [InlineData(HttpStatusCode.BadGateway, null)]
    public void Friends_meet_on_the_server_that_a_slow_script_names(HttpStatusCode status, string? server)
    {
        players.Network.Address = server ?? LocalServer.Address;
        var scripts = new TaskCompletionSource[] { new(), new() };
        for (var player = 0; player < 2; player++)
        {
            players.Do(player, () => Servers.ReplaceAddresses("app = script.example"));
            players[player].Platform.Web.Handler = new SlowScript(players.Network, scripts[player].Task, status);
        }

        Tap(0, "Main_btn_host");
        players.Run(5);
        Assert.True(Sees(0, "Opening the room...") && Ask(0, room => room.HasLeft()));
        scripts[0].SetResult();
        players.WaitUntil(() => Sees(0, Ready));

        Tap(1, "Main_btn_join");
        players[1].Type(Ask(0, room => room.ID));
        players[1].Press(Key.Enter);
        players.Run(5);
        Assert.True(Ask(1, room => room.HasLeft()));
        scripts[1].SetResult();
        players.WaitUntil(() => Sees(0, "Players: 2") && Sees(1, "Players: 2"));
    }

    /// <summary>The host runs the server, and may not have started it yet. Friends in one house don't need it.</summary>
    [Fact]
    public void Players_can_play_without_their_room_server_if_it_does_not_answer()
    {
        const string question = "The room server isn't answering. Play without it? Friends elsewhere won't be able to join.";
        players.Do(0, () => Servers.ReplaceAddresses($"rooms = {Server}"));
        players.Network.KillServer();
        Tap(0, "Main_btn_host");
        players.WaitUntil(() => Sees(0, question));

        players.Do(0, () => ConnectionTester.Instance.TestConnection().Forget());
        Tap(0, "common_btn_cancel");
        players.Run(1);
        Tap(0, "Main_btn_host");
        players.Run(.2);
        Assert.True(Sees(0, question));

        // The room opens as soon as the server answers, without waiting for the next regular check.
        Tap(0, "common_btn_cancel");
        players.KeepRooms();
        Tap(0, "Main_btn_host");
        players.WaitUntil(() => Sees(0, Ready));
        Assert.Equal(Server, Ask(0, room => room.ip));

        players.Do(0, () => user.menu.Wolf_Quit(UIView.MM_Lobby));
        players.Network.Address = LocalServer.Address;
        Tap(0, "Mastermind");
        Tap(0, "Main_btn_host");
        players.WaitUntil(() => Sees(0, question));
        Tap(0, "ok");
        players.WaitUntil(() => Sees(0, Ready));
        Assert.Equal(LocalServer.Address, Ask(0, room => room.ip));
    }

    /// <summary>For example, on a laptop that wasn't online when the app started.</summary>
    [Fact]
    public void A_script_that_failed_at_the_start_is_requested_again_for_the_first_room()
    {
        players.Network.Address = Server;
        players.Do(0, () => Servers.ReplaceAddresses("app = script.example"));
        players[0].Platform.Web.Handler = new SlowScript(players.Network, Task.CompletedTask, HttpStatusCode.BadGateway);
        var first = players.Ask(0, () => user.envars.Init());
        players.WaitUntil(() => first.IsCompleted);
        players[0].Platform.Web.Handler = new SlowScript(players.Network, Task.CompletedTask, HttpStatusCode.OK);
        HostRoom(0);
        Assert.Equal(Server, players.Ask(0, () => user.envars.ServerIP));
    }

    [Fact]
    public void A_friends_server_becomes_the_players_own_if_the_players_script_names_it()
    {
        players.Network.Address = Server;
        players.Do(0, () => ServerFinder.ChooseServer(Server));
        HostRoom(0);
        var code = Ask(0, room => room.ID);

        var script = new TaskCompletionSource();
        players.Do(1, () => Servers.ReplaceAddresses("app = script.example"));
        players[1].Platform.Web.Handler = new SlowScript(players.Network, script.Task, HttpStatusCode.OK);
        players.Do(1, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, code, "P0", Server).ToLink("")));
        Tap(1, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => !Sees(1, "Not now"));
        Tap(1, "Main_btn_dialog_join");
        players.WaitUntil(() => Sees(0, "Players: 2"));

        players.Do(1, () => user.envars.Init());
        script.SetResult();
        players.Run(1);
        Assert.Equal(
            (false, Server, true),
            players.Ask(1, () => (ServerFinder.FriendsServer != null, user.envars.ServerIP, user.room.connected)));
    }

    sealed class SlowScript(MemoryNetwork network, Task ready, HttpStatusCode status) : DelegatingHandler(network.Http)
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.RequestUri!.Host != "script.example")
                return await base.SendAsync(request, cancel);
            await ready;
            return new(status) { Content = new StringContent($$"""{"result":"Success","server_endpoint":"{{Server}}"}""") };
        }
    }

    void OpenSettings(int player) => players.Do(player, () => user.menu.AddViewOnTop(UIView.Settings, false, false));
}
