using System.Globalization;
using System.Text;

namespace Frolix.Engine;

/// <summary>
/// The text of a text field, with its caret, selection and undo steps, but without any layout.
/// Positions are UTF-16 indices that never split a character.
/// </summary>
sealed class TextEditor
{
    const int MaxUndoSteps = 200;

    enum Change { None, Typing, Deleting, Other }

    readonly record struct Step(string Text, int Caret, int Anchor);

    readonly List<Step> undo = [], redo = [];
    Change lastChange;
    string text = "";

    /// <summary>Setting the text moves the caret to the end and clears the undo steps.</summary>
    public string Text
    {
        get => text;
        set
        {
            text = value;
            Caret = Anchor = value.Length;
            undo.Clear();
            redo.Clear();
            lastChange = Change.None;
        }
    }

    public int Caret { get; private set; }

    /// <summary>The other end of the selection. The same as <see cref="Caret"/> if nothing is selected.</summary>
    public int Anchor { get; private set; }

    public int Start => Math.Min(Caret, Anchor);
    public int End => Math.Max(Caret, Anchor);
    public string SelectedText => text[Start..End];

    /// <summary>The maximum length in UTF-16 units. 0 for no limit.</summary>
    public int MaxLength { get; set; }

    public bool IsMultiline { get; set; }

    /// <summary>Changes text that the user enters, before it is inserted.</summary>
    public Func<string, string>? Filter { get; set; }

    /// <summary>Moves the caret. With <paramref name="select"/>, the selection is extended to the new position.</summary>
    public void MoveTo(int index, bool select = false)
    {
        Caret = Math.Clamp(index, 0, text.Length);
        if (!select)
            Anchor = Caret;
        lastChange = Change.None;
    }

    public void Select(int from, int to)
    {
        MoveTo(from);
        MoveTo(to, select: true);
    }

    /// <summary>Whether the last inserted text was too long, or contained nothing that is allowed here.</summary>
    public bool HasRefusedText { get; private set; }

    /// <summary>Replaces the selection with as much of the text as is allowed. False if nothing changes.</summary>
    public bool Insert(string typed)
    {
        typed = Clean(typed);
        var allowed = Filter == null ? typed : Clean(Filter(typed));
        HasRefusedText = typed.Length > 0 && allowed.Length == 0;
        typed = allowed;
        if (MaxLength > 0)
            typed = Truncate(typed, Math.Max(0, MaxLength - (text.Length - (End - Start))));
        HasRefusedText |= typed.Length < allowed.Length;
        if (typed.Length == 0)
            return false;
        // The letters of a word are undone together. Spaces and pasted text are undone separately.
        var change = typed.Length <= 2 && !char.IsWhiteSpace(typed[0]) ? Change.Typing : Change.Other;
        Replace(Start, End, typed, change);
        return true;
    }

    /// <summary>Deletes the selection. If nothing is selected, deletes the text between the caret and this index.</summary>
    public bool Delete(int to)
    {
        var (start, end) = Start != End ? (Start, End) : (Math.Min(Caret, to), Math.Max(Caret, to));
        if (start == end)
            return false;
        var change = end - start <= 2 && Start == End ? Change.Deleting : Change.Other;
        Replace(start, end, "", change);
        return true;
    }

    void Replace(int start, int end, string with, Change change)
    {
        if (change == Change.Other || change != lastChange)
        {
            undo.Add(new Step(text, Caret, Anchor));
            if (undo.Count > MaxUndoSteps)
                undo.RemoveAt(0);
        }

        redo.Clear();
        text = string.Concat(text.AsSpan(0, start), with, text.AsSpan(end));
        Caret = Anchor = start + with.Length;
        lastChange = change;
    }

    public bool Undo() => RestoreStep(undo, redo);

    public bool Redo() => RestoreStep(redo, undo);

    bool RestoreStep(List<Step> from, List<Step> to)
    {
        if (from.Count == 0)
            return false;
        to.Add(new Step(text, Caret, Anchor));
        (text, Caret, Anchor) = from[^1];
        from.RemoveAt(from.Count - 1);
        lastChange = Change.None;
        return true;
    }

    /// <summary>The index of the next character. A character may consist of several code points.</summary>
    public int Next(int index) => index >= text.Length ? text.Length : index + StringInfo.GetNextTextElementLength(text, index);

    public int Previous(int index)
    {
        // Characters can only be separated from left to right, so the search begins at the last line break.
        var position = index < 2 ? 0 : text.LastIndexOf('\n', index - 2) + 1;
        while (position < index && Next(position) < index)
            position = Next(position);
        return Math.Min(position, index);
    }

    /// <summary>The end of the next word. Spaces before the word are skipped.</summary>
    public int NextWord(int index)
    {
        while (index < text.Length && char.IsWhiteSpace(text[index]))
            index++;
        var kind = index < text.Length ? CharacterKind(text[index]) : 0;
        while (index < text.Length && CharacterKind(text[index]) == kind)
            index++;
        return index;
    }

    /// <summary>The start of the previous word. Spaces after the word are skipped.</summary>
    public int PreviousWord(int index)
    {
        while (index > 0 && char.IsWhiteSpace(text[index - 1]))
            index--;
        var kind = index > 0 ? CharacterKind(text[index - 1]) : 0;
        while (index > 0 && CharacterKind(text[index - 1]) == kind)
            index--;
        return index;
    }

    /// <summary>Selects the word at this index, or the spaces or punctuation marks there.</summary>
    public void SelectWord(int index)
    {
        if (text.Length == 0)
            return;
        index = Math.Min(index, text.Length - 1);
        var kind = CharacterKind(text[index]);
        int start = index, end = index;
        while (start > 0 && CharacterKind(text[start - 1]) == kind)
            start--;
        while (end < text.Length && CharacterKind(text[end]) == kind)
            end++;
        Select(start, end);
    }

    static int CharacterKind(char c) =>
        char.IsWhiteSpace(c) ? 1
        : char.IsPunctuation(c) || char.IsSymbol(c) ? 2
        : c is >= '\u2E80' and < '\uD800' ? 3
        : 4;

    /// <summary>
    /// Removes characters that can't be shown.
    /// Tabs become spaces, and so do line breaks if the field has only one line.
    /// </summary>
    string Clean(string typed)
    {
        var clean = new StringBuilder();
        foreach (var rune in typed.ReplaceLineEndings("\n").EnumerateRunes())
        {
            if (rune.Value is '\n' or '\t')
                clean.Append(IsMultiline && rune.Value == '\n' ? '\n' : ' ');
            else if (!Rune.IsControl(rune) && rune != Rune.ReplacementChar)
                clean.Append(rune.ToString());
        }
        return clean.ToString();
    }

    /// <summary>The beginning of the text with as many whole characters as fit into this length.</summary>
    static string Truncate(string typed, int maxLength)
    {
        if (typed.Length <= maxLength)
            return typed;
        var length = 0;
        for (var next = 0; next <= maxLength; next += StringInfo.GetNextTextElementLength(typed, next))
            length = next;
        return typed[..length];
    }
}
