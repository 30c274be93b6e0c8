using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// Turns pointer, wheel and key events into calls on widgets.
/// The window and the tests feed it; the events are handed out at the start of the next frame, in order.
/// </summary>
public sealed partial class InputState
{
    /// <summary>How far a pointer may stray and still tap.</summary>
    const float Slack = 14;

    /// <summary>Two taps within so many seconds are a double click.</summary>
    const double DoubleClick = .4;

    readonly Queue<Action<Scene>> waiting = new();
    readonly Dictionary<long, Touch> touches = [];
    readonly HashSet<Key> down = [], held = [];
    Widget? hovered;
    Widget? focused;
    bool mouseIsIn, hasMoved;
    double lastUse;

    /// <summary>The last tap, and how many objects had ever come into the scene by then; without a target once that has let go.</summary>
    (Widget? Target, Vector2 Position, double Time, long Arrivals) tapped = (null, default, double.NegativeInfinity, 0);

    sealed class Touch
    {
        public Widget? Target, Dragged, Before;
        public Vector2 Start, Last;
        public bool Pressed, WasAway;
    }

    /// <summary>
    /// Raised on the main thread when a widget begins to take typed text or its caret moves,
    /// and with null when none does any more.
    /// </summary>
    public event Action<Widget?>? TextWanted;

    /// <summary>The widget that has the keyboard.</summary>
    public Widget? Focused => focused is { IsActive: true } ? focused : null;

    /// <summary>Whether the focus came by keyboard, so that it should be shown.</summary>
    public bool ShowsFocus { get; private set; }

    /// <summary>Where the mouse is, in the scene, y up.</summary>
    public Vector2 Mouse { get; private set; }

    /// <summary>Where the finger or mouse is that the event being handed out tells of, in the scene, y up.</summary>
    public Vector2 Pointer { get; private set; }

    /// <summary>
    /// Whether nobody has touched anything for a minute.
    /// What moves only to keep a screen alive then stands still, to save energy.
    /// </summary>
    public bool IsUnattended => Clocks.UnscaledTime - lastUse > 60;

    internal bool IsBusy => waiting.Count > 0;

    /// <summary>Whether a key is held down.</summary>
    public bool IsHeld(Key key) => held.Contains(key);

    /// <summary>Whether a key went down in this frame.</summary>
    public bool IsPressed(Key key) => down.Contains(key);

    /// <summary>Whether a finger or button is down on this widget or below it.</summary>
    public bool IsTouching(Widget widget) => touches.Values.Any(t => t.Pressed && IsWithin(t.Target, widget));

    /// <summary>Whether the mouse rests on this widget or on something in it.</summary>
    public bool IsPointingAt(Widget widget) => IsWithin(hovered, widget);

    // ---- what the window reports; positions in the scene, y up

    public void PointerDown(Vector2 at, long pointer = 0) => waiting.Enqueue(s => Down(s, at, pointer));

    public void PointerMoved(Vector2 at, long pointer = 0, double? time = null) =>
        waiting.Enqueue(s => Moved(s, at, pointer, time ?? Clocks.UnscaledTime));

    public void PointerUp(Vector2 at, long pointer = 0) => waiting.Enqueue(s => Up(s, at, pointer));

    /// <summary>The system has taken a finger away, perhaps for a gesture of its own: it taps nothing.</summary>
    public void PointerLost(long pointer) => waiting.Enqueue(_ => Cancel(pointer));

    /// <summary>The pointer left the window.</summary>
    public void PointerLeft() => waiting.Enqueue(_ =>
    {
        mouseIsIn = hasMoved = false;
        Hover(null);
    });

    public void Wheel(Vector2 at, Vector2 notches) => waiting.Enqueue(s =>
    {
        for (SceneObject? o = Find(s, at); o != null; o = o.Parent)
            if (o is Widget widget && widget.OnWheel(notches))
                return;
    });

    /// <summary>The window lost the keyboard: nothing is held any more.</summary>
    public void ReleaseAll() => waiting.Enqueue(s =>
    {
        held.Clear();
        Focused?.EndComposing();
        foreach (var pointer in touches.Keys.ToArray())
            Cancel(pointer);
    });

    // ---- hand-out

    internal void BeginFrame(Scene scene)
    {
        if (waiting.Count == 0)
            return;
        lastUse = Clocks.UnscaledTime;
        scene.Layout();
        while (waiting.TryDequeue(out var deliver))
        {
            try
            {
                deliver(scene);
            }
            catch (Exception e)
            {
                Log.Error($"Unhandled while handing out input: {e}");
            }
        }
        LookUnderMouse(scene);
    }

    internal void EndFrame(Scene scene)
    {
        // Things also move under a mouse that rests.
        hasMoved |= mouseIsIn && scene.IsChanged;
        LookUnderMouse(scene);
        down.Clear();
        isBack = false;
        LiftFocus();
        if (hovered is { IsActive: false })
            Hover(null);
    }

    void Down(Scene scene, Vector2 at, long pointer)
    {
        LookUnderMouse(scene);
        Pointer = at;
        coveredByKeys = false;
        if (pointer == 0)
            Mouse = at;

        var target = Find(scene, at);
        if (IsSecondClick(at) && !IsForSecondClick(target))
            return;

        var takes = target;
        while (takes is { TakesFocus: false })
            takes = takes.Parent?.FindUp<Widget>();
        var before = Focused;
        Focus(takes);

        touches[pointer] = new Touch { Target = target, Before = before, Start = at, Last = at, Pressed = true };
        target?.OnPress(true);
    }

    bool IsSecondClick(Vector2 at) =>
        Clocks.UnscaledTime - tapped.Time < DoubleClick && Vector2.Distance(at, tapped.Position) < Slack;

    /// <summary>
    /// A double click is for what its first click tapped or, where that is gone for good,
    /// for what was made anew in its place; never for what lay below.
    /// </summary>
    bool IsForSecondClick(Widget? target) =>
        target == tapped.Target || tapped.Target is { IsDestroyed: true } && target?.Arrival > tapped.Arrivals;

    /// <summary>A mouse may move many times in a frame; only where it ends is looked at.</summary>
    void LookUnderMouse(Scene scene)
    {
        if (hasMoved && !touches.ContainsKey(0))
            Hover(Find(scene, Mouse));
        hasMoved = false;
    }

    void Moved(Scene scene, Vector2 at, long pointer, double time)
    {
        Pointer = at;
        if (pointer == 0)
        {
            Mouse = at;
            mouseIsIn = hasMoved = true;
        }
        if (!touches.TryGetValue(pointer, out var touch))
            return;

        var step = new DragStep(at, at - touch.Last, at - touch.Start, pointer, time);
        touch.Last = at;
        if (touch.Dragged != null)
        {
            if (touch.Dragged.IsActive)
                touch.Dragged.OnDrag(step);
            return;
        }

        if (!touch.WasAway && step.Total.Length() < Slack)
            return;
        var wanted = MathF.Abs(step.Total.X) > MathF.Abs(step.Total.Y) ? DragAxes.Across : DragAxes.Down;
        var dragged = touch.WasAway ? null : touch.Target;
        // What has vanished under the finger can't be taken along.
        while (dragged != null && !(dragged.IsActive && dragged.TakesDrag(wanted)))
            dragged = dragged.Parent?.FindUp<Widget>();

        if (dragged == null)
        {
            // Nobody drags: the touch counts while it is over its widget, also when it comes back.
            var isOver = Find(scene, at) == touch.Target;
            touch.WasAway |= !isOver;
            if (touch.Pressed != isOver)
            {
                touch.Pressed = isOver;
                touch.Target?.OnPress(isOver);
            }
            return;
        }

        // Who moves what lies around a text doesn't want to write there.
        if (touch.Target is TextField && dragged != touch.Target)
            Focus(touch.Before);
        Drag(touch, dragged, step);
    }

    /// <summary>Makes the touch that rests on a widget a drag of it, before it has moved. False when none does.</summary>
    public bool BeginDrag(Widget widget)
    {
        foreach (var (pointer, touch) in touches)
            if (touch.Pressed && IsWithin(touch.Target, widget))
            {
                Drag(touch, widget, new DragStep(touch.Last, Vector2.Zero, touch.Last - touch.Start, pointer, Clocks.UnscaledTime));
                return true;
            }
        return false;
    }

    /// <summary>
    /// For a widget that is going away: all in it loses the keyboard and the fingers that are down,
    /// and a second click on it is for nobody.
    /// </summary>
    public void LetGo(Widget widget)
    {
        foreach (var (pointer, touch) in touches.ToArray())
            if (IsWithin(touch.Target, widget))
                Cancel(pointer);

        if (IsWithin(focused, widget))
            Focus(null);
        if (IsWithin(covered, widget))
            covered = null;
        if (IsWithin(tapped.Target, widget))
            tapped.Target = null;
    }

    void Up(Scene scene, Vector2 at, long pointer)
    {
        Pointer = at;
        if (!touches.Remove(pointer, out var touch))
            return;

        var wasPressed = touch.Pressed;
        Release(touch);
        if (touch.Dragged is { IsActive: true } dragged)
        {
            dragged.OnDragEnd(new DragStep(at, at - touch.Last, at - touch.Start, pointer, Clocks.UnscaledTime));
        }
        else if (wasPressed && touch.Target is { IsActive: true } target)
        {
            tapped = (target, touch.Start, Clocks.UnscaledTime, scene.Arrivals);
            target.OnTap();
        }
        if (pointer == 0)
            Hover(Find(scene, at));
    }

    void Cancel(long pointer)
    {
        if (!touches.Remove(pointer, out var touch))
            return;
        Release(touch);
        if (touch.Dragged is { IsActive: true } dragged)
            dragged.OnDragEnd(new DragStep(touch.Last, Vector2.Zero, touch.Last - touch.Start, pointer, Clocks.UnscaledTime));
    }

    /// <summary>From now on the touch is a drag, and no tap any more.</summary>
    static void Drag(Touch touch, Widget widget, DragStep step)
    {
        Release(touch);
        touch.Dragged = widget;
        widget.OnDragStart(step);
    }

    static void Release(Touch touch)
    {
        if (!touch.Pressed)
            return;
        touch.Pressed = false;
        touch.Target?.OnPress(false);
    }

    void Hover(Widget? widget)
    {
        if (widget == hovered)
            return;
        var before = hovered;
        hovered = widget;
        Tell(before, static w => w.OnHover(false));
        Tell(widget, static w => w.OnHover(true));
    }

    /// <summary>For news that no event brings, so that nobody else would catch a failure.</summary>
    static void Tell(Widget? widget, Action<Widget> news)
    {
        if (widget != null)
            Scene.Guarded(widget, news);
    }
}
