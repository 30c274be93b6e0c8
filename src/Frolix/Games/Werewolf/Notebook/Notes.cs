using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

public enum NotePhraseType { Player, Label }

/// <summary>A part of a sentence: a player's user id, or some words.</summary>
public sealed class NotePhrase
{
    public NotePhraseType type;
    public string content = "";
}

public sealed class NoteSentence
{
    public List<NotePhrase> phrases = [];

    /// <summary>Whether the game has written the sentence. Then it can't be edited.</summary>
    public bool locked;

    /// <summary>The event that this sentence describes, if the game wrote the sentence. No event is written twice.</summary>
    public string id = "";

    public bool Mentions(string uid) => phrases.Exists(p => p.type == NotePhraseType.Player && p.content == uid);
}

/// <summary>The player's notes about a game.</summary>
public sealed class WolfNoteData() : RoomStorage<List<NoteSentence>>("wolf_note_")
{
    public static WolfNoteData Instance => FindService<WolfNoteData>();

    public List<NoteSentence> phrases => Data;

    /// <summary>When the player last stopped typing. The tap that ended the typing must not do anything else.</summary>
    internal double TypingEndedAt { get; set; } = -1;

    /// <summary>Leaves out empty texts, which the player was typing when the app closed.</summary>
    public new void Load(string room)
    {
        base.Load(room);
        foreach (var sentence in phrases)
            sentence?.phrases?.RemoveAll(phrase => phrase is not { content.Length: > 0 });
        phrases.RemoveAll(sentence => sentence is not { phrases.Count: > 0 });
    }
}

/// <summary>The roles that the player has guessed for the others, by seat.</summary>
public sealed class WolfMarkerData() : RoomStorage<Dictionary<int, Wolf.JobID>>("wolf_marker_")
{
    public static WolfMarkerData Instance => FindService<WolfMarkerData>();

    public event Action? OnMarked;

    /// <summary>None if the player has guessed no role for this seat.</summary>
    public Wolf.JobID Get(int pid) => Data.GetValueOrDefault(pid, Wolf.JobID.none);

    public void Set(int pid, Wolf.JobID job)
    {
        Data[pid] = job;
        Save();
        OnMarked?.Invoke();
    }
}

/// <summary>The words for sentences: suggestions, recent words, and words that the player has added.</summary>
public sealed class WolfNoteEditorData
{
    const string HistoryKey = "wolf_editor_history", CustomKey = "wolf_editor_custom";

    /// <summary>The number of lists with suggestions.</summary>
    public const int CategoryCount = 4;

    /// <summary>The most recent word is first.</summary>
    public List<string> l_phrase_history { get; private set; } = [];

    public List<string> l_phrase_cat_custom { get; private set; } = [];

    /// <summary>The suggestions, in the current language.</summary>
    public List<List<string>> l_phrase_cats { get; private set; } = [];

    public void Load()
    {
        l_phrase_history = user.data.ReadStored<List<string>>(HistoryKey) ?? [];
        l_phrase_cat_custom = user.data.ReadStored<List<string>>(CustomKey) ?? [];
        l_phrase_cats =
        [
            .. Enumerable.Range(1, CategoryCount)
                .Select(i => Json.Read<List<string>>(user.loc($"wolf_editor_cat_{i}")) ?? []),
        ];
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
