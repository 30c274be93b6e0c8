using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Server;
using Frolix.Shell;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Shell;

/// <summary>
/// Ways into a room that don't start in its game's menu:
/// the return after a lost connection or a restart, and invitations.
/// </summary>
public sealed class ReturnTests : HubStage
{
    string HostMastermind()
    {
        HostRoom(GameID.mastermind);
        Do(Hub.Refresh);
        return user.room.ID;
    }

    void OpenTitle() => Do(() => Hub.AddViewOnTop(UIView.Title, true, false));

    static bool HasSavedRoom() => user.data.SavedRoom();

    [Fact]
    public void After_a_restart_the_open_room_is_offered_until_the_player_answers()
    {
        var room = HostMastermind();
        for (var start = 0; start < 2; start++)
        {
            Restart();
            OpenTitle();
            Run(1);
            Assert.Equal(UIView.Wolf_Join_Dlink, Hub.currentViewEnum);
        }
        Stage.Tap("Wolf_Join_Dlink_btn_yes");
        Run(2);
        Assert.Equal((room, UIView.MM_Lobby), (user.room.ID, Hub.currentViewEnum));
    }

    /// <summary>A laptop that has just been opened may have no network yet.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_open_room_is_offered_as_soon_as_there_is_a_network(bool isJoining)
    {
        var room = HostMastermind();
        Restart();
        var network = Stage.Platform.Web.Handler;
        Stage.Platform.Web.Handler = new NoNetwork();
        OpenTitle();
        Run(10);
        if (isJoining)
            Do(() => user.room.JoinGame(GameID.mastermind, room).Forget());
        Stage.Platform.Web.Handler = network;
        Run(5);
        Assert.Equal(isJoining ? UIView.Title : UIView.Wolf_Join_Dlink, Hub.currentViewEnum);
    }

    sealed class NoNetwork : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            throw new HttpRequestException("There is no network.");
    }

    [Fact]
    public void A_closed_room_is_forgotten_without_a_message()
    {
        HostMastermind();
        Do(() => user.data.SaveRoom("nowhere", GameID.mastermind));
        Restart();
        OpenTitle();
        Run(250);
        Assert.Equal(UIView.Title, Hub.currentViewEnum);
        Assert.False(HasSavedRoom());
    }

    /// <summary>The default room server doesn't know the room.</summary>
    [Fact]
    public void A_room_is_not_forgotten_before_the_remote_variables_name_its_server()
    {
        Network.Address = "rooms.example:5005";
        var variables = new TaskCompletionSource();
        Stage.Platform.Web.Handler = new RemoteServerHandler(Network, Task.CompletedTask);
        Do(() => user.envars.CheckEnvars().Forget());
        var room = HostMastermind();

        Restart();
        Stage.Platform.Web.Handler = new RemoteServerHandler(Network, variables.Task);
        OpenTitle();
        Run(3);
        Assert.Equal(room, user.data.lastJoinedRoom);

        variables.SetResult();
        Run(2);
        Assert.Equal(UIView.Wolf_Join_Dlink, Hub.currentViewEnum);
    }

    sealed class RemoteServerHandler(MemoryNetwork network, Task variables) : DelegatingHandler(network.Http)
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.RequestUri!.Authority == network.Address)
                return await base.SendAsync(request, cancel);
            if (request.Method != HttpMethod.Post)
                return new() { Content = new StringContent("""{"exists":false}""") };
            await variables;
            return new() { Content = new StringContent($$"""{"result":"Success","server_endpoint":"{{network.Address}}"}""") };
        }
    }

    [Fact]
    public void A_computer_rejoins_its_room_after_sleep()
    {
        var room = HostMastermind();
        var answers = new List<string>();
        void Suspend(bool asleep) => Do(() => Hub.Wolf_Suspend(asleep, () => answers.Add("fail"), _ => answers.Add("back")));
        Suspend(true);
        Suspend(true);
        Assert.True(user.room.HasLeft());
        Suspend(false);
        Run(3);
        Assert.Equal(["back"], answers);
        Assert.Equal((room, UIView.MM_Lobby), (user.room.ID, Hub.currentViewEnum));
    }

    [Fact]
    public void A_lost_connection_leads_back_to_the_room_or_to_the_chooser()
    {
        HostMastermind();
        Do(Hub.Wolf_Disconnected);
        Assert.Equal(UIView.Wolf_Join_Dlink, Hub.currentViewEnum);
        Stage.Tap("Wolf_Join_Dlink_btn_no");
        Run(1);
        Assert.Equal(UIView.ChooseGame, Hub.currentViewEnum);
        Assert.False(HasSavedRoom());
    }

    [Fact]
    public void An_invitation_opens_the_entry_screen_of_its_game()
    {
        var room = HostMastermind();
        Restart();
        OpenTitle();
        Do(() => user.links.ReceiveLink(new Invitation(GameID.mastermind, room, "Karen & 阿樂").ToLink("")));

        // The invitation waits until the other question is answered.
        Stage.Tap("Wolf_Join_Dlink_btn_no");
        Run(1);
        Assert.Contains(Stage.Texts(), text => text.Contains("Karen & 阿樂"));
        Stage.Tap("Wolf_Join_Dlink_btn_yes");
        Run(1);
        Assert.Equal(UIView.MM_Main, Hub.currentViewEnum);
        Assert.Equal(room, Hub.Screen<PlainEntryScreen>(UIView.MM_Main).Room);
        Assert.Equal("", user.links.pendingDynamicLink);
    }

    [Fact]
    public void Players_stay_in_their_room_if_an_invitation_is_declined_or_leads_there()
    {
        var room = HostMastermind();
        Do(() => user.links.ReceiveLink(new Invitation(GameID.mastermind, room, "Karen").ToLink("")));
        Assert.Equal(UIView.MM_Lobby, Hub.currentViewEnum);
        Do(() => user.links.ReceiveLink(new Invitation(GameID.wolf, "other", "Karen").ToLink("")));
        Assert.Equal(UIView.Wolf_Join_Dlink, Hub.currentViewEnum);
        Do(WolfJoinByDlinkComponent.Instance.Back);
        Assert.Equal(room, user.data.lastJoinedRoom);
    }

    [Fact]
    public void Werewolf_invitations_work_in_the_international_region()
    {
        Do(() => user.regions.SaveLocale("intl"));
        OpenTitle();
        Do(() => user.links.ReceiveLink("frolix://frolix?room=abc&game=wolf"));
        Assert.Equal(UIView.Wolf_Join_Dlink, Hub.currentViewEnum);
    }

    [Theory]
    [InlineData("frolix://frolix?room=abc")]
    [InlineData("frolix://frolix?room=abc&game=charades")]
    [InlineData("%%%")]
    public void Invalid_links_are_ignored(string link)
    {
        OpenTitle();
        Do(() => user.links.ReceiveLink(link));
        Assert.Equal(UIView.Title, Hub.currentViewEnum);
    }
}
