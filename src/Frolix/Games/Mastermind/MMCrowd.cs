using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Mastermind;

/// <summary>The crew behind the podium, of whom one sees the heads.</summary>
sealed class MMCrowd : Widget, ICrew
{
    public const float Tall = 150;

    const float Face = 118, Apart = 104, Hidden = 34, Length = 3.6f;

    float time = Length;
    int first;

    public MMCrowd() => Add(new WhenShown(() => first = JUtils.Random.Next(0, AvatarLook.Heads.Count)));

    int Count => (int)(Size.X / Apart) + 1;

    IEnumerable<int> ICrew.Heads => Enumerable.Range(0, Count).Select(i => (first + i * 7) % AvatarLook.Heads.Count);

    public void Cheer()
    {
        time = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        time = Math.Min(Length, time + seconds);
        Redraw();
        return time < Length;
    }

    protected override void Draw(Painter p)
    {
        var canvas = p.Canvas.Save();
        p.ClipRound(SKRect.Create(0, -Tall, Size.X, Size.Y + Tall), Theme.ButtonRadius);
        var count = Count;
        for (var i = 0; i < count; i++)
        {
            // Nobody jumps quite like the neighbour.
            var up = MathF.Abs(MathF.Sin(time * (4.6f + i * 7 % 5 * .35f) + i)) * 40 * (1 - time / Length);
            var x = Size.X / 2 + (i - (count - 1) / 2f) * Apart;
            Figure.PaintHead(p, new AvatarLook(first + i * 7, 0, 0), SKRect.Create(x - Face / 2, Size.Y - Face + Hidden - up, Face, Face), onPaper: false, gliding: time < Length);
        }
        p.Canvas.RestoreToCount(canvas);
    }
}
