using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using Frolix.Tests.Services;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Shell;

/// <summary>What the servers have to say on the way into the games.</summary>
public sealed class NoticeTests : HubWorld
{
    const string Layout = """{"type":2}""";

    void Publish(params (string Key, string Value)[] variables)
    {
        var set = new Dictionary<string, string> { ["result"] = "Success" };
        foreach (var (key, value) in variables)
            set[key] = value;
        Stage.Platform.Web.Handler = new TestServer { Answer = (_, _) => (200, Json.Write(set)) };
        Do(() => _ = user.envars.CheckEnvars());
    }

    void Enter()
    {
        Do(() => Hub.AddViewOnTop(UIView.ChooseGame, true, false));
        Do(() => Hub.ChooseGame(GameID.mastermind));
    }

    [Fact]
    public void A_greeting_comes_until_it_is_put_away_and_again_when_it_changes()
    {
        Publish(
            ("mm_greetings_msg", "plain"), ("mm_greetings_msg_vars", Layout),
            ("mm_greetings_msg_english", "Hello"), ("mm_greetings_msg_vars_english", Layout));
        Enter();
        Assert.Contains("Hello", Stage.Texts());
        Stage.Tap("OK");
        Run(1);
        Assert.Equal((UIView.MM_Main, "mastermind"), (Hub.currentViewEnum, Hub.s_iapGameKey));

        Enter();
        Stage.Scene.Root.Tree().OfType<Checkbox>().Single(box => box.IsActive).Tapped!();
        Stage.Tap("OK");
        Run(1);
        Enter();
        Assert.Equal(UIView.MM_Main, Hub.currentViewEnum);

        Publish(("mm_greetings_msg", "News"), ("mm_greetings_msg_vars", Layout));
        Enter();
        Assert.Contains("News", Stage.Texts());
    }

    [Theory]
    [InlineData("no JSON")]
    [InlineData("[]")]
    public void A_greeting_that_cannot_be_read_holds_nobody_up(string layout)
    {
        Publish(("mm_greetings_msg", "Hello"), ("mm_greetings_msg_vars", layout));
        Enter();
        Assert.Equal(UIView.MM_Main, Hub.currentViewEnum);
    }

    [Fact]
    public void A_version_that_is_too_old_ends_here()
    {
        Do(() => Hub.AddViewOnTop(UIView.Title, true, false));
        Publish(("required_version_fire", "0.0.1"), ("update_message_fire", "Old"));
        Assert.Equal(UIView.Title, Hub.currentViewEnum);

        Publish(("required_version_fire", "999.0"), ("update_message_fire", "Too old"));
        Assert.Equal(UIView.Update, Hub.currentViewEnum);
        Assert.Contains("Too old", Stage.Texts());
        Do(() => user.links.ReceiveLink("frolix://frolix?room=abc&game=mastermind"));
        Assert.Equal(UIView.Update, Hub.currentViewEnum);

        // Where a question would lie below it, the window closes without one.
        Do(() => user.guests.Count = 1);
        Do(() => Assert.True(Hub.MayClose(() => { })));

        // No address is known here, so the way out is the only one.
        var ended = 0;
        Stage.Platform.Quit = () => ended++;
        Stage.Tap("btn_update");
        Assert.Equal(1, ended);
    }

    [Fact]
    public void Nobody_gets_past_a_required_update_when_the_room_moves_on_or_the_line_is_lost()
    {
        Host(GameID.mastermind);
        Do(Hub.Refresh);
        Publish(("required_version_fire", "999.0"), ("update_message_fire", "Too old"));
        Do(() =>
        {
            user.room.roomStatus.status = StatusID.setting;
            Hub.Refresh();
        });
        Assert.Equal((UIView.Update, UIView.MM_Setting), (Hub.currentViewEnum, Hub.currentBaseViewEnum));

        Do(Hub.Wolf_Disconnected);
        Assert.Equal(UIView.Update, Hub.currentViewEnum);
        Stage.Press(Engine.Key.Escape);
        Run(1);
        Stage.Tap("btn_update");
        Assert.Equal(UIView.Update, Hub.currentViewEnum);
    }

    [Fact]
    public void Players_are_asked_for_their_opinion_once_they_have_played_and_only_where_they_can_give_it()
    {
        Publish(("review_play_times_session", "1"), ("review_play_times", "2"), ("review_msg", "How is it?"), ("review_msg_vars", Layout));

        void Show(int plays)
        {
            Do(() => user.data.playTimes = plays);
            Do(() => Hub.AddViewOnTop(UIView.Title, true, false));
            Do(() => Hub.AddViewOnTop(UIView.ChooseGame, true, false));
        }

        Show(2);
        Assert.Equal(UIView.ChooseGame, Hub.currentViewEnum);

        Hub.Store = "https://store.example.com/frolix";
        Show(1);
        Assert.Equal(UIView.ChooseGame, Hub.currentViewEnum);
        Show(2);
        Assert.Contains("How is it?", Stage.Texts());
        Stage.Tap("OK");
        Run(1);
        Show(3);
        Assert.Equal(UIView.ChooseGame, Hub.currentViewEnum);
    }
}
