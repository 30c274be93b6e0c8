using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>
/// A picture and a frame over it, to choose what is cut out. A finger or the mouse moves the picture,
/// two fingers also turn and enlarge it, as the wheel does. The frame always stays full.
/// </summary>
public sealed class IGFrame : Widget
{
    /// <summary>What is framed, to be found again later.</summary>
    /// <param name="Middle">The pixel of the picture in the frame's middle, from its top left corner.</param>
    /// <param name="Scale">The picture's size in units a pixel.</param>
    /// <param name="Angle">How far it is turned to the right, in degrees from 0 to 360.</param>
    public readonly record struct Framing(Vector2 Middle, float Scale, float Angle);

    public const float MaxZoom = 6;

    /// <summary>Of a quarter: an angle that was reckoned is never quite exact.</summary>
    const float QuarterTurn = 90, QuarterTolerance = .001f;

    readonly Vector2 frame;
    readonly Dictionary<long, Vector2> touches = [];

    /// <summary>From the frame's middle to the picture's, y down; and the picture's size in units a pixel, and its angle.</summary>
    Vector2 middle;
    float scale, angle;

    /// <param name="frame">Its width and height in units.</param>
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

    /// <summary>1 when the picture just fills the frame.</summary>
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

    /// <summary>How large the turned frame's outline is in the picture's directions. The picture must be larger.</summary>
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

    /// <summary>On to the next quarter turn.</summary>
    public void TurnRight() => TurnTo((MathF.Floor(CurrentFraming.Angle / QuarterTurn + QuarterTolerance) + 1) * QuarterTurn);

    public void TurnLeft() => TurnTo((MathF.Ceiling(CurrentFraming.Angle / QuarterTurn - QuarterTolerance) - 1) * QuarterTurn);

    /// <summary>Upright, in the middle, and as small as fills the frame.</summary>
    public void Reset()
    {
        middle = Vector2.Zero;
        angle = 0;
        scale = MinScale;
        TransformPicture(Vector2.Zero, Vector2.Zero, 1, 0);
    }

    void TurnTo(float degrees) => TransformPicture(Vector2.Zero, Vector2.Zero, 1, (degrees - CurrentFraming.Angle) * (MathF.PI / 180));

    /// <summary>What is in the frame.</summary>
    /// <param name="width">In pixels; the height follows from the frame's.</param>
    public SKImage Crop(int width)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, (int)MathF.Round(width * frame.Y / frame.X)));
        surface.Canvas.Scale(width / frame.X);
        surface.Canvas.Translate(frame.X / 2, frame.Y / 2);
        PaintPicture(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>Moves by a distance, and grows and turns about a point. The frame always stays full.</summary>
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

    /// <summary>A direction on the screen as one in the picture that is turned.</summary>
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
        // What shows through would be black in the end.
        using (var paper = new SKPaint { Color = SKColors.White })
            canvas.DrawRect(-Picture.Width / 2f, -Picture.Height / 2f, Picture.Width, Picture.Height, paper);
        canvas.DrawImage(Picture, -Picture.Width / 2f, -Picture.Height / 2f, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        canvas.Restore();
    }
}
