using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>Counts the votes before everybody's eyes: each flies from who cast it to whom it is for.</summary>
sealed class VoteCount : Panel
{
    const float Flight = .42f, Slowest = .6f, Longest = 5;
    const float Face = 150;

    /// <summary>The notes on which votes land; the highest stays for all that follow.</summary>
    const int Notes = 4;

    /// <summary>Everybody gets the first vote before anybody gets a second, so that it stays open until the end.</summary>
    public static IEnumerable<Wolf.PlayerAction> InOrder(IEnumerable<Wolf.PlayerAction> votes) =>
        votes.GroupBy(vote => vote.target)
            .SelectMany(group => group.Select((vote, i) => (Vote: vote, Nth: i)))
            .OrderBy(v => v.Nth)
            .Select(v => v.Vote);

    /// <param name="landed">Runs when a vote has reached its player.</param>
    /// <param name="then">Runs after a moment when all have.</param>
    public void Play(
        IReadOnlyList<Wolf.PlayerAction> votes,
        Dictionary<string, CoverOnline_Playing_Item> tiles,
        Action<CoverOnline_Playing_Item> landed,
        Action then)
    {
        Stop();

        var apart = Math.Min(Slowest, Longest / Math.Max(1, votes.Count));
        var left = 0;
        var count = new Sequence(this, unscaled: true).Wait(Motion.Scene);
        foreach (var vote in InOrder(votes))
        {
            if (!tiles.TryGetValue(vote.uid, out var from) || !tiles.TryGetValue(vote.target ?? "", out var to))
                continue;
            left++;
            count.Call(() => Fly(from, to, () => Land(to))).Wait(apart);
        }
        if (left == 0)
            End();

        void Land(CoverOnline_Playing_Item to)
        {
            landed(to);
            left--;
            if (left == 0)
                End();
        }

        // Where the device has hung, the last ones fly late.
        void End() => new Sequence(this, unscaled: true).Wait(apart + .5).Call(then);
    }

    /// <summary>Shows the votes as they are in the end.</summary>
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

    void Fly(CoverOnline_Playing_Item from, CoverOnline_Playing_Item to, Action landed)
    {
        from.SetVotedTo(to.Face, play: true);

        var face = new Avatar(Face) { Radius = Face / 2 };
        face.Wear(from.Face);
        var ballot = new Box
        {
            Width = Face + 16, Height = Face + 16, Radius = Face / 2 + 8, Colour = Theme.Yolk, Alpha = 0,
            Children = [face],
        };
        Add(ballot);

        Tween.Fade(ballot, 0, 1, Flight / 8).Play();
        var way = TweenTransformVariant.Begin(ballot, Flight, from, to);
        way.animationCurve = Ease.Out;
        way.variant_y = 160;
        way.randomOffset = 60;
        new Sequence(this, unscaled: true).Wait(Flight).Call(() =>
        {
            ballot.Destroy();
            to.SetVotes(to.Votes + 1, play: true);
            AudioSet.playSFX($"mm{Math.Min(to.Votes, Notes)}");
            landed();
        });
    }
}
