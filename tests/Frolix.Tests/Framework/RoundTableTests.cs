using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;

namespace Frolix.Tests.Framework;

public class RoundTableTests
{
    [Theory]
    [InlineData(2, "1010")]
    [InlineData(5, "2111")]
    [InlineData(7, "2212")]
    [InlineData(12, "4242")]
    [InlineData(13, "5242")]
    [InlineData(16, "6262")]
    [InlineData(17, "7262")]
    [InlineData(18, "7272")]
    public void Seats_are_in_clockwise_order_and_do_not_overlap(int players, string sides)
    {
        using var stage = new EmptyStage();
        Seat[] seats = [.. Enumerable.Range(1, players).Select(i => new Seat(i))];
        var panel = new PaperPanel { Anchor = Anchor.Fill };
        stage.Show(new RoundTable { Anchor = Anchor.Centre, Width = 2148, Height = 1056, Seats = seats, Middle = [panel] });
        Assert.True(panel.Size is { X: >= 1060, Y: >= 449 }, $"the middle is only {panel.Size}");
        Assert.Equal(sides, string.Concat(Enum.GetValues<TableSide>().Select(s => RoundTable.SeatCountAt(s, players))));

        var middle = panel.WorldPosition;
        var angles = seats.Select(s => s.WorldPosition - middle)
            .Select(at => (MathF.Atan2(at.X, at.Y) + MathF.Tau + 1.2f) % MathF.Tau)
            .ToArray();
        Assert.Equal(angles.Order(), angles);
        Assert.True(players > 12 || seats[0].Zoom >= 1.15f, $"few sit only {seats[0].Zoom} large");

        Widget[] all = [.. seats, panel];
        for (var i = 0; i < all.Length; i++)
            for (var j = 0; j < i; j++)
            {
                var gap = Vector2.Abs(all[i].WorldPosition - all[j].WorldPosition)
                    - (all[i].Size * all[i].Zoom + all[j].Size * all[j].Zoom) / 2;
                Assert.True(Math.Max(gap.X, gap.Y) > -.1f, $"{i} lies over {j}");
            }
    }

    [Fact]
    public void A_tap_on_the_role_guess_does_not_choose_the_player()
    {
        using var stage = new EmptyStage();
        var heard = new List<string>();
        var seat = stage.Show(new Seat(3)
        {
            PlayerName = "Karen",
            Tapped = () => heard.Add("seat"),
            GuessTapped = () => heard.Add("guess"),
        });
        var guess = seat.Children.OfType<SeatMarker>().Single();
        stage.Stage.Tap(guess.WorldPosition);
        stage.Stage.Tap(seat.Avatar.WorldPosition + new Vector2(40, 20));
        Assert.Equal(["guess", "seat"], heard);

        seat.GuessTapped = null;
        seat.Guess = "witch";
        stage.Stage.Tap(guess.WorldPosition);
        seat.Enabled = false;
        stage.Stage.Tap(seat.Avatar.WorldPosition);
        Assert.Equal(["guess", "seat", "seat"], heard);
    }

    [Fact]
    public void The_text_below_a_seat_is_the_name_a_role_a_vote_or_a_caption()
    {
        using var stage = new EmptyStage();
        stage.Stage.Platform.FindText = key => key;
        var seat = stage.Show(new Seat(3) { PlayerName = "Karen", Votes = 12 });
        Assert.Equal(["Karen", "3", "12"], stage.Stage.Texts());
        seat.ShowRole("witch");
        Assert.Contains("wolf_job_witch", stage.Stage.Texts());
        seat.ShowVote(new PlayerFace("Marco", default, 5));
        Assert.Equal(["5", "3", "12"], stage.Stage.Texts());
        seat.CaptionKey = "vote";
        Assert.Equal(["vote", "3", "12"], stage.Stage.Texts());
        seat.CaptionKey = "";
        seat.HideVote();
        seat.HideRole();
        Assert.Equal(["Karen", "3", "12"], stage.Stage.Texts());
    }
}
