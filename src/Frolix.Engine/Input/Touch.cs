using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A pointer's move over a widget; distances are interface units, y up.
/// A fast pointer moves several times in a frame; each move is told.
/// </summary>
/// <param name="Position">Where the pointer is, in the scene.</param>
/// <param name="Delta">The move since the last call.</param>
/// <param name="Total">The move since the pointer went down.</param>
/// <param name="Pointer">0 is the mouse, others are fingers.</param>
/// <param name="Time">When it moved, in the seconds of <see cref="Clocks.UnscaledTime"/>.</param>
public readonly record struct DragStep(Vector2 Position, Vector2 Delta, Vector2 Total, long Pointer, double Time);

/// <summary>Directions in which a widget follows a drag.</summary>
[Flags]
public enum DragAxes { None = 0, Horizontal = 1, Vertical = 2, Both = 3 }

public partial class Widget
{
    /// <summary>Whether the pointer finds this widget; what lies under it is then covered.</summary>
    public bool Touchable { get; set; }

    /// <summary>Room around the widget in which a touch still counts.</summary>
    public Edges TouchMargin { get; set; }

    /// <summary>
    /// The directions in which a drag is for this widget.
    /// A drag that begins on a child and that the child does not take comes here too.
    /// </summary>
    public DragAxes DragDirections { get; set; }

    /// <summary>The pointer went down and up on the widget, without dragging.</summary>
    public Action? Tapped;

    /// <summary>The pointer went down on the widget (true), or up or away (false).</summary>
    public Action<bool>? Pressed;

    /// <summary>The pointer came over the widget or left it. Fingers do not hover.</summary>
    public Action<bool>? Hovered;

    public Action<DragStep>? DragStarted, Dragged, DragEnded;

    /// <summary>Whether a drag that begins in this direction is for the widget; by default <see cref="DragDirections"/> says so.</summary>
    protected internal virtual bool TakesDrag(DragAxes direction) => (DragDirections & direction) != 0;

    /// <summary>Whether touches stop at this widget instead of reaching its children, for now.</summary>
    protected internal virtual bool ShieldsChildren => false;

    protected internal virtual void OnTap() => Tapped?.Invoke();
    protected internal virtual void OnPress(bool down) => Pressed?.Invoke(down);
    protected internal virtual void OnHover(bool over) => Hovered?.Invoke(over);
    protected internal virtual void OnDragStart(DragStep step) => DragStarted?.Invoke(step);
    protected internal virtual void OnDrag(DragStep step) => Dragged?.Invoke(step);
    protected internal virtual void OnDragEnd(DragStep step) => DragEnded?.Invoke(step);

    /// <summary>The wheel turned by this many notches, up positive. True when the widget used it; otherwise its parent is asked.</summary>
    protected internal virtual bool OnWheel(Vector2 notches) => false;

    /// <summary>Whether the keyboard can reach the widget.</summary>
    protected internal virtual bool TakesFocus => false;

    /// <summary>The keyboard came to the widget or left it.</summary>
    protected internal virtual void OnFocus(bool focused) { }

    /// <summary>A key went down while the widget has the keyboard. True when it used the key.</summary>
    protected internal virtual bool OnKey(KeyPress key) => false;

    /// <summary>Text was typed.</summary>
    protected internal virtual void OnText(string text) { }

    /// <summary>The text being composed, before it is final, with the caret in it; empty when composing ended.</summary>
    protected internal virtual void OnComposition(string text, int caret) { }

    /// <summary>Something else begins while a text may be composed: it counts as typed.</summary>
    protected internal virtual void EndComposing() { }

    /// <summary>Whether typed text is wanted; the system then offers its input method at <see cref="CaretArea"/>.</summary>
    protected internal virtual bool TakesText => false;

    /// <summary>Where the text is being typed, in the widget's drawing space.</summary>
    protected internal virtual SKRect CaretArea => SKRect.Create(0, 0, size.X, size.Y);

    /// <summary>Whether a point, in drawing space, is on the widget.</summary>
    protected internal virtual bool Contains(Vector2 point) =>
        point.X >= -TouchMargin.Left
        && point.Y >= -TouchMargin.Top
        && point.X <= size.X + TouchMargin.Right
        && point.Y <= size.Y + TouchMargin.Bottom;
}

/// <summary>A key of the keyboard.</summary>
public enum Key
{
    None, Escape, Enter, Space, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp, PageDown,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    A, C, D, F, P, S, V, X, Y, Z, F1, F5, F11, Other,
}

/// <param name="Character">The letter, digit or mark on the key, for fields without an input method; 0 for none.</param>
public readonly record struct KeyPress(Key Key, bool Shift = false, bool Control = false, bool Repeat = false, char Character = '\0');
