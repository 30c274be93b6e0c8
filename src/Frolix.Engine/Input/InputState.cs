using System.Numerics;

namespace Frolix.Engine;

/// <summary>
/// Converts pointer, wheel and key events to calls on widgets.
/// The events come from the window or from tests, and are handled in order at the beginning of the next frame.
/// </summary>
public sealed partial class InputState
{
    /// <summary>How far a pointer may move during a tap.</summary>
    const float TapTolerance = 14;

    /// <summary>Two taps within this many seconds are a double click.</summary>
    internal const double DoubleClickTime = .4;

    /// <summary>How long and how near to the last place users tap again if nothing seems to have happened.</summary>
    const double RepeatedTapTime = 1;
    const float RepeatedTapDistance = 40;

    readonly Queue<Action<Scene>> waiting = new();
    readonly Dictionary<long, Touch> touches = [];
    readonly HashSet<Key> pressedKeys = [], heldKeys = [];
    Widget? hovered;
    Widget? focused;
    bool isMouseInWindow, mustUpdateHover;
    double lastInputAt;

    /// <summary>
    /// The last tap, and how many objects had entered the scene by then. The target is null if it has been detached.
    /// Until the end time, a tap within this radius is a repetition.
    /// </summary>
    (Widget? Target, long Arrivals, Vector2 Position, float Radius, double End) lastTap;

    sealed class Touch
    {
        public Widget? Target, Dragged, Before;
        public Vector2 Start, Last;
        public bool Pressed, WasAway, IsRepeatedTap;
    }

    /// <summary>
    /// Raised on the main thread when a widget begins to take text or its caret moves,
    /// and with null when no widget takes text any more.
    /// </summary>
    public event Action<Widget?>? TextTargetChanged;

    /// <summary>The widget that has the focus.</summary>
    public Widget? Focused => focused is { IsActive: true } ? focused : null;

    /// <summary>Whether the focus was moved by keyboard, so that it should be visible.</summary>
    public bool ShowsFocus { get; private set; }

    /// <summary>The position of the mouse in the scene, y up.</summary>
    public Vector2 Mouse { get; private set; }

    /// <summary>The position of the finger or mouse in the current event, in the scene, y up.</summary>
    public Vector2 Pointer { get; private set; }

    /// <summary>Whether there has been no input for a minute. Decorative motion then stops, to save energy.</summary>
    public bool IsUnattended => Clocks.UnscaledTime - lastInputAt > 60;

    internal bool IsBusy => waiting.Count > 0;

    /// <summary>Whether a key is held down.</summary>
    public bool IsHeld(Key key) => heldKeys.Contains(key);

    /// <summary>Whether a key was pressed in this frame.</summary>
    public bool IsPressed(Key key) => pressedKeys.Contains(key);

    /// <summary>Whether a finger or mouse button is pressing this widget or a descendant.</summary>
    public bool IsTouching(Widget widget) => touches.Values.Any(t => t.Pressed && IsWithin(t.Target, widget));

    /// <summary>Whether the mouse is over this widget or a descendant.</summary>
    public bool IsPointingAt(Widget widget) => IsWithin(hovered, widget);

    // ---- events from the window; positions are in the scene, y up

    public void PointerDown(Vector2 position, long pointer = 0) => waiting.Enqueue(s => HandlePointerDown(s, position, pointer));

    public void PointerMoved(Vector2 position, long pointer = 0, double? time = null) =>
        waiting.Enqueue(s => HandlePointerMoved(s, position, pointer, time ?? Clocks.UnscaledTime));

    public void PointerUp(Vector2 position, long pointer = 0) => waiting.Enqueue(s => HandlePointerUp(s, position, pointer));

    /// <summary>The system has cancelled a touch, for example for its own gesture. It doesn't count as a tap.</summary>
    public void PointerCancelled(long pointer) => waiting.Enqueue(_ => Cancel(pointer));

    /// <summary>The mouse has left the window.</summary>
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

    /// <summary>The window has lost the focus, so all keys and pointers count as released.</summary>
    public void ReleaseAll() => waiting.Enqueue(s =>
    {
        heldKeys.Clear();
        Focused?.EndComposing();
        foreach (var pointer in touches.Keys.ToArray())
            Cancel(pointer);
    });

    // ---- handling of events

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
        // Widgets may also have moved below a resting mouse.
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
        var touch = touches[pointer] = new Touch { Target = target, Before = Focused, Start = position, Last = position };
        if (IsRepeatedTap(position) && !CanGetRepeatedTap(target))
        {
            // It doesn't count as a tap, but the user can still scroll or draw.
            touch.IsRepeatedTap = true;
            return;
        }

        var newFocus = target;
        while (newFocus is { TakesFocus: false })
            newFocus = newFocus.Parent?.FindUp<Widget>();
        Focus(newFocus);

        touch.Pressed = true;
        target?.OnPress(true);
    }

    /// <summary>
    /// Ignores further taps at the place of the last tap for a second.
    /// Call this if the tap has brought other widgets to its place, or must not count twice.
    /// </summary>
    /// <param name="except">A widget that can be tapped again. If it is destroyed, no other widget replaces it.</param>
    public void IgnoreRepeatedTap(Widget? except = null) =>
        lastTap = (except, long.MaxValue, Pointer, RepeatedTapDistance, Clocks.UnscaledTime + RepeatedTapTime);

    bool IsRepeatedTap(Vector2 position) =>
        Clocks.UnscaledTime < lastTap.End && Vector2.Distance(position, lastTap.Position) < lastTap.Radius;

    /// <summary>
    /// Whether a widget may get the second click of a double click. Only the widget that got the first click may.
    /// If that widget is destroyed, a widget that was created after the first click may get it.
    /// </summary>
    bool CanGetRepeatedTap(Widget? target) =>
        target == lastTap.Target || lastTap.Target is { IsDestroyed: true } && target?.ArrivalNumber > lastTap.Arrivals;

    /// <summary>Updates the hovered widget only once for all mouse events, because there may be many in a frame.</summary>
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
        // A widget that has disappeared can't be dragged.
        while (dragged != null && !(dragged.IsActive && dragged.TakesDrag(direction)))
            dragged = dragged.Parent?.FindUp<Widget>();

        if (dragged == null)
        {
            // No widget takes the drag, so this is still a press while the pointer is over the target.
            // The pointer may leave and return.
            var isOver = !touch.IsRepeatedTap && Find(scene, position) == touch.Target;
            touch.WasAway |= !isOver;
            if (touch.Pressed != isOver)
            {
                touch.Pressed = isOver;
                touch.Target?.OnPress(isOver);
            }
            return;
        }

        // The user wants to scroll, not to type, so the focus returns to the previous widget.
        if (touch.Target is TextField && dragged != touch.Target)
            Focus(touch.Before);
        Drag(touch, dragged, step);
    }

    /// <summary>
    /// Turns a press on a widget into a drag before the pointer has moved. False if nothing presses the widget.
    /// </summary>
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
    /// Call this for a widget that is about to disappear. The widget and its descendants lose the focus
    /// and all touches, and the second click of a double click has no effect.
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
            dragged.OnDragEnd(new DragStep(
                position, position - touch.Last, position - touch.Start, pointer, Clocks.UnscaledTime));
        }
        else if (wasPressed && touch.Target is { IsActive: true } target)
        {
            lastTap = (target, scene.ArrivalCount, touch.Start, TapTolerance, Clocks.UnscaledTime + DoubleClickTime);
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

    /// <summary>Turns a touch into a drag, so that it is no tap any more.</summary>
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

    /// <summary>Logs exceptions, because this may be called outside of an event, where they wouldn't be caught.</summary>
    static void CallGuarded(Widget? widget, Action<Widget> action)
    {
        if (widget != null)
            Scene.CallGuarded(widget, action);
    }
}
