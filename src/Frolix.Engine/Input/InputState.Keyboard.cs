using System.Numerics;

namespace Frolix.Engine;

public sealed partial class InputState
{
    /// <summary>Who gave the keyboard back to nobody; Tab goes on from there.</summary>
    Widget? lastFocused;

    /// <summary>Who gets the keyboard when nothing lies over it any more.</summary>
    Widget? widgetToRefocus;

    /// <summary>It was reached by keys, and no pointer has been used since: Enter presses it again.</summary>
    bool refocusByKeyboard;

    readonly List<KeyListener> listeners = [];
    bool isBackPressed;

    /// <summary>What lay on top when "back" was asked for.</summary>
    Widget? coverAtBackPress;

    /// <summary>
    /// What a field has kept of a composition that the input method was told to forget.
    /// Some methods hand it in all the same.
    /// </summary>
    string endedComposition = "";
    double compositionEndedAt;

    /// <summary>Seconds for which news of a composition that has ended may still be on the way.</summary>
    const double MaxCompositionDelay = .2;

    /// <summary>Whether there is a keyboard with keys. Without one the system shows its own, for whoever takes text.</summary>
    public Func<bool> HasKeyboard { get; set; } = static () => true;

    /// <summary>
    /// Whether "back" was asked for in this frame: Escape, or the mouse's back button.
    /// What it has closed at once has used it up.
    /// </summary>
    public bool BackPressed => isBackPressed && coverAtBackPress is not { IsActive: false };

    internal void Listen(KeyListener listener, bool on)
    {
        if (on)
            listeners.Add(listener);
        else
            listeners.Remove(listener);
    }

    /// <summary>Gives a widget the keyboard, once nothing covers it; null takes it from whoever has it.</summary>
    public void Focus(Widget? widget, bool byKeyboard = false)
    {
        if (widget is { IsActive: true } && IsCovered(widget))
        {
            widgetToRefocus = widget;
            refocusByKeyboard = byKeyboard;
            return;
        }

        // Who chooses something else meanwhile has finished there.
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

    /// <summary>The keyboard is never below what fills the window, and comes back when that has gone.</summary>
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
            // What was chosen on the cover may still be on its way out with it.
            var widget = widgetToRefocus;
            widgetToRefocus = null;
            if (widget.TakesFocus)
                Focus(widget, refocusByKeyboard);
        }
    }

    /// <summary>Tells the system's input method that the <see cref="Widget.CaretArea"/> has moved.</summary>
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

    /// <summary>The right button: puts what was copied into a field in which the user has written nothing yet.</summary>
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

    /// <summary>Has the system's input method forget what is being composed.</summary>
    /// <param name="text">What that was. Should it still be handed in, it is dropped.</param>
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

    /// <summary>
    /// Goes on from a field in a list to the next one there.
    /// From the last one, and elsewhere, the keyboard goes back to nobody.
    /// </summary>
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

    /// <summary>All that takes the keyboard, and where it is.</summary>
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

    /// <summary>Goes to the next widget in reading order that a pointer could reach, if need be by scrolling.</summary>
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
