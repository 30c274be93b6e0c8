using Frolix.Devtools.Benches;
using Frolix.Devtools.Lists;
using Frolix.Devtools.Tuning;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;
using Frolix.Games.Drawing;
using Frolix.Games.Songs;
using Frolix.Server;
using Frolix.Server.Rooms;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Tests.Framework;
using Frolix.Tests.Services;
using Frolix.Voice;

namespace Frolix.Tests.Devtools;

/// <summary>The small tools for developers.</summary>
public sealed class ToolTests : IDisposable
{
    const string Songs = """
        pop,link,time,old,link,time
        -,-,-,-,-,-
        1,-,-,2,-,-
        Pop,-,-
        Good one,https://youtu.be/aaaaaaaaaaa,0:10-1:20,Gone,https://youtu.be/bbbbbbbbbbb,20
        No link at all,nowhere,30,Slow,https://youtu.be/ccccccccccc,20
        Too short,https://youtu.be/aaaaaaaaaab,10:00-99:00,No time,https://youtu.be/aaaaaaaaaac,soon
        ,,,Half a row,,
        """;

    readonly EmptyStage emptyStage = new();
    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly List<string> log = [];

    [Fact]
    public void Songs_that_cannot_be_played_are_listed_in_four_reports()
    {
        using var _ = emptyStage.Stage.Platform.Enter();
        var songs = new GuessSongController();
        songs.ProcessCSV(Songs);
        var check = new ZarpYoutubeTest(songs, Resolve, folder, log.Add).StartTask();
        Assert.True(emptyStage.Stage.RunUntil(() => check.IsCompleted, 60));
        Assert.Contains("Good one,https://youtu.be/aaaaaaaaaaa,2:05", log);

        string[] line = ["--------------------"];
        Assert.Equal(
            [
                "Pop", .. line,
                "No link at all,nowhere,INVALID",
                "Too short,https://youtu.be/aaaaaaaaaab,STRETCH", .. line, "", "",
                "ERROR", .. line,
                "Gone,https://youtu.be/bbbbbbbbbbb,INVALID",
                "Slow,https://youtu.be/ccccccccccc,TIMEOUT", .. line, "", "",
                "Rows that can't be read", .. line,
                "No time,https://youtu.be/aaaaaaaaaac,ROW",
                "Half a row,,ROW", .. line, "", "",
            ],
            Report(""));
        Assert.Equal(["No link at all", "Gone", "Slow"], Report("_title").Where((_, i) => i is 2 or 9 or 10));
        Assert.Equal(["INVALID", "INVALID", "TIMEOUT"], Report("_length").Where((_, i) => i is 2 or 9 or 10));
        Assert.Equal(Report("").Length, Report("_link").Length);

        static async Task<TimeSpan?> Resolve(string id, CancellationToken cancel)
        {
            while (id[0] == 'c')
            {
                cancel.ThrowIfCancellationRequested();
                await Clocks.Delay(1);
            }
            return id[0] == 'a' ? new TimeSpan(1, 2, 5) : null;
        }

        string[] Report(string part) => File.ReadAllLines(Path.Combine(folder, $"ZarpYoutubeTest{part}.txt"));
    }

    [Fact]
    public void Old_reports_are_kept_if_the_newest_list_cannot_be_fetched()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Dev/songs" });
        stage.Platform.Web.Handler = new TestServer();
        stage.Run(1);
        using var _ = stage.Platform.Enter();
        var lists = user.regions.l_entries.Select(region => $"songs_{region.name} = DOCUMENT 0");
        Servers.ReplaceAddresses("spreadsheets = lists.example\n" + string.Join('\n', lists));

        var fields = stage.Scene.Root.Tree().OfType<InputField>().ToArray();
        var songCount = user.guess_song.map.Count;
        var list = Path.Combine(folder, "one.csv");
        File.WriteAllText(list, Songs);
        File.WriteAllText(Path.Combine(folder, "ZarpYoutubeTest.txt"), "last time");
        fields[0].Text = list;
        fields[1].Text = folder;

        stage.Tap("Quick check");
        Assert.Equal(2, user.guess_song.map.Count);

        fields[0].Text = "";
        stage.Tap("Full check");
        stage.Run(1);
        Assert.Contains(stage.Texts(), text => text.Contains("can't be fetched"));
        Assert.Equal(
            (songCount, "last time"),
            (user.guess_song.map.Count, File.ReadAllText(Path.Combine(folder, "ZarpYoutubeTest.txt"))));
    }

    [Fact]
    public void A_song_is_listed_as_failed_if_the_request_fails()
    {
        var quick = new YoutubeTest(new GuessSongController(), (_, _) => throw new HttpRequestException("nobody there"), log.Add);
        Assert.True(quick.Test(new() { link = "https://youtu.be/aaaaaaaaaaa" }, "Pop ; One").IsCompletedSuccessfully);
        Assert.Equal(["Pop ; One ; https://youtu.be/aaaaaaaaaaa"], quick.l_links);
    }

    [Fact]
    public void Keywords_are_collected_once_and_only_from_the_search_engine()
    {
        var server = new TestServer
        {
            Answer = (request, _) => (200, request.RequestUri!.PathAndQuery switch
            {
                "/search?hl=zh-TW&q=heroes" => """<div class="Ss2Faf zbA8Me qLYAZd"><a href="/topic"><a class="M3LVze" href="http://elsewhere.example/more">""",
                "/topic" => """<a class="klitem" aria-label="Tom &amp; Jerry" href="/tom"><a class="klitem" aria-label="Robin" href="/robin">""",
                "/robin" => """<div class="Ss2Faf zbA8Me qLYAZd"><a href="/topic">""",
                _ => "",
            }),
        };
        emptyStage.Stage.Platform.Web.Handler = server;
        using var _ = emptyStage.Stage.Platform.Enter();

        var test = new KeywordTest(new SearchPages("search.example"), log.Add);
        var run = test.Run("heroes");
        Assert.True(emptyStage.Stage.RunUntil(() => run.IsCompleted));
        Assert.Equal(["Tom & Jerry", "Robin"], test.s_keywords);
        Assert.All(server.Requests, request => Assert.StartsWith("GET http://search.example/", request));
    }

    [Theory]
    [InlineData("", "")]
    [InlineData("0300000061626300000000", "616263,")]
    [InlineData("050000006162", "6162")]
    [InlineData("010000006100 00", null)]
    [InlineData("FFFFFFFF61", null)]
    [InlineData("FFFFFF7F61", "61")]
    public void Records_are_split_by_their_length_prefixes(string body, string? records)
    {
        var bytes = Convert.FromHexString(body.Replace(" ", ""));
        if (records == null)
            Assert.Throws<InvalidDataException>(() => jsbuffertest.ByteArrayToByteArrayList(bytes));
        else
            Assert.Equal(records, string.Join(',', jsbuffertest.ByteArrayToByteArrayList(bytes).Select(Convert.ToHexString)));
    }

    [Fact]
    public void A_CSV_file_is_split_into_columns()
    {
        var list = new CSVTest("", folder);
        list.ProcessCSV("a,b,a\n1,,3\n4,5,6,7\n");
        Assert.Equal(["1", "3", "4", "6"], list.d2("a"));
        Assert.Equal(["5"], list.d2("b"));
        Assert.Empty(list.d2("c"));
    }

    [Fact]
    public void A_recording_stops_at_its_maximum_length_and_becomes_a_clip()
    {
        var filter = new TestAudioFilter();
        filter.Init(Mixer.Rate, channels: 2);
        for (var i = 0; i < 5; i++)
            filter.OnAudioFilterRead(new float[Mixer.Rate / 2]);
        Assert.Equal(1, filter.Length);
        Assert.Equal(1, filter.GetClip(Path.Combine(folder, "a.wav")).Length, 2);
        Assert.Equal(1, Mixer.LengthOf(Path.Combine(folder, "a.wav")), 2);
        Assert.Equal(0, Mixer.LengthOf(Path.Combine(folder, "none.wav")));
    }

    [Fact]
    public void Copies_of_a_sound_follow_a_curve_and_a_loop_can_change_the_direction_of_its_fade()
    {
        var starts = AudioController.StartTimes(4, 40, .05f, Ease.Out).ToList();
        Assert.Equal(40, starts.Count);
        Assert.True(starts[20] < 1 && starts[^1] is > 3.9f and <= 4);

        Preferences.SetInt("isMusicOn", 0);
        var audio = new AudioController();
        Assert.Equal(-80, emptyStage.Stage.Platform.Mixer.GetVolume("bench_music"));
        audio.ToggleMusic();
        Assert.Equal((0, 1), (emptyStage.Stage.Platform.Mixer.GetVolume("bench_music"), Preferences.GetInt("isMusicOn")));

        emptyStage.Show(new Widget { Components = [audio] });
        var source = audio.CreateSource();
        var clip = AudioController.CreateLoopingAudioClipFromCurve(2, 10, "ding", Ease.Linear, .5f);
        Assert.True(clip.Length > 2);
        foreach (var (fadesIn, volume) in new[] { (true, .5f), (false, .25f), (true, .75f), (false, 0) })
        {
            if (fadesIn)
                audio.FadeInLoopSFX(source, clip);
            else
                audio.FadeOutLoopSFX(source);
            emptyStage.Stage.Run(volume == 0 ? 2 : 2 * MathF.Abs(volume - source.Volume));
            Assert.Equal(volume, source.Volume, .02f);
        }
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Probes_report_their_results()
    {
        using var stage = new Stage(new App(), new StartOptions { Language = "english", Sample = "Dev/probes" });
        stage.Run(1);
        for (var i = 0; i < 6; i++)
            stage.Tap("Take a card from the ring");
        Assert.Contains(stage.Texts(), text =>
            text.EndsWith(" of 360 ways lead out", StringComparison.Ordinal) && text[0] is >= '1' and <= '9');

        stage.Tap("Turn the point");
        Assert.Contains(stage.Texts(), text => text.StartsWith("The point is at <96.6, 25.9>", StringComparison.Ordinal));

        stage.Tap("Measure the table without its texts");
        Assert.Contains(stage.Texts(), text => text.Contains(", with texts"));

        stage.Tap("Scroll to another cell");
        stage.Run(1);
        stage.Tap(stage.Scene.Root.Tree().OfType<Label>().First(label => label.Text == "17").WorldPosition);
        Assert.Contains(stage.Texts(), text => text.Contains("is in column 1, line 4"));
    }

    [Fact]
    public void A_tuned_number_is_rounded_and_snapped_and_can_widen_its_range()
    {
        var value = .125f;
        var calls = 0;
        var item = emptyStage.Show(new DebugUISliderItem("x", () => value, Set, 0, 2, 2));
        Assert.Equal((.13f, 1), (value, calls));
        item.UpdateExactValue(5);
        Assert.Equal((5, 5), (value, item.f_to));

        item.AddSnapEntry(DebugUISliderItem.SnapEntry.LinearSnap("quarters", .25f, 0));
        item.NextSnapEntry();
        item.UpdateExactValue(.37f);
        Assert.Equal((.25f, .37f), (value, item.f_current));
        item.NextSnapEntry();
        item.UpdateExactValue(.37f);
        Assert.Equal(.37f, value);

        // If both bounds are equal, the value isn't changed.
        Assert.Equal(1, emptyStage.Show(new DebugUISliderItem("y", () => 1, _ => Assert.Fail("changed"), 1, 1, 0)).f_exact);

        void Set(float to)
        {
            value = to;
            calls++;
        }
    }

    [Fact]
    public void Two_callers_share_a_canvas_and_a_chat()
    {
        var network = new MemoryNetwork(new RoomStore(emptyStage.Stage.Clock, new Random(1)), folder);
        var screens = Enumerable.Range(0, 2)
            .Select(_ => emptyStage.Show(ConferenceApp_Drawing.CreateScreen(new MemoryCallFactory(network), "")))
            .ToArray();
        foreach (var screen in screens)
            screen.Tree().OfType<Frolix.Framework.Button>().First(button => button.Label.Text == "Join").Btn.clicked();
        Run(1);

        var sheets = screens.Select(screen => screen.Tree().OfType<RemoteDrawable>().Single()).ToArray();
        Assert.All(sheets, sheet => Assert.True(sheet.Enabled));
        emptyStage.Stage.Drag(sheets[1].WorldPosition, sheets[1].WorldPosition + new System.Numerics.Vector2(200, 0));
        Run(2);
        Assert.NotEmpty(sheets[1].Drawing.steps);
        Assert.Equal(sheets[1].Drawing.steps.Count, sheets[0].Drawing.steps.Count);

        screens[1].Tree().OfType<Frolix.Framework.InputField>().Last().Submitted!("hello");
        Run(.2);
        Assert.Contains(screens[0].Tree().OfType<Label>(), label => label.Text.EndsWith(" hello", StringComparison.Ordinal));

        void Run(double seconds)
        {
            for (var left = seconds; left > 0; left -= .05)
            {
                network.DeliverAll();
                emptyStage.Stage.Run(.05);
            }
        }
    }

    public void Dispose()
    {
        emptyStage.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
