using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>
/// A movement of the pointer during a drag.
/// Distances are interface units, y up. There may be several movements in a frame.
/// </summary>
/// <param name="Position">The pointer's position in the scene.</param>
/// <param name="Delta">The movement since the pointer's previous position.</param>
/// <param name="Total">The movement since the pointer was pressed.</param>
/// <param name="Pointer">The pointer's number: 0 is the mouse, others are fingers.</param>
/// <param name="Time">The time of the movement, in seconds of <see cref="Clocks.UnscaledTime"/>.</param>
public readonly record struct DragStep(Vector2 Position, Vector2 Delta, Vector2 Total, long Pointer, double Time);

/// <summary>The directions in which a widget can be dragged.</summary>
[Flags]
public enum DragAxes { None = 0, Horizontal = 1, Vertical = 2, Both = 3 }

public partial class Widget
{
    /// <summary>Whether the widget receives touches. It then also covers the widgets below it.</summary>
    public bool Touchable { get; set; }

    /// <summary>The space around the widget in which touches also count.</summary>
    public Edges TouchMargin { get; set; }

    /// <summary>
    /// The directions in which the widget takes drags.
    /// This includes drags that begin on a child, if the child doesn't take them.
    /// </summary>
    public DragAxes DragDirections { get; set; }

    /// <summary>Called when the pointer has been pressed and released on the widget without a drag.</summary>
    public Action? Tapped;

    /// <summary>
    /// Called with true when the pointer is pressed on the widget, and with false when it is released or moves away.
    /// </summary>
    public Action<bool>? Pressed;

    /// <summary>Called with true when the mouse moves over the widget, and with false when it leaves.</summary>
    public Action<bool>? Hovered;

    public Action<DragStep>? DragStarted, Dragged, DragEnded;

    /// <summary>
    /// Whether the widget takes a drag that begins in this direction.
    /// By default, this depends on <see cref="DragDirections"/>.
    /// </summary>
    protected internal virtual bool TakesDrag(DragAxes direction) => (DragDirections & direction) != 0;

    /// <summary>Whether the widget currently receives the touches for its children.</summary>
    protected internal virtual bool ShieldsChildren => false;

    protected internal virtual void OnTap() => Tapped?.Invoke();
    protected internal virtual void OnPress(bool down) => Pressed?.Invoke(down);
    protected internal virtual void OnHover(bool over) => Hovered?.Invoke(over);
    protected internal virtual void OnDragStart(DragStep step) => DragStarted?.Invoke(step);
    protected internal virtual void OnDrag(DragStep step) => Dragged?.Invoke(step);
    protected internal virtual void OnDragEnd(DragStep step) => DragEnded?.Invoke(step);

    /// <summary>
    /// Called when the wheel has turned by this many notches, up positive.
    /// True if the widget has used them. Otherwise its parent is called.
    /// </summary>
    protected internal virtual bool OnWheel(Vector2 notches) => false;

    /// <summary>Whether the widget can have the focus.</summary>
    protected internal virtual bool TakesFocus => false;

    /// <summary>Called with true when the widget gets the focus, and with false when it loses the focus.</summary>
    protected internal virtual void OnFocus(bool focused) { }

    /// <summary>Called when a key is pressed while the widget has the focus. True if the widget has used the key.</summary>
    protected internal virtual bool OnKey(KeyPress key) => false;

    /// <summary>Called when the user has typed a text.</summary>
    protected internal virtual void OnText(string text) { }

    /// <summary>
    /// Called when the text that the user is composing has changed, with the caret's index in it.
    /// Empty when the composition has ended.
    /// </summary>
    protected internal virtual void OnComposition(string text, int caret) { }

    /// <summary>
    /// Called when something else begins while the user may be composing a text.
    /// The composed text then counts as typed.
    /// </summary>
    protected internal virtual void EndComposing() { }

    /// <summary>
    /// Whether the widget takes text. The system then offers its input method next to <see cref="CaretArea"/>.
    /// </summary>
    protected internal virtual bool TakesText => false;

    /// <summary>The area in which the user is typing, in drawing space.</summary>
    protected internal virtual SKRect CaretArea => SKRect.Create(0, 0, size.X, size.Y);

    /// <summary>Whether a point in drawing space is on the widget.</summary>
    protected internal virtual bool Contains(Vector2 point) =>
        point.X >= -TouchMargin.Left
        && point.Y >= -TouchMargin.Top
        && point.X <= size.X + TouchMargin.Right
        && point.Y <= size.Y + TouchMargin.Bottom;
}

public enum Key
{
    None, Escape, Enter, Space, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp, PageDown,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    A, C, D, F, P, S, V, X, Y, Z, F1, F5, F11, Other,
}

/// <param name="Character">The letter, digit or mark on the key, for fields without an input method. 0 for none.</param>
public readonly record struct KeyPress(
    Key Key, bool Shift = false, bool Control = false, bool Repeat = false, char Character = '\0');
