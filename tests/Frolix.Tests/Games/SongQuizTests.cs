using Frolix.Engine;
using Frolix.Games.Songs;
using Frolix.Shell;

namespace Frolix.Tests.Games;

/// <summary>Teams play the song quiz with the songs that are included in the app.</summary>
public sealed class SongQuizTests : AppTestBase
{
    static GuessSongGame Game => GuessSongGame.Instance;

    static SongPlayer Player => SongPlayer.Instance;

    [Fact]
    public void Teams_can_play_ten_songs_without_a_network()
    {
        Tap("btn_start");
        Tap("btn_guess_song");
        Tap("ChooseGame_song_btn_cat");
        Tap("Classical hits");
        Tap("btn_next");
        Tap("GuessSong_Settings_btn_hide_on");
        Tap("btn_next");
        Assert.Contains("Everybody ready?", stage.Texts());
        Assert.Equal(0, user.audio.bgm_rolloff);

        var titles = new HashSet<string>();
        for (var song = 1; song <= 10; song++)
        {
            Tap("btn_next");
            Assert.Contains($"Song {song} of 10", stage.Texts());
            Assert.False(Player.IsMissing);
            var title = Game.current!.SplitTitle().Main;
            Assert.True(titles.Add(title));
            Assert.Contains(Game.current.title, user.guess_song.l_played);
            Assert.DoesNotContain(title, stage.Texts());

            if (song == 4)
            {
                Tap("btn_skip");
                Tap("btn_confirm_yes");
            }
            else
            {
                // A wrong tap can be corrected.
                Tap("btn_team_2");
                Tap("btn_confirm_no");
                Tap(song < 4 ? "btn_team_2" : "btn_team_1");
                Tap("btn_confirm_yes");
            }
            Assert.Equal(SongState.Unstarted, Player.state);
            if (song < 10)
                Assert.Contains(title, stage.Texts());
        }

        Settle();
        stage.Run(3);
        Assert.Equal((UIView.GuessSong_Result, 1), (View, user.data.playTimes));
        Assert.Equal([1, 6, 3], [.. Enumerable.Range(0, 3).Select(team => Game.d_teamScores[team].Count)]);
        Assert.Contains("Team one", stage.Texts());
        Assert.All(titles, title => Assert.Contains(title, stage.Texts()));
        Assert.Equal(1, user.audio.bgm_rolloff);

        Tap("common_btn_again");
        Assert.Equal((UIView.GuessSong_Playing, 10), (View, Game.i_titleLeft));
        stage.Press(Key.Escape);
        Settle();
        Tap("Guess_Pause_btn_quit");
        Assert.Equal((UIView.ChooseGame, 1), (View, user.audio.bgm_rolloff));
    }

    /// <summary>The fades follow the position in the clip, even if the song was paused or repeated.</summary>
    [Fact]
    public void A_song_fades_in_and_out_with_its_clip()
    {
        Start();
        stage.Run(2);
        Assert.InRange(Player.volume, .3f, .8f);
        stage.Run(3);
        Assert.Equal(1, Player.volume);

        // A pause of the quiz stops the clip and the clock.
        stage.Press(Key.Escape);
        Settle();
        var pausedAt = Player.time;
        stage.Run(9);
        Assert.Equal(pausedAt, Player.time);
        stage.Press(Key.Escape);
        Settle();

        Assert.True(stage.RunUntil(() => Player.volume < 1, 30));
        Assert.InRange(Player.time - Game.current!.from, 25.9, 26.2);

        stage.Tap("btn_repeat");
        stage.Run(.3);
        Assert.Equal(SongState.Unstarted, Player.state);
        stage.Run(6);
        Assert.Equal(1, Player.volume);
        Assert.True(stage.RunUntil(() => Player.state == SongState.Paused, 30));
        Assert.Equal(0, Player.volume);

        // A song that was about to repeat doesn't start if the quiz has continued meanwhile.
        stage.Tap("btn_repeat");
        stage.Run(.1);
        Tap("btn_team_1");
        stage.Run(2);
        Tap("btn_confirm_yes");
        stage.Run(2);
        Assert.Equal(SongState.Unstarted, Player.state);
    }

    [Fact]
    public void A_missing_song_can_be_hummed_or_replaced()
    {
        Start(() => Game.current!.link = "https://youtu.be/nobody_here");
        var missingTitle = Game.current!.title;
        var songsLeft = Game.i_titleLeft;
        Assert.Contains(user.loc("GuessSong_Playing_no_video"), stage.Texts());
        stage.Run(5);
        Assert.InRange(Player.time, 5, 6);

        Tap("btn_skip");
        Assert.NotEqual(missingTitle, Game.current.title);
        Assert.Equal((songsLeft, false), (Game.i_titleLeft, Player.IsMissing));
        Assert.DoesNotContain(missingTitle, user.guess_song.l_played);
    }

    [Fact]
    public void The_players_own_music_starts_at_the_given_time()
    {
        var folder = Directory.CreateTempSubdirectory("frolix-music").FullName;
        var defaultFolder = SongFiles.Folder;
        SongFiles.Folder = folder;
        try
        {
            File.Copy(Assets.Find("songs/frolix_0045.ogg")!, Path.Combine(folder, "own_song_01.mp3"));
            File.WriteAllText(Path.Combine(folder, "own_song_02.mp4"), "no film");
            Player.PlayVideo("own_song_01", 10);
            stage.Run(2);
            Assert.False(Player.IsMissing);
            Assert.Equal(12, Player.time, .1f);
            Player.PlayVideo("own_song_02", 10);
            Assert.True(Player.IsMissing);
        }
        finally
        {
            Player.StopVideo();
            SongFiles.Folder = defaultFolder;
            Directory.Delete(folder, true);
        }
    }

    [Theory]
    [InlineData("1:30-2:45", 90, 165)]
    [InlineData("75", 0, 75)]
    [InlineData("2:00", 0, 120)]
    [InlineData("-90", 0, 90)]
    [InlineData(" 1:05 - 1:40 ", 65, 100)]
    [InlineData("0-0", 0, 0)]
    [InlineData("abc", 0, 0)]
    [InlineData("90-", 90, 0)]
    public void The_start_and_the_end_of_a_clip_are_parsed(string text, int from, int to) =>
        Assert.Equal((from, to), GuessSongController.ReadSection(text));

    [Fact]
    public void The_teams_learn_what_to_do_when_the_time_is_up()
    {
        Start();
        Assert.Contains("Who got it?", stage.Texts());
        stage.Run(32);
        Assert.Contains("Time's up. If nobody got it, skip the song.", stage.Texts());
        Tap("btn_repeat");
        Assert.Contains("Who got it?", stage.Texts());
    }

    /// <summary>The button that gives the point appears where the middle team was.</summary>
    [Fact]
    public void A_second_tap_on_a_team_does_not_give_it_the_point()
    {
        Start(teams: 3);
        var team = stage.Find("btn_team_2")!.WorldPosition;
        stage.Tap(team);
        stage.Run(.6);
        stage.Tap(team);
        Assert.Empty(Game.d_teamScores[2]);
        stage.Run(.6);
        Tap("btn_confirm_yes");
        Assert.Single(Game.d_teamScores[2]);
    }

    /// <summary>The question is far from the button, so the players may not have noticed it.</summary>
    [Fact]
    public void A_second_tap_on_skip_shakes_the_question()
    {
        Start();
        var skip = stage.Find("btn_skip")!.WorldPosition;
        stage.Tap(skip);
        stage.Run(.6);
        var answer = stage.Find("btn_confirm_yes")!;
        var place = answer.WorldPosition;
        stage.Tap(skip);
        stage.Run(.1);
        Assert.NotEqual(place, answer.WorldPosition);
    }

    [Fact]
    public void A_quiz_without_a_song_ends_without_a_result()
    {
        user.menu.l_guess_song_keys = ["tunes_classic"];
        for (var round = 0; round < 2; round++)
        {
            user.menu.GuessSong_Settings_Next(2, 10, false, false, false);
            Settle();
            Tap("btn_finish");
            Tap("btn_confirm_yes");
            Assert.Equal(UIView.ChooseGame, View);
        }
    }

    void Start(Action? prepare = null, int teams = 2)
    {
        user.menu.l_guess_song_keys = ["tunes_classic"];
        user.menu.GuessSong_Settings_Next(teams, 10, false, false, false);
        Settle();
        prepare?.Invoke();
        stage.Tap("btn_next");
        stage.Run(.1);
    }
}
