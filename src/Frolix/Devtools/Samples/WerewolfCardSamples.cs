using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Room;

namespace Frolix.Devtools.Samples;

/// <summary>Moving cards of the werewolf game.</summary>
static class WerewolfCardSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Gallery/card-reveal", () => Open((table, hand, side) => hand.Translate2Show(table, side, Wolf.JobID.witch))),
        new("Gallery/card-back", () => Open((table, hand, side) => side.TranslateHide(hand, Wolf.JobID.witch))),
    ];

    /// <summary>Opens a table with cards, a large card in the middle and a smaller one on the right.</summary>
    static void Open(Action<CardAnimation, CardAnimation, CardAnimation> then)
    {
        var hand = new CardAnimation { Width = 560, Height = 796 };
        var side = new CardAnimation { Anchor = Anchor.Right, Width = 360, Height = 512 };
        WolfJobCard[] cards = [.. Enumerable.Range(0, 5).Select(i => new WolfJobCard(i, 70 * i + 20)
        {
            Width = 190, Height = 270,
            Anchor = Anchor.Left, X = 150 + 220 * i,
        })];
        Platform.Current.Scene.Root.Add(new StagePanel(Theme.Game("werewolf")) { Content = [.. cards, hand, side] });
        hand.Init(Wolf.JobID.witch, true);
        new Sequence().Wait(.5).Call(() => then(cards[1].card, hand, side));
    }
}
