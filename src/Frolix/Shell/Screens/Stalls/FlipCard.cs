using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>A small card in a stall's window, which turns over and comes back with another face.</summary>
sealed class FlipCard : Widget, ILocalised
{
    const float Seconds = .5f, Hidden = .9f;

    /// <summary>How long it takes to turn over and back.</summary>
    public const float TurnTime = 2 * Seconds + Hidden;

    readonly string back;
    readonly string[] faces;
    string[] words = [];
    int face;
    bool faceUp = true;

    /// <param name="back">The picture of its back; a question mark when empty.</param>
    /// <param name="faces">Pictures, or the key of a list of words.</param>
    public FlipCard(string back, params string[] faces)
    {
        this.back = back;
        this.faces = faces;
        Bleed = new Edges(6);
        RefreshText();
    }

    public void RefreshText()
    {
        if (back.Length > 0)
            return;
        words = StallTexts.List(faces[0]);
        Redraw();
    }

    public void Rest()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        Turn(1, up: true);
    }

    /// <param name="delay">Seconds until it begins.</param>
    public void TurnOver(float delay) => new Sequence(this, unscaled: true)
        .Wait(delay)
        .Run(Seconds, t => Turn(t, up: false))
        .Wait(Hidden)
        .Run(Seconds, t => Turn(t, up: true));

    void Turn(float t, bool up)
    {
        Scale = Motion.Turn(t);
        var shows = up == t >= .5f;
        if (shows == faceUp)
            return;
        if (shows)
            face++;
        Redraw();
        faceUp = shows;
    }

    protected override void Draw(Painter p)
    {
        if (back.Length == 0)
        {
            DrawPaper(p);
            var size = MathF.Round(Size.Y * (faceUp ? .4f : .66f));
            var text = faceUp && words.Length > 0 ? words[face % words.Length] : "?";
            p.Text(text, Size.X / 2, Size.Y / 2, size, faceUp ? Theme.Ink : Theme.Red, TextAlign.Centre, heavy: true);
        }
        else if (faceUp && faces[face % faces.Length] is var picture && picture.StartsWith("role/", StringComparison.Ordinal))
        {
            DrawPaper(p);
            p.Still("little " + picture, Size.X, Size.Y, inner => PaintRole(inner, picture));
        }
        else
        {
            p.Art(faceUp ? faces[face % faces.Length] : back, SKRect.Create(Size.X, Size.Y));
        }
    }

    void DrawPaper(Painter p)
    {
        p.Box(0, 5, Size.X, Size.Y, 12, Theme.PaperLedge);
        p.Box(0, 0, Size.X, Size.Y, 12, Theme.Paper);
    }

    void PaintRole(Painter p, string picture)
    {
        var side = picture.EndsWith("wolf", StringComparison.Ordinal) ? Side.Wolves
            : picture.EndsWith("peasant", StringComparison.Ordinal) ? Side.Peasants
            : Side.Gifted;
        var window = SKRect.Create(5, 5, Size.X - 10, Size.Y - 10);
        p.ClipRound(window, 8);
        p.Box(window.Left, window.Top, window.Width, window.Height, 0, side.Ground);
        p.Dot(window.MidX, window.MidY + 8, window.Width * .48f, side.Halo);

        var wide = window.Width * 1.1f;
        p.Art(picture, SKRect.Create(window.MidX - wide / 2, window.Bottom - wide * 300 / 280, wide, wide * 300 / 280));
    }
}
