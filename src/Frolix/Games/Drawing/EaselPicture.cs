using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Drawing;

/// <summary>Drawing games: an easel on which one picture after another draws itself.</summary>
sealed class EaselPicture : ArtPanel, ILivingPicture
{
    readonly List<DrawingAnimationSet> drawAnimations;
    int shown;

    public EaselPicture()
    {
        Put(new Sprite("stall/easel"));
        drawAnimations = [.. DrawingAnimationSet.Names.Select(n => Put(new DrawingAnimationSet(n), 88, 34, 184, 142))];
        JUtils.Shuffle(drawAnimations);
    }

    public void Rest()
    {
        Turn(shown);
        drawAnimations[shown].Finish();
    }

    public float Play()
    {
        Turn((shown + 1) % drawAnimations.Count);
        return drawAnimations[shown].Animate();
    }

    void Turn(int to)
    {
        shown = to;
        for (var i = 0; i < drawAnimations.Count; i++)
            drawAnimations[i].Active = i == to;
    }
}
