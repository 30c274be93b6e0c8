using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>Shows how the votes are counted: each vote flies from the voter to the chosen player.</summary>
sealed class VoteCountAnimation : Panel
{
    const float FlightTime = .42f, MaxVoteInterval = .6f, MaxCountTime = 5;
    const float FaceSize = 150;

    /// <summary>How many different notes the votes play. Further votes repeat the highest note.</summary>
    const int NoteCount = 4;

    /// <summary>
    /// Sorts the votes so that the result stays open until the end:
    /// first one vote for each player, then a second one, and so on.
    /// </summary>
    public static IEnumerable<Wolf.PlayerAction> InOrder(IEnumerable<Wolf.PlayerAction> votes) =>
        votes.GroupBy(vote => vote.target)
            .SelectMany(group => group.Select((vote, i) => (Vote: vote, Nth: i)))
            .OrderBy(v => v.Nth)
            .Select(v => v.Vote);

    /// <param name="onVoteLanded">Called when a vote has reached its player.</param>
    /// <param name="onDone">Called a moment after the last vote.</param>
    public void Play(
        IReadOnlyList<Wolf.PlayerAction> votes,
        Dictionary<string, CoverOnline_Playing_Item> tiles,
        Action onVoteLanded,
        Action onDone)
    {
        Stop();

        var interval = Math.Min(MaxVoteInterval, MaxCountTime / Math.Max(1, votes.Count));
        var remainingVotes = 0;
        var sequence = new Sequence(this, unscaled: true).Wait(Motion.Scene);
        foreach (var vote in InOrder(votes))
        {
            if (!tiles.TryGetValue(vote.uid, out var from) || !tiles.TryGetValue(vote.target ?? "", out var to))
                continue;
            remainingVotes++;
            sequence.Call(() => Fly(from, to, Land)).Wait(interval);
        }
        if (remainingVotes == 0)
            End();

        void Land()
        {
            onVoteLanded();
            remainingVotes--;
            if (remainingVotes == 0)
                End();
        }

        // Runs only after all votes have landed, because the last votes may be late on a slow device.
        void End() => new Sequence(this, unscaled: true).Wait(interval + .5).Call(onDone);
    }

    /// <summary>Shows the final votes without an animation.</summary>
    public static void Show(IReadOnlyList<Wolf.PlayerAction> votes, Dictionary<string, CoverOnline_Playing_Item> tiles)
    {
        foreach (var vote in votes)
        {
            if (!tiles.TryGetValue(vote.uid, out var from) || !tiles.TryGetValue(vote.target ?? "", out var to))
                continue;
            from.SetVotedTo(to.Face, play: false);
            to.SetVotes(to.Votes + 1, play: false);
        }
    }

    public void Stop()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        Clear();
    }

    void Fly(CoverOnline_Playing_Item from, CoverOnline_Playing_Item to, Action onLanded)
    {
        from.SetVotedTo(to.Face, play: true);

        var face = new Avatar(FaceSize) { Radius = FaceSize / 2 };
        face.ShowFace(from.Face);
        var ballot = new Box
        {
            Width = FaceSize + 16, Height = FaceSize + 16, Radius = FaceSize / 2 + 8, Colour = Theme.Yolk, Alpha = 0,
            Children = [face],
        };
        Add(ballot);

        Tween.Fade(ballot, 0, 1, FlightTime / 8).Play();
        var tween = TweenTransformVariant.Begin(ballot, FlightTime, from, to);
        tween.animationCurve = Ease.Out;
        tween.variant_y = 160;
        tween.randomOffset = 60;
        new Sequence(this, unscaled: true).Wait(FlightTime).Call(() =>
        {
            ballot.Destroy();
            to.SetVotes(to.Votes + 1, play: true);
            AudioSet.playSFX($"mm{Math.Min(to.Votes, NoteCount)}");
            onLanded();
        });
    }
}
