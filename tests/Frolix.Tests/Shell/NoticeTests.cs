using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using Frolix.Tests.Services;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Shell;

/// <summary>Messages from the servers on the way into the games.</summary>
public sealed class NoticeTests : HubStage
{
    const string Layout = """{"type":2}""";

    void PublishVariables(params (string Key, string Value)[] variables)
    {
        var response = new Dictionary<string, string> { ["result"] = "Success" };
        foreach (var (key, value) in variables)
            response[key] = value;
        Stage.Platform.Web.Handler = new TestServer { Answer = (_, _) => (200, Json.Write(response)) };
        Do(() => _ = user.envars.CheckEnvars());
    }

    void EnterMastermind()
    {
        Do(() => Hub.AddViewOnTop(UIView.ChooseGame, true, false));
        Do(() => Hub.ChooseGame(GameID.mastermind));
    }

    [Fact]
    public void A_greeting_appears_until_the_player_hides_it_and_again_after_a_change()
    {
        PublishVariables(
            ("mm_greetings_msg", "plain"), ("mm_greetings_msg_vars", Layout),
            ("mm_greetings_msg_english", "Hello"), ("mm_greetings_msg_vars_english", Layout));
        EnterMastermind();
        Assert.Contains("Hello", Stage.Texts());
        Stage.Tap("ok");
        Run(1);
        Assert.Equal(UIView.MM_Main, Hub.currentViewEnum);

        EnterMastermind();
        Stage.Scene.Root.Tree().OfType<Checkbox>().Single(box => box.IsActive).Tapped!();
        Stage.Tap("ok");
        Run(1);
        EnterMastermind();
        Assert.Equal(UIView.MM_Main, Hub.currentViewEnum);

        PublishVariables(("mm_greetings_msg", "News"), ("mm_greetings_msg_vars", Layout));
        EnterMastermind();
        Assert.Contains("News", Stage.Texts());
    }

    [Theory]
    [InlineData("no JSON")]
    [InlineData("[]")]
    public void A_greeting_with_an_invalid_layout_is_skipped(string layout)
    {
        PublishVariables(("mm_greetings_msg", "Hello"), ("mm_greetings_msg_vars", layout));
        EnterMastermind();
        Assert.Equal(UIView.MM_Main, Hub.currentViewEnum);
    }

    [Fact]
    public void An_outdated_version_shows_only_the_update_screen()
    {
        Do(() => Hub.AddViewOnTop(UIView.Title, true, false));
        PublishVariables(("required_version_fire", "0.0.1"), ("update_message_fire", "Old"));
        Assert.Equal(UIView.Title, Hub.currentViewEnum);

        PublishVariables(("required_version_fire", "999.0"), ("update_message_fire", "Too old"));
        Assert.Equal(UIView.Update, Hub.currentViewEnum);
        Assert.Contains("Too old", Stage.Texts());
        Do(() => user.links.ReceiveLink("frolix://frolix?room=abc&game=mastermind"));
        Assert.Equal(UIView.Update, Hub.currentViewEnum);

        // Players couldn't see a question below the update screen, so the window closes without asking.
        Do(() => user.guests.Count = 1);
        Do(() => Assert.True(Hub.ConfirmClosing(() => { })));

        // The address of the new version is unknown here, so the button closes the app.
        var quitCount = 0;
        Stage.Platform.Quit = () => quitCount++;
        Stage.Tap("btn_update");
        Assert.Equal(1, quitCount);
    }

    [Fact]
    public void The_update_screen_stays_on_top_if_the_room_changes_or_the_connection_is_lost()
    {
        HostRoom(GameID.mastermind);
        Do(Hub.Refresh);
        PublishVariables(("required_version_fire", "999.0"), ("update_message_fire", "Too old"));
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
    public void Players_are_asked_for_a_review_once_after_enough_games_if_there_is_a_review_page()
    {
        PublishVariables(
            ("review_play_times_session", "1"), ("review_play_times", "2"),
            ("review_msg", "How is it?"), ("review_msg_vars", Layout));

        void OpenChooser(int plays)
        {
            Do(() => user.data.playTimes = plays);
            Do(() => Hub.AddViewOnTop(UIView.Title, true, false));
            Do(() => Hub.AddViewOnTop(UIView.ChooseGame, true, false));
        }

        OpenChooser(2);
        Assert.Equal(UIView.ChooseGame, Hub.currentViewEnum);

        Hub.ReviewPage = "https://store.example.com/frolix";
        OpenChooser(1);
        Assert.Equal(UIView.ChooseGame, Hub.currentViewEnum);
        OpenChooser(2);
        Assert.Contains("How is it?", Stage.Texts());
        Stage.Tap("ok");
        Run(1);
        OpenChooser(3);
        Assert.Equal(UIView.ChooseGame, Hub.currentViewEnum);
    }
}
