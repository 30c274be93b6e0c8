using System.Net;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Tests.Services;

namespace Frolix.Tests.Shell;

/// <summary>The screens of the menus, as players use them.</summary>
public sealed partial class ScreensTests : IDisposable
{
    readonly List<Stage> stages = [];

    Stage Open(string sample, double seconds = 1.5)
    {
        var stage = new Stage(new App(), new StartOptions { Sample = sample, Language = "english" });
        stages.Add(stage);
        stage.Run(seconds);
        return stage;
    }

    static void Do(Stage stage, Action action, double seconds = 1)
    {
        using (stage.Platform.Enter())
            action();
        stage.Run(seconds);
    }

    static void Tap(Stage stage, string name, double seconds = .6)
    {
        stage.Tap(name);
        stage.Run(seconds);
    }

    static bool Shows(Stage stage, string name) => stage.Scene.Root.Tree().Any(o => o.IsActive && o.Name == name);

    public void Dispose()
    {
        foreach (var stage in stages)
            stage.Dispose();
    }

    [Fact]
    public void Every_screen_can_be_created_before_it_is_opened()
    {
        var stage = Open("Title/start");
        Do(stage, () =>
        {
            foreach (var view in Enum.GetValues<UIView>().Where(Views.HasScreen))
                Assert.False(user.menu.getComp(view)!.go_root is { Active: true } && view != UIView.Title, $"{view} is seen");
        });
        Assert.Empty(stage.Errors);
    }

    /// <summary>Even a small animation keeps the computer busy.</summary>
    [Theory]
    [InlineData("Title/start")]
    [InlineData("ChooseGame/all")]
    public void All_animations_stop_after_a_minute_without_input(string sample)
    {
        var stage = Open(sample, 75);
        stage.Picture().Dispose();
        stage.Run(40);
        Assert.False(stage.Scene.IsChanged);
    }

    [Fact]
    public void The_stalls_pause_between_their_animations()
    {
        var stage = Open("ChooseGame/all", 3);
        var changedFrames = 0;
        for (var i = 0; i < 200; i++)
        {
            stage.Picture().Dispose();
            stage.Run(.2);
            changedFrames += stage.Scene.IsChanged ? 1 : 0;
        }
        Assert.InRange(changedFrames, 20, 160);
    }

    [Fact]
    public void The_pictures_in_the_stalls_follow_the_language()
    {
        var stage = new Stage(new App(), new StartOptions { Sample = "ChooseGame/all" });
        stages.Add(stage);
        stage.Run(1);
        Assert.Contains(stage.Texts(), text => text.Any(char.IsAsciiLetterLower));
        Do(stage, () => user.regions.SaveLocale("hk"));
        Assert.DoesNotContain(stage.Texts(), text => text.Any(char.IsAsciiLetterLower));
    }

    [Theory]
    [InlineData("{}", "News\\Hello", "", "News\\Hello", false)]
    [InlineData("""{"type":"2"}""", "Hello", "", "Hello", false)]
    [InlineData("""{"type":2,"width":1e40}""", "Hello", "", "Hello", true)]
    [InlineData("""{"type":2,"width":-9,"height":0,"fontsize":2000000000}""", "Hello", "", "Hello", true)]
    [InlineData("""{"type":3}""", "News\\Hello\\more", "News", "Hello", true)]
    [InlineData("""{"type":7}""", "Hello", "", "Hello", true)]
    public void A_message_has_the_layout_that_its_JSON_describes(string json, string text, string title, string message, bool isQuestion)
    {
        var stage = Open("Title/start");
        var ticks = new List<bool>();
        Do(stage, () => user.dialog.ShowJson(json, text, null, () => { }, ticks.Add));
        var dialog = stage.Scene.Root.Tree().OfType<DialogPanel>().Single(d => d.IsActive);
        Assert.Equal((title, message), (dialog.Label.Text, dialog.Message.Text));
        Assert.Equal(isQuestion, stage.Texts().Contains("Cancel"));
        if (isQuestion)
            Tap(stage, "Dialog_dont_show");
        Assert.Equal(isQuestion ? [false, true] : [], ticks);
    }

    [Fact]
    public void A_new_message_replaces_the_previous_one()
    {
        var stage = Open("Title/start");
        var answers = new List<string>();
        Do(stage, () => Assert.ThrowsAny<JsonException>(() => user.dialog.ShowJson("5", "Hello", null, null, null)));
        Assert.Equal(UIView.Title, Current(stage));

        Do(stage, () => user.dialog.Show("One", () => answers.Add("one")));
        Do(stage, () => user.dialog.Show("Two", () => answers.Add("two")));
        Assert.DoesNotContain("One", stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(.5);
        Assert.Equal(["two"], answers);
        Assert.Equal(UIView.Title, Current(stage));

        // The second message has its button at the same place. An impatient player must not miss the message.
        Do(stage, () => user.dialog.Show("One", () => user.dialog.Show("Two", () => answers.Add("two again"))));
        var place = stage.Find("ok")!.WorldPosition;
        stage.Tap(place);
        stage.Run(.7);
        stage.Tap(place);
        stage.Run(.5);
        Assert.Contains("Two", stage.Texts());
        stage.Tap(place);
        stage.Run(.5);
        Assert.Equal(["two", "two again"], answers);
    }

    [Fact]
    public void Escape_and_Enter_never_leave_what_cannot_be_opened_again()
    {
        var stage = Open("Title/start");
        var left = 0;
        foreach (var key in (Key[])[Key.Escape, Key.Enter])
        {
            Do(stage, () => user.dialog.AskToStay(user.loc("Room_result_leave"), "common_btn_leave", () => left++));
            stage.Press(key);
            stage.Run(.5);
            Assert.Equal((UIView.Title, 0), (Current(stage), left));
        }

        Do(stage, () => user.dialog.AskToStay(user.loc("Room_result_leave"), "common_btn_leave", () => left++));
        Tap(stage, "common_btn_leave");
        Assert.Equal(1, left);
        Do(stage, () => user.dialog.Ask("Main_server_gone", () => left++));
        Tap(stage, "ok");
        Assert.Equal(2, left);
    }

    static UIView Current(Stage stage)
    {
        using (stage.Platform.Enter())
            return user.menu.currentViewEnum;
    }

    [Theory]
    [InlineData("Cover_GetCard/first", false)]
    [InlineData("Cover_Playing/4", false)]
    [InlineData("ChooseGame/all", true)]
    [InlineData("Guess_Playing/word", false)]
    [InlineData("GuessSong_Playing/song", false)]
    [InlineData("Fire_Playing/two-kings", false)]
    [InlineData("Fire_Playing/ring", true)]
    public void The_window_asks_before_closing_only_if_a_local_game_would_be_lost(string sample, bool closesImmediately)
    {
        var stage = Open(sample, 12);
        var closed = false;
        Assert.Equal(closesImmediately, CanClose());
        // The second click of a double click doesn't answer the question.
        stage.Run(.2);
        Assert.Equal(closesImmediately, CanClose());
        stage.Run(1.1);
        Assert.True(CanClose());
        if (!closesImmediately)
            stage.Tap("common_btn_close");
        Assert.Equal(!closesImmediately, closed);

        bool CanClose()
        {
            using (stage.Platform.Enter())
                return user.menu.ConfirmClosing(() => closed = true);
        }
    }

    [Theory]
    [InlineData("MM_Playing/middle", "You'll leave the game you're in.")]
    [InlineData("Cover_Playing/4", "You'll leave the game you're in.")]
    [InlineData("Draw_Result/gallery", "You'll leave this page, and you can't open it again.")]
    [InlineData("Draw_Phone_Result/telling", "You'll leave this page, and you can't open it again.")]
    [InlineData("MM_Playing/ranking-3-players", "")]
    [InlineData("MM_Lobby/2-players", "")]
    public void An_invitation_says_what_the_player_would_lose(string sample, string loss)
    {
        var stage = Open(sample, 3);
        Do(stage, () => user.links.ReceiveLink(new Invitation(Wolf.GameID.mastermind, "90909", "Ann").ToLink("")), .4);
        Assert.Contains($"Ann has invited you to play Mastermind. Join the room?\n{loss}".Trim(), stage.Texts());
    }

    [Fact]
    public void Feedback_is_sent_once()
    {
        var stage = Open("Settings/feedback");
        var forms = new List<string>();
        var status = 0;
        var page = "";
        var server = new TestServer
        {
            Answer = (_, form) =>
            {
                if (status == 0)
                    throw new HttpRequestException("silence");
                forms.Add(WebUtility.UrlDecode(form));
                return (status, page);
            },
        };
        stage.Platform.Web.Handler = server;

        Tap(stage, "btn_send");
        stage.Tap("lbl_content");
        stage.Type("More frogs & cats");
        Send();
        Assert.Contains("The room server isn't answering. Are you online, and is it running?", stage.Texts());
        status = 500;
        Send();
        Assert.Contains("Something went wrong. Please try again.", stage.Texts());

        // The player leaves the form and opens it again.
        using (stage.Platform.Enter())
            user.menu.Screen<SettingsComponent>(UIView.Settings).OpenFeedbackForm();
        status = 200;
        page = "<html>This site has moved</html>";
        Send();
        Assert.Contains("Something went wrong. Please try again.", stage.Texts());

        page = "";
        Send();
        Assert.True(Shows(stage, "go_sent"));
        Tap(stage, "btn_send");
        Assert.Equal(3, forms.Count);
        Assert.StartsWith("command=mail&uid=", forms[0]);
        Assert.EndsWith("] [intl]&tel=&mail=&content=[Content]\nMore frogs & cats", forms[0]);

        void Send()
        {
            var answer = new TaskCompletionSource();
            server.Ready = answer.Task;
            // Taps twice, like a player in a hurry.
            Tap(stage, "btn_send", .1);
            Tap(stage, "btn_send", .1);
            Assert.DoesNotContain("Something went wrong. Please try again.", stage.Texts());
            answer.SetResult();
            stage.Run(1);
        }
    }

    [Fact]
    public void Saved_games_are_listed_newest_first_and_can_be_deleted()
    {
        var stage = Open("History_List/none");
        string[] Names() => [.. stage.Texts().Where(t => t.StartsWith("Game", StringComparison.Ordinal))];
        Assert.Contains("Nothing here yet. Finish a game of Tile Rummy first.", stage.Texts());
        foreach (var name in new[] { "Game 1", "Game 2" })
            Do(stage, () => user.data.CreateHistoryEntry(name, name, Wolf.GameID.rummi));
        Do(stage, () => HistoryListComponent.Instance.Init());
        Assert.Equal(["Game 2", "Game 1"], Names());

        Tap(stage, "btn_remove", 1);
        Assert.Contains("Delete the game \"Game 1\"?", stage.Texts());
        Tap(stage, "btn_remove_no");
        Assert.Equal(2, Names().Length);
        Tap(stage, "btn_remove", 1);
        Tap(stage, "btn_remove_yes", 1);
        Assert.Equal(["Game 2"], Names());
    }

    [Theory]
    [InlineData("3,5", 3, 5, 0)]
    [InlineData("3,5,2", 3, 5, 2)]
    [InlineData("x,5,2", 0, 5, 2)]
    [InlineData("4", 0, 0, 0)]
    [InlineData("1,2,3,4", 0, 0, 0)]
    [InlineData(null, 0, 0, 0)]
    public void An_avatar_is_read_from_its_text(string? text, int head, int body, int back) =>
        Assert.Equal(new AvatarLook(head, body, back), IconController.Parse(text));
}
