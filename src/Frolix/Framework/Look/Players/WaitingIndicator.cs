using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Heads of animals that move up and down while the player waits.</summary>
public sealed class WaitingIndicator : Widget, ICrew
{
    const float BobHeight = 6;
    const float BobTime = 1.6f;
    readonly int headCount;
    int firstHead;
    float time, sinceLastDraw;

    public WaitingIndicator(int headCount = 3, float size = 96)
    {
        this.headCount = headCount;
        Width = headCount * size * 1.08f;
        Height = size;
        Bleed = new Edges(6, BobHeight + 6, 6, BobHeight + 6);
        Add(new WhenShown(() =>
        {
            firstHead = JUtils.Random.Next(0, AvatarLook.Heads.Count);
            StartAnimating();
        }));
    }

    IEnumerable<int> ICrew.Heads => Enumerable.Range(0, headCount).Select(i => (firstHead + i * 7) % AvatarLook.Heads.Count);

    protected override bool Animate(float seconds)
    {
        if (Platform.Current.Input.IsUnattended)
            return true;
        sinceLastDraw += seconds;
        // 20 frames a second are enough for such a slow motion.
        if (sinceLastDraw < .045f)
            return true;
        time = (time + sinceLastDraw) % BobTime;
        sinceLastDraw = 0;
        Redraw();
        return true;
    }

    protected override void Draw(Painter p)
    {
        var step = Size.X / headCount;
        var onPaper = Theme.IsOnPaper(this);
        for (var i = 0; i < headCount; i++)
        {
            var up = BobHeight * MathF.Sin((time / BobTime - i * .16f) * MathF.Tau);
            var area = SKRect.Create(i * step, -up, step, Size.Y);
            Figure.PaintHead(p, new AvatarLook(firstHead + i * 7, 0, 0), area, onPaper, gliding: true);
        }
    }
}
