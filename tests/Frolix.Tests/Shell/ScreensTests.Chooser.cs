using Frolix.Engine;
using Frolix.Shell;
using Frolix.Tests.Services;

namespace Frolix.Tests.Shell;

/// <summary>The chooser and its stalls.</summary>
partial class ScreensTests
{
    static string OpenStalls(Stage stage) =>
        string.Join(" ", stage.Scene.Root.Tree().OfType<StallBack>().Where(b => b.IsActive).Select(b => b.Name));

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
        (string, string)[] way =
        [
            ("btn_tools_calc", "calc"), ("btn_tools_calc_mj", "mj"),
            ("btn_tools_calc_mj_back", "calc"), ("btn_tools_calc_back", "wheel"),
        ];
        foreach (var (button, panel) in way)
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
    public void A_stall_turns_back_at_Escape_and_waits_for_keys_that_have_opened_it()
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

        // The way beside the first one comes next, and who goes on may come back.
        stage.Press(Key.Enter);
        stage.Run(.6);
        stage.Press(Key.Tab);
        stage.Run(8);
        Assert.Equal(("draw", "btn_draw_phone"), (OpenStalls(stage), input.Focused?.Name));
        for (var i = 0; i < 3; i++)
        {
            stage.Run(3);
            stage.Press(Key.Tab);
        }
        Assert.Equal("draw", OpenStalls(stage));
        // It closes as it does for everybody.
        stage.Run(6);
        Assert.Equal("", OpenStalls(stage));

        Tap(stage, "btn_wolf");
        stage.Press(Key.Escape);
        stage.Run(1);
        Assert.Equal(("", UIView.ChooseGame), (OpenStalls(stage), Current(stage)));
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
        stage.Platform.Web.Handler = new TestServer
        {
            Answer = (_, _) => (200, """{"result":"Success","wolf_disabled":"true","rm_disabled":"no"}"""),
        };
        Task read = Task.CompletedTask;
        Do(stage, () => read = user.envars.CheckEnvars());
        Assert.True(read.IsCompleted);
        Do(stage, () => user.menu.AddViewOnTop(UIView.Title, true, false));
        Do(stage, () => user.menu.RemoveViewOnTop());
        Assert.False(Shows(stage, "btn_wolf"));
        Assert.True(Shows(stage, "btn_rummi"));
    }
}
