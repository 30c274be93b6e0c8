using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Songs;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>The song quiz, from the choice of songs to the winner.</summary>
static class SongSamples
{
    public static IEnumerable<Sample> All => Samples().Select(sample => sample with
    {
        Open = () =>
        {
            JUtils.Random.Seed(5);
            sample.Open();
        },
    });

    static IEnumerable<Sample> Samples() =>
    [
        new("GuessSong_ChooseCategory/one", () => user.menu.GuessSong_ChooseMode_Category()),
        new("GuessSong_ChooseCategory/mix", () => user.menu.GuessSong_ChooseMode_Random()),
        new("GuessSong_Tutorial/start", () => user.menu.GuessSong_ChooseCategory_Selected("tunes_party")),
        new("GuessSong_Settings/first-time", () => user.menu.GuessSong_Tutorial_Next()),
        new("GuessSong_Playing/ready", () => Play(2, false, () => { })),
        new("GuessSong_Playing/song", () => Play(3, false, () => user.menu.GuessSong_Ready_Start())),
        new("GuessSong_Playing/8-teams-hidden", () => Play(8, true, () => user.menu.GuessSong_Ready_Start())),
        new("GuessSong_Playing/whose-point", () => Play(4, false, () =>
        {
            user.menu.GuessSong_Ready_Start();
            Later(1.5, () => Button("btn_team_2").Tapped!());
        })),
        new("GuessSong_Playing/guessed", () => Play(4, true, () =>
        {
            user.menu.GuessSong_Ready_Start();
            Later(1, () => Button("btn_team_3").Tapped!());
            Later(1.2, () => Button("btn_confirm_yes").Tapped!());
        })),
        new("GuessSong_Playing/not-here", () => Play(2, false, () =>
        {
            GuessSongGame.Instance.current!.link = "https://youtu.be/nobody_here";
            user.menu.GuessSong_Ready_Start();
        })),
        new("GuessSong_Playing/every-song", () =>
        {
            GuessSongGame.Instance.debug = true;
            user.menu.l_guess_song_keys = [.. user.guess_song.map.Keys];
            user.menu.GuessSong_Settings_Next(1, 10, rand: false, voice: false, hide: false);
        }),
        new("GuessSong_Pause/playing", () => Play(3, false, () =>
        {
            user.menu.GuessSong_Ready_Start();
            user.menu.AfterTweening(() => user.menu.GuessSong_Playing_Pause());
        })),
        new("GuessSong_Result/two-teams", () => Result(2, 1, 2, 1, 2, 2, 0, 1, 2, 2, 0)),
        new("GuessSong_Result/many-teams", () => Result(8, 1, 2, 3, 4, 5, 6, 7, 8, 8, 0)),
        new("GuessSong_Result/tie", () => Result(4, 1, 2, 1, 2, 3, 0)),
        new("GuessSong_Result/nobody", () => Result(3, 0, 0, 0)),
    ];

    static Pressable Button(string name) => Platform.Current.Scene.Root.Tree().OfType<Pressable>().Last(b => b.Name == name);

    static void Later(double seconds, Action then) => new Sequence(null).Wait(seconds).Call(then);

    static void Play(int teams, bool hidden, Action then)
    {
        user.menu.l_guess_song_keys = ["tunes_classic"];
        user.menu.GuessSong_Settings_Next(teams, 10, true, false, hidden);
        Later(.05, then);
    }

    /// <param name="points">The team that has guessed each song. 0 for no team.</param>
    static void Result(int teams, params int[] points)
    {
        var game = GuessSongGame.Instance;
        game.i_teams = teams;
        game.ReadyGame(10, teams, 10, ["tunes_folk", "tunes_classic"], []);
        foreach (var team in points)
        {
            game.AddScore(team);
            game.SkipCurrent();
        }
        user.menu.Screen<GuessSong_ResultComponent>(UIView.GuessSong_Result).Init();
        user.menu.AddViewOnTop(UIView.GuessSong_Result, true, false);
    }
}
