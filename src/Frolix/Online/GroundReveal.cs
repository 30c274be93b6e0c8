using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>
/// Reveals a game's background as a growing circle over the background of the game chooser.
/// Inactive afterwards, so that only the screen's background is visible. Place it directly above that background.
/// </summary>
sealed class GroundReveal : Panel
{
    readonly RevealMask mask;
    bool isClosing;

    /// <param name="glow">The middle of the light on the game's background, where the circle begins.</param>
    public GroundReveal(Vector2 glow)
    {
        Active = false;
        // The background of the game chooser.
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

    /// <summary>Prepares the animation. It begins when the screen becomes visible.</summary>
    public void Play()
    {
        mask.f = 0;
        isClosing = false;
        Active = true;
    }

    /// <summary>Closes the circle when the players return to the game chooser, faster than it opened.</summary>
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
