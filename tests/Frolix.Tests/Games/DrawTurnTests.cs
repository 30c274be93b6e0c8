using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>A turn of draw and guess as the host sees it.</summary>
public sealed class DrawTurnTests
{
    [Fact]
    public void A_drawer_who_is_there_but_does_nothing_can_be_passed_over()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/ready-other" });
        stage.Run(12);
        Assert.DoesNotContain("Continue", stage.Texts());

        stage.Run(8);
        stage.Tap("Continue");
        stage.Run(1);
        Assert.Contains(stage.Texts(), text => text.Contains("Continue without", StringComparison.Ordinal));

        stage.Press(Key.Enter);
        stage.Run(2);
        using var _ = stage.Platform.Enter();
        Assert.Equal(4, user.room.roomStatus.day);
    }

    [Theory]
    [InlineData("Draw_Playing/is-it-right", "Right")]
    [InlineData("Draw_Playing/time-is-up", "Nobody")]
    public void A_stroke_answers_no_question_that_has_just_come_up(string sample, string answer)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        Assert.True(stage.RunUntil(() => stage.Sees(answer)));
        stage.Run(.4);
        stage.Tap(answer);
        stage.Run(1);
        stage.Tap(answer);
        Assert.True(stage.RunUntil(() => !stage.Sees(answer)));
    }

    /// <summary>A finger is another one each time; the mouse is always the same.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(7, 8)]
    public void The_pen_that_was_held_when_the_time_was_up_draws_in_the_next_turn(long before, long after)
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/drawing" });
        stage.Run(2);
        var sheet = (RemoteDrawable)stage.Find("sheet")!;
        var input = stage.Platform.Input;
        var middle = sheet.WorldPosition;
        Assert.True(Moves(before, middle));

        Enter(Wolf.StateID.draw_start);
        input.PointerUp(middle, before);
        stage.Run(.1);
        Enter(Wolf.StateID.drawing);
        Assert.True(Moves(after, middle));

        void Enter(Wolf.StateID state)
        {
            using (stage.Platform.Enter())
            {
                // Whose turn it is stays as it is.
                user.room.roomStatus.state = state;
                user.room.UploadRoomStatus(user.room.roomStatus);
            }
            stage.Run(1);
        }

        // The first touch makes a dot.
        bool Moves(long pointer, Vector2 at)
        {
            var steps = sheet.Drawing.steps.Count;
            input.PointerDown(at, pointer);
            stage.Run(.1);
            return sheet.Drawing.steps.Count == steps + 1;
        }
    }

    [Fact]
    public void The_gallery_ranks_also_who_has_no_points_after_the_others_have_gone_back()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/no-points" });
        Assert.True(stage.RunUntil(() => stage.Sees("See gallery")));
        stage.Run(2);
        using (stage.Platform.Enter())
            user.room.RestartGame(false);
        stage.Run(1);

        stage.Tap("See gallery");
        Assert.True(stage.RunUntil(() => stage.Sees("The gallery")));
        Assert.All((string[])["Karen", "Christopher", "阿樂"], player => Assert.Contains(player, stage.Texts()));
    }

    [Fact]
    public void Who_draws_more_than_the_server_takes_reads_so_once()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Draw_Playing/drawing" });
        stage.Run(2);
        const string full = "Out of ink! The others can't see new strokes";
        for (var sent = 0; sent < 40 && !stage.Sees(full); sent++)
            Send();
        Assert.True(stage.Sees(full));

        stage.Run(6);
        Send();
        Assert.False(stage.Sees(full));

        void Send()
        {
            Wolf.StepBucket drawing = new() { steps = [.. new Drawable.Step[50_000]] };
            using (stage.Platform.Enter())
                user.room.UploadPlayerBucket("1_1_1_board", drawing.marshal());
            stage.Run(.5);
        }
    }
}
