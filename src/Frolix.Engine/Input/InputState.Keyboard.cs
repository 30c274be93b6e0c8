using System.Numerics;

namespace Frolix.Engine;

public sealed partial class InputState
{
    /// <summary>The widget that had the focus before. If no widget has the focus, Tab continues from here.</summary>
    Widget? lastFocused;

    /// <summary>The widget that gets the focus when nothing covers it any more.</summary>
    Widget? widgetToRefocus;

    /// <summary>
    /// Whether <see cref="widgetToRefocus"/> was focused by keyboard and no pointer has been used since.
    /// If so, Enter presses the widget when it has the focus again.
    /// </summary>
    bool refocusByKeyboard;

    readonly List<KeyListener> listeners = [];
    bool isBackPressed;

    /// <summary>The topmost touchable widget that filled the window when the user went back.</summary>
    Widget? coverAtBackPress;

    /// <summary>
    /// A composed text that a field has already inserted when the composition was ended.
    /// Some input methods send it again.
    /// </summary>
    string endedComposition = "";
    double compositionEndedAt;

    /// <summary>Seconds in which events may still arrive after a composition has ended.</summary>
    const double MaxCompositionDelay = .2;

    /// <summary>
    /// Whether there is a physical keyboard.
    /// Without one, the system shows a keyboard on the screen when a widget takes text.
    /// </summary>
    public Func<bool> HasKeyboard { get; set; } = static () => true;

    /// <summary>
    /// Whether the user has gone back in this frame, with Escape or the mouse's back button.
    /// False if this has already closed a dialog or screen.
    /// </summary>
    public bool BackPressed => isBackPressed && coverAtBackPress is not { IsActive: false };

    internal void Listen(KeyListener listener, bool on)
    {
        if (on)
            listeners.Add(listener);
        else
            listeners.Remove(listener);
    }

    /// <summary>
    /// Gives a widget the focus, or removes the focus with null.
    /// A covered widget gets the focus when nothing covers it any more.
    /// </summary>
    public void Focus(Widget? widget, bool byKeyboard = false)
    {
        if (widget is { IsActive: true } && IsCovered(widget))
        {
            widgetToRefocus = widget;
            refocusByKeyboard = byKeyboard;
            return;
        }

        // The user has chosen another widget, so the earlier one doesn't get the focus back.
        if (widget != null && widgetToRefocus != null && !IsCovered(widgetToRefocus))
            widgetToRefocus = null;
        ShowsFocus = byKeyboard;
        if (widget == focused)
        {
            widget?.Redraw();
            return;
        }

        var previous = focused;
        focused = widget;
        lastFocused = previous;
        CallGuarded(previous, static w => w.OnFocus(false));
        previous?.Redraw();
        if (focused != widget)
            return;
        CallGuarded(widget, static w => w.OnFocus(true));
        widget?.Redraw();

        if (widget?.TakesText == true || previous?.TakesText == true)
            TextTargetChanged?.Invoke(widget?.TakesText == true ? widget : null);
    }

    /// <summary>Removes the focus from a covered widget, and gives it back when nothing covers the widget any more.</summary>
    void UpdateFocus()
    {
        if (focused is { IsActive: false })
            Focus(null);
        if (focused != null && IsCovered(focused))
        {
            widgetToRefocus = focused;
            refocusByKeyboard = ShowsFocus;
            Focus(null);
        }
        else if (widgetToRefocus is { IsActive: false })
        {
            widgetToRefocus = null;
        }
        else if (widgetToRefocus != null && !IsCovered(widgetToRefocus))
        {
            // This also takes the focus from another widget, which may belong to a dialog that is just closing.
            var widget = widgetToRefocus;
            widgetToRefocus = null;
            if (widget.TakesFocus)
                Focus(widget, refocusByKeyboard);
        }
    }

    /// <summary>Tells the system's input method that <see cref="Widget.CaretArea"/> has moved.</summary>
    public void CaretMoved(Widget widget)
    {
        if (widget == focused && widget.TakesText)
            TextTargetChanged?.Invoke(widget);
    }

    public void KeyDown(KeyPress key) => waiting.Enqueue(s => HandleKeyDown(s, key));

    public void KeyUp(Key key) => waiting.Enqueue(_ => heldKeys.Remove(key));

    public void Back() => waiting.Enqueue(s =>
    {
        Focused?.EndComposing();
        GoBack(s);
    });

    /// <summary>Text from the keyboard or from an input method.</summary>
    public void TextTyped(string text) => waiting.Enqueue(_ =>
    {
        var isLate = text == endedComposition;
        endedComposition = "";
        if (!isLate)
            Focused?.OnText(text);
    });

    /// <summary>
    /// Handles the right mouse button: pastes into the text field under the pointer
    /// if the field is empty or only contains its suggestion.
    /// </summary>
    public void Paste(Vector2 position) => waiting.Enqueue(s =>
    {
        if (Find(s, position) is not TextField field || field.ShownText.Length > 0 && field.ShownText != field.Suggestion)
            return;
        Focus(field);
        field.SelectAll();
        field.OnKey(new KeyPress(Key.V, Control: true));
    });

    public void CompositionChanged(string text, int caret) => waiting.Enqueue(_ =>
    {
        if (text.Length > 0 && text == endedComposition && Clocks.UnscaledTime - compositionEndedAt < MaxCompositionDelay)
            return;
        if (text.Length > 0)
            endedComposition = "";
        Focused?.OnComposition(text, caret);
    });

    /// <summary>Tells the system's input method to discard the text that is being composed.</summary>
    /// <param name="text">The composed text. It is ignored if the input method still sends it.</param>
    public void EndComposition(string text)
    {
        endedComposition = text;
        compositionEndedAt = Clocks.UnscaledTime;
        TextTargetChanged?.Invoke(null);
        if (Focused is { TakesText: true } widget)
            TextTargetChanged?.Invoke(widget);
    }

    void HandleKeyDown(Scene scene, KeyPress key)
    {
        if (!key.Repeat)
            pressedKeys.Add(key.Key);
        heldKeys.Add(key.Key);
        endedComposition = "";

        if (Focused?.OnKey(key) == true)
            return;
        if (key.Key == Key.Escape && !key.Repeat)
        {
            GoBack(scene);
        }
        else if (key.Key == Key.Tab)
        {
            MoveFocus(scene, key.Shift ? -1 : 1);
        }
        else if (key.Key is Key.Enter or Key.Space && ShowsFocus && Focused is { } widget)
        {
            if (!key.Repeat)
                widget.OnTap();
        }
        else
        {
            foreach (var listener in listeners.Where(l => !IsCovered(l.Object)).ToArray())
                listener.HandleKeyPress(key);
        }
    }

    void GoBack(Scene scene)
    {
        isBackPressed = true;
        coverAtBackPress = FindCover(scene.Root);
    }

    /// <summary>Moves the focus to the next text field in the same list. If there is none, no widget has the focus.</summary>
    internal void FocusNextFieldOrNone(TextField field)
    {
        var list = ScrollViewAround(field);
        var next = list == null
            ? null
            : TabOrderOf(list).Select(w => w.Widget).SkipWhile(w => w != field).Skip(1).OfType<TextField>().FirstOrDefault();
        if (next != null)
            list!.Reveal(next);
        Focus(next, byKeyboard: next != null);
    }

    static ScrollView? ScrollViewAround(Widget widget) => widget.Parent?.FindUp<ScrollView>();

    /// <summary>All widgets that take the focus, in reading order, with their positions.</summary>
    static List<(Widget Widget, Vector2 At)> TabOrderOf(SceneObject root) =>
    [
        .. root.Tree()
            .OfType<Widget>()
            .Where(w => w.IsActive && w.TakesFocus && w.Touchable)
            .Select(w => (
                Widget: w,
                At: w.WorldPosition,
                Group: w.FindUp<ITabGroup>() is Widget group ? group.WorldPosition : w.WorldPosition))
            .OrderByDescending(w => LineAt(w.Group))
            .ThenBy(w => w.Group.X)
            .ThenByDescending(w => LineAt(w.At))
            .ThenBy(w => w.At.X)
            .Select(w => (w.Widget, w.At)),
    ];

    static float LineAt(Vector2 position) => MathF.Round(position.Y / 40);

    /// <summary>
    /// Moves the focus to the next widget in reading order that a pointer can reach, if necessary by scrolling.
    /// </summary>
    void MoveFocus(Scene scene, int direction)
    {
        var all = TabOrderOf(scene.Root);
        var index = all.FindIndex(w => w.Widget == (focused ?? lastFocused));
        if (focused == null && index >= 0 && !IsWithin(Find(scene, all[index].At), all[index].Widget))
            index = -1;
        if (index < 0 && direction < 0)
            index = 0;

        for (var tries = 0; tries < all.Count; tries++)
        {
            index = (index + direction + all.Count) % all.Count;
            var (widget, position) = all[index];
            var view = ScrollViewAround(widget);
            var isScrolledOut = view != null && !view.Shows(position);
            var (point, reached) = isScrolledOut ? (view!.ToWorld(view.ClipOffset), view) : (position, widget);
            if (!IsWithin(Find(scene, point), reached))
                continue;
            view?.Reveal(widget);
            Focus(widget, byKeyboard: true);
            return;
        }
    }
}
