using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>One of the players' own lists: a field for each word, and the Enter key leads from one to the next.</summary>
public sealed class Guess_EditComponent : GenericMenuViewComponent
{
    const float Side = 620;

    readonly InputField lbl_name = new("Guess_Edit_name_hint")
    {
        Name = "lbl_name",
        Anchor = Anchor.FillTop, Y = -64,
        MostLength = 40,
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

    /// <summary>The name before it was changed: it comes back when the field is left empty.</summary>
    string s_name = "";

    bool b_changed;

    /// <summary>Which of the lists; set before the screen shows.</summary>
    public int index { get; set; }

    List<string> l_list => list.l_list;

    IEnumerable<WordRow> Rows => grid.Children.OfType<WordRow>();

    protected override Widget Layout()
    {
        panel.Add(grid);
        grid.Add(btn_add);
        btn_add.Tapped = AddWord;

        lbl_name.Submitted = _ => Follow(-1);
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
            Top = new TopBar("game_charades") { Back = Back, Subtitle = { Key = "Guess_Edit_title" } },
            Content =
            [
                new PaperPanel
                {
                    Anchor = Anchor.FillLeft, Width = Side,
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
                            FontSize = Theme.Body, Colour = Theme.Ink2, Lines = 3,
                            Anchor = Anchor.FillBottom, Y = 120, Height = 150,
                        },
                        new SoftButton("Guess_Edit_btn_remove", "trash")
                        {
                            Name = "btn_remove",
                            Anchor = Anchor.FillBottom, Y = 8,
                            Tapped = () => Ask("Guess_Custom_remove_dialog", RemoveList),
                        },
                    ],
                },
                new PaperPanel
                {
                    Anchor = Anchor.Fill, Margin = new Edges(Side + Theme.PanelGap, 0, 0, 0), Padding = new(36, 32),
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
                        new Button(ButtonKind.Soft, "common_btn_cancel", back: true) { Tapped = () => go_remove.Close() },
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
            grid.Insert(i, MakeRow(word));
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
        DropEmpty();
        if (!b_changed)
            return;
        b_changed = false;
        user.guess.PostCustom();
    }

    void Changed()
    {
        b_changed = true;
        user.guess.SaveCustom();
    }

    /// <summary>Stores what is typed, as the window may be closed at any time. Without a name no list is found again.</summary>
    void Rename(string typed)
    {
        var name = typed.Trim() is { Length: > 0 } text ? text : s_name;
        if (name == list.s_name)
            return;
        list.s_name = name;
        Changed();
    }

    // ---- words

    WordRow MakeRow(string word)
    {
        var row = new WordRow(word);
        row.Field.Changed = text => Store(row, text);
        row.Field.Submitted = _ => Follow(Place(row));
        row.Field.FocusChanged = focused => Focused(row, focused);
        row.Bin.Tapped = () =>
        {
            if (row.Field.Text.Trim().Length == 0)
                RemoveWord(row);
            else
                Ask("Guess_Custom_remove_word", () => RemoveWord(row));
        };
        return row;
    }

    int Place(WordRow row) => grid.Children.TakeWhile(child => child != row).Count();

    void Store(WordRow row, string text)
    {
        var i = Place(row);
        if (i >= l_list.Count || l_list[i] == text)
            return;
        l_list[i] = text;
        Changed();
    }

    void AddWord()
    {
        // A line that is still empty will do.
        if (l_list.Count > 0 && l_list[^1].Trim().Length == 0)
        {
            Platform.Current.Input.Focus(Rows.Last().Field);
            return;
        }

        l_list.Add("");
        var row = MakeRow("");
        grid.Insert(l_list.Count - 1, row);
        Platform.Current.Input.Focus(row.Field);
    }

    /// <summary>Goes on from a line to the one below it.</summary>
    void Follow(int place)
    {
        if (place >= 0 && l_list[place].Trim().Length == 0)
            return;
        if (Rows.ElementAtOrDefault(place + 1) is { } next)
            Platform.Current.Input.Focus(next.Field);
        else
            AddWord();
    }

    void Focused(WordRow row, bool focused)
    {
        if (focused)
            panel.Reveal(row == Rows.Last() ? btn_add : row);
    }

    void RemoveWord(WordRow row)
    {
        l_list.RemoveAt(Place(row));
        row.Destroy();
        Changed();
    }

    void DropEmpty()
    {
        if (l_list.RemoveAll(word => word.Trim().Length == 0) > 0)
            Changed();
    }

    // ---- the whole list

    void Ask(string question, Action then)
    {
        go_remove.Key = question;
        btn_remove_yes.Tapped = () => go_remove.Close(then);
        go_remove.Active = true;
    }

    void RemoveList()
    {
        user.guess.l_custom.Remove(list);
        Changed();
        user.menu.RemoveViewOnTop();
    }

    /// <summary>A list without words isn't kept.</summary>
    void Back()
    {
        DropEmpty();
        if (l_list.Count == 0)
            RemoveList();
        else
            user.menu.RemoveViewOnTop();
    }

    /// <summary>A word, and the way to get rid of it.</summary>
    sealed class WordRow : Widget
    {
        const float BinSize = 72;

        public WordRow(string word)
        {
            Anchor = Anchor.FillMiddle;
            Height = 88;
            Add(Field = new InputField("Guess_Edit_word_hint") { Text = word, MostLength = 60 });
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
