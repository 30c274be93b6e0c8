using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>Edits a sentence in the lower part of the notebook. The player adds players and words by tapping them.</summary>
sealed class NoteSentenceEditor : Box
{
    const float ContentPadding = 24;

    readonly WolfNoteEditorData words = new();
    readonly NoteFacePicker grid_player = new() { Anchor = Anchor.FillTop };
    readonly WordStrip wordStrip;
    readonly DialogPanel go_add_phrase;
    readonly InputField lbl_add_phrase = new() { MaxLength = 30 };
    readonly Box go_trash;
    NoteSentenceInstance? sentence;

    /// <param name="dialogs">The parent of dialogs that cover everything.</param>
    public NoteSentenceEditor(Widget dialogs)
    {
        Anchor = Anchor.FillBottom;
        Radius = Theme.FieldRadius;
        Touchable = true;
        Active = false;

        wordStrip = new WordStrip(words) { Anchor = Anchor.FillBottom, Picked = AddPhrase, AddTapped = AskForWord };
        Height = NoteFace.DefaultHeight + wordStrip.Height + 2 * ContentPadding + Theme.Gap3;
        Add(new Panel
        {
            Margin = new Edges(ContentPadding),
            Children =
            [
                new Panel
                {
                    Anchor = Anchor.FillTop, Height = NoteFace.DefaultHeight, Margin = new Edges(0, 0, 560, 0),
                    Children = [grid_player],
                },
                new Row
                {
                    Anchor = Anchor.TopRight, Gap = Theme.Gap2, Y = -16,
                    Children =
                    [
                        // Far from the tick, because it deletes the whole note.
                        new IconButton("trash", ButtonKind.Paper, 84) { Tapped = Remove },
                        new Button(ButtonKind.Paper, "Wolf_Playing_note_btn_type", "pencil") { Tapped = () => sentence?.AddCustom() },
                        new IconButton("backspace", ButtonKind.Paper, 84) { Tapped = () => sentence?.RemoveLast() },
                        new IconButton("check", ButtonKind.Primary, 84, takesBackKey: true) { Tapped = Close },
                    ],
                },
                wordStrip,
            ],
        });

        Add(go_trash = new Box
        {
            Anchor = Anchor.Fill, Colour = Theme.RedTint, Radius = Theme.FieldRadius, Active = false,
            Children =
            [
                new Row
                {
                    Gap = Theme.Gap4,
                    Children =
                    [
                        new Icon("trash", 72) { Colour = Theme.RedDeep },
                        new Label("Wolf_Playing_note_trash") { FontSize = Theme.H3, Heavy = true, Colour = Theme.RedDeep },
                    ],
                },
            ],
            Components =
            [
                new DropTarget
                {
                    Filter = item => item is NotePhraseInstance,
                    Dropped = item => sentence?.Remove((NotePhraseInstance)item),
                    HidesPictureOnDrop = true,
                },
            ],
        });
        this.Tweens["both"] = [Tween.Shift(this, new(0, -Height), default), Tween.Fade(this, 0, 1, Motion.Quick)];

        go_add_phrase = new DialogPanel("Wolf_Playing_note_phrase_title")
        {
            Active = false,
            Extra = lbl_add_phrase,
            Buttons =
            [
                new Button(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true) { Tapped = () => go_add_phrase!.Close() },
                new PrimaryButton("common_btn_add") { Tapped = AcceptWord },
            ],
        };
        lbl_add_phrase.Anchor = Anchor.FillMiddle;
        lbl_add_phrase.Submitted = _ => AcceptWord();
        dialogs.Add(go_add_phrase);
    }

    /// <summary>Called when the player has finished the sentence. An empty sentence should be deleted.</summary>
    public required Action<NoteSentenceInstance> OnClose { get; init; }

    public bool b_opened => sentence != null;

    /// <summary>Loads the words in the current language.</summary>
    public void Init()
    {
        words.Load();
        sentence = null;
        Active = false;
        go_add_phrase.Active = false;
    }

    public void Open(NoteSentenceInstance widget)
    {
        sentence = widget;
        widget.SetEdit(true);
        this.Tweens.EnableAndPlay("both");
        grid_player.Init(face => sentence?.Add(NotePhraseType.Player, face.uid));
        wordStrip.Init();
    }

    public void Close()
    {
        go_add_phrase.Active = false;
        if (sentence is not { } closed)
            return;
        closed.SetEdit(false);
        sentence = null;
        this.Tweens.PlayAndDisable("both", false);
        OnClose(closed);
    }

    void Remove()
    {
        while (sentence is { IsEmpty: false })
            sentence.RemoveLast();
        Close();
    }

    void AddPhrase(string text)
    {
        if (sentence == null)
            return;
        sentence.Add(NotePhraseType.Label, text);
        words.AddToHistory(text);
        wordStrip.Refresh();
    }

    void AskForWord()
    {
        lbl_add_phrase.Text = "";
        go_add_phrase.Active = true;
        lbl_add_phrase.Focus();
    }

    void AcceptWord()
    {
        go_add_phrase.Close();
        wordStrip.Add(lbl_add_phrase.Text.Trim());
    }

    protected override void Draw(Painter painter)
    {
        Colour = Theme.HueOf(this).IsNight ? Colours.Mix(Theme.NightPaper, Theme.White, .12f) : Theme.Paper2;
        base.Draw(painter);
    }

    /// <summary>Called every frame while the notebook is open.</summary>
    public void Step()
    {
        if (!b_opened)
            return;
        wordStrip.UpdateSelectedTab();
        go_trash.Active = sentence!.Children.OfType<DragItem>().Any(instance => instance.IsCarried);
    }
}
