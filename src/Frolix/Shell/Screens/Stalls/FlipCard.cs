using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>A small card in a stall's window. Its groups "Flip" and "FlipBack" turn it over; each time it shows another face.</summary>
sealed class FlipCard : Widget
{
    const float Seconds = .5f;

    readonly string back;
    readonly string[] faces;
    string[] words = [];
    int face;
    bool faceUp;

    /// <param name="back">The picture of its back; a question mark when empty.</param>
    /// <param name="faces">Pictures, or the key of a list of words.</param>
    public FlipCard(string back, params string[] faces)
    {
        this.back = back;
        this.faces = faces;
        Bleed = new Edges(6);
        this.Tweens["Flip"] = [Tween.Value(this, t => Turn(t, up: true), Seconds)];
        this.Tweens["FlipBack"] = [Tween.Value(this, t => Turn(t, up: false), Seconds)];
    }

    void Turn(float t, bool up)
    {
        Scale = new Vector2(t < .5f ? 1 - Ease.In(2 * t) : Ease.Pop(2 * t - 1), 1);
        var shows = up == t >= .5f;
        if (shows == faceUp)
            return;
        if (shows)
            face++;
        Redraw();
        faceUp = shows;
    }

    /// <summary>Takes over the words of the present language.</summary>
    public void Refresh() => words = back.Length == 0 ? StallTexts.List(faces[0]) : [];

    protected override void Draw(Painter p)
    {
        if (back.Length == 0)
        {
            DrawPaper(p);
            var size = MathF.Round(Size.Y * (faceUp ? .4f : .66f));
            p.Text(faceUp && words.Length > 0 ? words[face % words.Length] : "?", Size.X / 2, Size.Y / 2, size, faceUp ? Theme.Ink : Theme.Red, TextAlign.Centre, heavy: true);
        }
        else if (faceUp && faces[face % faces.Length] is var picture && picture.StartsWith("role/", StringComparison.Ordinal))
        {
            DrawPaper(p);
            p.Still("little " + picture, Size.X, Size.Y, inner => PaintRole(inner, picture));
        }
        else
            p.Art(faceUp ? faces[face % faces.Length] : back, SKRect.Create(Size.X, Size.Y));
    }

    void DrawPaper(Painter p)
    {
        p.Box(0, 5, Size.X, Size.Y, 12, Theme.PaperLedge);
        p.Box(0, 0, Size.X, Size.Y, 12, Theme.Paper);
    }

    void PaintRole(Painter p, string picture)
    {
        var isWolf = picture.EndsWith("wolf", StringComparison.Ordinal);
        var side = isWolf ? Side.Wolves : picture.EndsWith("peasant", StringComparison.Ordinal) ? Side.Peasants : Side.Gifted;
        var window = SKRect.Create(5, 5, Size.X - 10, Size.Y - 10);
        p.ClipRound(window, 8);
        p.Box(window.Left, window.Top, window.Width, window.Height, 0, side.Ground);
        p.Dot(window.MidX, window.MidY + 8, window.Width * .48f, side.Halo);
        var wide = window.Width * 1.1f;
        p.Art(picture, SKRect.Create(window.MidX - wide / 2, window.Bottom - wide * 300 / 280, wide, wide * 300 / 280));
    }
}
