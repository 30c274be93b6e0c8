using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>
/// What the screens share between which the machine goes round the table: the way out, a lamp on the counter for everybody
/// who knows their word, and the button to the next step.
/// </summary>
sealed class HandOverStage : StagePanel
{
    readonly Row lamps;

    public HandOverStage(Button nextButton) : base(Theme.Game("undercover"))
    {
        nextButton.Anchor = Anchor.Right;
        nextButton.Width = 480;
        nextButton.Height = 112;
        Top = new TopBar("ChooseGame_cover") { BackButton = { Icon = "close", Type = nameof(UIBtn.Cover_Exit), Active = true } };
        Counter = new Counter { Children = [lamps = new Row { Anchor = Anchor.TopLeft, Y = 8 }, nextButton] };
    }

    /// <summary>Lights the lamps of those who have had their turn.</summary>
    public void LightLamps(int count)
    {
        var players = CoverGame.Instance.l_players.Count;
        if (lamps.Children.Count != players)
        {
            // Their size depends on how many there are.
            lamps.Clear();
            for (var i = 0; i < players; i++)
                lamps.Add(new Lamp(players > 11 ? 72 : 88) { Margin = new Edges(4, 0) });
        }
        for (var i = 0; i < players; i++)
            ((Lamp)lamps.Children[i]).IsOn = i < count;
    }
}
