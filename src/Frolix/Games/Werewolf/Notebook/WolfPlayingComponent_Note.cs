using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The player's notes about the game: sentences of the player, and events that the game adds.
/// The faces at the top filter the notes by player and show the guessed roles.
/// </summary>
sealed class WolfPlayingComponent_Note : PaperPanel
{
    const float FilterHeight = NoteFace.DefaultHeight + 20;

    readonly NoteFacePicker grid_filter = new() { Anchor = Anchor.FillTop, Margin = new Edges(230, 0, 100, 0) };
    readonly Segments btn_no_filter = new("Wolf_Playing_note_btn_all") { Anchor = Anchor.TopLeft, Width = 206, Y = -18 };
    readonly ScrollView scroll = new() { Margin = new Edges(0, FilterHeight, 0, 0) };
    readonly RuledPaper grid = new();
    readonly Row btn_add;
    readonly NoteSentenceEditor editor;
    readonly WolfPlayingComponent_Marker marker_picker;

    /// <summary>The sentence that is being edited.</summary>
    NoteSentenceInstance? editing;

    Vector2 lastSize;

    /// <summary>Whether the newest sentences are visible.</summary>
    bool isAtEnd;

    /// <summary>The user id of the player whose sentences are shown. Empty for all sentences.</summary>
    string s_filter = "";

    /// <param name="dialogs">The parent of dialogs that cover everything.</param>
    public WolfPlayingComponent_Note(Widget dialogs, WolfPlayingComponent_Marker marker_picker)
    {
        this.marker_picker = marker_picker;
        Anchor = Anchor.Fill;
        Touchable = true;

        btn_add = new Row
        {
            Justify = 0,
            Children = [new SoftButton("Wolf_Playing_note_btn_add", "plus") { Height = 72, Tapped = AddNewSentence }],
        };
        editor = new NoteSentenceEditor(dialogs) { OnClose = FinishEdit };
        btn_no_filter.Changed = _ => ApplyFilter("");

        grid.Add(btn_add);
        scroll.Add(grid);
        Add(scroll);
        Add(grid_filter);
        Add(btn_no_filter);
        Add(new IconButton("close", ButtonKind.Soft, takesBackKey: true) { Anchor = Anchor.TopRight, Tapped = Leave, Y = -6 });
        Add(editor);
    }

    /// <summary>Called when the player closes the notebook.</summary>
    public required Action Closed { get; init; }

    static WolfNoteData Notes => user.wolf_note;

    IEnumerable<NoteSentenceInstance> Instances => grid.Children.OfType<NoteSentenceInstance>();

    /// <summary>Shows the stored notes.</summary>
    public void Init()
    {
        editing = null;
        editor.Init();
        foreach (var sentence in Instances.ToArray())
            sentence.Destroy();
        foreach (var sentence in Notes.phrases)
            AddInstance(sentence);

        grid_filter.Init(HandleFaceTapped);
        ApplyFilter("");
        ScrollToBottom(animated: false);
    }

    /// <summary>Finishes the sentence that is being edited. If there is none, closes the notebook.</summary>
    public void Leave()
    {
        if (editor.b_opened)
            editor.Close();
        else
            Closed();
    }

    /// <summary>Finishes the sentence that is being edited, so that it is saved when the notebook closes.</summary>
    public void EndEditing() => editor.Close();

    /// <summary>Called every frame while the notebook is open.</summary>
    public void Step()
    {
        editor.Step();
        // The same sentences stay visible when the window changes its size.
        var visibleWidget = editing ?? (isAtEnd ? btn_add : (Widget?)null);
        if (lastSize != Size && visibleWidget != null)
            scroll.Reveal(visibleWidget, animated: false);
        lastSize = Size;
        isAtEnd = scroll.Shows(btn_add.WorldPosition);
    }

    NoteSentenceInstance AddInstance(NoteSentence sentence)
    {
        var line = new NoteSentenceInstance(sentence) { OnEdit = Edit, OnChange = Notes.Save };
        grid.Add(line);
        // The button for a new sentence is always last.
        grid.Add(btn_add);
        return line;
    }

    /// <summary>Shows a new sentence of the game. The stored notes must already contain it.</summary>
    public void ShowNew(NoteSentence sentence)
    {
        var line = AddInstance(sentence);
        line.Active = MatchesFilter(sentence);
        if (editing != null)
            line.HideOnEdit(true);
    }

    void AddNewSentence()
    {
        var sentence = new NoteSentence();
        if (s_filter.Length > 0)
            sentence.phrases.Add(new() { type = NotePhraseType.Player, content = s_filter });
        Notes.phrases.Add(sentence);
        Edit(AddInstance(sentence));
    }

    void Edit(NoteSentenceInstance line)
    {
        editing = line;
        foreach (var other in Instances)
            if (other != line)
                other.HideOnEdit(true);
        btn_add.Active = false;
        editor.Open(line);
        scroll.Margin = new Edges(0, FilterHeight, 0, editor.Height + Theme.Gap2);
        scroll.Reveal(line);
    }

    void FinishEdit(NoteSentenceInstance line)
    {
        editing = null;
        foreach (var other in Instances)
            other.HideOnEdit(false);
        btn_add.Active = true;
        scroll.Margin = new Edges(0, FilterHeight, 0, 0);

        if (line.IsEmpty)
        {
            Notes.phrases.Remove(line.reference);
            line.Destroy();
        }
        else if (!MatchesFilter(line.reference))
        {
            ApplyFilter("");
        }
        Notes.Save();
    }

    // ---- the filter

    bool MatchesFilter(NoteSentence sentence) => s_filter.Length == 0 || sentence.Mentions(s_filter);

    void HandleFaceTapped(NoteFace face)
    {
        if (face.uid != s_filter)
        {
            ApplyFilter(face.uid);
            return;
        }
        marker_picker.Open(face, job =>
        {
            user.wolf_marker.Set(face.pid, job);
            UpdateFilterIcon();
        });
    }

    void ApplyFilter(string uid)
    {
        s_filter = uid;
        foreach (var line in Instances)
            line.Active = line == editing || MatchesFilter(line.reference);
        UpdateFilterIcon();
        if (editing == null)
            ScrollToBottom(animated: true);
    }

    void UpdateFilterIcon()
    {
        btn_no_filter.Selected = s_filter.Length == 0 ? 0 : -1;
        foreach (var face in grid_filter.Faces)
        {
            face.IsChosen = face.uid == s_filter;
            face.SetMarker(user.wolf_marker.Get(face.pid), always: face.IsChosen);
        }
    }

    /// <summary>Players usually look for the newest sentences, which are at the bottom.</summary>
    void ScrollToBottom(bool animated)
    {
        if (Scene != null)
            scroll.Reveal(btn_add, animated);
    }
}
