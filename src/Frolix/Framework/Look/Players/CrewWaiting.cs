using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Heads of the crew bobbing up and down while something takes its time.</summary>
public sealed class CrewWaiting : Widget, ICrew
{
    const float Rise = 6;
    const float Period = 1.6f;
    readonly int heads;
    int first;
    float time, waited;

    public CrewWaiting(int heads = 3, float size = 96)
    {
        this.heads = heads;
        Width = heads * size * 1.08f;
        Height = size;
        Bleed = new Edges(6, Rise + 6, 6, Rise + 6);
        Add(new WhenShown(() =>
        {
            first = JUtils.Random.Next(0, AvatarLook.Heads.Count);
            StartAnimating();
        }));
    }

    IEnumerable<int> ICrew.Heads => Enumerable.Range(0, heads).Select(i => (first + i * 7) % AvatarLook.Heads.Count);

    protected override bool Animate(float seconds)
    {
        if (Platform.Current.Input.IsUnattended)
            return true;
        waited += seconds;
        // So slow a motion needs no more than 20 pictures a second.
        if (waited < .045f)
            return true;
        time = (time + waited) % Period;
        waited = 0;
        Redraw();
        return true;
    }

    protected override void Draw(Painter p)
    {
        var step = Size.X / heads;
        var onPaper = Theme.IsOnPaper(this);
        for (var i = 0; i < heads; i++)
        {
            var up = Rise * MathF.Sin((time / Period - i * .16f) * MathF.Tau);
            var place = SKRect.Create(i * step, -up, step, Size.Y);
            Figure.PaintHead(p, new AvatarLook(first + i * 7, 0, 0), place, onPaper, gliding: true);
        }
    }
}
