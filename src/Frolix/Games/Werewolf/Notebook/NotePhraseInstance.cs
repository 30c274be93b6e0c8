using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>A part of a sentence. The player can drag it to another position or into the bin.</summary>
abstract class NotePhraseInstance : DragItem
{
    public const float FontSize = Theme.H3, PhraseHeight = FontSize * 1.62f;

    protected NotePhraseInstance(NotePhrase phrase)
    {
        reference = phrase;
        Height = PhraseHeight;
        CanPickUp = () => IsBeingEdited && !IsTyping;
    }

    public NotePhrase reference { get; }

    /// <summary>Whether the sentence is being edited.</summary>
    public bool IsBeingEdited { get; private set; }

    public virtual bool IsTyping => false;

    public virtual void SetEdit(bool edit) => Touchable = IsBeingEdited = edit;
}

sealed class NotePhraseInstance_Player : NotePhraseInstance
{
    readonly PlayerTag tag;

    public NotePhraseInstance_Player(NotePhrase phrase) : base(phrase)
    {
        var seat = Math.Max(0, user.room.PID(phrase.content));
        Add(tag = new PlayerTag(user.room.Player(phrase.content).Face(seat), FontSize) { Anchor = Anchor.Fill });
    }

    protected override bool IsDrawn => false;

    protected override Vector2 MeasureContent() => tag.Measure();
}

/// <summary>Some words. The player can edit them after a tap.</summary>
sealed class NotePhraseInstance_Label : NotePhraseInstance
{
    const float TextPadding = 24;
    readonly Label lbl = new() { FontSize = FontSize, Colour = Theme.Ink };
    TextField? input;
    bool pressEndedTyping;

    public NotePhraseInstance_Label(NotePhrase phrase) : base(phrase)
    {
        lbl.Text = phrase.content;
        Add(lbl);
        Tapped = () =>
        {
            if (IsBeingEdited && !pressEndedTyping)
                SetEditText(true);
        };
    }

    /// <summary>Called when the words have changed.</summary>
    public required Action OnChange { get; init; }

    /// <summary>Called when the player has stopped typing and the text is empty.</summary>
    public required Action<NotePhraseInstance> OnRemove { get; init; }

    public override bool IsTyping => input != null;

    protected override void OnPress(bool down)
    {
        base.OnPress(down);
        if (down)
            pressEndedTyping = user.wolf_note.TypingEndedAt == Clocks.UnscaledTime;
    }

    public override void SetEdit(bool edit)
    {
        base.SetEdit(edit);
        if (!edit)
            SetEditText(false);
    }

    public void SetEditText(bool on)
    {
        if (on == IsTyping)
            return;
        lbl.Active = !on;
        if (!on)
        {
            var field = input!;
            input = null;
            field.Destroy();
            Relayout();
            if (reference.content.Length == 0)
                OnRemove(this);
            return;
        }

        Add(input = new TextField
        {
            FontSize = FontSize, Colour = Theme.Ink, CaretColour = Theme.Red,
            Text = reference.content, MaxLength = 60,
            Changed = SetText,
            Submitted = _ => SetEditText(false),
        });
        input.FocusChanged = focused =>
        {
            if (focused)
                return;
            user.wolf_note.TypingEndedAt = Clocks.UnscaledTime;
            SetEditText(false);
        };
        input.Focus();
    }

    void SetText(string text)
    {
        lbl.Text = reference.content = text;
        Relayout();
        OnChange();
    }

    protected override Vector2 MeasureContent() =>
        new(Math.Max(PhraseHeight, (input?.Measure().X ?? lbl.TextWidth) + 2 * TextPadding), PhraseHeight);

    protected override void ArrangeChildren()
    {
        PlaceChild(lbl, default, Size - new Vector2(TextPadding, 0));
        if (input != null)
            PlaceChild(input, default, Size - new Vector2(2 * TextPadding, 0));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Size.Y * .32f, IsTyping ? SKColors.White : Theme.Paper2);
        if (IsTyping)
            p.Frame(2, 2, Size.X - 4, Size.Y - 4, Size.Y * .3f, Theme.Ink, 4);
    }
}
