using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>The turns of draw and guess.</summary>
public sealed class DrawTurnTests
{
    [Fact]
    public void The_host_can_skip_a_drawer_who_does_not_start()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/ready-other" });
        stage.Run(12);
        Assert.DoesNotContain("Continue", stage.Texts());

        stage.Run(8);
        stage.Tap("Room_btn_go_on");
        stage.Run(1);
        Assert.Contains(stage.Texts(), text => text.Contains("Skip ", StringComparison.Ordinal));

        stage.Press(Key.Enter);
        stage.Run(2);
        using var _ = stage.Platform.Enter();
        Assert.Equal(4, user.room.roomStatus.day);
    }

    [Theory]
    [InlineData("Draw_Playing/is-it-right", "Right")]
    [InlineData("Draw_Playing/time-is-up", "Nobody")]
    public void A_new_question_ignores_taps_for_a_moment(string sample, string answer)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        Assert.True(stage.RunUntil(() => stage.Shows(answer)));
        stage.Run(.4);
        stage.Tap(answer);
        stage.Run(1);
        stage.Tap(answer);
        Assert.True(stage.RunUntil(() => !stage.Shows(answer)));
    }

    [Fact]
    public void A_drawer_gives_up_only_after_a_tap_on_a_second_button()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/give-up" });
        const string question = "Give up on this word?";
        Assert.True(stage.RunUntil(() => stage.Shows(question)));
        stage.Run(2);
        stage.Press(Key.Enter);
        stage.Run(1);
        Assert.True(stage.Shows(question));

        stage.Press(Key.Escape);
        Assert.True(stage.RunUntil(() => !stage.Shows(question)));
        stage.Tap("Give up");
        stage.Run(1);
        stage.Tap("Give up");
        Assert.True(stage.RunUntil(() => stage.Shows("Nobody got this one")));
    }

    /// <summary>Otherwise, a late answer would lead out of the room, and the drawings would be lost.</summary>
    [Theory]
    [InlineData("Draw_Playing/watching", "Leave the game?", "See gallery")]
    [InlineData("Draw_Phone_Result/leaving", "Leave the room before the end?", "Play again")]
    public void Players_are_no_longer_asked_whether_to_leave_the_game_when_it_is_over(string sample, string question, string button)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        stage.Run(2);
        if (!stage.Shows(question))
            stage.Press(Key.Escape);
        stage.Run(1);
        Assert.True(stage.Shows(question));

        using (stage.Platform.Enter())
        {
            if (user.room.roomStatus.status == Wolf.StatusID.playing)
                user.room.EarlyEndGame();
            else
                user.room.RestartGame(false);
        }
        Assert.True(stage.RunUntil(() => stage.Shows(button), 60));
        Assert.False(stage.Shows(question));
    }

    [Fact]
    public void Nobody_can_buzz_in_while_the_drawer_is_away()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/drawer-away" });
        stage.Run(2);
        stage.Tap("Draw_Playing_btn_answer");
        stage.Run(1);
        using var _ = stage.Platform.Enter();
        Assert.Equal("", user.room.roomStatus.answering);
    }

    /// <summary>Each touch of a finger has a new pointer number, while the mouse always has the same one.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(7, 8)]
    public void The_pen_works_again_if_it_was_held_at_the_end_of_the_last_turn(long firstPointer, long secondPointer)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/drawing" });
        stage.Run(2);
        var sheet = (RemoteDrawable)stage.Find("sheet")!;
        var input = stage.Platform.Input;
        var middle = sheet.WorldPosition;
        Assert.True(DrawsDot(firstPointer, middle));

        EnterState(Wolf.StateID.draw_start);
        input.PointerUp(middle, firstPointer);
        stage.Run(.1);
        EnterState(Wolf.StateID.drawing);
        Assert.True(DrawsDot(secondPointer, middle));

        void EnterState(Wolf.StateID state)
        {
            using (stage.Platform.Enter())
            {
                // Only the state changes, so the same player keeps drawing.
                user.room.roomStatus.state = state;
                user.room.UploadRoomStatus(user.room.roomStatus);
            }
            stage.Run(1);
        }

        // Whether pressing the pointer adds a dot to the drawing.
        bool DrawsDot(long pointer, Vector2 position)
        {
            var steps = sheet.Drawing.steps.Count;
            input.PointerDown(position, pointer);
            stage.Run(.1);
            return sheet.Drawing.steps.Count == steps + 1;
        }
    }

    [Fact]
    public void The_gallery_also_ranks_players_without_points_when_the_others_are_back_in_the_lobby()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/no-points" });
        Assert.True(stage.RunUntil(() => stage.Shows("See gallery")));
        stage.Run(.5);
        Assert.DoesNotContain("prize", stage.PlayingSounds());
        stage.Run(2);
        using (stage.Platform.Enter())
            user.room.RestartGame(false);
        stage.Run(1);

        stage.Tap("Draw_Playing_btn_gallery");
        Assert.True(stage.RunUntil(() => stage.Shows("The gallery")));
        Assert.All((string[])["Karen", "Christopher", "阿樂"], player => Assert.Contains(player, stage.Texts()));
    }

    [Fact]
    public void The_drawer_is_told_once_that_the_drawing_is_too_large()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/drawing" });
        stage.Run(2);
        const string warning = "Out of ink! The others can't see new strokes";
        for (var sent = 0; sent < 40 && !stage.Shows(warning); sent++)
            Send();
        Assert.True(stage.Shows(warning));

        stage.Run(6);
        Send();
        Assert.False(stage.Shows(warning));

        void Send()
        {
            Wolf.StepBucket drawing = new() { steps = [.. new Drawable.Step[50_000]] };
            using (stage.Platform.Enter())
                user.room.UploadPlayerBucket("1_1_1_board", drawing.marshal());
            stage.Run(.5);
        }
    }
}
