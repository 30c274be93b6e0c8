using SkiaSharp;

namespace Frolix.Engine;

/// <summary>The two bundled weights and, for characters that both lack, the system's fonts. Shared by everything in the process.</summary>
public static class Fonts
{
    static readonly Lock Gate = new();
    static readonly Dictionary<(SKTypeface, float), SKFont> Made = [];
    static readonly Dictionary<int, SKTypeface> Fallbacks = [];
    static readonly Dictionary<(string Text, float Size, bool Heavy), TextRun> Runs = [];
    static readonly Lazy<SKTypeface> Bold = new(() => Load("ChironGoRoundTC-Bold.ttf")), Black = new(() => Load("ChironGoRoundTC-Black.ttf"));

    static SKTypeface Load(string name)
    {
        if (Assets.Find("fonts/" + name) is { } path && SKTypeface.FromFile(path) is { } face)
            return face;
        Assets.ReportMissing("font", name);
        return SKTypeface.Default;
    }

    /// <summary>The text set in one line. Heavy is for titles, names, buttons and numbers.</summary>
    public static TextRun Run(string text, float size, bool heavy = false)
    {
        lock (Gate)
        {
            if (Runs.TryGetValue((text, size, heavy), out var run))
                return run;
            if (Runs.Count > 4000)
                Runs.Clear();
            return Runs[(text, size, heavy)] = Set(text, size, heavy);
        }
    }

    public static float Width(string text, float size, bool heavy = false) => Run(text, size, heavy).Width;

    static SKFont Font(SKTypeface face, float size)
    {
        if (!Made.TryGetValue((face, size), out var font))
            Made[(face, size)] = font = new SKFont(face, size) { Subpixel = true, Edging = SKFontEdging.Antialias, Hinting = SKFontHinting.None };
        return font;
    }

    static TextRun Set(string text, float size, bool heavy)
    {
        if (text.Length == 0)
            return new TextRun([], 0);
        // One weight for the whole text: a single character from the other would stand out.
        if (heavy && Font(Black.Value, size) is var black && black.ContainsGlyphs(text))
            return new TextRun([Piece(black, text, 0)], black.MeasureText(text));
        var bold = Font(Bold.Value, size);
        if (bold.ContainsGlyphs(text))
            return new TextRun([Piece(bold, text, 0)], bold.MeasureText(text));

        var pieces = new List<(SKTextBlob?, float)>();
        float x = 0;
        var start = 0;
        SKTypeface? current = null;
        for (var i = 0; i < text.Length;)
        {
            var rune = System.Text.Rune.TryGetRuneAt(text, i, out var r) ? r : System.Text.Rune.ReplacementChar;
            var face = bold.GetGlyph(rune.Value) != 0 ? Bold.Value : Fallback(rune.Value);
            if (current != null && face != current)
                Close(i);
            current = face;
            i += rune.Utf16SequenceLength;
        }
        Close(text.Length);
        return new TextRun([.. pieces], x);

        void Close(int end)
        {
            var font = Font(current!, size);
            var part = text[start..end];
            pieces.Add(Piece(font, part, x));
            x += font.MeasureText(part);
            start = end;
        }
    }

    static (SKTextBlob?, float) Piece(SKFont font, string text, float x) => (SKTextBlob.Create(text, font), x);

    static SKTypeface Fallback(int character)
    {
        if (!Fallbacks.TryGetValue(character, out var face))
            Fallbacks[character] = face = SKFontManager.Default.MatchCharacter(character) ?? Bold.Value;
        return face;
    }
}

/// <summary>A line of text, set and measured once.</summary>
public sealed class TextRun
{
    readonly (SKTextBlob? Blob, float X)[] pieces;

    internal TextRun((SKTextBlob?, float)[] pieces, float width)
    {
        this.pieces = pieces;
        Width = width;
    }

    public float Width { get; }

    internal void Draw(SKCanvas canvas, float x, float baseline, SKPaint paint)
    {
        foreach (var (blob, offset) in pieces)
            if (blob != null)
                canvas.DrawText(blob, x + offset, baseline, paint);
    }
}
