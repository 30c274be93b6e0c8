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

    void transition_addedView(UIView view) => ComeFrom(IsStep(view) ? FromRight : FromBelow, view);

    static bool IsStep(UIView view) => view is UIView.Cover_ChooseCard or UIView.Cover_GetCard or UIView.Cover_Next or UIView.Profile
        or UIView.Wolf_Lobby or UIView.Wolf_Setting or UIView.Wolf_Setting2 or UIView.Wolf_Setting3 or UIView.Wolf_MC or UIView.Wolf_Choose_Card
        or UIView.Cover_Online_Lobby or UIView.Cover_Online_Setting or UIView.Cover_Online_ChooseCard
        or UIView.Draw_Lobby or UIView.Draw_Setting or UIView.Draw_Phone_Setting
        or UIView.MM_Lobby or UIView.MM_Setting or UIView.RM_Lobby or UIView.RM_Setting;
}
