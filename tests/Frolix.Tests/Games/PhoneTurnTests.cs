using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Games.Drawing.Telephone;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Tests.Framework;

namespace Frolix.Tests.Games;

/// <summary>Turns of the telephone game: the time limit, the keyboard focus and double clicks.</summary>
public sealed class PhoneTurnTests
{
    [Fact]
    public void A_text_that_is_still_being_composed_is_submitted_when_the_time_is_up()
    {
        using var stage = Open("Draw_Phone_Playing/describing");
        stage.Type("貓在");
        stage.Platform.Input.CompositionChanged("煮飯", 2);
        stage.RunFrame();
        using var _ = stage.Platform.Enter();
        Assert.True(stage.RunUntil(() => user.room.selfPlayerAction.confirmed, 100));
        Assert.Equal("貓在煮飯", user.room.selfPlayerAction.target);
    }

    [Fact]
    public void The_text_field_has_the_focus_again_when_the_text_is_edited()
    {
        using var stage = Open("Draw_Phone_Playing/first-text");
        stage.Type("A cat");
        stage.Tap("DrawPhone_topic_finish");
        stage.Run(.1);
        stage.Tap("DrawPhone_edit"); // the second click of a double click
        stage.Run(1);
        stage.Tap("DrawPhone_edit");
        stage.Run(1);
        stage.Type("!");
        Assert.Contains(stage.Scene.Root.Tree().OfType<TextField>(), field => field.IsActive && field.Text == "A cat!");

        // The text field doesn't keep the player from leaving, and gets the focus again if the player stays.
        stage.Press(Key.Escape);
        stage.Run(.5);
        stage.Tap("common_btn_stay");
        stage.Run(.5);
        stage.Type("!");
        Assert.Contains(stage.Scene.Root.Tree().OfType<TextField>(), field => field.IsActive && field.Text == "A cat!!");

        // After a double click on "Edit", the text field still has the focus.
        stage.Tap("DrawPhone_topic_finish");
        stage.Run(1);
        stage.Tap("DrawPhone_edit");
        stage.Run(.1);
        stage.Tap("DrawPhone_topic_finish");
        stage.Run(1);
        stage.Type("?");
        Assert.Contains(stage.Scene.Root.Tree().OfType<TextField>(), field => field.IsActive && field.Text == "A cat!!?");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_text_field_has_the_focus_again_after_the_settings_are_closed(bool byKey)
    {
        using var stage = Open("Draw_Phone_Playing/first-text");
        stage.Type("A cat");
        stage.Tap(stage.Scene.Root.Tree().OfType<IconButton>()
            .Single(button => button.IsActive && button.Type == nameof(UIBtn.Settings)));
        stage.Run(2);
        Assert.True(stage.Shows("Settings"));

        if (byKey)
            stage.Press(Key.Escape);
        else
            stage.Tap(stage.Scene.Root.Tree().OfType<SheetPanel>().Single(sheet => sheet.IsActive).CloseButton);
        stage.Run(2);
        stage.Type("!");
        Assert.Contains(stage.Scene.Root.Tree().OfType<TextField>(), field => field.IsActive && field.Text == "A cat!");
    }

    [Fact]
    public void The_album_can_be_left_during_the_replay_of_a_drawing()
    {
        using var stage = Open("Draw_Phone_Result/telling");
        stage.Press(Key.Escape);
        stage.Run(.6);
        // The replay has drawn its first strokes.
        Assert.True(stage.RunUntil(HasReplayStarted, 30));
        stage.Tap("common_btn_leave");
        stage.Run(6);
        Assert.Contains("Drawing games", stage.Texts());

        bool HasReplayStarted() => stage.Scene.Root.Tree().OfType<DrawPhoneResultItem>()
            .SelectMany(item => item.Tree()).OfType<RemoteDrawable>()
            .Any(sheet => sheet.Drawing.LastStroke() == 1);
    }

    [Fact]
    public void A_host_who_cannot_fetch_the_drawings_can_still_show_all_chains()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Phone_Result/closed" });
        stage.Platform.Web.Handler = new FailingHandler(stage.Platform.Web.Handler!, int.MaxValue);
        stage.Run(3);
        stage.Tap("Draw_Phone_Result_btn_start");
        for (var chain = 2; chain <= 4; chain++)
        {
            Assert.True(stage.RunUntil(() => stage.Shows("Next chain"), 20));
            stage.Tap("Draw_Phone_Result_btn_next");
            stage.Run(1);
        }
        Assert.True(stage.RunUntil(() => stage.Shows("Play again"), 60));
    }

    /// <summary>The last strokes of a drawing may reach the server after the album has opened.</summary>
    [Theory]
    [InlineData("Draw_Phone_Result/told", "Next chain")]
    [InlineData("Draw_Phone_Result/finished", "Play again")]
    public void Reloading_a_chain_completes_its_drawings(string sample, string otherButton)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        Assert.True(stage.RunUntil(() => stage.Shows(otherButton) && StepCount() > 0));
        stage.Run(1);
        var steps = StepCount();
        using (stage.Platform.Enter())
        {
            var lateStrokes = new Wolf.StepBucket { steps = [.. new Drawable.Step[1000]] };
            var chain = Math.Max(1, user.room.roomStatus.turn);
            user.room.UploadPlayerBucket(new PhoneRules(user.room).DrawPhoneBoardID(chain, 2), lateStrokes.marshal());
        }

        stage.Tap("Draw_Phone_Result_btn_retry");
        Assert.True(stage.RunUntil(() => StepCount() == steps + 1000));

        // The others have begun the next game.
        using (stage.Platform.Enter())
            user.room.ClearPlayerBuckets();
        stage.Run(6);
        stage.Tap("Draw_Phone_Result_btn_retry");
        stage.Run(1);
        Assert.Equal(steps + 1000, StepCount());

        int StepCount() => stage.Scene.Root.ActiveTree().OfType<RemoteDrawable>().FirstOrDefault()?.Drawing.steps.Count ?? 0;
    }

    /// <summary>For example, because the player has restarted the app.</summary>
    [Fact]
    public void A_chain_that_the_others_saw_long_ago_is_shown_without_a_sound()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Phone_Result/told" });
        Assert.True(stage.RunUntil(() => stage.Shows("Next chain")));
        Assert.DoesNotContain("correct", stage.PlayingSounds());
    }

    [Fact]
    public void The_sheet_has_its_full_size_and_position_again_in_the_next_game()
    {
        using var emptyStage = new EmptyStage();
        var desk = emptyStage.Show(new PhoneDesk());
        desk.IsHandedIn = true;
        emptyStage.Stage.Run(.1);
        desk.Active = false;
        desk.Reset();
        desk.Active = true;
        emptyStage.Stage.Run(1);
        Assert.Equal((Vector2.One, Vector2.Zero), (desk.Children[0].Scale, ((Widget)desk.Children[0]).Shift));
    }

    static Stage Open(string sample)
    {
        var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        stage.Run(3);
        return stage;
    }
}
