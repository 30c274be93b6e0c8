using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The player's private notes during a game: sentences, guessed roles, and a record of the votes.
/// They open above the table and above the player's own card.
/// </summary>
public sealed class WolfNotebook : GenericMenuViewComponent
{
    const string GameKey = "wolf_note_game";

    readonly Panel dialogs = new();
    Curtain go_note = null!, go_record = null!;
    WolfPlayingComponent_Note note = null!;
    WolfPlayingComponent_Record record = null!;
    WolfPlayingComponent_Marker marker = null!;

    public static WolfNotebook Instance => user.menu.Layer<WolfNotebook>();

    /// <summary>Whether the notebook covers the table.</summary>
    public bool IsOpen => go_note.Active || go_record.Active;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout()
    {
        marker = new WolfPlayingComponent_Marker();
        note = new WolfPlayingComponent_Note(dialogs, marker) { Closed = () => go_note.Close() };
        record = new WolfPlayingComponent_Record(() => go_record.Close());
        return new NotebookPanel
        {
            Children =
            [
                go_note = CreateSheet(note, note.Leave),
                go_record = CreateSheet(record, () => go_record.Close()),
                marker,
                dialogs,
            ],
        };

        static Curtain CreateSheet(Widget content, Action close) => new()
        {
            Active = false,
            TopMargin = Theme.ContentTop,
            TappedOutside = close,
            Content = [content],
        };
    }

    /// <summary>Moves dialogs of a screen above everything else, even above the player's card.</summary>
    public void MoveToTop(params ReadOnlySpan<DialogPanel> screenDialogs)
    {
        foreach (var dialog in screenDialogs)
            dialogs.Add(dialog);
    }

    /// <summary>Loads the stored notes of the current game. Notes of an earlier game are deleted.</summary>
    public void Load()
    {
        Close();
        // A device that was offline at the start of the game hasn't deleted the old notes yet.
        var game = $"{user.room.ID} {user.room.roomStatus.round}";
        if (Preferences.GetString(GameKey) != game)
            ClearAll();
        Preferences.SetString(GameKey, game);
        user.wolf_marker.Load(user.room.ID);
        user.wolf_note.Load(user.room.ID);
    }

    /// <summary>Deletes all notes, for a new game.</summary>
    public static void ClearAll()
    {
        user.wolf_marker.ClearAll();
        user.wolf_note.ClearAll();
    }

    public void OpenNotes()
    {
        // A scroll view can scroll only while it is visible.
        go_note.Open();
        note.Init();
    }

    public void OpenRecord()
    {
        record.Open();
        go_record.Open();
        Platform.Current.Prerenderer.HideUntilReady(go_record);
    }

    /// <summary>Lets the player guess the role of another player.</summary>
    /// <param name="seat">The widget beside which the roles are offered.</param>
    public void OpenMarker(Widget seat, int pid) => marker.Open(seat, job => user.wolf_marker.Set(pid, job));

    /// <summary>Closes all parts of the notebook.</summary>
    public void Close()
    {
        note.EndEditing();
        go_note.Close();
        go_record.Close();
        marker.Close();
    }

    /// <summary>Adds a sentence about an event. Does nothing if the notes already have it.</summary>
    /// <param name="id">The event, such as "hunter_3".</param>
    /// <param name="phrases">Players, and other values that are shown as text.</param>
    public void AddLockedSentence(string id, params ReadOnlySpan<object> phrases)
    {
        if (user.wolf_note.phrases.Exists(sentence => sentence.id == id))
            return;

        var sentence = new NoteSentence { id = id, locked = true };
        foreach (var phrase in phrases)
        {
            sentence.phrases.Add(phrase is Wolf.Player player
                ? new() { type = NotePhraseType.Player, content = player.uid }
                : new() { type = NotePhraseType.Label, content = $"{phrase}" });
        }

        user.wolf_note.phrases.Add(sentence);
        user.wolf_note.Save();
        if (go_note.Active)
            note.ShowNew(sentence);
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (go_note.Active)
            note.Step();
        if (go_record.Active)
            record.Step();
    }

    sealed class NotebookPanel : Panel, IHued
    {
        public Hue Hue => Curtain.HueBelow;
    }
}
