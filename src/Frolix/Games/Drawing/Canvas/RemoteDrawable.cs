using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Drawing;

/// <summary>
/// The sheet on which a drawing is made or watched, twice as wide as high.
/// The pen follows every movement of the pointer, even if several arrive in one frame.
/// Only the changed area is redrawn. To share the drawing, use a <see cref="Room.WolfRoom_BoardController"/>.
/// </summary>
public sealed class RemoteDrawable : Widget, IBoardCanvas
{
    readonly Surface tex = new(Drawable.SheetWidth, Drawable.SheetHeight, Drawable.Reset_Colour) { Anchor = Anchor.Fill };
    readonly PenRing ring = new();
    readonly Panel paper;

    /// <summary>The last position of the pen; null while the pen is off the paper.</summary>
    SKPointI? previous_drag_position;

    /// <summary>The pointer that draws. Other pointers are ignored meanwhile.</summary>
    long? drawingPointer;

    bool enabled, isLocked;

    public RemoteDrawable()
    {
        Width = 1512;
        Height = 756;
        DragDirections = DragAxes.Both;
        Add(paper = new Panel { Clips = true, CornerRadius = Theme.PanelRadius, Children = [tex, ring] });
        Add(new MemoryOwner());
        Bleed = new Edges(0, 0, 0, Theme.PanelLedgeHeight);
    }

    /// <summary>Whether the sheet is in a frame. It then has neither round corners nor a ledge.</summary>
    public bool IsFramed
    {
        get;
        init
        {
            field = value;
            paper.CornerRadius = value ? 0 : Theme.PanelRadius;
        }
    }

    public event Action<Drawable.Step>? OnStep;

    public Drawable Drawing { get; } = new();

    public bool Enabled
    {
        get => enabled;
        set
        {
            enabled = Touchable = value;
            UpdateRing();
        }
    }

    public bool locked
    {
        get => isLocked;
        set
        {
            isLocked = value;
            if (value)
                previous_drag_position = null;
            UpdateRing();
        }
    }

    public void SetPenColour(float r, float g, float b, float a) => Drawing.Pen_Colour = Drawable.ToColour(r, g, b, a);

    public void SetPenWidth(int width) => ring.Radius = Drawing.Pen_Width = width;

    public void ResetCanvas()
    {
        // A visible sheet keeps its memory: the next stroke may follow at once, and clearing is much faster than allocating.
        if (!IsActive)
            ReleaseMemory();
        Drawing.ResetCanvas();
        Drawing.TakeChangedArea();
        tex.Wipe();
    }

    void AllocateMemory()
    {
        tex.MakeReady();
        Drawing.PreparePixels();
    }

    void ReleaseMemory()
    {
        tex.Release();
        Drawing.ReleasePixels();
    }

    public void ReplaySteps(IReadOnlyList<Drawable.Step> steps, bool skipUndo)
    {
        Drawing.ReplaySteps(steps, skipUndo);
        ApplyMarkedPixelChanges();
    }

    public void NewStroke() => Drawing.NewStroke();

    public void UndoLastStroke()
    {
        if (locked || Drawing.UndoLastStroke() is not { } step)
            return;
        ApplyMarkedPixelChanges();
        OnStep?.Invoke(step);
    }

    /// <summary>Copies the changed area to the screen.</summary>
    void ApplyMarkedPixelChanges()
    {
        if (Drawing.TakeChangedArea() is { IsEmpty: false } area)
            tex.Paint(area, canvas => Drawing.CopyTo(canvas, area));
    }

    protected override void OnPress(bool down)
    {
        base.OnPress(down);
        if (down && drawingPointer == null)
            Platform.Current.Input.BeginDrag(this);
    }

    protected override void OnDragStart(DragStep step)
    {
        base.OnDragStart(step);
        drawingPointer ??= step.Pointer;
        if (drawingPointer == step.Pointer)
            DrawTo(step.Position);
    }

    protected override void OnDrag(DragStep step)
    {
        base.OnDrag(step);
        if (drawingPointer == step.Pointer)
            DrawTo(step.Position);
    }

    protected override void OnDragEnd(DragStep step)
    {
        base.OnDragEnd(step);
        if (drawingPointer == step.Pointer)
            LiftPen();
    }

    void LiftPen()
    {
        drawingPointer = null;
        NewStroke();
        previous_drag_position = null;
    }

    protected override void OnHover(bool over)
    {
        base.OnHover(over);
        ring.IsPointerOver = over;
        UpdateRing();
    }

    /// <summary>Draws a line to the pointer. Off the paper, the pen is lifted.</summary>
    void DrawTo(Vector2 pointer)
    {
        if (locked || !enabled)
            return;
        var pixel = tex.PixelAt(pointer);
        if (pixel.X < 0 || pixel.Y < 0 || pixel.X > Drawing.Width || pixel.Y > Drawing.Height)
        {
            previous_drag_position = null;
            return;
        }

        SKPointI to = new(
            (int)MathF.Round(pixel.X, MidpointRounding.ToEven),
            (int)MathF.Round(Drawing.Height - pixel.Y, MidpointRounding.ToEven));
        var step = Drawing.PenBrush(previous_drag_position ?? to, to);
        previous_drag_position = to;
        ApplyMarkedPixelChanges();
        OnStep?.Invoke(step);
    }

    void UpdateRing() => ring.Active = enabled && !isLocked && ring.IsPointerOver;

    protected override void Draw(Painter p)
    {
        if (!IsFramed)
            p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Theme.PanelLedgeColour);
    }

    /// <summary>
    /// Allocates the sheet's memory when the sheet is shown.
    /// Releases it when an empty sheet is hidden, or when the sheet is destroyed.
    /// </summary>
    sealed class MemoryOwner : Component
    {
        RemoteDrawable Sheet => (RemoteDrawable)Object;

        protected override void OnEnable() => Sheet.AllocateMemory();

        protected override void OnDisable()
        {
            // A hidden sheet isn't told when the pointer is released.
            Sheet.LiftPen();
            if (Sheet.Drawing.steps.Count == 0)
                Sheet.ReleaseMemory();
        }

        protected override void OnDestroy()
        {
            Sheet.tex.Dispose();
            // The scene refers to the sheet until the next frame is painted, so the memory is released here.
            Sheet.Drawing.ReleasePixels();
        }
    }

    /// <summary>A ring around the pointer that shows the width of the pen.</summary>
    sealed class PenRing : Widget
    {
        int radius = 3;

        public PenRing()
        {
            Active = false;
            Bleed = new Edges(4);
            Add(new WhenShown(StartAnimating));
        }

        public bool IsPointerOver { get; set; }

        /// <summary>In pixels of the drawing.</summary>
        public int Radius
        {
            set => SetAndRelayout(ref radius, value);
        }

        protected override Vector2 MeasureContent() =>
            new((2 * radius + 1) * Parent!.FindUp<RemoteDrawable>()!.Size.X / Drawable.SheetWidth);

        protected override bool Animate(float seconds)
        {
            Shift = ((Widget)Parent!).FromWorld(Platform.Current.Input.Mouse);
            return IsActive;
        }

        protected override void Draw(Painter p)
        {
            p.Ring(Size.X / 2, Size.Y / 2, Size.X / 2 + 1.5f, Theme.White, 3);
            p.Ring(Size.X / 2, Size.Y / 2, Size.X / 2, Theme.Ink, 2);
        }
    }
}
