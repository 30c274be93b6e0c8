using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>
/// A picture with a frame for cropping it. One finger or the mouse moves the picture.
/// Two fingers also rotate and enlarge it, and the mouse wheel enlarges it. The picture always fills the frame.
/// </summary>
public sealed class IGFrame : Widget
{
    /// <summary>The part of the picture in the frame, to restore it later.</summary>
    /// <param name="Middle">The pixel in the middle of the frame, from the picture's top left corner.</param>
    /// <param name="Scale">Units for each pixel of the picture.</param>
    /// <param name="Angle">The picture's rotation, clockwise, in degrees from 0 to 360.</param>
    public readonly record struct Framing(Vector2 Middle, float Scale, float Angle);

    public const float MaxZoom = 6;

    /// <summary>Degrees of a quarter turn, and the tolerance for calculated angles, as a fraction of it.</summary>
    const float QuarterTurn = 90, QuarterTolerance = .001f;

    readonly Vector2 frame;
    readonly Dictionary<long, Vector2> touches = [];

    /// <summary>The picture's middle, measured from the frame's middle, with y pointing down.</summary>
    Vector2 middle;

    /// <summary>Units for each pixel of the picture, and the picture's rotation in radians.</summary>
    float scale, angle;

    /// <param name="frame">The frame's width and height in units.</param>
    public IGFrame(SKImage picture, Vector2 frame)
    {
        Picture = picture;
        this.frame = frame;
        scale = MinScale;
        Anchor = Anchor.Fill;
        Touchable = true;
        DragDirections = DragAxes.Both;
    }

    public SKImage Picture { get; }

    public Action? Changed { get; init; }

    /// <summary>1 if the picture just fills the frame.</summary>
    public float PictureZoom => scale / MinScale;

    public Framing CurrentFraming
    {
        get => new(SizeOf(Picture) / 2 - ToPictureDirection(middle) / scale, scale, (angle * (180 / MathF.PI) % 360 + 360) % 360);
        set
        {
            scale = value.Scale;
            angle = value.Angle * (MathF.PI / 180);
            middle = Vector2.Transform((SizeOf(Picture) / 2 - value.Middle) * scale, Matrix3x2.CreateRotation(angle));
            TransformPicture(Vector2.Zero, Vector2.Zero, 1, 0);
        }
    }

    /// <summary>
    /// The size of the rotated frame's bounding box, measured along the picture's edges.
    /// The picture must be at least as large.
    /// </summary>
    Vector2 RotatedFrameSize
    {
        get
        {
            var sin = MathF.Abs(MathF.Sin(angle));
            var cos = MathF.Abs(MathF.Cos(angle));
            return new(frame.X * cos + frame.Y * sin, frame.X * sin + frame.Y * cos);
        }
    }

    float MinScale => Math.Max(RotatedFrameSize.X / Picture.Width, RotatedFrameSize.Y / Picture.Height);

    public void ZoomTo(float value) => TransformPicture(Vector2.Zero, Vector2.Zero, value / PictureZoom, 0);

    /// <summary>Rotates the picture to the next quarter turn.</summary>
    public void TurnRight() => TurnTo((MathF.Floor(CurrentFraming.Angle / QuarterTurn + QuarterTolerance) + 1) * QuarterTurn);

    public void TurnLeft() => TurnTo((MathF.Ceiling(CurrentFraming.Angle / QuarterTurn - QuarterTolerance) - 1) * QuarterTurn);

    /// <summary>Makes the picture upright and centred, and as small as the frame allows.</summary>
    public void Reset()
    {
        middle = Vector2.Zero;
        angle = 0;
        scale = MinScale;
        TransformPicture(Vector2.Zero, Vector2.Zero, 1, 0);
    }

    void TurnTo(float degrees) =>
        TransformPicture(Vector2.Zero, Vector2.Zero, 1, (degrees - CurrentFraming.Angle) * (MathF.PI / 180));

    /// <summary>Creates a picture of the part in the frame.</summary>
    /// <param name="width">The width in pixels. The height follows from the frame's proportions.</param>
    public SKImage Crop(int width)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, (int)MathF.Round(width * frame.Y / frame.X)));
        surface.Canvas.Scale(width / frame.X);
        surface.Canvas.Translate(frame.X / 2, frame.Y / 2);
        PaintPicture(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>Moves the picture, and scales and rotates it around a point. The picture always fills the frame.</summary>
    void TransformPicture(Vector2 distance, Vector2 pivot, float scaleFactor, float rotation)
    {
        Redraw();
        var newScale = Math.Clamp(scale * scaleFactor, 0, MaxZoom * MinScale);
        angle += rotation;
        newScale = Math.Max(newScale, MinScale);
        middle = pivot + Vector2.Transform(middle - pivot, Matrix3x2.CreateRotation(rotation)) * (newScale / scale) + distance;
        scale = newScale;

        var maxOffset = Vector2.Max(Vector2.Zero, (SizeOf(Picture) * scale - RotatedFrameSize) / 2);
        middle = Vector2.Transform(Vector2.Clamp(ToPictureDirection(middle), -maxOffset, maxOffset), Matrix3x2.CreateRotation(angle));
        Changed?.Invoke();
    }

    protected override void OnDragStart(DragStep step) => touches[step.Pointer] = FromFrameMiddle(step.Position);

    protected override void OnDragEnd(DragStep step) => touches.Remove(step.Pointer);

    protected override void OnDrag(DragStep step)
    {
        var from = touches.GetValueOrDefault(step.Pointer, FromFrameMiddle(step.Position - step.Delta));
        var to = FromFrameMiddle(step.Position);
        touches[step.Pointer] = to;
        var otherTouch = touches.Where(t => t.Key != step.Pointer).Select(t => (Vector2?)t.Value).FirstOrDefault();
        if (otherTouch is not { } other || Vector2.Distance(from, other) < 1)
        {
            TransformPicture(to - from, Vector2.Zero, 1, 0);
            return;
        }

        var previousDirection = from - other;
        var newDirection = to - other;
        var turn = MathF.Atan2(newDirection.Y, newDirection.X) - MathF.Atan2(previousDirection.Y, previousDirection.X);
        TransformPicture(Vector2.Zero, other, newDirection.Length() / previousDirection.Length(), turn);
    }

    protected override bool OnWheel(Vector2 notches)
    {
        TransformPicture(Vector2.Zero, FromFrameMiddle(Platform.Current.Input.Pointer), MathF.Pow(1.1f, notches.Y), 0);
        return true;
    }

    static Vector2 SizeOf(SKImage picture) => new(picture.Width, picture.Height);

    /// <summary>Converts a direction on the screen to a direction in the rotated picture.</summary>
    Vector2 ToPictureDirection(Vector2 direction) => Vector2.Transform(direction, Matrix3x2.CreateRotation(-angle));

    Vector2 FromFrameMiddle(Vector2 scenePoint)
    {
        var point = FromWorld(scenePoint);
        return new Vector2(point.X, -point.Y);
    }

    protected override void Draw(Painter p)
    {
        var frameArea = SKRect.Create((Size.X - frame.X) / 2, (Size.Y - frame.Y) / 2, frame.X, frame.Y);
        p.Canvas.Save();
        p.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.PanelRadius);
        p.Box(0, 0, Size.X, Size.Y, 0, Theme.Shade);
        p.Canvas.Translate(Size.X / 2, Size.Y / 2);
        PaintPicture(p.Canvas);
        p.Canvas.Translate(-Size.X / 2, -Size.Y / 2);

        p.Canvas.Save();
        using (var round = new SKRoundRect(frameArea, Theme.PanelRadius))
            p.Canvas.ClipRoundRect(round, SKClipOperation.Difference, true);
        p.Box(0, 0, Size.X, Size.Y, 0, Theme.Dimmer);
        p.Canvas.Restore();

        p.Frame(frameArea.Left - 3, frameArea.Top - 3, frame.X + 6, frame.Y + 6, Theme.PanelRadius + 3, Theme.Yolk, 6);
        p.Canvas.Restore();
    }

    void PaintPicture(SKCanvas canvas)
    {
        canvas.Save();
        canvas.Translate(middle.X, middle.Y);
        canvas.RotateRadians(angle);
        canvas.Scale(scale);
        // Transparent parts would become black when the picture is saved.
        using (var paper = new SKPaint { Color = SKColors.White })
            canvas.DrawRect(-Picture.Width / 2f, -Picture.Height / 2f, Picture.Width, Picture.Height, paper);
        canvas.DrawImage(
            Picture, -Picture.Width / 2f, -Picture.Height / 2f,
            new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        canvas.Restore();
    }
}
