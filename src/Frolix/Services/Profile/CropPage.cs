using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Moves, turns and enlarges a picture under a square frame.</summary>
sealed class CropPage : ProfilePage
{
    readonly CropView view;
    readonly SliderBar zoom = new() { Width = 420, Least = 1, Most = CropView.MostZoom };

    /// <param name="picture">Disposed when the page closes.</param>
    /// <param name="cut">Called with what was in the frame, to be disposed by the one who is called.</param>
    public CropPage(SKImage picture, Action<SKImage> cut)
    {
        view = new CropView(picture) { Changed = () => zoom.Value = view!.ZoomIn };
        zoom.Changed = value => view.ZoomTo(value);
        Top = new TopBar("Profile_crop_title") { Back = Close };
        Counter = new Counter
        {
            Children =
            [
                new Row
                {
                    Anchor = Anchor.Left, Gap = Theme.Gap4,
                    Children = [new Icon("image", 40), zoom, new Icon("image", 72), new IconButton("turn", size: 100) { Tapped = view.TurnRight }],
                },
                new PrimaryButton("Profile_btn_use", "check")
                {
                    Anchor = Anchor.Right, Width = 414, Height = 112,
                    Tapped = () =>
                    {
                        var piece = view.Cut(UserDataController.kProfilePicSize);
                        Close();
                        cut(piece);
                    },
                },
            ],
        };
        Content = [view];
    }

    public override void Close()
    {
        base.Close();
        view.Picture.Dispose();
    }
}

/// <summary>The picture and the frame over it. A finger or the mouse moves it, two fingers also turn and enlarge it, as the wheel does.</summary>
sealed class CropView : Widget
{
    public const float MostZoom = 6;
    const float Side = 780;

    readonly Dictionary<long, Vector2> touches = [];

    /// <summary>From the frame's middle to the picture's, y down; and the picture's size in units a pixel, and its angle.</summary>
    Vector2 middle;
    float scale, angle;

    public CropView(SKImage picture)
    {
        Picture = picture;
        scale = Least;
        Anchor = Anchor.Fill;
        Touchable = true;
        Drags = DragAxes.Both;
    }

    public SKImage Picture { get; }

    public Action? Changed { get; init; }

    /// <summary>1 when the picture just fills the frame.</summary>
    public float ZoomIn => scale / Least;

    /// <summary>The side of the turned frame's outline in the picture, by which the picture must be larger.</summary>
    float Reach => Side * (MathF.Abs(MathF.Cos(angle)) + MathF.Abs(MathF.Sin(angle)));

    float Least => Reach / Math.Min(Picture.Width, Picture.Height);

    public void ZoomTo(float value) => Move(Vector2.Zero, Vector2.Zero, value / ZoomIn, 0);

    public void TurnRight() => Move(Vector2.Zero, Vector2.Zero, 1, MathF.PI / 2);

    /// <summary>What is in the frame.</summary>
    public SKImage Cut(int side)
    {
        using var surface = SKSurface.Create(new SKImageInfo(side, side));
        surface.Canvas.Scale(side / Side);
        surface.Canvas.Translate(Side / 2, Side / 2);
        Paint(surface.Canvas);
        return surface.Snapshot();
    }

    /// <summary>Moves by a distance, and grows and turns about a point. The frame always stays full.</summary>
    void Move(Vector2 by, Vector2 about, float growth, float turn)
    {
        Redraw();
        var wanted = Math.Clamp(scale * growth, 0, MostZoom * Least);
        angle += turn;
        wanted = Math.Max(wanted, Least);
        middle = about + Vector2.Transform(middle - about, Matrix3x2.CreateRotation(turn)) * (wanted / scale) + by;
        scale = wanted;
        var inPicture = Vector2.Transform(middle, Matrix3x2.CreateRotation(-angle));
        var free = Vector2.Max(Vector2.Zero, (new Vector2(Picture.Width, Picture.Height) * scale - new Vector2(Reach)) / 2);
        middle = Vector2.Transform(Vector2.Clamp(inPicture, -free, free), Matrix3x2.CreateRotation(angle));
        Changed?.Invoke();
    }

    protected override void OnDragStart(DragStep step) => touches[step.Pointer] = At(step.Position);

    protected override void OnDragEnd(DragStep step) => touches.Remove(step.Pointer);

    protected override void OnDrag(DragStep step)
    {
        var (from, to) = (touches.GetValueOrDefault(step.Pointer, At(step.Position - step.Delta)), At(step.Position));
        touches[step.Pointer] = to;
        var still = touches.Where(t => t.Key != step.Pointer).Select(t => (Vector2?)t.Value).FirstOrDefault();
        if (still is not { } other || Vector2.Distance(from, other) < 1)
        {
            Move(to - from, Vector2.Zero, 1, 0);
            return;
        }
        var (before, after) = (from - other, to - other);
        Move(Vector2.Zero, other, after.Length() / before.Length(), MathF.Atan2(after.Y, after.X) - MathF.Atan2(before.Y, before.X));
    }

    protected override bool OnWheel(Vector2 notches)
    {
        Move(Vector2.Zero, At(Platform.Current.Input.Pointer), MathF.Pow(1.1f, notches.Y), 0);
        return true;
    }

    Vector2 At(Vector2 scenePoint)
    {
        var point = FromWorld(scenePoint);
        return new Vector2(point.X, -point.Y);
    }

    protected override void Draw(Painter p)
    {
        var frame = SKRect.Create((Size.X - Side) / 2, (Size.Y - Side) / 2, Side, Side);
        p.Canvas.Save();
        p.ClipRound(SKRect.Create(Size.X, Size.Y), Theme.PanelRadius);
        p.Box(0, 0, Size.X, Size.Y, 0, Theme.Shade);
        p.Canvas.Translate(Size.X / 2, Size.Y / 2);
        Paint(p.Canvas);
        p.Canvas.Translate(-Size.X / 2, -Size.Y / 2);
        p.Canvas.Save();
        using (var hole = new SKRoundRect(frame, Theme.PanelRadius))
            p.Canvas.ClipRoundRect(hole, SKClipOperation.Difference, true);
        p.Box(0, 0, Size.X, Size.Y, 0, Theme.Dimmer);
        p.Canvas.Restore();
        p.Frame(frame.Left - 3, frame.Top - 3, Side + 6, Side + 6, Theme.PanelRadius + 3, Theme.Yolk, 6);
        p.Canvas.Restore();
    }

    void Paint(SKCanvas canvas)
    {
        canvas.Save();
        canvas.Translate(middle.X, middle.Y);
        canvas.RotateRadians(angle);
        canvas.Scale(scale);
        canvas.DrawImage(Picture, -Picture.Width / 2f, -Picture.Height / 2f, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        canvas.Restore();
    }
}
