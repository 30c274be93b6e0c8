using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

public enum NotePhraseType { Player, Label }

/// <summary>A piece of a sentence: a player, by the user's id, or some words.</summary>
public sealed class NotePhrase
{
    public NotePhraseType type;
    public string content = "";
}

public sealed class NoteSentence
{
    public List<NotePhrase> phrases = [];

    /// <summary>The game wrote it; it can't be changed.</summary>
    public bool locked;

    /// <summary>What happened, for sentences of the game: each is written once.</summary>
    public string id = "";

    public bool Mentions(string uid) => phrases.Exists(p => p.type == NotePhraseType.Player && p.content == uid);
}

/// <summary>The notes of a game.</summary>
public sealed class WolfNoteData() : RoomStorage<List<NoteSentence>>("wolf_note_")
{
    public static WolfNoteData Instance => FindService<WolfNoteData>();

    public List<NoteSentence> phrases => Data;

    /// <summary>When the player last stopped writing a phrase: the tap that did it must do no more.</summary>
    internal double TypingEndedAt { get; set; } = -1;

    /// <summary>Leaves out what was just being written when the app ended.</summary>
    public new void Load(string room)
    {
        base.Load(room);
        foreach (var sentence in phrases)
            sentence?.phrases?.RemoveAll(phrase => phrase is not { content.Length: > 0 });
        phrases.RemoveAll(sentence => sentence is not { phrases.Count: > 0 });
    }
}

/// <summary>What the player takes the others for, by their seats.</summary>
public sealed class WolfMarkerData() : RoomStorage<Dictionary<int, Wolf.JobID>>("wolf_marker_")
{
    public static WolfMarkerData Instance => FindService<WolfMarkerData>();

    public event Action? OnMarked;

    /// <summary>None for a seat that was never marked.</summary>
    public Wolf.JobID Get(int pid) => Data.GetValueOrDefault(pid, Wolf.JobID.none);

    public void Set(int pid, Wolf.JobID job)
    {
        Data[pid] = job;
        Save();
        OnMarked?.Invoke();
    }
}

/// <summary>The words that sentences are built from: ready ones, those used last, and the player's own.</summary>
public sealed class WolfNoteEditorData
{
    const string HistoryKey = "wolf_editor_history", CustomKey = "wolf_editor_custom";

    /// <summary>The number of ready lists.</summary>
    public const int CategoryCount = 4;

    /// <summary>The newest first.</summary>
    public List<string> l_phrase_history { get; private set; } = [];

    public List<string> l_phrase_cat_custom { get; private set; } = [];

    /// <summary>In the interface's language.</summary>
    public List<List<string>> l_phrase_cats { get; private set; } = [];

    public void Load()
    {
        l_phrase_history = user.data.ReadStored<List<string>>(HistoryKey) ?? [];
        l_phrase_cat_custom = user.data.ReadStored<List<string>>(CustomKey) ?? [];
        l_phrase_cats = [.. Enumerable.Range(1, CategoryCount).Select(i => Json.Read<List<string>>(user.loc($"wolf_editor_cat_{i}")) ?? [])];
    }

    void Save()
    {
        Preferences.SetString(HistoryKey, Json.Write(l_phrase_history));
        Preferences.SetString(CustomKey, Json.Write(l_phrase_cat_custom));
    }

    public void AddToHistory(string text) => AddOnce(text, l_phrase_history, atFront: true);

    public void AddToCustom(string text) => AddOnce(text, l_phrase_cat_custom, atFront: false);

    void AddOnce(string text, List<string> list, bool atFront)
    {
        if (text.Length == 0)
            return;
        list.Remove(text);
        list.Insert(atFront ? 0 : list.Count, text);
        Save();
    }

    public void RemoveCustom(string text)
    {
        l_phrase_cat_custom.Remove(text);
        Save();
    }
}
