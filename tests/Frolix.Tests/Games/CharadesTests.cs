using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>Plays charades with the keyboard and with the buttons.</summary>
public sealed class CharadesTests : AppTestBase
{
    static GuessGame Game => GuessGame.Instance;

    [Fact]
    public void A_round_can_mix_several_topics()
    {
        Tap("btn_start");
        Tap("btn_guess");
        Tap("ChooseGame_guess_btn_rand");
        Tap("btn_unselect_all");
        Tap("Animals");
        Tap("Sports");
        for (var i = 0; i < 3; i++)
            Tap("btn_next");
        WaitForFirstWord();
        Assert.Equal(2, user.menu.l_guess_keys.Count(key => user.guess.map[key].Exists(Game.l_currentList.Contains)));
        Assert.Contains(Game.current, stage.Texts());
        Assert.Contains(Game.current, user.guess.l_played);
    }

    /// <summary>Decoding large pictures must not block the window.</summary>
    [Fact]
    public void Pictures_of_new_categories_are_loaded_in_the_background()
    {
        stage.SavePicture(stage.Platform.Files.PathOf("planets.png"));
        user.guess.ProcessCSV("planets\n-\n1\nPlanets\nVenus\n");
        Assert.Empty(user.guess.tex);
        Assert.True(stage.RunUntil(() => user.guess.tex.ContainsKey("planets")));
    }

    [Fact]
    public void A_round_leads_from_the_choice_of_a_category_to_the_result_and_the_next_player()
    {
        Tap("btn_start");
        Tap("btn_guess");
        Tap("ChooseGame_guess_btn_cat");
        Tap("Animals");
        Tap("btn_30");
        Tap("btn_next");
        Tap("btn_next");
        Assert.Equal(GuessGame.State.READY, Game.state);

        // The countdown doesn't start while a key is held.
        HoldKey(Key.Down, 3);
        Assert.DoesNotContain("3", stage.Texts());
        WaitForFirstWord();
        Assert.InRange(Game.f_timeLeft, 30.9, 30.99);

        var words = new List<string> { Game.current };
        stage.Press(Key.Down);
        Assert.Equal((GuessGame.State.CONFIRM, 1), (Game.state, Game.i_score));
        // While the result of a word is shown, the clock stops and further answers are ignored.
        var timeLeft = Game.f_timeLeft;
        stage.Press(Key.Up);
        stage.Run(.45);
        Assert.Equal((1, timeLeft), (Game.l_result.Count, Game.f_timeLeft));
        AddNextWord(words);

        HoldKey(Key.Up, 1.2);
        Assert.Contains("Let go of the key", stage.Texts());
        Assert.Equal(2, Game.l_result.Count);
        stage.Run(.1);
        AddNextWord(words);

        stage.Tap("Guess_Playing_btn_correct");
        stage.Run(.6);
        AddNextWord(words);
        stage.Tap("Guess_Playing_btn_pass");
        stage.Run(.6);
        AddNextWord(words);
        Assert.Equal(5, words.Distinct().Count());

        var playCount = user.data.playTimes;
        Assert.True(stage.RunUntil(() => View == UIView.Guess_Result, 32));
        Settle();
        // The button "Guessed" was just replaced by "Next player". A late tap on it must not start the next round.
        stage.Tap("Guess_Result_btn_restart");
        stage.Run(2);

        Assert.Equal([true, false, true, false, false], Game.l_result.Select(r => r.b_correct));
        Assert.Equal(words, Game.l_result.Select(r => r.s_key));
        Assert.All(words, word => Assert.Contains(word, stage.Texts()));
        Assert.Contains("2", stage.Texts());
        Assert.DoesNotContain("Last round: 0", stage.Texts());
        Assert.Equal(playCount + 1, user.data.playTimes);

        Tap("Guess_Result_btn_restart");
        Assert.True(stage.RunUntil(() => Game.state == GuessGame.State.PLAYING, 4.5));
        Assert.DoesNotContain(Game.current, words);

        stage.RunUntil(() => View == UIView.Guess_Result, 32);
        Settle();
        stage.Run(1);
        Assert.Contains("Last round: 2", stage.Texts());

        // A new word list without the chosen category arrives.
        user.guess.ProcessCSV("planets\n-\n1\nPlanets\nVenus\n");
        Tap("Guess_Result_btn_restart");
        Assert.Equal(UIView.Guess_Result, View);
        Assert.Contains(user.loc("common_no_words"), stage.Texts());

        Tap("Guess_Result_btn_quit");
        Assert.Equal((UIView.ChooseGame, GuessGame.State.START), (View, Game.state));
    }

    /// <summary>During a round, the clock is at the top and there is no header.</summary>
    [Fact]
    public void A_toast_during_a_round_waits_for_the_header_of_the_result()
    {
        StartRound();
        WaitForFirstWord();
        var toast = Toast.ShowText("Noodle is in the voice room");
        while (View == UIView.Guess_Playing)
        {
            Assert.Equal(0, toast.Alpha);
            stage.Run(.5);
        }
        Assert.True(stage.RunUntil(() => toast.Alpha == 1, 2));
        var header = stage.Scene.Root.ActiveTree().OfType<TopBar>().Single();
        Assert.Equal(header.TitleArea.Left, toast.ToWorld(-toast.Size / 2).X, 40f);
    }

    /// <summary>The back key pauses each phase of a round, and the next one continues the same phase.</summary>
    [Fact]
    public void A_pause_keeps_the_state_of_the_round_and_hides_the_word()
    {
        StartRound();
        Settle();
        stage.Run(2);
        Pause();
        stage.Run(5);
        Assert.Equal(GuessGame.State.READY, Game.state);
        Resume();
        WaitForFirstWord();

        var word = Game.current;
        var timeLeft = Game.f_timeLeft;
        Pause();
        Assert.DoesNotContain(word, stage.Texts());
        stage.Run(20);

        // After a pause, a player may still hold a key and pause again.
        stage.Platform.Input.KeyDown(new KeyPress(Key.Down));
        Resume();
        Assert.Equal(GuessGame.State.PAUSED_NEXT, Game.state);
        Pause();
        stage.Platform.Input.KeyUp(Key.Down);
        Resume();
        stage.Run(.1);
        Assert.Equal((GuessGame.State.PLAYING, word, 0), (Game.state, Game.current, Game.l_result.Count));
        Assert.InRange(timeLeft - Game.f_timeLeft, 0, .6);

        // The app also pauses when the computer falls asleep, and only once.
        stage.Platform.ReportSleep(true);
        Settle();
        stage.Platform.ReportSleep(false);
        stage.Platform.ReportSleep(true);
        Settle();
        Assert.Equal((UIView.Guess_Pause, GuessGame.State.PAUSED), (View, Game.state));
        Resume();
        stage.Run(.1);
        Assert.Equal((GuessGame.State.PLAYING, word), (Game.state, Game.current));

        stage.Press(Key.Down);
        Pause();
        Resume();
        stage.Run(.2);
        Assert.Equal((GuessGame.State.PLAYING, 1, 1), (Game.state, Game.i_currentIndex, Game.i_score));

        Pause();
        Tap("Guess_Pause_btn_quit");
        Assert.Equal((UIView.ChooseGame, GuessGame.State.START), (View, Game.state));
    }

    [Fact]
    public void A_custom_list_can_be_typed_with_the_keyboard_and_played()
    {
        user.menu.Guess_ChooseMode_Custom();
        Settle();
        Tap("Guess_ChooseCategory_btn_add");
        stage.Type("Family");
        stage.Press(Key.Enter);
        stage.Run(.5);
        Settle();
        foreach (var word in (string[])["Grandma", "Uncle Bo", "The dog"])
        {
            stage.Type(word);
            stage.Press(Key.Enter);
        }

        // Enter removes the last row if it is empty.
        var list = Assert.Single(user.guess.l_custom);
        Assert.Equal(4, list.l_list.Count);
        stage.Press(Key.Enter);
        Assert.Equal(3, list.l_list.Count);
        Tap("Guess_Edit_btn_add");

        // The first Escape leaves the text field, the second one the list.
        stage.Press(Key.Escape);
        stage.Press(Key.Escape);
        Settle();
        Assert.Equal(UIView.Guess_ChooseCategory, View);
        Assert.Equal(["Grandma", "Uncle Bo", "The dog"], list.l_list);
        Assert.Contains("\"Uncle Bo\"", user.data.custom_cats);

        // An existing list can be extended. Without a new name, it keeps the old one.
        Tap("btn_edit");
        stage.Run(.5);
        Tap("Guess_Edit_btn_add");
        stage.Type("Mr Li");
        Tap("lbl_name");

        // Each change is saved immediately, because the window may be closed at any time.
        stage.Press(Key.End);
        stage.Type("!");
        Assert.Contains("\"Family!\"", user.data.custom_cats);
        for (var i = 0; i < 10; i++)
            stage.Press(Key.Backspace);
        Assert.Contains("\"Family\"", user.data.custom_cats);

        stage.Press(Key.Escape);
        Tap("Guess_Edit_btn_remove");
        stage.Press(Key.Escape);
        stage.Run(.5);
        Assert.Equal(UIView.Guess_Edit, View);

        stage.Press(Key.Escape);
        Settle();
        Tap("Family");
        Tap("btn_next");
        Tap("btn_next");
        WaitForFirstWord();
        Assert.Equal(["Grandma", "Mr Li", "The dog", "Uncle Bo"], Game.l_currentList.Order());
    }

    [Fact]
    public void Turning_the_wheels_sets_a_custom_time()
    {
        user.data.customPlaytime = false;
        user.data.playtime_c = 120;
        user.menu.Guess_ChooseCategory_Selected("animals");
        Settle();
        var wheels = stage.Scene.Root.ActiveTree().OfType<ScrollSteps>().ToArray();
        TurnWheel();
        stage.Run(1);
        Assert.True(user.data.customPlaytime);

        // The wheel is still turning when the player chooses another time.
        TurnWheel();
        stage.Tap("60");
        stage.Run(1);
        Assert.False(user.data.customPlaytime);
        Tap("Guess_Settings_btn_custom");

        // The text beside the switch belongs to it.
        Tap("Guess_Settings_btn_custom");
        Assert.False(user.data.customPlaytime);
        Tap("Guess_Settings_btn_custom");
        Tap("btn_next");
        Assert.Equal(140, user.menu.f_guess_time);

        void TurnWheel() =>
            stage.Drag(wheels[1].WorldPosition, wheels[1].WorldPosition - new System.Numerics.Vector2(0, wheels[1].per_item));
    }

    [Fact]
    public void The_shortest_round_starts_with_the_warning_sound()
    {
        user.data.playtime = 0;
        StartRound(user.data.playtime);
        WaitForFirstWord();
        Assert.InRange(Game.f_timeLeft, 5, 6);
        stage.Run(.1);
        Assert.Contains("alert", stage.PlayingSounds());
    }

    [Fact]
    public void A_list_without_words_cannot_be_played_and_is_removed()
    {
        user.guess.l_custom.Add(new GuessCustom { s_name = "Nothing yet" });
        user.menu.Guess_ChooseMode_Custom();
        Settle();
        Tap("Nothing yet");
        Assert.Equal(UIView.Guess_ChooseCategory, View);
        Assert.Contains(user.loc("common_no_words"), stage.Texts());

        // A list without words is deleted when the player leaves it.
        Tap("btn_edit");
        stage.Run(.5);
        Tap(user.menu.Screen<Guess_EditComponent>(UIView.Guess_Edit).go_root!.Tree().OfType<TopBar>().Single().BackButton);
        Assert.Empty(user.guess.l_custom);
    }

    [Fact]
    public void After_an_answer_by_tilting_the_player_is_told_to_hold_the_gamepad_straight()
    {
        var gamepad = new FakeGamepad { Gravity = -System.Numerics.Vector3.UnitY };
        stage.Platform.Motion = gamepad;
        StartRound();
        Settle();
        WaitForFirstWord();
        gamepad.Gravity = new(0, -.6f, .8f);
        stage.Run(1.5);
        Assert.Contains("Hold it straight", stage.Texts());
        Assert.Equal(1, Game.i_score);
    }

    sealed class FakeGamepad : IMotion
    {
        public System.Numerics.Vector3? Gravity { get; set; }
        public bool CanRumble => false;
        public void Open() { }
        public void Rumble(int milliseconds) { }
        public void Dispose() { }
    }

    void AddNextWord(List<string> words)
    {
        stage.Run(.1);
        Assert.Equal(GuessGame.State.PLAYING, Game.state);
        words.Add(Game.current);
    }

    void WaitForFirstWord() => Assert.True(stage.RunUntil(() => Game.state == GuessGame.State.PLAYING, 6));

    void StartRound(float time = 60)
    {
        user.menu.l_guess_keys = ["animals"];
        user.menu.f_guess_time = time;
        user.menu.Guess_Tutorial_Next();
    }

    void HoldKey(Key key, double seconds)
    {
        stage.Platform.Input.KeyDown(new KeyPress(key));
        stage.Run(seconds);
        stage.Platform.Input.KeyUp(key);
    }

    void Pause()
    {
        stage.Press(Key.Escape);
        Settle();
        Assert.Equal(UIView.Guess_Pause, View);
    }

    void Resume()
    {
        stage.Press(Key.Escape);
        Settle();
        Assert.Equal(UIView.Guess_Playing, View);
    }
}
