using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Mastermind;

/// <summary>The crew at both sides of the podium, of whom one sees the heads.</summary>
sealed class MMCrowd : Widget, ICrew
{
    public const float Tall = 150;

    const float Face = 118, Apart = 104, Hidden = 34;
    const float Length = 3.6f;

    float time = Length;
    int first;

    public MMCrowd() => Add(new WhenShown(() => first = JUtils.Random.Next(0, AvatarLook.Heads.Count)));

    /// <summary>Where the podium stands, from the left edge: nobody hides behind it.</summary>
    public (float From, float To) Podium
    {
        get;
        set => Show(ref field, value);
    }

    /// <summary>The middles of all heads, from the left.</summary>
    IEnumerable<float> Places => Side(0, Podium.From).Concat(Side(Podium.To, Size.X));

    static IEnumerable<float> Side(float from, float to)
    {
        var count = (int)((to - from) / Apart);
        return Enumerable.Range(0, count).Select(i => from + (i + .5f) * (to - from) / count);
    }

    IEnumerable<int> ICrew.Heads => Enumerable.Range(0, Places.Count()).Select(i => (first + i * 7) % AvatarLook.Heads.Count);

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
        foreach (var (i, x) in Places.Index())
        {
            // Nobody jumps quite like the neighbour.
            var up = MathF.Abs(MathF.Sin(time * (4.6f + i * 7 % 5 * .35f) + i)) * 40 * (1 - time / Length);
            var place = SKRect.Create(x - Face / 2, Size.Y - Face + Hidden - up, Face, Face);
            Figure.PaintHead(p, new AvatarLook(first + i * 7, 0, 0), place, onPaper: false, gliding: time < Length);
        }
        p.Canvas.RestoreToCount(canvas);
    }
}
