using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>
/// A screen of undercover. Tweens named "arrive" play together with its entrance, but the buttons don't wait for them.
/// </summary>
public abstract class CoverScreen : GenericMenuViewComponent
{
    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        if (anim?.Contains("arrive") == true)
            anim.Play("arrive");
    }
}
