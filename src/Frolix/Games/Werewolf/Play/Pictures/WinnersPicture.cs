using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>The roles of the winning side next to each other. Living players jump for joy.</summary>
sealed class WinnersPicture : Widget
{
    const float FigureWidth = 196, JumpHeight = 20;
    const float AnimationTime = 4;
    const float MaxWinners = 6;
    readonly (string Role, bool IsAlive)[] winners;
    float elapsed;

    public WinnersPicture(IEnumerable<Wolf.PlayerInfo> winners)
    {
        // Shows all winners, or one winner of each role if there are many. Living players are first.
        Wolf.PlayerInfo[] all = [.. winners.OrderBy(info => info.is_dead)];
        var shown = all.Length > MaxWinners ? all.DistinctBy(info => info.job).Take((int)MaxWinners) : all;
        this.winners = [.. shown.Select(info => (RolePictures.NameOf(info.job), !info.is_dead))];

        Height = FigureWidth + 24;
        Bleed = new Edges(0, 60, 0, 0);
        Add(new WhenShown(() =>
        {
            elapsed = 0;
            StartAnimating();
        }));
    }

    protected override bool Animate(float seconds)
    {
        elapsed += seconds;
        Redraw();
        return elapsed < AnimationTime;
    }

    protected override void Draw(Painter p)
    {
        var figureDistance = Math.Min(FigureWidth * .8f, (Size.X - 60) / winners.Length);
        var left = (Size.X - figureDistance * winners.Length) / 2;
        var floorY = Size.Y - 8;
        p.Box(left - 30, floorY - 6, figureDistance * winners.Length + 60, 14, 7, Theme.Yolk);
        for (var i = 0; i < winners.Length; i++)
        {
            var riseProgress = Ease.Pop(Math.Clamp((elapsed - i * .09f) / Motion.Scene, 0, 1));
            var jump = winners[i].IsAlive
                ? JumpHeight * MathF.Abs(MathF.Sin(elapsed * 5 - i * .7f)) * Math.Clamp((AnimationTime - elapsed) / 2, 0, 1)
                : 0;
            var x = left + figureDistance * (i + .5f);
            var height = FigureWidth * 300 / 280;

            // The figures stand behind a bar. When they jump, more of them is visible.
            p.Canvas.Save();
            p.Canvas.ClipRect(SKRect.Create(x - FigureWidth, -60, 2 * FigureWidth, floorY + 54));
            p.Art(
                "role/" + winners[i].Role,
                SKRect.Create(x - FigureWidth / 2, floorY - 6 + JumpHeight - height * riseProgress - jump, FigureWidth, height),
                gliding: true);
            p.Canvas.Restore();
        }
    }
}
