using System.Numerics;

namespace Frolix.Shell;

/// <summary>
/// Where a screen's content comes from: the next step of what one is doing from the right, the step before it from the left, something
/// new from below, and what one returns to from above.
/// </summary>
public sealed partial class MenuController
{
    static readonly Vector2 FromRight = new(64, 0), FromLeft = new(-64, 0), FromBelow = new(0, -40), FromAbove = new(0, 40);

    void ComeFrom(Vector2 side, UIView view)
    {
        if (getComp(view) is { } screen)
            screen.EntersFrom = side;
    }

    void transition_addedView(UIView view) => ComeFrom(Views.IsStep(view) ? FromRight : FromBelow, view);
}
