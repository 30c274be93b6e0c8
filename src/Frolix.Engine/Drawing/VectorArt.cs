using System.Collections.Concurrent;
using System.Globalization;
using System.Xml;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A picture from an SVG file in assets/. It supports groups, paths, circles,
/// ellipses, rectangles and polygons with flat fills, strokes, transforms and clip paths.
/// A file takes well under a millisecond, while a general SVG library would slow down the start.
/// </summary>
public sealed class VectorArt
{
    static readonly ConcurrentDictionary<string, VectorArt?> Cache = new();

    VectorArt(SKPicture picture, SKRect box)
    {
        Picture = picture;
        ViewBox = box;
    }

    public SKPicture Picture { get; }

    /// <summary>The picture's coordinates, from the viewBox of the file.</summary>
    public SKRect ViewBox { get; }

    /// <summary>
    /// The art with this path below assets/, without ".svg". Null if it is missing or damaged, which is also reported.
    /// </summary>
    public static VectorArt? Get(string name)
    {
        var art = Cache.GetOrAdd(name, static n =>
        {
            try
            {
                return Assets.Find(n + ".svg") is { } path ? Parse(File.ReadAllText(path)) : null;
            }
            catch (Exception e)
            {
                // A damaged file can cause any exception.
                Log.Error($"Unreadable picture: {n}: {e.Message}");
                return null;
            }
        });
        if (art == null)
            Assets.ReportMissing("picture", name);
        return art;
    }

    /// <summary>The outline of the first path in a picture below assets/. Null if there is no such picture.</summary>
    public static SKPath? FirstPath(string name)
    {
        if (Assets.Find(name + ".svg") is not { } file)
            return null;
        // Not a regular expression, because the first one in a process takes 15 ms.
        const string attribute = " d=\"";
        var svg = File.ReadAllText(file);
        var start = svg.IndexOf(attribute, StringComparison.Ordinal) + attribute.Length;
        return SKPath.ParseSvgPathData(svg[start..svg.IndexOf('"', start)]);
    }

    public static VectorArt Parse(string svg)
    {
        using var xml = XmlReader.Create(new StringReader(svg), new XmlReaderSettings { DtdProcessing = DtdProcessing.Prohibit });
        using var recorder = new SKPictureRecorder();
        var box = SKRect.Create(0, 0, 100, 100);
        SKCanvas? canvas = null;
        Dictionary<string, SKPath> clips = [];

        while (xml.Read())
        {
            if (xml.NodeType == XmlNodeType.EndElement && xml.Name == "g")
                canvas!.Restore();
            if (xml.NodeType != XmlNodeType.Element)
                continue;
            switch (xml.Name)
            {
                case "svg":
                    var view = ParseNumbers(xml.GetAttribute("viewBox") ?? "0 0 100 100");
                    box = SKRect.Create(view[0], view[1], view[2], view[3]);
                    canvas = recorder.BeginRecording(box);
                    break;
                case "g":
                    var empty = xml.IsEmptyElement;
                    canvas!.Save();
                    ApplyTransformAndClip(canvas, xml, clips);
                    if (empty)
                        canvas.Restore();
                    break;
                case "clipPath":
                    ReadClip(xml, clips);
                    break;
                default:
                    if (ReadShape(xml) is { } shape)
                        Draw(canvas!, xml, shape, clips);
                    break;
            }
        }

        if (canvas == null)
            throw new FormatException("No svg element.");
        return new VectorArt(recorder.EndRecording(), box);
    }

    static void ReadClip(XmlReader xml, Dictionary<string, SKPath> clips)
    {
        var id = xml.GetAttribute("id") ?? "";
        using var all = new SKPathBuilder();
        if (!xml.IsEmptyElement)
            while (xml.Read() && !(xml.NodeType == XmlNodeType.EndElement && xml.Name == "clipPath"))
                if (xml.NodeType == XmlNodeType.Element && ReadShape(xml) is { } shape)
                    using (shape)
                        all.AddPath(shape);
        clips[id] = all.Detach();
    }

    static void ApplyTransformAndClip(SKCanvas canvas, XmlReader xml, Dictionary<string, SKPath> clips)
    {
        if (xml.GetAttribute("transform") is { } transform)
            canvas.Concat(ParseTransform(transform));
        if (xml.GetAttribute("clip-path") is { } clip && clips.TryGetValue(clip[(clip.IndexOf('#') + 1)..^1], out var path))
            canvas.ClipPath(path, SKClipOperation.Intersect, antialias: true);
    }

    static SKPath? ReadShape(XmlReader xml)
    {
        using var path = new SKPathBuilder();
        switch (xml.Name)
        {
            case "path":
                var data = SKPath.ParseSvgPathData(xml.GetAttribute("d") ?? "") ?? throw new FormatException("Unreadable path.");
                if (xml.GetAttribute("fill-rule") == "evenodd")
                    data.FillType = SKPathFillType.EvenOdd;
                return data;
            case "circle":
                path.AddCircle(A("cx"), A("cy"), A("r"));
                return path.Detach();
            case "ellipse":
                path.AddOval(new SKRect(A("cx") - A("rx"), A("cy") - A("ry"), A("cx") + A("rx"), A("cy") + A("ry")));
                return path.Detach();
            case "rect":
                var radius = xml.GetAttribute("rx") == null ? A("ry") : A("rx");
                path.AddRoundRect(SKRect.Create(A("x"), A("y"), A("width"), A("height")), radius, radius);
                return path.Detach();
            case "polygon":
                var points = ParseNumbers(xml.GetAttribute("points") ?? "");
                path.AddPoly([.. points.Chunk(2).Where(p => p.Length == 2).Select(p => new SKPoint(p[0], p[1]))], close: true);
                return path.Detach();
            default:
                return null;
        }

        float A(string name) => xml.GetAttribute(name) is { } text ? ParseNumber(text) : 0;
    }

    static void Draw(SKCanvas canvas, XmlReader xml, SKPath shape, Dictionary<string, SKPath> clips)
    {
        using var _ = shape;
        using var restore = new SKAutoCanvasRestore(canvas, true);
        ApplyTransformAndClip(canvas, xml, clips);
        if (ParseColour(xml.GetAttribute("fill") ?? "#000", xml.GetAttribute("fill-opacity")) is { } fill)
        {
            using var paint = new SKPaint { Color = fill, IsAntialias = true };
            canvas.DrawPath(shape, paint);
        }
        if (ParseColour(xml.GetAttribute("stroke") ?? "none", xml.GetAttribute("stroke-opacity")) is { } stroke)
        {
            using var paint = new SKPaint
            {
                Color = stroke,
                IsAntialias = true,
                Style = SKPaintStyle.Stroke,
                StrokeWidth = xml.GetAttribute("stroke-width") is { } w ? ParseNumber(w) : 1,
                StrokeCap = xml.GetAttribute("stroke-linecap") == "round" ? SKStrokeCap.Round : SKStrokeCap.Butt,
                StrokeJoin = xml.GetAttribute("stroke-linejoin") == "round" ? SKStrokeJoin.Round : SKStrokeJoin.Miter,
            };
            canvas.DrawPath(shape, paint);
        }
    }

    static SKColor? ParseColour(string text, string? opacity)
    {
        if (text == "none")
            return null;
        var colour = SKColor.TryParse(text, out var parsed) ? parsed : throw new FormatException($"Unknown colour {text}.");
        return opacity == null ? colour : colour.WithAlpha((byte)MathF.Round(Math.Clamp(ParseNumber(opacity), 0, 1) * 255));
    }

    static SKMatrix ParseTransform(string text)
    {
        var matrix = SKMatrix.Identity;
        foreach (var part in text.Split(')', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            var open = part.IndexOf('(');
            var n = ParseNumbers(part[(open + 1)..]);
            matrix = matrix.PreConcat(part[..open].Trim(' ', ',') switch
            {
                "translate" => SKMatrix.CreateTranslation(n[0], n.Length > 1 ? n[1] : 0),
                "scale" => SKMatrix.CreateScale(n[0], n.Length > 1 ? n[1] : n[0]),
                "rotate" when n.Length == 3 => SKMatrix.CreateRotationDegrees(n[0], n[1], n[2]),
                "rotate" => SKMatrix.CreateRotationDegrees(n[0]),
                "matrix" => new SKMatrix(n[0], n[2], n[4], n[1], n[3], n[5], 0, 0, 1),
                var other => throw new FormatException($"Unknown transform {other}."),
            });
        }
        return matrix;
    }

    static float[] ParseNumbers(string text) =>
        [.. text.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries).Select(ParseNumber)];

    static float ParseNumber(string text) => float.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture);
}
