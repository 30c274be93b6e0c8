using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Mastermind;

/// <summary>The crew beside the podium. Only the heads are visible.</summary>
sealed class MMCrowd : Widget, ICrew
{
    public const float CrowdHeight = 150;

    const float HeadSize = 118, HeadDistance = 104, HiddenHeight = 34;
    const float CheerTime = 3.6f;

    float cheerElapsed = CheerTime;
    int firstHead;

    public MMCrowd() => Add(new WhenShown(() => firstHead = JUtils.Random.Next(0, AvatarLook.Heads.Count)));

    /// <summary>The left and right edge of the podium. There are no heads behind it.</summary>
    public (float From, float To) Podium
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    /// <summary>The middles of all heads, from the left edge.</summary>
    IEnumerable<float> HeadPositions => PositionsBetween(0, Podium.From).Concat(PositionsBetween(Podium.To, Size.X));

    static IEnumerable<float> PositionsBetween(float from, float to)
    {
        var count = (int)((to - from) / HeadDistance);
        return Enumerable.Range(0, count).Select(i => from + (i + .5f) * (to - from) / count);
    }

    IEnumerable<int> ICrew.Heads =>
        Enumerable.Range(0, HeadPositions.Count()).Select(i => (firstHead + i * 7) % AvatarLook.Heads.Count);

    public void Cheer()
    {
        cheerElapsed = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        cheerElapsed = Math.Min(CheerTime, cheerElapsed + seconds);
        Redraw();
        return cheerElapsed < CheerTime;
    }

    protected override void Draw(Painter p)
    {
        var canvas = p.Canvas.Save();
        p.ClipRound(SKRect.Create(0, -CrowdHeight, Size.X, Size.Y + CrowdHeight), Theme.ButtonRadius);
        foreach (var (i, x) in HeadPositions.Index())
        {
            // Each head jumps at a different speed.
            var jumpHeight = MathF.Abs(MathF.Sin(cheerElapsed * (4.6f + i * 7 % 5 * .35f) + i))
                * 40 * (1 - cheerElapsed / CheerTime);
            var headArea = SKRect.Create(x - HeadSize / 2, Size.Y - HeadSize + HiddenHeight - jumpHeight, HeadSize, HeadSize);
            Figure.PaintHead(
                p, new AvatarLook(firstHead + i * 7, 0, 0), headArea,
                onPaper: false, gliding: cheerElapsed < CheerTime);
        }
        p.Canvas.RestoreToCount(canvas);
    }
}
