using Frolix.Engine;
using Frolix.Shell;
using Frolix.Tests.Services;

namespace Frolix.Tests.Shell;

/// <summary>The chooser and its stalls.</summary>
partial class ScreensTests
{
    static string OpenStallNames(Stage stage) =>
        string.Join(" ", stage.Scene.Root.Tree().OfType<StallBack>().Where(b => b.IsActive).Select(b => b.Name));

    [Fact]
    public void Only_one_stall_is_open_and_it_closes_automatically()
    {
        var stage = Open("ChooseGame/all");
        Tap(stage, "btn_draw");
        Tap(stage, "btn_wolf");
        Assert.Equal("werewolf", OpenStallNames(stage));

        // The stall stays open while the mouse points at it, and for a few seconds afterwards.
        stage.Run(8);
        stage.Platform.Input.PointerMoved(new(0, -56));
        stage.Run(4);
        Assert.Equal("werewolf", OpenStallNames(stage));
        stage.Run(2);
        Assert.Equal("", OpenStallNames(stage));

        // The tools stay open. They lead to the score sheets and back.
        Tap(stage, "btn_tools", 7);
        Assert.Equal("wheel", OpenStallNames(stage));
        (string, string)[] steps =
        [
            ("btn_tools_calc", "calc"), ("btn_tools_calc_mj", "mj"),
            ("btn_tools_calc_mj_back", "calc"), ("btn_tools_calc_back", "wheel"),
        ];
        foreach (var (button, panel) in steps)
        {
            Tap(stage, button);
            Assert.Equal(panel, OpenStallNames(stage));
        }

        // A tap next to the stalls closes the open one.
        stage.Tap(new System.Numerics.Vector2(0, -56));
        stage.Run(.6);
        Assert.Equal("", OpenStallNames(stage));
    }

    [Fact]
    public void A_stall_closes_on_Escape_and_stays_open_while_the_keyboard_is_used()
    {
        var stage = Open("Title/start");
        Do(stage, () => user.menu.AddViewOnTop(UIView.ChooseGame, true, false));
        var input = stage.Platform.Input;
        while (input.Focused?.Name != "btn_draw")
            stage.Press(Key.Tab);
        stage.Press(Key.Enter);
        stage.Run(8);
        Assert.Equal(("draw", "btn_draw_normal"), (OpenStallNames(stage), input.Focused?.Name));

        stage.Press(Key.Escape);
        stage.Run(.6);
        Assert.Equal(("", "btn_draw", UIView.ChooseGame), (OpenStallNames(stage), input.Focused?.Name, Current(stage)));

        // Tab leads to the next button. The stall stays open while the player uses the keyboard.
        stage.Press(Key.Enter);
        stage.Run(.6);
        stage.Press(Key.Tab);
        stage.Run(8);
        Assert.Equal(("draw", "btn_draw_phone"), (OpenStallNames(stage), input.Focused?.Name));
        for (var i = 0; i < 3; i++)
        {
            stage.Run(3);
            stage.Press(Key.Tab);
        }
        Assert.Equal("draw", OpenStallNames(stage));
        // Without further keys, the stall closes as usual.
        stage.Run(6);
        Assert.Equal("", OpenStallNames(stage));

        Tap(stage, "btn_wolf");
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Equal(("", UIView.ChooseGame), (OpenStallNames(stage), Current(stage)));
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Equal(UIView.Title, Current(stage));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(1280, 960)]
    public void Twelve_stalls_fit_into_two_rows(int width, int height)
    {
        var stage = new Stage(new App(), new StartOptions { Sample = "ChooseGame/all", Language = "english" }, width, height);
        stages.Add(stage);
        stage.Run(1);
        var street = stage.Scene.Root.Tree().OfType<StallStreet>().Single();
        Do(stage, () =>
        {
            foreach (var stall in Views.Stalls.Take(12 - street.Children.Count))
                street.Add(new StallCard(stall, new GameStall(stall.Art, stall.Key, stall.CreatePicture())));
        });

        var stalls = street.Children.OfType<StallCard>().ToList();
        Assert.Equal((12, 2), (stalls.Count, stalls.DistinctBy(s => s.Position.Y).Count()));
        Assert.All(stalls, stall => Assert.True(stall.Size is { X: > 340, Y: > 490 }, $"{stall.Size}"));
        Assert.DoesNotContain(
            street.Tree().OfType<Label>(),
            label => label.IsActive && label.IsTruncated && !label.AllowsTruncation);
    }

    [Fact]
    public void Remote_variables_can_hide_games()
    {
        var stage = Open("ChooseGame/all");
        Assert.True(Shows(stage, "btn_wolf") && Shows(stage, "btn_rummi"));
        stage.Platform.Web.Handler = new TestServer
        {
            Answer = (_, _) => (200, """{"result":"Success","wolf_disabled":"true","rm_disabled":"no"}"""),
        };
        Task check = Task.CompletedTask;
        Do(stage, () => check = user.envars.CheckEnvars());
        Assert.True(check.IsCompleted);
        Do(stage, () => user.menu.AddViewOnTop(UIView.Title, true, false));
        Do(stage, () => user.menu.RemoveViewOnTop());
        Assert.False(Shows(stage, "btn_wolf"));
        Assert.True(Shows(stage, "btn_rummi"));
    }
}
