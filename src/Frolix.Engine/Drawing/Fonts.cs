using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// The app's two fonts, Bold and Black, and the system's fonts for characters that both lack.
/// All apps in the process share them.
/// </summary>
public static class Fonts
{
    static readonly Lock Gate = new();
    static readonly Dictionary<(SKTypeface, float), SKFont> FontCache = [];
    static readonly Dictionary<(string Text, float Size, bool Heavy), TextRun> RunCache = [];
    static readonly Lazy<SKTypeface> Bold = new(() => Load("ChironGoRoundTC-Bold.ttf"));
    static readonly Lazy<SKTypeface> Black = new(() => Load("ChironGoRoundTC-Black.ttf"));

    static SKTypeface Load(string name)
    {
        if (Assets.Find("fonts/" + name) is { } path && SKTypeface.FromFile(path) is { } face)
            return face;
        Assets.ReportMissing("font", name);
        return SKTypeface.Default;
    }

    /// <summary>Lays out a text on one line. Heavy is for titles, names, buttons and numbers.</summary>
    public static TextRun ShapeText(string text, float size, bool heavy = false)
    {
        lock (Gate)
        {
            if (RunCache.TryGetValue((text, size, heavy), out var run))
                return run;
            run = CreateRun(text, size, heavy);
            // Such long texts come from outside and rarely occur twice, so they aren't cached.
            if (text.Length > 600)
                return run;
            if (RunCache.Count > 4000)
                RunCache.Clear();
            return RunCache[(text, size, heavy)] = run;
        }
    }

    public static float MeasureWidth(string text, float size, bool heavy = false) => ShapeText(text, size, heavy).Width;

    /// <summary>The left and right end of each UTF-16 unit if the text is on one line.</summary>
    public static (float[] Begins, float[] Ends) MeasureLetters(string text, float size, bool heavy = false)
    {
        float[] begins = new float[text.Length], ends = new float[text.Length];
        lock (Gate)
        {
            text = ReplaceHalfSurrogates(text);
            var x = 0f;
            var i = 0;
            foreach (var part in SplitByFont(text, size, heavy))
            {
                for (; i < part.Start; i++)
                    begins[i] = ends[i] = x;
                x += part.Gap;
                if (part.ShapedText is { } shaped)
                {
                    shaped.MeasureLetters(x, begins.AsSpan(i, part.End - i), ends.AsSpan(i, part.End - i));
                    x += shaped.Width;
                    i = part.End;
                    continue;
                }

                foreach (var width in part.Font.GetGlyphWidths(text.AsSpan(part.Start, part.End - part.Start)))
                {
                    var units = char.IsHighSurrogate(text[i]) ? 2 : 1;
                    begins.AsSpan(i, units).Fill(x);
                    x += width;
                    ends.AsSpan(i, units).Fill(x);
                    i += units;
                }
            }

            for (; i < text.Length; i++)
                begins[i] = ends[i] = x;
        }
        return (begins, ends);
    }

    /// <summary>
    /// Whether the Black font has all characters of a text.
    /// If one is missing, the whole text is Bold, because a single bold character would stand out.
    /// </summary>
    public static bool HasBlack(string text)
    {
        // The Black font's infinity sign looks like two zeros.
        lock (Gate)
            return !text.Contains('∞') && FontFor(Black.Value, 32).ContainsGlyphs(text);
    }

    static SKFont FontFor(SKTypeface face, float size)
    {
        if (!FontCache.TryGetValue((face, size), out var font))
        {
            font = new SKFont(face, size) { Subpixel = true, Edging = SKFontEdging.Antialias, Hinting = SKFontHinting.None };
            FontCache[(face, size)] = font;
        }
        return font;
    }

    static TextRun CreateRun(string text, float size, bool heavy)
    {
        text = ReplaceHalfSurrogates(text);
        List<(SKTextBlob?, float)> pieces = [];
        var x = 0f;
        foreach (var part in SplitByFont(text, size, heavy))
        {
            var letters = text.AsSpan(part.Start, part.End - part.Start);
            x += part.Gap;
            var blob = part.ShapedText == null ? SKTextBlob.Create(letters, part.Font) : part.ShapedText.CreateBlob();
            pieces.Add((blob, x));
            x += part.ShapedText?.Width ?? part.Font.MeasureText(letters);
        }
        return new TextRun([.. pieces], x);
    }

    /// <summary>Half a surrogate pair would hide the whole text.</summary>
    static string ReplaceHalfSurrogates(string text)
    {
        char[]? repaired = null;
        for (var i = 0; i < text.Length; i++)
            if (i + 1 < text.Length && char.IsSurrogatePair(text[i], text[i + 1]))
                i++;
            else if (char.IsSurrogate(text[i]))
                (repaired ??= text.ToCharArray())[i] = '\uFFFD';
        return repaired == null ? text : new string(repaired);
    }

    /// <summary>A part of a text in one font, and the gap before it.</summary>
    readonly record struct Part(int Start, int End, SKFont Font, float Gap, ShapedText? ShapedText);

    static List<Part> SplitByFont(string text, float size, bool heavy)
    {
        List<Part> parts = [];
        var face = heavy && HasBlack(text) ? Black.Value : Bold.Value;
        var font = FontFor(face, size);
        var hasAll = face == Black.Value || font.ContainsGlyphs(text);

        Rune previousRune = default;
        SKTypeface? currentFace = null;
        int start = 0, end = 0;
        var gap = 0f;
        for (int i = 0, next; i < text.Length; i = next)
        {
            var rune = Rune.GetRuneAt(text, i);
            next = i + rune.Utf16SequenceLength;
            var runeFace = face;
            if (!hasAll && i >= end)
            {
                end = i + StringInfo.GetNextTextElementLength(text, i);
                runeFace = FindFace(text.AsSpan(i, end - i), font);
                if (runeFace != face)
                    next = end;
                if (runeFace == null)
                {
                    // Our fonts show nothing for a missing character, so a box is drawn instead.
                    Close(i);
                    parts.Add(new Part(i, end, font, 0, new ShapedText("□", font)));
                    currentFace = null;
                }
            }
            if (!hasAll && runeFace == face && IsInvisible(rune))
                runeFace = null;
            // Words that are written from right to left are shaped together, so that the first word is on the right.
            if (rune.Value == ' '
                && IsRightToLeft(previousRune)
                && next < text.Length
                && IsRightToLeft(Rune.GetRuneAt(text, next)))
            {
                runeFace = currentFace;
            }

            var needsGap = IsChinese(previousRune) && IsLatin(rune) || IsLatin(previousRune) && IsChinese(rune);
            if (runeFace != currentFace || needsGap)
            {
                Close(i);
                currentFace = runeFace;
                start = i;
                gap = needsGap ? size / 6 : 0;
            }
            previousRune = rune;
        }
        Close(text.Length);
        return parts;

        void Close(int end)
        {
            if (currentFace == null || end <= start)
                return;
            if (currentFace == face)
            {
                parts.Add(new Part(start, end, font, gap, null));
                return;
            }
            var otherFont = FontFor(currentFace, size);
            parts.Add(new Part(start, end, otherFont, gap, new ShapedText(text.AsSpan(start, end - start), otherFont)));
        }
    }

    static bool IsChinese(Rune rune) =>
        rune.Value is >= 0x3040 and < 0xA000 or >= 0xF900 and < 0xFB00 or >= 0x20000 && Rune.IsLetter(rune);

    static bool IsLatin(Rune rune) => rune.Value is > ' ' and < 0x530 && Rune.IsLetterOrDigit(rune);

    static bool IsRightToLeft(Rune rune) => rune.Value is >= 0x0590 and < 0x0900;

    /// <summary>Control characters, joiners and variation selectors.</summary>
    static bool IsInvisible(Rune rune) =>
        Rune.GetUnicodeCategory(rune) is UnicodeCategory.Format or UnicodeCategory.Control
        || rune.Value is >= 0xFE00 and <= 0xFE0F;

    /// <summary>
    /// The font for one character, which may consist of several code points.
    /// Null if neither our fonts nor the system's have it.
    /// </summary>
    static SKTypeface? FindFace(ReadOnlySpan<char> character, SKFont ownFont)
    {
        int first = 0, missing = 0;
        var isEmoji = false;
        foreach (var rune in character.EnumerateRunes())
        {
            first = first == 0 ? rune.Value : first;
            isEmoji |= rune.Value is 0x200D or >= 0x1F000 and < 0x20000;
            if (missing == 0 && !IsInvisible(rune) && !Rune.IsWhiteSpace(rune) && !ownFont.ContainsGlyph(rune.Value))
                missing = rune.Value;
        }

        var wantsEmoji = isEmoji && missing != 0 || character.Contains('\uFE0F');
        if (wantsEmoji && SystemFonts.FindFace(first, isEmoji: true) is { } emojiFace)
            return emojiFace;
        if (missing == 0)
            return ownFont.Typeface;
        // If no font has a mark that is combined with one of our characters, the character is shown without it: 1 for 1️⃣.
        return SystemFonts.FindFace(missing, isEmoji: false) ?? (ownFont.ContainsGlyph(first) ? ownFont.Typeface : null);
    }
}

/// <summary>A line of text, measured and ready to draw.</summary>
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
