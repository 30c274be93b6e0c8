using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>
/// Lets a game's colours open as a growing circle over those of the hub, from which its players come.
/// Afterwards it is off, and the screen's own ground is seen. Goes directly over that ground.
/// </summary>
sealed class GroundReveal : Panel
{
    readonly RevealMask mask;
    bool isClosing;

    /// <param name="glow">The light on the game's ground, from which the circle opens.</param>
    public GroundReveal(Vector2 glow)
    {
        Active = false;
        // The ground of the game chooser.
        Add(new HuedPanel(Theme.Hub)
        {
            Children = [new GroundView { Glow = new(0, 700) }],
        });
        Add(mask = new RevealMask
        {
            Middle = glow,
            Children = [new GroundView { Glow = glow }],
        });
        Add(new WhenShown(StartAnimating));
    }

    /// <summary>Begins when the screen is seen.</summary>
    public void Play()
    {
        mask.f = 0;
        isClosing = false;
        Active = true;
    }

    /// <summary>The players go back to the hub: the circle closes again, faster than it opened.</summary>
    public void Close()
    {
        mask.f = 1;
        isClosing = true;
        Active = true;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        mask.f += isClosing ? -seconds / Motion.Move : seconds / Motion.Show;
        Active = isClosing || mask.f < 1;
        return isClosing ? mask.f > 0 : Active;
    }
}
