using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>Charades, from the choice of words to the result.</summary>
static class CharadesSamples
{
    static readonly string[] Family = ["Grandma Wong", "Uncle Bo", "Our old teacher", "The neighbour's dog", "陳師奶", "阿樂", "Captain Noodle"];

    static bool IsEnglish => user.texts.CurrentLanguage == Texts.ENGLISH;

    public static IEnumerable<Sample> All =>
    [
        new("Guess_ChooseCategory/one", () => user.menu.Guess_ChooseMode_Category()),
        new("Guess_ChooseCategory/mix", () =>
        {
            user.menu.l_guess_keys_randlast = [.. user.guess.map.Keys.Where((_, i) => i % 3 != 1)];
            user.menu.Guess_ChooseMode_Random();
        }),
        new("Guess_ChooseCategory/no-lists", () => user.menu.Guess_ChooseMode_Custom()),
        new("Guess_ChooseCategory/own-lists", () =>
        {
            OwnLists();
            user.menu.Guess_ChooseMode_Custom();
        }),
        new("Guess_ChooseCategory/new-list", () =>
        {
            OwnLists();
            user.menu.Guess_ChooseMode_Custom();
            user.menu.AfterTweening(() =>
                Platform.Current.Scene.Root.Tree().OfType<Pressable>().First(b => b.Name == "btn_add_custom").Tapped!());
        }),
        new("Guess_Search/start", () => user.menu.Guess_ChooseMode_Search()),
        new("Guess_Search/searching", () => Search(() =>
        {
            GuessSearchController.Instance.Host = "search.example";
            Platform.Current.Web.Handler = new SilentSearchEngine();
            Platform.Current.Scene.Root.Tree().OfType<Pressable>().Last(b => b.Name == "btn_search").Tapped!();
        })),
        new("Guess_Search/found", () => Search(() => Finder.ShowResult(["Spider-Man", "Wonder Woman", "Batman", "Thor", "Hulk", "Robin"]))),
        new("Guess_Search/long-words", () => Search(() => Finder.ShowResult(["The Lord of the Rings", "The Fellowship of the Ring", "Gandalf the Grey", "Samwise Gamgee", "The Prancing Pony"]))),
        new("Guess_Search/too-few", () => Search(() => Finder.ShowResult(["Robin"]))),
        new("Guess_Edit/some", () =>
        {
            OwnLists();
            user.menu.Guess_ChooseCategory_Edit(0);
        }),
        new("Guess_Edit/new", () =>
        {
            user.guess.l_custom.Add(new GuessCustom { s_name = "Family" });
            user.menu.Guess_ChooseCategory_Edit(0);
        }),
        new("Guess_Settings/first-time", () => user.menu.Guess_ChooseCategory_Selected("animals")),
        new("Guess_Settings/own-list", () =>
        {
            OwnLists();
            user.data.customPlaytime = false;
            user.data.playtime = 60;
            user.menu.Guess_ChooseCategory_Custom(0);
        }),
        new("Guess_Settings/with-camera", () => OpenWithCamera(() => user.menu.Guess_ChooseCategory_Selected("food"))),
        new("Guess_Playing/filmed", () => OpenWithCamera(() =>
        {
            user.menu.Guess_Settings_Next(60);
            Play(60, () => Show("Toothbrush", "企鵝"));
        })),
        new("Guess_Result/filmed", () => OpenWithCamera(() =>
        {
            user.menu.Guess_Settings_Next(0);
            Play(0, () => Show("Toothbrush", "企鵝"));
        })),
        new("Guess_Result/film-lost", () => OpenWithCamera(() =>
        {
            user.menu.Guess_Settings_Next(0);
            Play(0, () => Show("Toothbrush", "企鵝"));
        }, isTaken: true)),
        new("Guess_Tutorial/start", () => user.menu.Guess_Settings_Next(60)),
        new("Guess_Playing/ready", () => Play(60, () => new Sequence(null).Wait(2.3).Call(() => Round.Ready()))),
        new("Guess_Playing/countdown", () => Play(60, () => { })),
        new("Guess_Playing/key-held", () => Play(60, () =>
        {
            Show("Toothbrush", "企鵝");
            new Sequence(null).Wait(2.3).Call(() => Round.ReadyMid());
        })),
        new("Guess_Playing/word", () => Play(60, () => Show("Toothbrush", "企鵝"))),
        new("Guess_Playing/long-word", () => Play(60, () => Show("The neighbour's vacuum cleaner", "年廿八洗邋遢"))),
        new("Guess_Playing/last-seconds", () => Play(7, () => Show("Karaoke", "卡拉OK"))),
        new("Guess_Playing/guessed", () => Play(60, () =>
        {
            Show("Toothbrush", "企鵝");
            new Sequence(null).Wait(2.6).Call(() => GuessGame.Instance.Next(true));
        })),
        new("Guess_Playing/passed", () => Play(60, () =>
        {
            Show("Toothbrush", "企鵝");
            new Sequence(null).Wait(2.6).Call(() => GuessGame.Instance.Next(false));
        })),
        new("Guess_Pause/playing", () => Play(60, () => user.menu.AfterTweening(() => Round.Pause()))),
        new("Guess_Result/first", () => Result(5, 2, null)),
        new("Guess_Result/many", () => Result(21, 9, 14)),
        new("Guess_Result/none", () => Result(0, 1, 3)),
    ];

    static Guess_SearchComponent Finder => user.menu.Screen<Guess_SearchComponent>(UIView.Guess_Search);

    static Guess_PlayingComponent Round => user.menu.Screen<Guess_PlayingComponent>(UIView.Guess_Playing);

    static void Search(Action then)
    {
        user.menu.Guess_ChooseMode_Search();
        user.menu.AfterTweening(() =>
        {
            Platform.Current.Scene.Root.Tree().OfType<InputField>().Last(f => f.Name == "lbl_input").Text = "Superheroes";
            then();
        });
    }

    /// <summary>A search engine that never answers.</summary>
    sealed class SilentSearchEngine : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            new TaskCompletionSource<HttpResponseMessage>().Task.WaitAsync(cancel);
    }

    /// <summary>Opens a screen on a device with a camera.</summary>
    static async void OpenWithCamera(Action open, bool isTaken = false)
    {
        Platform.Current.Camera = new FakeCamera { IsInUse = isTaken };
        await ReplayController.Instance.FindCamera();
        open();
    }

    static void OwnLists() => user.guess.l_custom.AddRange(
    [
        new GuessCustom { s_name = "People at our school", l_list = [.. Family] },
        new GuessCustom { s_name = "屋企人", l_list = ["爸爸", "媽媽", "婆婆", "表哥"] },
        new GuessCustom { s_name = "Inside jokes", l_list = ["That trip to Macau", "The burnt soup"] },
    ]);

    /// <summary>Starts a round of this length, in seconds, and calls the action immediately afterwards.</summary>
    static void Play(float time, Action then)
    {
        JUtils.Random.Seed(3);
        user.menu.l_guess_keys = ["animals"];
        user.menu.f_guess_time = time;
        user.menu.Guess_Tutorial_Next();
        new Sequence(null).Wait(.05).Call(then);
    }

    static void Show(string english, string chinese)
    {
        user.menu.Guess_Ready_Start();
        Round.SetWord(IsEnglish ? english : chinese);
    }

    static void Result(int guessed, int missed, int? before)
    {
        var words = user.guess.GetPhrases(["animals", "food", "movies"])
            .Take(guessed + missed)
            .Select((word, i) => new GuessResult(word, i * (guessed + 1) % (guessed + missed) < guessed));
        user.menu.Screen<Guess_ResultComponent>(UIView.Guess_Result).Init([.. words], before != null, before ?? 0);
        user.menu.AddViewOnTop(UIView.Guess_Result, true, false);
    }
}
