using System.Numerics;

namespace Frolix.Engine;

public sealed partial class InputState
{
    /// <summary>Who gave the keyboard back to nobody; Tab goes on from there.</summary>
    Widget? lastFocused;

    /// <summary>Who gets the keyboard when nothing lies over it any more.</summary>
    Widget? covered;

    /// <summary>It was reached by keys, and no pointer has been used since: Enter presses it again.</summary>
    bool coveredByKeys;

    readonly List<KeyListener> listeners = [];
    bool isBack;

    /// <summary>What lay on top when "back" was asked for.</summary>
    Widget? asked;

    /// <summary>
    /// What a field has kept of a composition that the input method was told to forget.
    /// Some methods hand it in all the same.
    /// </summary>
    string kept = "";
    double keptAt;

    /// <summary>Seconds for which news of a composition that has ended may still be on the way.</summary>
    const double Late = .2;

    /// <summary>Whether there is a keyboard with keys. Without one the system shows its own, for whoever takes text.</summary>
    public Func<bool> HasKeyboard { get; set; } = static () => true;

    /// <summary>
    /// Whether "back" was asked for in this frame: Escape, or the mouse's back button.
    /// What it has closed at once has used it up.
    /// </summary>
    public bool BackPressed => isBack && asked is not { IsActive: false };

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
            covered = widget;
            coveredByKeys = byKeyboard;
            return;
        }

        // Who chooses something else meanwhile has finished there.
        if (widget != null && covered != null && !IsCovered(covered))
            covered = null;
        ShowsFocus = byKeyboard;
        if (widget == focused)
        {
            widget?.Redraw();
            return;
        }

        var before = focused;
        focused = widget;
        lastFocused = before;
        Tell(before, static w => w.OnFocus(false));
        before?.Redraw();
        if (focused != widget)
            return;
        Tell(widget, static w => w.OnFocus(true));
        widget?.Redraw();

        if (widget?.TakesText == true || before?.TakesText == true)
            TextWanted?.Invoke(widget?.TakesText == true ? widget : null);
    }

    /// <summary>The keyboard is never below what fills the window, and comes back when that has gone.</summary>
    void LiftFocus()
    {
        if (focused is { IsActive: false })
            Focus(null);
        if (focused != null && IsCovered(focused))
        {
            covered = focused;
            coveredByKeys = ShowsFocus;
            Focus(null);
        }
        else if (covered is { IsActive: false })
        {
            covered = null;
        }
        else if (covered != null && !IsCovered(covered))
        {
            // What was chosen on the cover may still be on its way out with it.
            var widget = covered;
            covered = null;
            if (widget.TakesFocus)
                Focus(widget, coveredByKeys);
        }
    }

    /// <summary>Tells the system's input method that the <see cref="Widget.CaretArea"/> has moved.</summary>
    public void CaretMoved(Widget widget)
    {
        if (widget == focused && widget.TakesText)
            TextWanted?.Invoke(widget);
    }

    public void KeyDown(KeyPress key) => waiting.Enqueue(s => Press(s, key));

    public void KeyUp(Key key) => waiting.Enqueue(_ => held.Remove(key));

    public void Back() => waiting.Enqueue(s =>
    {
        Focused?.EndComposing();
        GoBack(s);
    });

    /// <summary>Text from the keyboard or from an input method.</summary>
    public void Text(string text) => waiting.Enqueue(_ =>
    {
        var isLate = text == kept;
        kept = "";
        if (!isLate)
            Focused?.OnText(text);
    });

    /// <summary>The right button: puts what was copied into a field in which the user has written nothing yet.</summary>
    public void Paste(Vector2 at) => waiting.Enqueue(s =>
    {
        if (Find(s, at) is not TextField field || field.Shown.Length > 0 && field.Shown != field.Suggestion)
            return;
        Focus(field);
        field.SelectAll();
        field.OnKey(new KeyPress(Key.V, Control: true));
    });

    public void Composition(string text, int caret) => waiting.Enqueue(_ =>
    {
        if (text.Length > 0 && text == kept && Clocks.UnscaledTime - keptAt < Late)
            return;
        if (text.Length > 0)
            kept = "";
        Focused?.OnComposition(text, caret);
    });

    /// <summary>Has the system's input method forget what is being composed.</summary>
    /// <param name="text">What that was. Should it still be handed in, it is dropped.</param>
    public void EndComposition(string text)
    {
        kept = text;
        keptAt = Clocks.UnscaledTime;
        TextWanted?.Invoke(null);
        if (Focused is { TakesText: true } widget)
            TextWanted?.Invoke(widget);
    }

    void Press(Scene scene, KeyPress key)
    {
        if (!key.Repeat)
            down.Add(key.Key);
        held.Add(key.Key);
        kept = "";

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
                listener.Hear(key);
        }
    }

    void GoBack(Scene scene)
    {
        isBack = true;
        asked = FindCover(scene.Root);
    }

    /// <summary>
    /// Goes on from a field in a list to the next one there.
    /// From the last one, and elsewhere, the keyboard goes back to nobody.
    /// </summary>
    internal void EndField(TextField field)
    {
        var list = ListOf(field);
        var next = list == null
            ? null
            : InReadingOrder(list).Select(w => w.Widget).SkipWhile(w => w != field).Skip(1).OfType<TextField>().FirstOrDefault();
        if (next != null)
            list!.Reveal(next);
        Focus(next, byKeyboard: next != null);
    }

    static ScrollView? ListOf(Widget widget) => widget.Parent?.FindUp<ScrollView>();

    /// <summary>All that takes the keyboard, and where it is.</summary>
    static List<(Widget Widget, Vector2 At)> InReadingOrder(SceneObject root) =>
    [
        .. root.Tree()
            .OfType<Widget>()
            .Where(w => w.IsActive && w.TakesFocus && w.Touchable)
            .Select(w => (
                Widget: w,
                At: w.WorldPosition,
                Group: w.FindUp<ITabGroup>() is Widget group ? group.WorldPosition : w.WorldPosition))
            .OrderByDescending(w => Line(w.Group))
            .ThenBy(w => w.Group.X)
            .ThenByDescending(w => Line(w.At))
            .ThenBy(w => w.At.X)
            .Select(w => (w.Widget, w.At)),
    ];

    static float Line(Vector2 place) => MathF.Round(place.Y / 40);

    /// <summary>Goes to the next widget in reading order that a pointer could reach, if need be by scrolling.</summary>
    void MoveFocus(Scene scene, int direction)
    {
        var all = InReadingOrder(scene.Root);
        var at = all.FindIndex(w => w.Widget == (focused ?? lastFocused));
        if (focused == null && at >= 0 && !IsWithin(Find(scene, all[at].At), all[at].Widget))
            at = -1;
        if (at < 0 && direction < 0)
            at = 0;

        for (var tries = 0; tries < all.Count; tries++)
        {
            at = (at + direction + all.Count) % all.Count;
            var (widget, place) = all[at];
            var view = ListOf(widget);
            var isOut = view != null && !view.Shows(place);
            var (point, reached) = isOut ? (view!.ToWorld(view.ClipOffset), view) : (place, widget);
            if (!IsWithin(Find(scene, point), reached))
                continue;
            view?.Reveal(widget);
            Focus(widget, byKeyboard: true);
            return;
        }
    }
}
