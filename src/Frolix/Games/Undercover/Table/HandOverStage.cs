using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>
/// The base of the screens between which the players pass the device on.
/// It has an exit button, a lamp for each player on the counter, and the button to the next step.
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

    /// <summary>Lights the lamps of the players who have had their turn.</summary>
    public void LightLamps(int count)
    {
        var players = CoverGame.Instance.l_players.Count;
        if (lamps.Children.Count != players)
        {
            // The size of the lamps depends on the number of players.
            lamps.Clear();
            for (var i = 0; i < players; i++)
                lamps.Add(new Lamp(players > 11 ? 72 : 88) { Margin = new Edges(4, 0) });
        }
        for (var i = 0; i < players; i++)
            ((Lamp)lamps.Children[i]).IsOn = i < count;
    }
}
