using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>
/// The editor for one of the players' own lists.
/// It has a field for each word, and the Enter key leads to the next field.
/// </summary>
public sealed class Guess_EditComponent : GenericMenuViewComponent
{
    const float SidePanelWidth = 620;

    readonly InputField lbl_name = new("Guess_Edit_name_hint")
    {
        Name = "lbl_name",
        Anchor = Anchor.FillTop, Y = -64,
        MaxLength = 40,
    };
    readonly UIGrid grid = new()
    {
        Anchor = Anchor.FillTop,
        Columns = 2, Gap = Theme.TileGap, LineGap = Theme.Gap3, Margin = new Edges(12),
    };
    readonly ScrollView panel = new() { Padding = new Edges(0, 0, 0, 24), Margin = new Edges(-12, -12, -12, -24) };
    readonly SoftButton btn_add = new("Guess_Edit_btn_add", "plus") { Anchor = Anchor.FillMiddle, Name = "btn_add" };
    DialogPanel go_remove = null!;
    DangerButton btn_remove_yes = null!;

    GuessCustom list = new();

    /// <summary>The name before the change. It is restored if the field is left empty.</summary>
    string s_name = "";

    bool b_changed;

    /// <summary>The index of the list. It must be set before the screen is shown.</summary>
    public int index { get; set; }

    List<string> l_list => list.l_list;

    IEnumerable<WordRow> Rows => grid.Children.OfType<WordRow>();

    protected override Widget Layout()
    {
        panel.Add(grid);
        grid.Add(btn_add);
        btn_add.Tapped = AddWord;

        lbl_name.Submitted = _ => FocusNextRow(-1);
        lbl_name.Changed = Rename;
        lbl_name.FocusChanged = focused =>
        {
            if (focused)
                s_name = list.s_name;
            else
                lbl_name.Text = list.s_name;
        };

        return new StagePanel(Theme.Game("charades"))
        {
            Top = new TopBar("game_charades") { BackTapped = Back, Subtitle = { Key = "Guess_Edit_title" } },
            Content =
            [
                new PaperPanel
                {
                    Anchor = Anchor.FillLeft, Width = SidePanelWidth,
                    Children =
                    [
                        new Label("Guess_Edit_name_hint")
                        {
                            FontSize = Theme.Body, Colour = Theme.Ink2, Align = TextAlign.Left,
                            Anchor = Anchor.FillTop, Height = 48,
                        },
                        lbl_name,
                        new Sprite("category/custom") { Anchor = Anchor.FillTop, Y = -196, Height = 366 },
                        new Label("Guess_Edit_desc")
                        {
                            FontSize = Theme.Body, Colour = Theme.Ink2, MaxLines = 3,
                            Anchor = Anchor.FillBottom, Y = 120, Height = 150,
                        },
                        new SoftButton("Guess_Edit_btn_remove", "trash")
                        {
                            Name = "btn_remove",
                            Anchor = Anchor.FillBottom, Y = 8,
                            Tapped = () => AskToRemove("Guess_Custom_remove_dialog", RemoveList),
                        },
                    ],
                },
                new PaperPanel
                {
                    Anchor = Anchor.Fill, Margin = new Edges(SidePanelWidth + Theme.PanelGap, 0, 0, 0), Padding = new(36, 32),
                    Children = [panel],
                },
            ],
            Children =
            [
                go_remove = new DialogPanel
                {
                    Active = false,
                    Buttons =
                    [
                        new Button(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true) { Tapped = () => go_remove.Close() },
                        btn_remove_yes = new DangerButton("common_btn_delete", "trash") { Name = "btn_remove_yes" },
                    ],
                },
            ],
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        list = user.guess.l_custom[index];
        lbl_name.Text = list.s_name;
        go_remove.Active = false;

        foreach (var row in Rows.ToArray())
            row.Destroy();
        foreach (var (i, word) in l_list.Index())
            grid.Insert(i, CreateRow(word));
        JUtils.ResetScroll(panel);
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        if (l_list.Count == 0)
            AddWord();
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        RemoveEmptyWords();
        if (!b_changed)
            return;
        b_changed = false;
        user.guess.PostCustom();
    }

    void SaveChange()
    {
        b_changed = true;
        user.guess.SaveCustom();
    }

    /// <summary>
    /// Saves the name with every letter, because the window may be closed at any time.
    /// If the field is empty, the old name stays.
    /// </summary>
    void Rename(string typed)
    {
        var name = typed.Trim() is { Length: > 0 } text ? text : s_name;
        if (name == list.s_name)
            return;
        list.s_name = name;
        SaveChange();
    }

    // ---- words

    WordRow CreateRow(string word)
    {
        var row = new WordRow(word);
        row.Field.Changed = text => SaveWord(row, text);
        row.Field.Submitted = _ => FocusNextRow(IndexOf(row));
        row.Field.FocusChanged = focused => HandleFocus(row, focused);
        row.Bin.Tapped = () =>
        {
            if (row.Field.Text.Trim().Length == 0)
                RemoveWord(row);
            else
                AskToRemove("Guess_Custom_remove_word", () => RemoveWord(row));
        };
        return row;
    }

    int IndexOf(WordRow row) => grid.Children.TakeWhile(child => child != row).Count();

    void SaveWord(WordRow row, string text)
    {
        var i = IndexOf(row);
        if (i >= l_list.Count || l_list[i] == text)
            return;
        l_list[i] = text;
        SaveChange();
    }

    void AddWord()
    {
        // If the last row is still empty, it is used.
        if (l_list.Count > 0 && l_list[^1].Trim().Length == 0)
        {
            var lastField = Rows.Last().Field;
            Platform.Current.Input.Focus(lastField);
            Motion.Shake(lastField);
            return;
        }

        l_list.Add("");
        var row = CreateRow("");
        grid.Insert(l_list.Count - 1, row);
        Platform.Current.Input.Focus(row.Field);
    }

    /// <summary>
    /// Moves the focus to the row below this index. After the last row, adds another, or removes the last row if it is empty.
    /// </summary>
    void FocusNextRow(int index)
    {
        if (Rows.ElementAtOrDefault(index + 1) is { } next)
            Platform.Current.Input.Focus(next.Field);
        else if (index >= 0 && l_list[index].Trim().Length == 0)
            RemoveWord(Rows.Last());
        else
            AddWord();
    }

    void HandleFocus(WordRow row, bool focused)
    {
        if (focused)
            panel.Reveal(row == Rows.Last() ? btn_add : row);
    }

    void RemoveWord(WordRow row)
    {
        l_list.RemoveAt(IndexOf(row));
        row.Destroy();
        SaveChange();
    }

    void RemoveEmptyWords()
    {
        if (l_list.RemoveAll(word => word.Trim().Length == 0) > 0)
            SaveChange();
    }

    // ---- the whole list

    void AskToRemove(string question, Action onConfirm)
    {
        go_remove.Key = question;
        btn_remove_yes.Tapped = () => go_remove.Close(onConfirm);
        go_remove.Active = true;
    }

    void RemoveList()
    {
        user.guess.l_custom.Remove(list);
        SaveChange();
        user.menu.RemoveViewOnTop();
    }

    /// <summary>Leaves the editor. A list without words is deleted.</summary>
    void Back()
    {
        RemoveEmptyWords();
        if (l_list.Count == 0)
            RemoveList();
        else
            user.menu.RemoveViewOnTop();
    }

    /// <summary>A word and the button that removes it.</summary>
    sealed class WordRow : Widget
    {
        const float BinSize = 72;

        public WordRow(string word)
        {
            Anchor = Anchor.FillMiddle;
            Height = 88;
            Add(Field = new InputField("Guess_Edit_word_hint") { Text = word, MaxLength = 60 });
            Add(Bin = new IconButton("trash", ButtonKind.Soft, BinSize) { Name = "btn_remove_word" });
        }

        public InputField Field { get; }

        public IconButton Bin { get; }

        protected override void ArrangeChildren()
        {
            PlaceChild(Field, new(-(BinSize + Theme.Gap3) / 2, 0), new(Size.X - BinSize - Theme.Gap3, 84));
            PlaceChild(Bin, new((Size.X - BinSize) / 2, 0), new(BinSize));
        }
    }
}
