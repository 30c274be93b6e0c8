using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A sentence of the notebook on one line. What is too long gets smaller as a whole.
/// While it is being changed, its pieces can be carried past each other.
/// </summary>
sealed class NoteSentenceInstance : Widget
{
    const float Gap = 12, EditRoom = 96;

    readonly List<NotePhraseInstance> phrases = [];
    readonly Dictionary<Widget, Vector2> places = [];
    readonly Icon? ins_lock;
    readonly SurfaceLabel lbl_hint = new("Wolf_Playing_note_hint") { FontSize = Theme.H3, IsSecond = true, Align = TextAlign.Left };
    readonly IconButton btn_edit = new("pencil", ButtonKind.Soft, 64);

    public NoteSentenceInstance(NoteSentence sentence)
    {
        reference = sentence;
        if (sentence.locked)
            Add(ins_lock = new Icon("lock", 40) { Colour = Theme.Ink2 });
        foreach (var phrase in sentence.phrases)
            AddChip(phrase);

        btn_edit.Active = !sentence.locked;
        btn_edit.Tapped = Edit;
        Add(btn_edit);
        Add(lbl_hint);
    }

    public NoteSentence reference { get; }

    public required Action<NoteSentenceInstance> OnEdit { get; init; }

    /// <summary>Runs after every change, so that none is ever lost.</summary>
    public required Action OnChange { get; init; }

    public bool b_editting { get; private set; }

    public bool IsEmpty => reference.phrases.Count == 0;

    protected override bool IsDrawn => false;

    void Edit() => OnEdit(this);

    public void SetEdit(bool edit)
    {
        if (reference.locked)
            return;
        b_editting = edit;
        btn_edit.Active = !edit;
        Relayout();
        foreach (var chip in phrases.ToArray())
            chip.SetEdit(edit);
    }

    /// <summary>Another sentence is being changed.</summary>
    public void HideOnEdit(bool hidden)
    {
        Alpha = hidden ? .4f : 1;
        btn_edit.Active = !hidden && !reference.locked;
    }

    public void Add(NotePhraseType type, string content)
    {
        var phrase = new NotePhrase { type = type, content = content };
        reference.phrases.Add(phrase);
        AddChip(phrase);
        OnChange();
    }

    /// <summary>Adds a piece for the player to write.</summary>
    public void AddCustom()
    {
        Add(NotePhraseType.Label, "");
        ((NotePhraseInstance_Label)phrases[^1]).SetEditText(true);
    }

    public void Remove(int index)
    {
        if (index < 0 || index >= phrases.Count)
            return;
        var gone = phrases[index];
        phrases.RemoveAt(index);
        reference.phrases.RemoveAt(index);
        places.Remove(gone);
        gone.Destroy();
        OnChange();
    }

    public void Remove(NotePhraseInstance chip) => Remove(phrases.IndexOf(chip));

    public void RemoveLast() => Remove(phrases.Count - 1);

    void AddChip(NotePhrase phrase)
    {
        NotePhraseInstance chip = phrase.type == NotePhraseType.Player
            ? new NotePhraseInstance_Player(phrase)
            : new NotePhraseInstance_Label(phrase) { OnChange = Changed, OnRemove = Remove };
        chip.Dragged = step => Carry(chip, FromWorld(step.Position));
        phrases.Add(chip);
        Add(chip);
        chip.SetEdit(b_editting);

        void Changed() => OnChange();
    }

    /// <summary>
    /// A piece changes places with the one it is carried over, as soon as it would then lie under the pointer:
    /// nearer to it, a short one and a long one would take turns.
    /// </summary>
    void Carry(NotePhraseInstance moved, Vector2 pointer)
    {
        var a = phrases.IndexOf(moved);
        var b = phrases.FindIndex(chip => chip != moved && IsOverFarPart(chip));
        if (a < 0 || b < 0)
            return;

        (phrases[a], phrases[b]) = (phrases[b], moved);
        (reference.phrases[a], reference.phrases[b]) = (reference.phrases[b], reference.phrases[a]);
        Relayout();
        OnChange();

        bool IsOverFarPart(NotePhraseInstance chip)
        {
            var from = (pointer - chip.Position) / chip.Zoom;
            var far = phrases.IndexOf(chip) > a ? from.X : -from.X;
            return MathF.Abs(from.Y) < chip.Size.Y / 2
                && far < chip.Size.X / 2
                && far > chip.Size.X / 2 - Math.Min(moved.Size.X, chip.Size.X);
        }
    }

    protected override void ArrangeChildren()
    {
        var sizes = phrases.ConvertAll(chip => chip.Measure());
        var start = ins_lock == null ? 0 : 40 + Gap;
        var scale = Math.Min(1, (Size.X - EditRoom - start) / Math.Max(1, sizes.Sum(size => size.X + Gap)));

        var x = -Size.X / 2;
        if (ins_lock != null)
            PlaceChild(ins_lock, new Vector2(x + 20, 0), new Vector2(40));
        x += start;
        for (var i = 0; i < phrases.Count; i++)
        {
            phrases[i].Zoom = scale;
            var at = new Vector2(x + sizes[i].X * scale / 2, 0);
            PlaceChild(phrases[i], at, sizes[i]);
            if (places.TryGetValue(phrases[i], out var before) && before != at && IsActive)
                Tween.Shift(phrases[i], before - at, default, Motion.Quick).Play();
            places[phrases[i]] = at;
            x += (sizes[i].X + Gap) * scale;
        }

        lbl_hint.Active = b_editting && IsEmpty;
        PlaceChild(lbl_hint, default, Size);
        PlaceChild(btn_edit, new Vector2(x + 40, 0), new Vector2(64));
    }
}
