using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Drawing;

/// <summary>The picture on the stall of the drawing games: an easel on which one picture after another draws itself.</summary>
sealed class EaselPicture : ArtPanel, IAnimatedPicture
{
    readonly List<DrawingAnimationSet> drawAnimations;
    int currentIndex;

    public EaselPicture()
    {
        AddAt(new Sprite("stall/easel"));
        drawAnimations = [.. DrawingAnimationSet.Names.Select(n => AddAt(new DrawingAnimationSet(n), 88, 34, 184, 142))];
        JUtils.Shuffle(drawAnimations);
    }

    public void Reset()
    {
        ShowDrawing(currentIndex);
        drawAnimations[currentIndex].Finish();
    }

    public float Play()
    {
        ShowDrawing((currentIndex + 1) % drawAnimations.Count);
        return drawAnimations[currentIndex].Animate();
    }

    void ShowDrawing(int index)
    {
        currentIndex = index;
        for (var i = 0; i < drawAnimations.Count; i++)
            drawAnimations[i].Active = i == index;
    }
}
