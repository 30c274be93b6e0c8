using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A sentence of the notebook on one line. If it is too long, all of it gets smaller.
/// While the sentence is edited, its parts can be dragged to other positions.
/// </summary>
sealed class NoteSentenceInstance : Widget
{
    const float Gap = 12, EditButtonWidth = 96;

    readonly List<NotePhraseInstance> phrases = [];
    readonly Dictionary<Widget, Vector2> positions = [];
    readonly Icon? ins_lock;
    readonly SurfaceLabel lbl_hint = new("Wolf_Playing_note_hint")
    {
        FontSize = Theme.H3, IsSecondary = true, Align = TextAlign.Left,
    };
    readonly IconButton btn_edit = new("pencil", ButtonKind.Soft, 64);

    public NoteSentenceInstance(NoteSentence sentence)
    {
        reference = sentence;
        if (sentence.locked)
            Add(ins_lock = new Icon("lock", 40) { Colour = Theme.Ink2 });
        foreach (var phrase in sentence.phrases)
            AddInstance(phrase);

        SetCanOpen(!sentence.locked);
        btn_edit.Tapped = Edit;
        Tapped = btn_edit.Btn.OnClick;
        Add(btn_edit);
        Add(lbl_hint);
    }

    public NoteSentence reference { get; }

    public required Action<NoteSentenceInstance> OnEdit { get; init; }

    /// <summary>Called after every change, so that no change is lost.</summary>
    public required Action OnChange { get; init; }

    public bool b_editting { get; private set; }

    public bool IsEmpty => reference.phrases.Count == 0;

    protected override bool IsDrawn => false;

    void Edit() => OnEdit(this);

    /// <summary>Sets whether a tap on the sentence or its pencil opens the sentence for editing.</summary>
    void SetCanOpen(bool canOpen) => btn_edit.Active = Touchable = canOpen;

    public void SetEdit(bool edit)
    {
        if (reference.locked)
            return;
        b_editting = edit;
        SetCanOpen(!edit);
        Relayout();
        foreach (var instance in phrases.ToArray())
            instance.SetEdit(edit);
    }

    /// <summary>Fades the sentence while another one is edited.</summary>
    public void HideOnEdit(bool hidden)
    {
        Alpha = hidden ? .4f : 1;
        SetCanOpen(!hidden && !reference.locked);
    }

    public void Add(NotePhraseType type, string content)
    {
        var phrase = new NotePhrase { type = type, content = content };
        reference.phrases.Add(phrase);
        AddInstance(phrase);
        OnChange();
    }

    /// <summary>Adds an empty text and lets the player type.</summary>
    public void AddCustom()
    {
        Add(NotePhraseType.Label, "");
        ((NotePhraseInstance_Label)phrases[^1]).SetEditText(true);
    }

    public void Remove(int index)
    {
        if (index < 0 || index >= phrases.Count)
            return;
        var removed = phrases[index];
        phrases.RemoveAt(index);
        reference.phrases.RemoveAt(index);
        positions.Remove(removed);
        removed.Destroy();
        OnChange();
    }

    public void Remove(NotePhraseInstance instance) => Remove(phrases.IndexOf(instance));

    public void RemoveLast() => Remove(phrases.Count - 1);

    void AddInstance(NotePhrase phrase)
    {
        NotePhraseInstance instance = phrase.type == NotePhraseType.Player
            ? new NotePhraseInstance_Player(phrase)
            : new NotePhraseInstance_Label(phrase) { OnChange = ReportChange, OnRemove = Remove };
        instance.Dragged = step => HandleDrag(instance, FromWorld(step.Position));
        phrases.Add(instance);
        Add(instance);
        instance.SetEdit(b_editting);

        void ReportChange() => OnChange();
    }

    /// <summary>
    /// Swaps the dragged part with the part under the pointer,
    /// as soon as the dragged part would then be under the pointer.
    /// If they were swapped earlier, a short and a long part would keep changing places.
    /// </summary>
    void HandleDrag(NotePhraseInstance moved, Vector2 pointer)
    {
        var movedIndex = phrases.IndexOf(moved);
        var otherIndex = phrases.FindIndex(instance => instance != moved && IsOverFarPart(instance));
        if (movedIndex < 0 || otherIndex < 0)
            return;

        (phrases[movedIndex], phrases[otherIndex]) = (phrases[otherIndex], moved);
        (reference.phrases[movedIndex], reference.phrases[otherIndex]) =
            (reference.phrases[otherIndex], reference.phrases[movedIndex]);
        Relayout();
        OnChange();

        bool IsOverFarPart(NotePhraseInstance instance)
        {
            var offset = (pointer - instance.Position) / instance.Zoom;
            var distance = phrases.IndexOf(instance) > movedIndex ? offset.X : -offset.X;
            return MathF.Abs(offset.Y) < instance.Size.Y / 2
                && distance < instance.Size.X / 2
                && distance > instance.Size.X / 2 - Math.Min(moved.Size.X, instance.Size.X);
        }
    }

    protected override void ArrangeChildren()
    {
        var sizes = phrases.ConvertAll(instance => instance.Measure());
        var lockWidth = ins_lock == null ? 0 : 40 + Gap;
        var scale = Math.Min(1, (Size.X - EditButtonWidth - lockWidth) / Math.Max(1, sizes.Sum(size => size.X + Gap)));

        var x = -Size.X / 2;
        if (ins_lock != null)
            PlaceChild(ins_lock, new Vector2(x + 20, 0), new Vector2(40));
        x += lockWidth;
        for (var i = 0; i < phrases.Count; i++)
        {
            phrases[i].Zoom = scale;
            var position = new Vector2(x + sizes[i].X * scale / 2, 0);
            PlaceChild(phrases[i], position, sizes[i]);
            if (positions.TryGetValue(phrases[i], out var previous) && previous != position && IsActive)
                Tween.Shift(phrases[i], previous - position, default, Motion.Quick).Play();
            positions[phrases[i]] = position;
            x += (sizes[i].X + Gap) * scale;
        }

        lbl_hint.Active = b_editting && IsEmpty;
        PlaceChild(lbl_hint, default, Size);
        PlaceChild(btn_edit, new Vector2(x + 40, 0), new Vector2(64));
    }
}
