using HarfBuzzSharp;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A text in one of the system's fonts, shaped by HarfBuzz. Many scripts join letters or put them over each other,
/// and an emoji may consist of several characters, for example with a skin tone.
/// </summary>
sealed class ShapedText
{
    static readonly Dictionary<SKTypeface, Font> Shapers = [];

    readonly SKFont font;
    readonly ushort[] glyphs;
    readonly SKPoint[] glyphPositions;

    /// <summary>For each glyph, its first UTF-16 unit and its right end.</summary>
    readonly (int Unit, float End)[] glyphEnds;

    public ShapedText(ReadOnlySpan<char> letters, SKFont font)
    {
        this.font = font;
        var shaper = ShaperFor(font.Typeface);
        shaper.GetScale(out var scale, out _);
        using var buffer = new HarfBuzzSharp.Buffer();
        buffer.AddUtf16(letters);
        buffer.GuessSegmentProperties();
        shaper.Shape(buffer);

        ReadOnlySpan<GlyphInfo> infos = buffer.GetGlyphInfoSpan();
        ReadOnlySpan<GlyphPosition> positions = buffer.GetGlyphPositionSpan();
        glyphs = new ushort[infos.Length];
        glyphPositions = new SKPoint[infos.Length];
        glyphEnds = new (int, float)[infos.Length];

        var unitSize = font.Size / scale;
        for (var i = 0; i < infos.Length; i++)
        {
            glyphs[i] = (ushort)infos[i].Codepoint;
            glyphPositions[i] = new SKPoint(Width + positions[i].XOffset * unitSize, -positions[i].YOffset * unitSize);
            Width += positions[i].XAdvance * unitSize;
            glyphEnds[i] = ((int)infos[i].Cluster, Width);
        }
    }

    public float Width { get; }

    public SKTextBlob? CreateBlob()
    {
        using var builder = new SKTextBlobBuilder();
        builder.AddPositionedRun(glyphs, font, glyphPositions);
        return builder.Build();
    }

    /// <summary>Writes the left and right end of each UTF-16 unit, beginning at <paramref name="x"/>.</summary>
    public void MeasureLetters(float x, Span<float> begins, Span<float> ends)
    {
        // Units without a glyph belong to the glyph before them.
        var begin = 0f;
        for (var i = 0; i < glyphEnds.Length; i++)
        {
            var (unit, end) = glyphEnds[i];
            begins[unit..].Fill(x + begin);
            ends[unit..].Fill(x + end);
            if (i + 1 < glyphEnds.Length && glyphEnds[i + 1].Unit != unit)
                begin = end;
        }
    }

    static Font ShaperFor(SKTypeface typeface)
    {
        if (Shapers.TryGetValue(typeface, out var shaper))
            return shaper;
        var face = new Face((_, tag) => ReadTable(typeface, tag)) { UnitsPerEm = typeface.UnitsPerEm };
        shaper = new Font(face);
        shaper.SetFunctionsOpenType();
        return Shapers[typeface] = shaper;
    }

    static unsafe HarfBuzzSharp.Blob ReadTable(SKTypeface typeface, uint tag)
    {
        if (!typeface.TryGetTableData(tag, out var data))
            return HarfBuzzSharp.Blob.Empty;
        fixed (byte* first = data)
            return new HarfBuzzSharp.Blob((nint)first, data.Length, MemoryMode.Duplicate);
    }
}
