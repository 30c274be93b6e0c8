using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

public partial class TextField
{
    double lastPressAt = double.NegativeInfinity;
    int pressCount, pressedIndex;
    bool wasJustFocused;

    protected internal override bool TakesFocus => Touchable;
    protected internal override bool TakesText => !IgnoresInputMethod || !Platform.Current.Input.HasKeyboard();

    protected internal override SKRect CaretArea => SKRect.Create(
        caret.Position.X + (Size.X - caret.Thickness) / 2,
        Size.Y / 2 - caret.Position.Y - fontSize * .7f,
        caret.Thickness, fontSize * 1.4f);

    protected internal override void OnFocus(bool focused)
    {
        if (focused && Platform.Current.Input.ShowsFocus)
            editor.Select(0, Text.Length);
        wasJustFocused = focused;
        if (!focused)
        {
            EndComposing();
            editor.MoveTo(editor.Caret);
        }
        Update();
        FocusChanged?.Invoke(focused);
    }

    protected internal override void OnText(string text)
    {
        composedText = "";
        Insert(text);
    }

    void Insert(string text)
    {
        Edited(editor.Insert(text));
        if (editor.HasRefusedText)
            OnTextRefused();
    }

    /// <summary>Called when typed or pasted text was too long, or contained nothing that the field allows.</summary>
    protected virtual void OnTextRefused() { }

    protected internal override void OnComposition(string text, int caret)
    {
        if (text.Length == 0 && composedText.Length == 0)
            return;
        if (composedText.Length == 0 && editor.Start != editor.End)
            Edited(editor.Delete(editor.Caret));
        composedText = text;
        composedCaret = caret;
        Update(resized: true);
    }

    /// <summary>Inserts a composed text that the user hasn't confirmed yet, so that it isn't lost.</summary>
    protected internal override void EndComposing()
    {
        var text = composedText;
        DiscardComposition();
        if (text.Length > 0)
            OnText(text);
    }

    void DiscardComposition()
    {
        var text = composedText;
        composedText = "";
        if (text.Length > 0)
            Platform.Current.Input.EndComposition(text);
    }

    void Edited(bool changed)
    {
        Update(resized: true);
        if (changed)
            Changed?.Invoke(Text);
    }

    // ---- keys

    protected internal override bool OnKey(KeyPress key)
    {
        // While the user composes a text, the input method handles the keys.
        if (composedText.Length > 0)
            return true;
        if (!TakesText && key is { Character: not '\0', Control: false })
        {
            OnText(key.Character.ToString());
            return true;
        }

        var editing = editor;
        var leavesSelection = editing.Start != editing.End && !key.Shift && !key.Control;
        switch (key.Key)
        {
            case Key.Left when leavesSelection:
                MoveCaret(editing.Start, key);
                break;
            case Key.Right when leavesSelection:
                MoveCaret(editing.End, key);
                break;
            case Key.Left:
                MoveCaret(key.Control ? editing.PreviousWord(editing.Caret) : editing.Previous(editing.Caret), key);
                break;
            case Key.Right:
                MoveCaret(key.Control ? editing.NextWord(editing.Caret) : editing.Next(editing.Caret), key);
                break;
            case Key.Up or Key.Down when visibleLines == 1:
                MoveCaret(key.Key == Key.Up ? 0 : Text.Length, key);
                break;
            case Key.Up or Key.Down:
                MoveCaretByLines(key.Key == Key.Up ? -1 : 1, key);
                break;
            case Key.PageUp or Key.PageDown when visibleLines > 1:
                MoveCaretByLines(key.Key == Key.PageUp ? -visibleLines : visibleLines, key);
                break;
            case Key.Home or Key.End when key.Control:
                MoveCaret(key.Key == Key.Home ? 0 : Text.Length, key);
                break;
            case Key.Home or Key.End:
                var line = Flow.PositionOf(editing.Caret, AlignWidth, align).Y;
                var lineEnd = key.Key == Key.Home ? -1e6f : 1e6f;
                MoveCaret(Flow.IndexAt(new Vector2(lineEnd, line), AlignWidth, align), key);
                break;
            case Key.Backspace:
                Edited(editing.Delete(key.Control ? editing.PreviousWord(editing.Caret) : editing.Previous(editing.Caret)));
                break;
            case Key.Delete:
                Edited(editing.Delete(key.Control ? editing.NextWord(editing.Caret) : editing.Next(editing.Caret)));
                break;
            case Key.A when key.Control:
                SelectAll();
                break;
            case Key.C or Key.X when key.Control:
                if (editing.Start == editing.End)
                    break;
                Platform.Current.Clipboard.Text = editing.SelectedText;
                if (key.Key == Key.X)
                    Edited(editing.Delete(editing.Caret));
                break;
            case Key.V when key.Control:
                Insert(Platform.Current.Clipboard.Text);
                break;
            case Key.Z when key.Control && !key.Shift:
                Edited(editing.Undo());
                break;
            case Key.Y or Key.Z when key.Control:
                Edited(editing.Redo());
                break;
            case Key.Enter when Submits(key):
                if (key.Repeat)
                    break;
                if (Submitted != null)
                    Submitted(Text);
                else
                    Platform.Current.Input.FocusNextFieldOrNone(this);
                break;
            case Key.Enter:
                Insert("\n");
                break;
            case Key.Escape:
                Platform.Current.Input.Focus(null);
                // Escape first only ends the editing. In an empty field, the key is passed on, and also leaves the screen.
                return Text.Length > 0;
            case Key.Tab or Key.F1 or Key.F5 or Key.F11:
                return false;
        }
        return true;
    }

    /// <summary>Whether this Enter key submits the text. With Shift, it begins a new line if the field has several.</summary>
    bool Submits(KeyPress key)
    {
        if (key.Control)
            return true;
        return EnterSubmits && !(key.Shift && visibleLines > 1);
    }

    void MoveCaret(int index, KeyPress key)
    {
        editor.MoveTo(index, key.Shift);
        Update();
    }

    void MoveCaretByLines(int count, KeyPress key)
    {
        var textPosition = Flow.PositionOf(editor.Caret, AlignWidth, align);
        var targetY = textPosition.Y + count * LineHeight;
        var index = targetY < 0 ? 0
            : targetY > Flow.Size.Y ? Text.Length
            : Flow.IndexAt(textPosition with { Y = targetY }, AlignWidth, align);
        MoveCaret(index, key);
    }

    // ---- pointer

    int IndexAt(Vector2 world)
    {
        var localPoint = FromWorld(world);
        var textPosition = new Vector2(localPoint.X + Size.X / 2, Size.Y / 2 - localPoint.Y) - Origin;
        return Math.Min(Text.Length, Flow.IndexAt(textPosition, AlignWidth, align));
    }

    protected internal override void OnPress(bool down)
    {
        base.OnPress(down);
        if (!down)
            return;
        EndComposing();

        var index = IndexAt(Platform.Current.Input.Pointer);
        pressCount = Clocks.UnscaledTime - lastPressAt < InputState.DoubleClickTime && index == pressedIndex ? pressCount + 1 : 1;
        lastPressAt = Clocks.UnscaledTime;
        pressedIndex = index;

        var marksSuggestion = Text == Suggestion && (wasJustFocused || pressCount == 2);
        if (pressCount > 2 || marksSuggestion)
            editor.Select(0, Text.Length);
        else if (pressCount == 2)
            editor.SelectWord(index);
        else
            editor.MoveTo(index);
        wasJustFocused = false;
        Update();
    }

    /// <summary>
    /// Drags along the line select text.
    /// Other drags do, too, in a field of several lines, unless a list around the field can scroll.
    /// </summary>
    protected internal override bool TakesDrag(DragAxes direction) =>
        base.TakesDrag(direction)
        || visibleLines > 1 && FindUp<ScrollView>() is not { Overflow: not DragAxes.None };

    protected internal override void OnDragStart(DragStep step)
    {
        editor.MoveTo(pressedIndex);
        OnDrag(step);
    }

    protected internal override void OnDrag(DragStep step)
    {
        editor.MoveTo(IndexAt(step.Position), select: true);
        Update();
        base.OnDrag(step);
    }

    protected internal override bool OnWheel(Vector2 notches)
    {
        if (visibleLines == 1 || Flow.Size.Y <= InnerSize.Y)
            return false;
        Redraw();
        scroll.Y -= notches.Y * LineHeight * 2;
        PlaceCaret(scrollsToCaret: false);
        return true;
    }
}
