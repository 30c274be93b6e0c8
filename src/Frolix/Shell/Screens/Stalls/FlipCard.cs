using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>A small card in a stall's window, which flips to its back and returns with another face.</summary>
sealed class FlipCard : Widget, ILocalised
{
    const float FlipTime = .5f, BackShownTime = .9f;

    /// <summary>Seconds until the card has flipped to its back and returned.</summary>
    public const float TotalTime = 2 * FlipTime + BackShownTime;

    readonly string back;
    readonly string[] faces;
    string[] words = [];
    int faceIndex;
    bool isFaceUp = true;

    /// <param name="back">The picture of the back. If empty, the back has a question mark.</param>
    /// <param name="faces">Pictures, or the text key of a list of words.</param>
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
        words = StallTexts.ReadList(faces[0]);
        Redraw();
    }

    public void Reset()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        SetFlipProgress(1, toFront: true);
    }

    /// <param name="delay">Seconds until it begins.</param>
    public void FlipTwice(float delay) => new Sequence(this, unscaled: true)
        .Wait(delay)
        .Run(FlipTime, t => SetFlipProgress(t, toFront: false))
        .Wait(BackShownTime)
        .Run(FlipTime, t => SetFlipProgress(t, toFront: true));

    void SetFlipProgress(float progress, bool toFront)
    {
        Scale = Motion.FlipScale(progress);
        var shows = toFront == progress >= .5f;
        if (shows == isFaceUp)
            return;
        if (shows)
            faceIndex++;
        Redraw();
        isFaceUp = shows;
    }

    protected override void Draw(Painter p)
    {
        if (back.Length == 0)
        {
            DrawPaper(p);
            var size = MathF.Round(Size.Y * (isFaceUp ? .4f : .66f));
            var text = isFaceUp && words.Length > 0 ? words[faceIndex % words.Length] : "?";
            p.Text(text, Size.X / 2, Size.Y / 2, size, isFaceUp ? Theme.Ink : Theme.Red, TextAlign.Centre, heavy: true);
        }
        else if (isFaceUp
            && faces[faceIndex % faces.Length] is var picture
            && picture.StartsWith("role/", StringComparison.Ordinal))
        {
            DrawPaper(p);
            p.DrawCached("little " + picture, Size.X, Size.Y, inner => PaintRole(inner, picture));
        }
        else
        {
            p.Art(isFaceUp ? faces[faceIndex % faces.Length] : back, SKRect.Create(Size.X, Size.Y));
        }
    }

    void DrawPaper(Painter p)
    {
        p.Box(0, 5, Size.X, Size.Y, 12, Theme.PaperLedge);
        p.Box(0, 0, Size.X, Size.Y, 12, Theme.Paper);
    }

    void PaintRole(Painter p, string picture)
    {
        var side = picture.EndsWith("wolf", StringComparison.Ordinal) ? SideColours.Wolves
            : picture.EndsWith("peasant", StringComparison.Ordinal) ? SideColours.Peasants
            : SideColours.Heroes;
        var window = SKRect.Create(5, 5, Size.X - 10, Size.Y - 10);
        p.ClipRound(window, 8);
        p.Box(window.Left, window.Top, window.Width, window.Height, 0, side.Ground);
        p.Dot(window.MidX, window.MidY + 8, window.Width * .48f, side.Halo);

        var wide = window.Width * 1.1f;
        p.Art(picture, SKRect.Create(window.MidX - wide / 2, window.Bottom - wide * 300 / 280, wide, wide * 300 / 280));
    }
}
