using HarfBuzzSharp;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// Letters in one of the system's fonts. Many scripts join them or put them over each other,
/// and an emoji with a joiner, a skin tone or a flag's two letters is one picture.
/// </summary>
sealed class ForeignText
{
    static readonly Dictionary<SKTypeface, Font> Shapers = [];

    readonly SKFont font;
    readonly ushort[] glyphs;
    readonly SKPoint[] places;

    /// <summary>For each glyph, the first UTF-16 unit that it belongs to, and its end.</summary>
    readonly (int Unit, float End)[] units;

    public ForeignText(ReadOnlySpan<char> letters, SKFont font)
    {
        this.font = font;
        var shaper = Shaper(font.Typeface);
        shaper.GetScale(out var scale, out _);
        using var buffer = new HarfBuzzSharp.Buffer();
        buffer.AddUtf16(letters);
        buffer.GuessSegmentProperties();
        shaper.Shape(buffer);

        ReadOnlySpan<GlyphInfo> infos = buffer.GetGlyphInfoSpan();
        ReadOnlySpan<GlyphPosition> positions = buffer.GetGlyphPositionSpan();
        glyphs = new ushort[infos.Length];
        places = new SKPoint[infos.Length];
        units = new (int, float)[infos.Length];

        var unit = font.Size / scale;
        for (var i = 0; i < infos.Length; i++)
        {
            glyphs[i] = (ushort)infos[i].Codepoint;
            places[i] = new SKPoint(Width + positions[i].XOffset * unit, -positions[i].YOffset * unit);
            Width += positions[i].XAdvance * unit;
            units[i] = ((int)infos[i].Cluster, Width);
        }
    }

    public float Width { get; }

    public SKTextBlob? Blob()
    {
        using var builder = new SKTextBlobBuilder();
        builder.AddPositionedRun(glyphs, font, places);
        return builder.Build();
    }

    /// <summary>Writes where each UTF-16 unit begins and ends, from <paramref name="x"/> on.</summary>
    public void Places(float x, Span<float> begins, Span<float> ends)
    {
        // What has no glyph of its own shares that of the units before it.
        var begin = 0f;
        for (var i = 0; i < units.Length; i++)
        {
            var (unit, end) = units[i];
            begins[unit..].Fill(x + begin);
            ends[unit..].Fill(x + end);
            if (i + 1 < units.Length && units[i + 1].Unit != unit)
                begin = end;
        }
    }

    static Font Shaper(SKTypeface typeface)
    {
        if (Shapers.TryGetValue(typeface, out var shaper))
            return shaper;
        var face = new Face((_, tag) => Table(typeface, tag)) { UnitsPerEm = typeface.UnitsPerEm };
        shaper = new Font(face);
        shaper.SetFunctionsOpenType();
        return Shapers[typeface] = shaper;
    }

    static unsafe HarfBuzzSharp.Blob Table(SKTypeface typeface, uint tag)
    {
        if (!typeface.TryGetTableData(tag, out var data))
            return HarfBuzzSharp.Blob.Empty;
        fixed (byte* first = data)
            return new HarfBuzzSharp.Blob((nint)first, data.Length, MemoryMode.Duplicate);
    }
}
