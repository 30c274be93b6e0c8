using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>Draws a scene onto a canvas, but only the areas that have changed.</summary>
public sealed class SceneRenderer
{
    readonly Painter painter = new();
    readonly SKPaint layerPaint = new();
    readonly SurfacePool surfaces = new();
    readonly List<SKRect> damage = [];
    readonly List<SKRectI> changedAreas = [];
    Widget? cover;

    /// <summary>The areas that the last call of <see cref="Draw(Scene, SKCanvas, int, int)"/> has drawn, in pixels.</summary>
    public IReadOnlyList<SKRectI> ChangedAreas => changedAreas;

    /// <summary>
    /// Draws the changed areas. The canvas must still contain the last picture, unless the whole scene has changed.
    /// </summary>
    /// <returns>Whether anything was drawn.</returns>
    public bool Draw(Scene scene, SKCanvas canvas, int pixelWidth, int pixelHeight)
    {
        scene.Layout();
        scene.TakeDamage(damage);
        changedAreas.Clear();
        if (damage.Count == 0)
            return false;

        var scale = pixelHeight / Scene.Height;
        painter.FinalScale = scale;
        var toPixels = new Matrix3x2(scale, 0, 0, scale, pixelWidth / 2f, pixelHeight / 2f);
        foreach (var area in damage)
        {
            var pixels = Geometry.Transform(area, toPixels);
            // Rounded to whole pixels, with one more for soft edges.
            var clip = new SKRect(
                MathF.Max(0, MathF.Floor(pixels.Left) - 1),
                MathF.Max(0, MathF.Floor(pixels.Top) - 1),
                MathF.Min(pixelWidth, MathF.Ceiling(pixels.Right) + 1),
                MathF.Min(pixelHeight, MathF.Ceiling(pixels.Bottom) + 1));
            changedAreas.Add(SKRectI.Truncate(clip));

            canvas.ResetMatrix();
            var count = canvas.Save();
            canvas.ClipRect(clip);
            canvas.Clear(SKColors.Black);
            cover = FindCover(scene.Root, toPixels, 1, clip);
            Draw(scene.Root, canvas, toPixels, 1, clip);
            canvas.RestoreToCount(count);
        }
        canvas.ResetMatrix();
        surfaces.FreeUnused();
        return true;
    }

    /// <summary>Draws a widget and its descendants into a new picture, with <paramref name="scale"/> pixels per unit.</summary>
    public static SKImage CreatePicture(Widget widget, float scale)
    {
        widget.Scene?.Layout();
        // Rounded down, because a partly covered pixel would be a dark edge.
        var w = Math.Max(1, (int)(widget.Size.X * scale + .01f));
        var h = Math.Max(1, (int)(widget.Size.Y * scale + .01f));
        using var surface = SKSurface.Create(new SKImageInfo(w, h, SKColorType.Rgba8888, SKAlphaType.Premul));

        Matrix3x2.Invert(widget.LocalMatrix, out var inverse);
        var renderer = new SceneRenderer();
        renderer.painter.FinalScale = scale;
        renderer.Draw(
            widget, surface.Canvas, inverse * new Matrix3x2(scale, 0, 0, scale, w / 2f, h / 2f),
            1, SKRect.Create(0, 0, w, h));
        return surface.Snapshot();
    }

    /// <summary>Draws a copy of a widget into another widget of the same size, which the painter is drawing.</summary>
    internal void DrawCopy(Widget widget, Painter painter)
    {
        var canvas = painter.Canvas;
        var m = canvas.TotalMatrix;
        Matrix3x2.Invert(widget.LocalMatrix, out var inverse);
        var painterMatrix = new Matrix3x2(m.ScaleX, m.SkewY, m.SkewX, m.ScaleY, m.TransX, m.TransY);
        this.painter.FinalScale = painter.FinalScale;
        // Sets the field directly, because the widget itself doesn't have to be drawn again.
        var previousAlpha = widget.temporaryAlpha;
        widget.temporaryAlpha = 1;
        Draw(
            widget, canvas, inverse * Matrix3x2.CreateTranslation(widget.Size / 2) * painterMatrix,
            painter.Alpha, canvas.DeviceClipBounds);
        widget.temporaryAlpha = previousAlpha;
    }

    /// <summary>
    /// The topmost widget that covers the whole area, for example the background of a screen.
    /// Widgets below it needn't be drawn. Null if there is none.
    /// </summary>
    static Widget? FindCover(SceneObject o, in Matrix3x2 parent, float alpha, in SKRect clip)
    {
        alpha *= o.Alpha * o.TemporaryAlpha;
        if (!o.Active || !o.Visible || alpha < 1)
            return null;
        var matrix = o.LocalMatrix * parent;
        if (!Covers(o.Bounds(), matrix, clip))
            return null;

        var widget = o as Widget;
        var half = widget == null ? Vector2.Zero : widget.Size / 2;
        if (widget?.Clip is not { } area
            || widget.ClipRadius == 0 && Covers(area, Matrix3x2.CreateTranslation(-half) * matrix, clip))
        {
            for (var i = o.Children.Count - 1; i >= 0; i--)
                if (FindCover(o.Children[i], matrix, alpha, clip) is { } found)
                    return found;
        }
        return widget is { IsOpaque: true, IsDrawn: true } && Covers(new SKRect(-half.X, -half.Y, half.X, half.Y), matrix, clip)
            ? widget
            : null;
    }

    static bool Covers(in SKRect area, in Matrix3x2 matrix, in SKRect clip)
    {
        if (matrix.M12 != 0 || matrix.M21 != 0)
            return false;
        var pixels = Geometry.Transform(area, matrix);
        pixels.Inflate(.1f, .1f);
        return pixels.Contains(clip);
    }

    bool IsCovered(SceneObject o)
    {
        for (SceneObject? up = cover; up != null; up = up.Parent)
            if (up == o)
                return false;
        return cover != null;
    }

    void Draw(SceneObject o, SKCanvas canvas, in Matrix3x2 parent, float alpha, in SKRect clip)
    {
        if (IsCovered(o))
            return;
        alpha *= o.Alpha * o.TemporaryAlpha;
        if (!o.Active || !o.Visible || alpha < .004f)
            return;
        var matrix = o.LocalMatrix * parent;
        var bounds = o.Bounds();
        if (bounds.IsEmpty || !Geometry.Overlaps(Geometry.Transform(bounds, matrix), clip))
            return;

        if (o is not Widget widget)
        {
            DrawChildren(o, canvas, matrix, alpha, clip);
            return;
        }

        if (alpha >= 1 || !widget.FadesAsOne)
        {
            DrawWidget(widget, canvas, matrix, alpha, clip);
            return;
        }

        var area = SKRectI.Ceiling(SKRect.Intersect(Geometry.Transform(bounds, matrix), clip), outwards: true);
        if (area.Width == 0 || area.Height == 0)
            return;

        var layerColour = SKColors.White.WithAlpha((byte)MathF.Round(alpha * 255));
        if (canvas.Context != null)
        {
            layerPaint.Color = layerColour;
            canvas.ResetMatrix();
            var count = canvas.SaveLayer(area, layerPaint);
            DrawWidget(widget, canvas, matrix, 1, clip);
            canvas.RestoreToCount(count);
            return;
        }

        var surface = surfaces.Take(area.Size);
        var surfaceMatrix = matrix * Matrix3x2.CreateTranslation(-area.Left, -area.Top);
        DrawWidget(widget, surface.Canvas, surfaceMatrix, 1, SKRect.Create(area.Width, area.Height));
        // Set only now, because a widget inside may have used the same paint.
        layerPaint.Color = layerColour;
        canvas.ResetMatrix();
        using (var pixels = surface.PeekPixels())
        using (var part = pixels.ExtractSubset(SKRectI.Create(area.Size)))
        using (var picture = SKImage.FromPixels(part))
            canvas.DrawImage(picture, area.Left, area.Top, SKSamplingOptions.Default, layerPaint);
        surfaces.Return(surface);
    }

    void DrawWidget(Widget widget, SKCanvas canvas, in Matrix3x2 matrix, float alpha, in SKRect clip)
    {
        var previousScale = painter.FinalScale;
        if (widget.IsScaleFinal)
            painter.FinalScale = Geometry.ScaleOf(matrix);

        var drawingMatrix = Matrix3x2.CreateTranslation(-widget.Size.X / 2, -widget.Size.Y / 2) * matrix;
        if (widget == cover)
            cover = null;
        if (cover == null && widget.IsDrawn && Geometry.Overlaps(Geometry.Transform(widget.OwnBounds, matrix), clip))
        {
            canvas.SetMatrix(ToSkia(drawingMatrix));
            painter.Begin(canvas, Geometry.ScaleOf(matrix), alpha, widget);
            DrawGuarded(widget);
        }

        if (widget.Children.Count > 0)
        {
            if (widget.Clip is { } area)
            {
                var visibleArea = SKRect.Intersect(Geometry.Transform(area, drawingMatrix), clip);
                if (visibleArea.Width > 0 && visibleArea.Height > 0)
                {
                    var count = canvas.Save();
                    canvas.SetMatrix(ToSkia(drawingMatrix));
                    if (widget.ClipRadius > 0)
                    {
                        using var shape = new SKRoundRect(area, widget.ClipRadius);
                        canvas.ClipRoundRect(shape, SKClipOperation.Intersect, antialias: true);
                    }
                    else
                    {
                        canvas.ClipRect(area);
                    }
                    DrawChildren(widget, canvas, matrix, alpha, visibleArea);
                    canvas.RestoreToCount(count);
                }
            }
            else
            {
                DrawChildren(widget, canvas, matrix, alpha, clip);
            }
        }

        painter.FinalScale = previousScale;
    }

    /// <summary>Draws a widget. If this fails, only this widget is missing in the picture.</summary>
    void DrawGuarded(Widget widget)
    {
        var count = painter.Canvas.SaveCount;
        try
        {
            widget.Draw(painter);
        }
        catch (Exception e)
        {
            painter.Canvas.RestoreToCount(count);
            Log.Error($"{widget} can't be drawn: {e}");
        }
    }

    void DrawChildren(SceneObject o, SKCanvas canvas, in Matrix3x2 matrix, float alpha, in SKRect clip)
    {
        // By index, because an enumerator would use new memory for every widget in every frame.
        for (var i = 0; i < o.Children.Count; i++)
            Draw(o.Children[i], canvas, matrix, alpha, clip);
    }

    static SKMatrix ToSkia(in Matrix3x2 m) => new(m.M11, m.M21, m.M31, m.M12, m.M22, m.M32, 0, 0, 1);
}
