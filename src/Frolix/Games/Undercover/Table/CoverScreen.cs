using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A screen of undercover. Its tweens named "arrive" play beside its entrance, and the buttons don't wait for them.</summary>
public abstract class CoverScreen : GenericMenuViewComponent
{
    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        if (anim?.Contains("arrive") == true)
            anim.Play("arrive");
    }
}
