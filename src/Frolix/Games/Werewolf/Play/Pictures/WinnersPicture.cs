using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>The roles of the side that has won, side by side on their stage. The living ones jump for joy.</summary>
sealed class WinnersPicture : Widget
{
    const float Figure = 196, Hop = 20;
    const float Length = 4;
    const float Most = 6;
    readonly (string Role, bool Lives)[] winners;
    float time;

    public WinnersPicture(IEnumerable<Wolf.PlayerInfo> winners)
    {
        // All of them, or one of each role where they are many; those who have lived first.
        Wolf.PlayerInfo[] all = [.. winners.OrderBy(info => info.is_dead)];
        var shown = all.Length > Most ? all.DistinctBy(info => info.job).Take((int)Most) : all;
        this.winners = [.. shown.Select(info => (RolePictures.Face(info.job), !info.is_dead))];

        Height = Figure + 24;
        Bleed = new Edges(0, 60, 0, 0);
        Add(new WhenShown(() =>
        {
            time = 0;
            StartAnimating();
        }));
    }

    protected override bool Animate(float seconds)
    {
        time += seconds;
        Redraw();
        return time < Length;
    }

    protected override void Draw(Painter p)
    {
        var apart = Math.Min(Figure * .8f, (Size.X - 60) / winners.Length);
        var left = (Size.X - apart * winners.Length) / 2;
        var foot = Size.Y - 8;
        p.Box(left - 30, foot - 6, apart * winners.Length + 60, 14, 7, Theme.Yolk);
        for (var i = 0; i < winners.Length; i++)
        {
            var came = Ease.Pop(Math.Clamp((time - i * .09f) / Motion.Scene, 0, 1));
            var jump = winners[i].Lives ? Hop * MathF.Abs(MathF.Sin(time * 5 - i * .7f)) * Math.Clamp((Length - time) / 2, 0, 1) : 0;
            var x = left + apart * (i + .5f);
            var high = Figure * 300 / 280;

            // They stand behind the counter, and show more of themselves when they jump.
            p.Canvas.Save();
            p.Canvas.ClipRect(SKRect.Create(x - Figure, -60, 2 * Figure, foot + 54));
            p.Art("role/" + winners[i].Role, SKRect.Create(x - Figure / 2, foot - 6 + Hop - high * came - jump, Figure, high), gliding: true);
            p.Canvas.Restore();
        }
    }
}
