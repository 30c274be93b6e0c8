using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// What players keep to themselves during a game, over the table and over their own card:
/// notes, marks, the record of the votes.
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

    /// <summary>The table can't be seen.</summary>
    public bool IsOpen => go_note.Active || go_record.Active;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout()
    {
        marker = new WolfPlayingComponent_Marker();
        note = new WolfPlayingComponent_Note(dialogs, marker) { Closed = () => go_note.Close() };
        record = new WolfPlayingComponent_Record(() => go_record.Close());
        return new HuedPanel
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

    /// <summary>Shows a screen's own dialogs over everything that lies on it, the player's card too.</summary>
    public void MoveToTop(params ReadOnlySpan<DialogPanel> screenDialogs)
    {
        foreach (var dialog in screenDialogs)
            dialogs.Add(dialog);
    }

    /// <summary>Reads what is stored for the room's game. Notes of an earlier one are forgotten.</summary>
    public void Load()
    {
        Close();
        // Who was away when the game began has not heard of it.
        var game = $"{user.room.ID} {user.room.roomStatus.round}";
        if (Preferences.GetString(GameKey) != game)
            ClearAll();
        Preferences.SetString(GameKey, game);
        user.wolf_marker.Load(user.room.ID);
        user.wolf_note.Load(user.room.ID);
    }

    /// <summary>A new game begins.</summary>
    public static void ClearAll()
    {
        user.wolf_marker.ClearAll();
        user.wolf_note.ClearAll();
    }

    public void OpenNotes()
    {
        // What is hidden has no place to scroll to.
        go_note.Open();
        note.Init();
    }

    public void OpenRecord()
    {
        record.Open();
        go_record.Open();
        Platform.Current.Prerenderer.HideUntilReady(go_record);
    }

    /// <summary>Lets the player mark somebody.</summary>
    /// <param name="seat">Where that player is shown.</param>
    public void OpenMarker(Widget seat, int pid) => marker.Open(seat, job => user.wolf_marker.Set(pid, job));

    /// <summary>Puts everything away.</summary>
    public void Close()
    {
        note.EndEditing();
        go_note.Close();
        go_record.Close();
        marker.Close();
    }

    /// <summary>Writes down what has happened, once.</summary>
    /// <param name="id">What it was, such as "hunter_3".</param>
    /// <param name="phrases">Players, and everything else as text.</param>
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

    sealed class HuedPanel : Panel, IHued
    {
        public Hue Hue => Curtain.HueBelow;
    }
}
