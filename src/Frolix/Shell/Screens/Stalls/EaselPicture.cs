using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>Drawing games: an easel on which one picture after another draws itself.</summary>
sealed class EaselPicture : ArtPanel, ILivingPicture
{
    const string Cycle = "draw_animations", One = "draw_animations_sub";
    const double Each = 10;

    readonly List<DrawingAnimationSet> drawAnimations;

    public EaselPicture()
    {
        Put(new Sprite("stall/easel"));
        drawAnimations = [.. DrawingAnimationSet.Names.Select(n => Put(new DrawingAnimationSet(n) { Active = false }, 88, 34, 184, 142))];
    }

    public void Begin()
    {
        End();
        JUtils.Shuffle(drawAnimations);
        foreach (var drawing in drawAnimations)
        {
            drawing.Reset();
            drawing.Active = false;
        }
        for (var i = 0; i < drawAnimations.Count; i++)
        {
            var next = drawAnimations[i];
            new Sequence(One, unscaled: true).Wait(i * Each).Call(() => Show(next));
        }
        new Sequence(Cycle, unscaled: true).Wait(drawAnimations.Count * Each).Call(Begin);
    }

    void Show(DrawingAnimationSet next)
    {
        foreach (var drawing in drawAnimations)
            drawing.Active = drawing == next;
        next.Animate();
    }

    public void End()
    {
        var sequences = Platform.Current.Scene.Sequences;
        sequences.Kill(Cycle);
        sequences.Kill(One);
        foreach (var drawing in drawAnimations)
            sequences.Kill(drawing);
    }
}
