using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Pages that explain a game and change automatically. Below them is a knob for each page.
/// The current page's knob fills as its time passes. The player can also swipe, or tap a knob.
/// </summary>
public sealed class AutoScrollGuide : Widget
{
    const float KnobAreaHeight = 56, MinSwipeLength = 100;
    const float MaxSwipeTime = .5f;

    readonly Panel panel_page;
    readonly PageStrip strip;
    readonly Row grid_knob;

    /// <summary>The position of the pages. 1.5 is half way between the second and third page.</summary>
    float scrollPosition, dragStartPosition;

    double time_dragStart;
    bool dragging;

    public AutoScrollGuide()
    {
        Touchable = true;
        DragDirections = DragAxes.Horizontal;
        Add(panel_page = new Panel
        {
            Margin = new Edges(0, 0, 0, KnobAreaHeight),
            Clips = true,
            Children = [strip = new PageStrip()],
        });
        Add(grid_knob = new Row { Anchor = Anchor.Bottom, Height = 24, Gap = 12 });
        Add(new FrameUpdater(this));
    }

    /// <summary>The pages. Their anchors refer to the guide's area without the knobs.</summary>
    public IReadOnlyList<SceneObject> Pages
    {
        get => strip.Children;
        init
        {
            foreach (var page in value)
                strip.Add(page);
            Reset();
        }
    }

    /// <summary>The corner radius of the pages' area.</summary>
    public float Radius
    {
        get => panel_page.CornerRadius;
        init => panel_page.CornerRadius = value;
    }

    public int page { get; private set; }

    public int totalPages => strip.Children.Count;

    /// <summary>How many seconds each page is shown.</summary>
    public float timePerPage { get; init; } = 5;

    /// <summary>Seconds that the current page has been shown. 0 while the player drags.</summary>
    public float elapsed { get; private set; }

    /// <summary>Whether pages change without animation, because nobody has used the app for a minute.</summary>
    static bool SavesEnergy => Platform.Current.Input.IsUnattended;

    /// <summary>Starts over from the first page. Call it when the guide is shown.</summary>
    public void Reset()
    {
        dragging = false;
        grid_knob.Clear();
        for (var i = 0; i < totalPages; i++)
        {
            var index = i;
            grid_knob.Add(new Knob { Tapped = () => ScrollTo(index, immediate: false) });
        }

        ScrollTo(0, immediate: true);
        UpdateKnob();
    }

    public void ScrollTo(int i, bool immediate)
    {
        elapsed = 0;
        page = Math.Clamp(i, 0, Math.Max(0, totalPages - 1));
        if (immediate)
            MoveTo(page);
    }

    void MoveTo(float position)
    {
        scrollPosition = position;
        strip.Shift = new Vector2(-scrollPosition * panel_page.Size.X, 0);
        // A page fades out towards the edge, where it would be cut off.
        for (var i = 0; i < totalPages; i++)
            strip.Children[i].Alpha = 1 - 1.2f * MathF.Abs(i - scrollPosition);
    }

    void Step()
    {
        if (totalPages == 0)
            return;

        elapsed = dragging ? 0 : elapsed + Clocks.UnscaledDelta;
        if (elapsed >= timePerPage)
            ScrollTo((page + 1) % totalPages, SavesEnergy);

        if (!dragging && scrollPosition != page)
        {
            var remaining = (page - scrollPosition) * MathF.Exp(-8 * Clocks.UnscaledDelta);
            var hasArrived = MathF.Abs(remaining) * panel_page.Size.X < .4f;
            MoveTo(hasArrived ? page : page - remaining);
        }
        UpdateKnob();
    }

    void UpdateKnob()
    {
        for (var i = 0; i < grid_knob.Children.Count; i++)
            ((Knob)grid_knob.Children[i]).Set(i == page, SavesEnergy ? 0 : elapsed / timePerPage);
    }

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        MoveTo(scrollPosition);
    }

    protected override bool TakesDrag(DragAxes direction) => totalPages > 0 && base.TakesDrag(direction);

    protected override void OnDragStart(DragStep step)
    {
        dragging = true;
        time_dragStart = Clocks.UnscaledTime;
        dragStartPosition = scrollPosition;
        base.OnDragStart(step);
    }

    protected override void OnDrag(DragStep step)
    {
        if (dragging)
        {
            // Before the first and after the last page, dragging has less effect.
            var isBeyond = scrollPosition < 0 || scrollPosition > totalPages - 1;
            var position = scrollPosition - step.Delta.X / Math.Max(1, panel_page.Size.X) * (isBeyond ? .3f : 1);
            MoveTo(Math.Clamp(position, -.25f, totalPages - .75f));
        }
        base.OnDrag(step);
    }

    protected override void OnDragEnd(DragStep step)
    {
        if (dragging)
        {
            dragging = false;
            var moved = (scrollPosition - dragStartPosition) * panel_page.Size.X;
            var swiped = Clocks.UnscaledTime - time_dragStart < MaxSwipeTime && MathF.Abs(moved) > MinSwipeLength;
            ScrollTo(swiped ? page + MathF.Sign(moved) : (int)MathF.Round(scrollPosition), immediate: false);
        }
        base.OnDragEnd(step);
    }

    sealed class FrameUpdater(AutoScrollGuide guide) : Component
    {
        protected override void OnStep() => guide.Step();

        protected override void OnDisable() => guide.dragging = false;
    }

    /// <summary>The pages from left to right. Each of them is as large as the strip.</summary>
    sealed class PageStrip : Panel
    {
        protected override void ArrangeChildren()
        {
            for (var i = 0; i < Children.Count; i++)
                if (Children[i] is Widget page)
                    PlaceChildByAnchor(page, Size, new Vector2(i * Size.X, 0));
        }
    }

    /// <summary>A dot. The current page's dot is longer and fills up.</summary>
    sealed class Knob : ScreenButton
    {
        const float Diameter = 16, CurrentWidth = 64;

        AnimatedValue widthProgress = new(0);
        int filledWidth;

        public Knob()
        {
            Width = Height = Diameter;
            TouchMargin = new Edges(6, 20);
            Bleed = 10;
        }

        public void Set(bool isCurrent, float progress)
        {
            widthProgress.Target = isCurrent ? 1 : 0;
            if (widthProgress.Value != widthProgress.Target)
                StartAnimating();
            // Rounded, so that the knob is redrawn only if it looks different.
            SetAndRedraw(ref filledWidth, isCurrent ? (int)(Math.Clamp(progress, 0, 1) * CurrentWidth) : 0);
        }

        protected override bool Animate(float seconds)
        {
            var moving = widthProgress.Step(seconds, Motion.Quick, Motion.Quick);
            Width = Diameter + (CurrentWidth - Diameter) * widthProgress.EasedValue;
            return moving;
        }

        protected override void Draw(Painter p)
        {
            var onPaper = Theme.IsOnPaper(this);
            p.Box(0, 0, Size.X, Size.Y, Diameter / 2, onPaper ? Theme.Line : Theme.White.WithAlpha(90));
            var count = p.Canvas.Save();
            p.ClipRound(SKRect.Create(0, 0, Size.X, Size.Y), Diameter / 2);
            p.Box(0, 0, Math.Min(filledWidth, Size.X), Size.Y, 0, onPaper ? Theme.HueOf(this).Field : Theme.Yolk);
            p.Canvas.RestoreToCount(count);
            if (this.ShowsFocus)
                p.Frame(-6, -6, Size.X + 12, Size.Y + 12, Diameter / 2 + 6, onPaper ? Theme.Ink : Theme.Yolk, 5);
        }
    }
}
