using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The words for sentences, in two rows that scroll horizontally:
/// recent words, suggestions, and words that the player has added. Each list has a tab.
/// </summary>
sealed class WordStrip : Widget
{
    const int HistoryIndex = 0, CustomIndex = WolfNoteEditorData.CategoryCount + 1, MaxHistoryWords = 10;
    const float TabHeight = 68, WordHeight = 72, Gap = Theme.Gap2;

    readonly WolfNoteEditorData words;
    readonly Segments tabs = new([.. Enumerable.Range(0, CustomIndex + 1).Select(i => $"wolf_editor_divider_{i}")])
    {
        Anchor = Anchor.FillTop, Height = TabHeight,
    };
    readonly ScrollView panel_words = new() { Axes = DragAxes.Horizontal, Margin = new Edges(0, TabHeight + Gap, 0, 0) };
    readonly Row table_cats = new() { Anchor = Anchor.Left, Gap = 64 };
    readonly Dictionary<int, Column> d_cats = [];

    public WordStrip(WolfNoteEditorData words)
    {
        this.words = words;
        Height = TabHeight + 3 * Gap + 2 * WordHeight;
        panel_words.Add(table_cats);
        tabs.Changed = i => ShowCategory(i, false);
        Add(tabs);
        Add(panel_words);
    }

    /// <summary>Called with the word that was tapped.</summary>
    public required Action<string> Picked { get; init; }

    /// <summary>Called when the player wants to add a word.</summary>
    public required Action AddTapped { get; init; }

    /// <summary>Builds all lists and scrolls to the first suggestions.</summary>
    public void Init()
    {
        table_cats.Clear();
        d_cats.Clear();
        for (var i = HistoryIndex; i <= CustomIndex; i++)
        {
            d_cats[i] = new Column { Align = 0, Gap = Gap, Name = $"words {i}" };
            table_cats.Add(d_cats[i]);
            FillCategory(i);
        }
        ShowCategory(1, true);
    }

    /// <summary>
    /// Updates the lists after a change. The visible words stay in place, even if the lists before them grow.
    /// </summary>
    public void Refresh()
    {
        Scene!.Layout();
        var previousPosition = d_cats[1].WorldPosition;
        var offset = panel_words.ClipOffset;
        FillCategory(HistoryIndex);
        FillCategory(CustomIndex);
        Scene.Layout();
        if (tabs.Selected != HistoryIndex)
            panel_words.ScrollTo(offset + new Vector2(d_cats[1].WorldPosition.X - previousPosition.X, 0) / WorldScale, animated: false);
    }

    /// <summary>Adds a word of the player and scrolls to it.</summary>
    public void Add(string word)
    {
        words.AddToCustom(word);
        Refresh();
        if (d_cats[CustomIndex].Tree().OfType<Button>().FirstOrDefault(button => button.Label.Text == word) is { } added)
            // The margin keeps the button for the next word visible.
            panel_words.Reveal(added, margin: 320);
    }

    float WorldScale => Size.X <= 0 ? 1 : (ToWorld(new(1, 0)) - ToWorld(default)).Length();

    void FillCategory(int category)
    {
        IEnumerable<string> list = category switch
        {
            HistoryIndex => words.l_phrase_history.Take(MaxHistoryWords),
            CustomIndex => words.l_phrase_cat_custom,
            _ => words.l_phrase_cats[category - 1],
        };
        List<Widget> buttons =
        [
            .. list.Select(word => category == CustomIndex ? (Widget)CreateOwnWordButton(word) : CreateWordButton(word)),
        ];
        if (category == CustomIndex)
        {
            buttons.Add(new Button(ButtonKind.Soft, "Wolf_Playing_note_btn_phrase", "plus")
            {
                Height = WordHeight,
                Tapped = () => AddTapped(),
            });
        }

        var column = d_cats[category];
        column.Clear();
        column.Active = buttons.Count > 0;
        // The words alternate between the rows, so the first words are close together.
        column.Add(new Row { Gap = Gap, Children = [.. buttons.Where((_, i) => i % 2 == 0)] });
        column.Add(new Row { Gap = Gap, Height = WordHeight, Children = [.. buttons.Where((_, i) => i % 2 == 1)] });
    }

    Button CreateWordButton(string word) =>
        new(ButtonKind.Paper) { Height = WordHeight, Text = word, Tapped = () => Picked(word) };

    Row CreateOwnWordButton(string word) => new()
    {
        Gap = 4,
        Children =
        [
            CreateWordButton(word),
            new IconButton("close", ButtonKind.Paper, 56)
            {
                Tapped = () =>
                {
                    words.RemoveCustom(word);
                    Refresh();
                },
            },
        ],
    };

    void ShowCategory(int category, bool immediately)
    {
        tabs.Selected = category;
        Scene?.Layout();
        if (Scene != null && d_cats[category].Active)
            panel_words.ScrollTo(ScrollOffsetOf(category), !immediately);
    }

    /// <summary>The scroll offset at which the list begins at the left edge.</summary>
    Vector2 ScrollOffsetOf(int category) =>
        new(panel_words.FromWorld(d_cats[category].WorldPosition).X + (panel_words.Size.X - d_cats[category].Size.X) / 2, 0);

    protected override bool IsDrawn => false;

    /// <summary>Selects the tab of the list at the left edge, unless the view is still scrolling to another list.</summary>
    public void UpdateSelectedTab()
    {
        if (panel_words.Get<PanelSpring>() is { Enabled: true })
            return;
        var edge = panel_words.ClipOffset.X - panel_words.Size.X / 2 + 200;
        foreach (var (category, column) in d_cats)
            if (column.Active && panel_words.FromWorld(column.WorldPosition).X - column.Size.X / 2 < edge)
                tabs.Selected = category;
    }
}
