using System.Numerics;
using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Tests.Games;

public sealed class WerewolfNotebookTests : IDisposable
{
    Stage stage = null!;
    IDisposable appScope = null!;

    public WerewolfNotebookTests() => Open("Wolf_Notebook/writing");

    void Open(string sample)
    {
        stage = new(new App(), new StartOptions { Language = "english", Sample = sample });
        stage.Run(5);
        appScope = stage.Platform.Enter();
    }

    /// <summary>The phrases of the sentence that is being edited, from left to right.</summary>
    NotePhraseInstance[] Phrases =>
        [.. EditedSentence.Children.OfType<NotePhraseInstance>().OrderBy(phrase => phrase.Position.X)];

    NoteSentenceInstance EditedSentence => stage.Scene.Root.Tree().OfType<NoteSentenceInstance>().First(line => line.b_editting);

    static string[] StoredSentences =>
        [.. Json.Read<List<NoteSentence>>(Preferences.GetString("wolf_note_" + user.room.ID, "[]"))!.Select(Text)];

    static string Text(NoteSentence sentence) => string.Join(' ', sentence.phrases.Select(phrase =>
        phrase.type == NotePhraseType.Player ? user.room.Player(phrase.content).name : phrase.content));

    [Fact]
    public void A_note_can_be_composed_reordered_and_edited()
    {
        TapFace(2);
        stage.Tap("says");
        TapFace(7);
        TapWord("words 2", "werewolf");
        // Each change is saved immediately.
        Assert.Equal("肥仔 says Yuki werewolf", StoredSentences[^1]);

        // Drags the last phrase to the beginning.
        stage.Drag(Phrases[3].WorldPosition, Phrases[0].WorldPosition);
        stage.Run(.5);
        Assert.Equal("werewolf", StoredSentences[^1].Split(' ')[0]);
        Assert.Equal(4, Phrases.Length);

        // A tap on a word starts editing it. Text that is still being composed isn't saved yet.
        stage.Tap(Phrases[0]);
        stage.Press(Key.End);
        stage.Platform.Input.CompositionChanged("ㄌㄤ", 2);
        stage.RunFrame();
        Assert.StartsWith("werewolf", StoredSentences[^1]);
        stage.Type("狼");
        Assert.StartsWith("werewolf狼", StoredSentences[^1]);
        stage.Press(Key.Enter);
        stage.Run(.3);

        // A phrase is deleted if it is dropped on the list of words.
        var wordList = stage.Find("wolf_editor_divider_1")!.WorldPosition;
        stage.Drag(Phrases[0].WorldPosition, wordList);
        stage.Run(.5);
        Assert.Equal(3, Phrases.Length);
        Assert.DoesNotContain("狼", StoredSentences[^1]);

        // A new phrase without text is removed.
        stage.Tap("Wolf_Playing_note_btn_type");
        stage.Press(Key.Enter);
        stage.Run(.3);
        Assert.Equal(3, Phrases.Length);

        // A tap on a finished sentence opens it again.
        var sentence = EditedSentence;
        stage.Press(Key.Escape);
        stage.Run(.6);
        Assert.False(sentence.b_editting);
        stage.Tap(sentence.Children.OfType<NotePhraseInstance>().First().WorldPosition);
        stage.Run(.6);
        Assert.True(sentence.b_editting);

        // Even a long sentence stays completely visible.
        for (var i = 0; i < 12; i++)
            TapFace(8);
        stage.Run(.5);
        Assert.True(RightEdgeOf(Phrases[^1]) < RightEdgeOf(EditedSentence));
    }

    [Fact]
    public void A_dragged_phrase_changes_places_only_if_it_is_then_under_the_pointer()
    {
        stage.Tap("says");
        stage.Tap("Wolf_Playing_note_btn_type");
        stage.Type("that somebody is lying to all of us");
        stage.Press(Key.Enter);
        stage.Run(.5);

        List<string> orders = [StoredSentences[^1]];
        var pointer = Phrases[0].WorldPosition;
        var rightEdge = RightEdgeOf(Phrases[1]);
        var input = stage.Platform.Input;
        input.PointerDown(pointer);
        for (; pointer.X < rightEdge - 2; pointer.X += 4)
        {
            input.PointerMoved(pointer);
            stage.Run(.05);
            if (StoredSentences[^1] == orders[^1])
                continue;
            orders.Add(StoredSentences[^1]);
            Assert.True(Phrases[1].ToWorld(new Vector2(-Phrases[1].Size.X / 2, 0)).X < pointer.X);
        }
        input.PointerUp(pointer);
        Assert.Equal(["says that somebody is lying to all of us", "that somebody is lying to all of us says"], orders);
    }

    [Fact]
    public void Visible_words_stay_in_place_when_recently_used_words_are_added()
    {
        var word = stage.Find("suspects")!;
        var position = word.WorldPosition;
        foreach (var phrase in (string[])["suspects", "trusts", "accuses"])
        {
            stage.Tap(phrase);
            stage.Run(.4);
            Assert.Equal(position.X, stage.Find("suspects")!.WorldPosition.X, .6f);
        }
        TapTab("Recent");
        stage.Run(1);
        Assert.Equal(["accuses", "trusts", "suspects"], Json.Read<List<string>>(Preferences.GetString("wolf_editor_history"))!);

        TapTab("My words");
        stage.Run(1);
        // The newest word is always visible in the list.
        foreach (var tell in (string[])["lips", "eyes", "hands", "shoulders", "laughter", "breath", "silence"])
        {
            stage.Tap("Wolf_Playing_note_btn_phrase");
            stage.Run(.8);
            stage.Type($"has a tell: the {tell}");
            stage.Press(Key.Enter);
            stage.Run(.8);
            stage.Tap($"has a tell: the {tell}");
            Assert.EndsWith(tell, StoredSentences[^1]);
        }
    }

    [Fact]
    public void Notes_can_be_filtered_by_player_and_last_for_one_game()
    {
        // An empty sentence isn't saved.
        stage.Press(Key.Escape);
        stage.Run(.6);
        const int sentenceCount = 4;
        Assert.Equal((sentenceCount, sentenceCount), (StoredSentences.Length, ShownSentences().Length));
        WolfNotebook.Instance.AddLockedSentence("hunter_3", user.room.Player(SampleUid(2)), "was the hunter and didn't shoot");
        WolfNotebook.Instance.AddLockedSentence("hunter_3", user.room.Player(SampleUid(2)), "was the hunter and didn't shoot");
        Assert.Equal(sentenceCount + 1, StoredSentences.Length);

        stage.Tap("Note 7");
        stage.Run(.6);
        Assert.Equal(["肥仔 says Yuki werewolf"], ShownSentences());
        stage.Tap("Note 7");
        stage.Run(.6);
        stage.Tap("mark witch");
        stage.Run(.6);
        WolfNotebook.Instance.Load();
        Assert.Equal(Wolf.JobID.witch, user.wolf_marker.Get(7));
        Assert.Equal(Wolf.JobID.none, user.wolf_marker.Get(1));
        Assert.Equal(sentenceCount + 1, user.wolf_note.phrases.Count);

        // This player missed the beginning of the next game.
        user.room.roomStatus.round++;
        WolfNotebook.Instance.Load();
        Assert.Empty(user.wolf_note.phrases);
        Assert.Equal(Wolf.JobID.none, user.wolf_marker.Get(7));

        Preferences.SetString("wolf_note_" + user.room.ID, "[{");
        WolfNotebook.Instance.Load();
        Assert.Empty(user.wolf_note.phrases);
        Assert.Equal("[{", Preferences.GetString($"wolf_note_{user.room.ID}_damaged"));
    }

    [Fact]
    public void The_game_adds_its_announcements_to_the_notebook()
    {
        Dispose();
        Open("Wolf_Playing/last-words");
        stage.RunUntil(() => StoredSentences.Length > 0, 30);
        Assert.Equal(["Christopher was voted out"], StoredSentences);

        // The mark is also shown at the player's seat.
        stage.Tap("Wolf_Playing_btn_marker");
        stage.Run(.3);
        stage.Tap(SeatAt(5).Children.OfType<Pressable>().First(mark => mark.IsActive));
        stage.Run(.6);
        stage.Tap("mark bad");
        stage.Run(.6);
        stage.Tap("Wolf_Playing_btn_marker");
        stage.Run(.3);
        Assert.Equal("bad", Guess(5));

        // A mark that was set in the notebook is shown at the seat too.
        stage.Tap("Wolf_Playing_btn_note");
        stage.Run(.6);
        stage.Tap("Note 7");
        stage.Run(.6);
        stage.Tap("Note 7");
        stage.Run(.6);
        stage.Tap("mark good");
        Assert.Equal("good", Guess(7));

        stage.Run(.6);
        stage.Press(Key.Escape);
        stage.Run(.6);
        stage.Tap("Wolf_Playing_btn_record");
        stage.Run(.6);
        Assert.Contains("Day two", stage.Texts());
    }

    [Fact]
    public void The_notebook_opens_at_its_newest_sentences()
    {
        Dispose();
        Open("Wolf_Playing/last-words");
        for (var i = 1; i <= 20; i++)
        {
            WolfNotebook.Instance.AddLockedSentence($"{i}", $"sentence {i}");
            if (i % 10 > 0)
                continue;

            stage.Tap("Wolf_Playing_btn_note");
            stage.Run(.6);
            var newest = stage.Scene.Root.Tree().OfType<NoteSentenceInstance>().Last();
            Assert.True(newest.Parent!.Parent is ScrollView scroll && scroll.Shows(newest.WorldPosition), $"sentence {i}");
            stage.Press(Key.Escape);
            stage.Run(.6);
        }
    }

    [Fact]
    public void The_vote_history_reveals_a_result_only_when_the_table_does()
    {
        Dispose();
        Open("Wolf_Playing/vote-result-18");
        user.room.roomStatus.state_step = user.room.GameNow + 4000;
        stage.Tap("Wolf_Playing_btn_record");
        stage.Run(3);
        Assert.False(IsResultShown());
        Assert.True(stage.RunUntil(IsResultShown, 2));

        bool IsResultShown() => stage.Shows(" is voted out. Also dead: ");
    }

    /// <summary>The notebook must not reveal which death caused another one, unless the table does.</summary>
    [Fact]
    public void The_notebook_reveals_no_more_about_deaths_than_the_table()
    {
        Dispose();
        Open("Wolf_Playing/day-start");
        var room = user.room;
        room.UploadRoomEvent(Wolf.EventID.cupid_kill, room.UID(9), null);
        room.UploadRoomEvent(Wolf.EventID.wolf_lady_kill, room.UID(4), null);
        room.UploadRoomEvent(Wolf.EventID.cupid_kill, room.UID(6), null);
        foreach (var state in new[] { Wolf.StateID.cupid_kill, Wolf.StateID.day_end, Wolf.StateID.night_start })
        {
            new GameDirector(room).Enter(state, room.UID(6), clearActions: false);
            stage.Run(1);
        }
        Assert.Equal(["Christopher Maximiliana Rose died on night two", "嘉欣 died of a broken heart"], StoredSentences);
    }

    static float RightEdgeOf(Widget widget) => widget.ToWorld(new Vector2(widget.Size.X / 2, 0)).X;

    Seat SeatAt(int number) => stage.Scene.Root.Tree().OfType<Seat>().First(seat => seat.Number == number);

    string Guess(int seat) => SeatAt(seat).Guess;

    static string SampleUid(int guest) => $"guest-{guest}";

    string[] ShownSentences() =>
    [
        .. stage.Scene.Root.Tree().OfType<NoteSentenceInstance>()
            .Where(line => line.IsActive)
            .Select(line => Text(line.reference)),
    ];

    /// <summary>Taps a player in the editor. The same face is also above the notes.</summary>
    void TapFace(int pid)
    {
        stage.Tap(stage.Scene.Root.Tree().OfType<NoteFace>().Last(face => face.IsActive && face.pid == pid));
        stage.Run(.2);
    }

    void TapTab(string name) =>
        stage.Tap(stage.Scene.Root.Tree().OfType<Label>().First(label => label.Text == name).WorldPosition);

    void TapWord(string list, string word)
    {
        var words = stage.Scene.Root.Tree().First(o => o.Name == list && o.IsActive);
        stage.Tap(words.Tree().OfType<Button>().First(button => button.Label.Text == word));
        stage.Run(.2);
    }

    public void Dispose()
    {
        appScope.Dispose();
        stage.Dispose();
    }
}
