using System.Net;
using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Tests.Services;

namespace Frolix.Tests.Shell;

/// <summary>The screens of the shell as people use them.</summary>
public sealed class ScreensTests : IDisposable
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

    static string OpenStalls(Stage stage) => string.Join(" ", stage.Scene.Root.Tree().OfType<StallBack>().Where(b => b.IsActive).Select(b => b.Name));

    public void Dispose()
    {
        foreach (var stage in stages)
            stage.Dispose();
    }

    [Fact]
    public void Every_screen_can_be_made_before_anybody_goes_there()
    {
        var stage = Open("Title/start");
        Do(stage, () =>
        {
            foreach (var view in Enum.GetValues<UIView>().Where(Views.Exist))
                Assert.False(user.menu.getComp(view)!.go_root is { Active: true } && view != UIView.Title, $"{view} is seen");
        });
        Assert.Empty(stage.Errors);
    }

    [Fact]
    public void One_stall_is_open_at_a_time_and_closes_by_itself()
    {
        var stage = Open("ChooseGame/all");
        Tap(stage, "btn_draw");
        Tap(stage, "btn_wolf");
        Assert.Equal("werewolf", OpenStalls(stage));
        // For as long as the mouse rests on it, and some time more.
        stage.Run(8);
        stage.Platform.Input.PointerMoved(new(0, -56));
        stage.Run(4);
        Assert.Equal("werewolf", OpenStalls(stage));
        stage.Run(2);
        Assert.Equal("", OpenStalls(stage));

        // The tools stay open, and lead on to the score sheets and back.
        Tap(stage, "btn_tools", 7);
        Assert.Equal("wheel", OpenStalls(stage));
        foreach (var (button, panel) in new[] { ("btn_tools_calc", "calc"), ("btn_tools_calc_mj", "mj"), ("btn_tools_calc_mj_back", "calc"), ("btn_tools_calc_back", "wheel") })
        {
            Tap(stage, button);
            Assert.Equal(panel, OpenStalls(stage));
        }
        // Beside the stalls.
        stage.Tap(new System.Numerics.Vector2(0, -56));
        stage.Run(.6);
        Assert.Equal("", OpenStalls(stage));
    }

    [Fact]
    public void A_stall_that_keys_have_opened_waits_for_them_and_turns_back_at_Escape()
    {
        var stage = Open("Title/start");
        Do(stage, () => user.menu.AddViewOnTop(UIView.ChooseGame, true, false));
        var input = stage.Platform.Input;
        while (input.Focused?.Name != "btn_draw")
            stage.Press(Key.Tab);
        stage.Press(Key.Enter);
        stage.Run(8);
        Assert.Equal(("draw", "btn_draw_normal"), (OpenStalls(stage), input.Focused?.Name));
        stage.Press(Key.Escape);
        stage.Run(.6);
        Assert.Equal(("", "btn_draw", UIView.ChooseGame), (OpenStalls(stage), input.Focused?.Name, Current(stage)));

        // Who goes on leaves it, and it closes as it does for everybody.
        stage.Press(Key.Enter);
        stage.Run(.6);
        stage.Press(Key.Tab);
        stage.Press(Key.Tab);
        stage.Run(6);
        Assert.Equal("", OpenStalls(stage));
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Equal(UIView.Title, Current(stage));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1280, 960)]
    public void Twelve_stalls_stand_in_two_lines_and_none_is_crushed(int width, int height)
    {
        var stage = new Stage(new App(), new StartOptions { Sample = "ChooseGame/all", Language = "english" }, width, height);
        stages.Add(stage);
        stage.Run(1);
        var street = stage.Scene.Root.Tree().OfType<StallStreet>().Single();
        Do(stage, () =>
        {
            foreach (var stall in Views.Stalls.Take(12 - street.Children.Count))
                street.Add(new StallCard(stall, new GameStall(stall.Art, stall.Key, stall.Picture())));
        });
        var stalls = street.Children.OfType<StallCard>().ToList();
        Assert.Equal((12, 2), (stalls.Count, stalls.DistinctBy(s => s.Position.Y).Count()));
        Assert.All(stalls, stall => Assert.True(stall.Size is { X: > 340, Y: > 490 }, $"{stall.Size}"));
        Assert.DoesNotContain(street.Tree().OfType<Label>(), label => label.IsActive && label.IsCut && !label.MayBeCut);
    }

    [Fact]
    public void Games_can_be_taken_off_the_street_from_afar()
    {
        var stage = Open("ChooseGame/all");
        Assert.True(Shows(stage, "btn_wolf") && Shows(stage, "btn_rummi"));
        stage.Platform.Web.Handler = new TestServer { Answer = (_, _) => (200, """{"result":"Success","wolf_disabled":"true","rm_disabled":"no"}""") };
        Task read = Task.CompletedTask;
        Do(stage, () => read = user.envars.CheckEnvars());
        Assert.True(read.IsCompleted);
        Do(stage, () => user.menu.AddViewOnTop(UIView.Title, true, false));
        Do(stage, () => user.menu.RemoveViewOnTop());
        Assert.False(Shows(stage, "btn_wolf"));
        Assert.True(Shows(stage, "btn_rummi"));
    }

    /// <summary>Anything that moves by itself costs everybody's machine, however small it is.</summary>
    [Theory]
    [InlineData("Title/start")]
    [InlineData("ChooseGame/all")]
    public void Nothing_moves_while_nobody_is_there(string sample)
    {
        var stage = Open(sample, 75);
        stage.Picture().Dispose();
        stage.Run(40);
        Assert.False(stage.Scene.IsChanged);
    }

    [Fact]
    public void The_stalls_rest_between_two_plays()
    {
        var stage = Open("ChooseGame/all", 3);
        var moved = 0;
        for (var i = 0; i < 200; i++)
        {
            stage.Picture().Dispose();
            stage.Run(.2);
            moved += stage.Scene.IsChanged ? 1 : 0;
        }
        Assert.InRange(moved, 20, 160);
    }

    [Fact]
    public void Another_language_reaches_the_pictures_in_the_stalls()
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
    public void A_message_is_laid_out_as_its_description_says(string json, string text, string title, string message, bool asks)
    {
        var stage = Open("Title/start");
        var ticks = new List<bool>();
        Do(stage, () => user.dialog.ShowJson(json, text, null, () => { }, ticks.Add));
        var dialog = stage.Scene.Root.Tree().OfType<DialogPanel>().Single(d => d.IsActive);
        Assert.Equal((title, message), (dialog.Label.Text, dialog.Message.Text));
        Assert.Equal(asks, stage.Texts().Contains("Cancel"));
        if (asks)
            Tap(stage, "Don't show this again");
        Assert.Equal(asks ? [false, true] : [], ticks);
    }

    [Fact]
    public void A_new_message_takes_the_place_of_the_last_one()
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
    public void The_window_closes_at_once_unless_a_game_at_this_machine_would_be_lost(string sample, bool atOnce)
    {
        var stage = Open(sample, 12);
        var closed = false;
        Assert.Equal(atOnce, MayClose());
        stage.Run(1);
        Assert.True(MayClose());
        if (!atOnce)
            stage.Tap("OK");
        Assert.Equal(!atOnce, closed);

        bool MayClose()
        {
            using (stage.Platform.Enter())
                return user.menu.MayClose(() => closed = true);
        }
    }

    [Fact]
    public void A_letter_to_the_makers_is_sent_once()
    {
        var stage = Open("Settings/feedback");
        var forms = new List<string>();
        var (status, page) = (500, "");
        var server = new TestServer
        {
            Answer = (_, form) =>
            {
                forms.Add(WebUtility.UrlDecode(form));
                return (status, page);
            },
        };
        stage.Platform.Web.Handler = server;
        Tap(stage, "btn_send");
        stage.Tap("lbl_content");
        stage.Type("More frogs & cats");
        Send();
        Assert.Contains("Something went wrong. Please try again.", stage.Texts());
        // The writer is called away, and comes back to it.
        using (stage.Platform.Enter())
            user.menu.Screen<SettingsComponent>(UIView.Settings).Write();
        (status, page) = (200, "<html>This site has moved</html>");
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
            // Twice in a hurry.
            Tap(stage, "btn_send", .1);
            Tap(stage, "btn_send", .1);
            Assert.DoesNotContain("Something went wrong. Please try again.", stage.Texts());
            answer.SetResult();
            stage.Run(1);
        }
    }

    [Fact]
    public void Stored_games_come_newest_first_and_can_be_thrown_away()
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
    public void An_avatar_travels_as_text(string? text, int head, int body, int back) => Assert.Equal(new AvatarLook(head, body, back), IconController.Parse(text));
}
