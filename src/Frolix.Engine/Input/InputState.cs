using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// Turns pointer, wheel and key events into calls on widgets.
/// The window and the tests feed it; the events are handed out at the start of the next frame, in order.
/// </summary>
public sealed partial class InputState
{
    /// <summary>How far a pointer may stray and still tap.</summary>
    const float TapTolerance = 14;

    /// <summary>Two taps within so many seconds are a double click.</summary>
    const double DoubleClickTime = .4;

    readonly Queue<Action<Scene>> waiting = new();
    readonly Dictionary<long, Touch> touches = [];
    readonly HashSet<Key> pressedKeys = [], heldKeys = [];
    Widget? hovered;
    Widget? focused;
    bool isMouseInWindow, mustUpdateHover;
    double lastInputAt;

    /// <summary>The last tap, and how many objects had ever come into the scene by then; without a target once that has let go.</summary>
    (Widget? Target, Vector2 Position, double Time, long Arrivals) lastTap = (null, default, double.NegativeInfinity, 0);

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
    public event Action<Widget?>? TextTargetChanged;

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
    public bool IsUnattended => Clocks.UnscaledTime - lastInputAt > 60;

    internal bool IsBusy => waiting.Count > 0;

    /// <summary>Whether a key is held down.</summary>
    public bool IsHeld(Key key) => heldKeys.Contains(key);

    /// <summary>Whether a key went down in this frame.</summary>
    public bool IsPressed(Key key) => pressedKeys.Contains(key);

    /// <summary>Whether a finger or button is down on this widget or below it.</summary>
    public bool IsTouching(Widget widget) => touches.Values.Any(t => t.Pressed && IsWithin(t.Target, widget));

    /// <summary>Whether the mouse rests on this widget or on something in it.</summary>
    public bool IsPointingAt(Widget widget) => IsWithin(hovered, widget);

    // ---- what the window reports; positions in the scene, y up

    public void PointerDown(Vector2 position, long pointer = 0) => waiting.Enqueue(s => HandlePointerDown(s, position, pointer));

    public void PointerMoved(Vector2 position, long pointer = 0, double? time = null) =>
        waiting.Enqueue(s => HandlePointerMoved(s, position, pointer, time ?? Clocks.UnscaledTime));

    public void PointerUp(Vector2 position, long pointer = 0) => waiting.Enqueue(s => HandlePointerUp(s, position, pointer));

    /// <summary>The system has taken a finger away, perhaps for a gesture of its own: it taps nothing.</summary>
    public void PointerCancelled(long pointer) => waiting.Enqueue(_ => Cancel(pointer));

    /// <summary>The pointer left the window.</summary>
    public void PointerLeft() => waiting.Enqueue(_ =>
    {
        isMouseInWindow = mustUpdateHover = false;
        Hover(null);
    });

    public void Wheel(Vector2 position, Vector2 notches) => waiting.Enqueue(s =>
    {
        for (SceneObject? o = Find(s, position); o != null; o = o.Parent)
            if (o is Widget widget && widget.OnWheel(notches))
                return;
    });

    /// <summary>The window lost the keyboard: nothing is held any more.</summary>
    public void ReleaseAll() => waiting.Enqueue(s =>
    {
        heldKeys.Clear();
        Focused?.EndComposing();
        foreach (var pointer in touches.Keys.ToArray())
            Cancel(pointer);
    });

    // ---- hand-out

    internal void BeginFrame(Scene scene)
    {
        if (waiting.Count == 0)
            return;
        lastInputAt = Clocks.UnscaledTime;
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
        UpdateHover(scene);
    }

    internal void EndFrame(Scene scene)
    {
        // Things also move under a mouse that rests.
        mustUpdateHover |= isMouseInWindow && scene.IsChanged;
        UpdateHover(scene);
        pressedKeys.Clear();
        isBackPressed = false;
        UpdateFocus();
        if (hovered is { IsActive: false })
            Hover(null);
    }

    void HandlePointerDown(Scene scene, Vector2 position, long pointer)
    {
        UpdateHover(scene);
        Pointer = position;
        refocusByKeyboard = false;
        if (pointer == 0)
            Mouse = position;

        var target = Find(scene, position);
        if (IsSecondClick(position) && !CanGetSecondClick(target))
            return;

        var newFocus = target;
        while (newFocus is { TakesFocus: false })
            newFocus = newFocus.Parent?.FindUp<Widget>();
        var previous = Focused;
        Focus(newFocus);

        touches[pointer] = new Touch { Target = target, Before = previous, Start = position, Last = position, Pressed = true };
        target?.OnPress(true);
    }

    bool IsSecondClick(Vector2 position) =>
        Clocks.UnscaledTime - lastTap.Time < DoubleClickTime && Vector2.Distance(position, lastTap.Position) < TapTolerance;

    /// <summary>
    /// A double click is for what its first click tapped or, where that is gone for good,
    /// for what was made anew in its place; never for what lay below.
    /// </summary>
    bool CanGetSecondClick(Widget? target) =>
        target == lastTap.Target || lastTap.Target is { IsDestroyed: true } && target?.ArrivalNumber > lastTap.Arrivals;

    /// <summary>A mouse may move many times in a frame; only where it ends is looked at.</summary>
    void UpdateHover(Scene scene)
    {
        if (mustUpdateHover && !touches.ContainsKey(0))
            Hover(Find(scene, Mouse));
        mustUpdateHover = false;
    }

    void HandlePointerMoved(Scene scene, Vector2 position, long pointer, double time)
    {
        Pointer = position;
        if (pointer == 0)
        {
            Mouse = position;
            isMouseInWindow = mustUpdateHover = true;
        }
        if (!touches.TryGetValue(pointer, out var touch))
            return;

        var step = new DragStep(position, position - touch.Last, position - touch.Start, pointer, time);
        touch.Last = position;
        if (touch.Dragged != null)
        {
            if (touch.Dragged.IsActive)
                touch.Dragged.OnDrag(step);
            return;
        }

        if (!touch.WasAway && step.Total.Length() < TapTolerance)
            return;
        var direction = MathF.Abs(step.Total.X) > MathF.Abs(step.Total.Y) ? DragAxes.Horizontal : DragAxes.Vertical;
        var dragged = touch.WasAway ? null : touch.Target;
        // What has vanished under the finger can't be taken along.
        while (dragged != null && !(dragged.IsActive && dragged.TakesDrag(direction)))
            dragged = dragged.Parent?.FindUp<Widget>();

        if (dragged == null)
        {
            // Nobody drags: the touch counts while it is over its widget, also when it comes back.
            var isOver = Find(scene, position) == touch.Target;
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
    public void Detach(Widget widget)
    {
        foreach (var (pointer, touch) in touches.ToArray())
            if (IsWithin(touch.Target, widget))
                Cancel(pointer);

        if (IsWithin(focused, widget))
            Focus(null);
        if (IsWithin(widgetToRefocus, widget))
            widgetToRefocus = null;
        if (IsWithin(lastTap.Target, widget))
            lastTap.Target = null;
    }

    void HandlePointerUp(Scene scene, Vector2 position, long pointer)
    {
        Pointer = position;
        if (!touches.Remove(pointer, out var touch))
            return;

        var wasPressed = touch.Pressed;
        Release(touch);
        if (touch.Dragged is { IsActive: true } dragged)
        {
            dragged.OnDragEnd(new DragStep(position, position - touch.Last, position - touch.Start, pointer, Clocks.UnscaledTime));
        }
        else if (wasPressed && touch.Target is { IsActive: true } target)
        {
            lastTap = (target, touch.Start, Clocks.UnscaledTime, scene.ArrivalCount);
            target.OnTap();
        }
        if (pointer == 0)
            Hover(Find(scene, position));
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
        var previous = hovered;
        hovered = widget;
        CallGuarded(previous, static w => w.OnHover(false));
        CallGuarded(widget, static w => w.OnHover(true));
    }

    /// <summary>For news that no event brings, so that nobody else would catch a failure.</summary>
    static void CallGuarded(Widget? widget, Action<Widget> action)
    {
        if (widget != null)
            Scene.CallGuarded(widget, action);
    }
}
