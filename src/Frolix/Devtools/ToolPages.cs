using Frolix.Devtools.Benches;
using Frolix.Devtools.Lists;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;
using Frolix.Games.Songs;
using Frolix.Online;
using Frolix.Services;

namespace Frolix.Devtools;

/// <summary>The pages of the small tools: what they ask for, and the buttons that start them.</summary>
static class ToolPages
{
    /// <summary>Seconds of sound that are kept.</summary>
    const int Recording = 5;

    public static StagePanel Songs()
    {
        var page = new ToolPage(
            "Song checker",
            "Looks for the clip of every song. The full check writes four reports: all, titles, links and reasons.");
        var songs = user.guess_song;
        var list = page.Field("Another list (a CSV file); empty for the region's own");
        var reports = page.Field("Reports go to", Path.Combine(Environment.CurrentDirectory, "reports"));

        page.Button("Full check", async () =>
        {
            await Refresh();
            await new ZarpYoutubeTest(songs, Length, reports.Text, page.Log).StartTask();
        });

        var quick = new YoutubeTest(songs, Length, page.Log);
        page.Button("Quick check", async () =>
        {
            await Refresh();
            await quick.Run();
        });

        var link = page.Field("Link");
        page.Button("Play", () => quick._SetEntry(link.Text));
        page.Button("Stop", SongPlayer.Instance.StopVideo);
        return page.Screen;

        async Task Refresh()
        {
            if (list.Text.Length > 0)
            {
                songs.ProcessCSV(File.ReadAllText(list.Text));
                return;
            }
            songs.Follow(user.regions.currentEntry!);
            if (songs.Server.Length > 0 && songs.docID.Length > 0 && !await songs.UpdateCSV())
                throw new IOException("The newest list can't be fetched, so nothing is checked.");
        }

        static Task<TimeSpan?> Length(string id, CancellationToken cancel) => Task.Run(
            () => SongFiles.Find(id) is { } file && Mixer.Length(file.Path) is > 0 and var seconds
                ? (TimeSpan?)TimeSpan.FromSeconds(seconds)
                : null,
            cancel);
    }

    public static StagePanel Keywords()
    {
        var page = new ToolPage(
            "Keyword search",
            "Collects what a search engine's pages name about a topic, as charades does for its own lists.");
        var host = page.Field("Search engine's host", Servers.Search);
        var keyword = page.Field("Topic");
        page.Button("Search", () => new KeywordTest(new SearchPages(host.Text), page.Log).Run(keyword.Text));
        return page.Screen;
    }

    public static StagePanel Words()
    {
        var page = new ToolPage(
            "Word-list fetcher",
            "Fetches a sheet of words and keeps it below lists; then shows one of its columns.");
        var fields = new
        {
            Server = page.Field("Spreadsheets", Servers.Spreadsheets),
            Document = page.Field("Document"),
            Sheet = page.Field("Sheet"),
            Name = page.Field("Keep as", "csv"),
        };

        CSVTest? list = null;
        page.Button("Fetch", async () =>
        {
            list = new CSVTest(fields.Server.Text.TrimEnd('/'), Path.Combine(Assets.Folder, "lists"));
            var trouble = await list.Download(fields.Document.Text, fields.Sheet.Text, fields.Name.Text);
            page.Log(trouble ?? $"Columns: {string.Join(", ", list._dict.Keys)}");
        });

        var column = page.Field("Column");
        page.Button("Show column", () =>
        {
            var found = list?.d2(column.Text) ?? [];
            page.Log($"{found.Count} words: {string.Join(", ", found)}");
        });
        return page.Screen;
    }

    public static StagePanel Socket()
    {
        var page = new ToolPage("Server line", "Sends single events to a room server, and shows what it answers and tells.");
        var server = page.Field("Server", user.envars.ServerIP.Server);
        var app = new RoomApp(null);
        var line = new TestSocketIO(ip => app.Connect(ip, Platform.Current.Post), page.Log);
        page.Button("Connect", () => line.Open(server.Text));
        var name = page.Field("Event", "time");
        var arguments = page.Field("Arguments, as JSON");
        page.Button("Send", () => line.Send(name.Text, arguments.Text));
        return page.Screen;
    }

    public static StagePanel Records()
    {
        var page = new ToolPage(
            "Length-prefixed records",
            "Fetches a body of records, each with its length in four bytes before it, and splits it.");
        var url = page.Field("Address");
        page.Button("Fetch", async () =>
        {
            var answer = await Web.Get(url.Text);
            if (!answer.IsOk)
            {
                page.Log(answer.Error!);
                return;
            }

            foreach (var record in jsbuffertest.ByteArrayToByteArrayList(answer.Bytes))
                page.Log($"{record.Length}: {Convert.ToHexString(record.AsSpan(0, Math.Min(64, record.Length)))}");
        });
        return page.Screen;
    }

    public static StagePanel Qr()
    {
        var page = new ToolPage("QR code", "Shows a text as a code for phones.");
        var text = page.Field("Text", "https://example.com/frolix?room=40309");
        var tex2D = new Texture { Width = 700, Height = 700 };
        page.Report.Add(tex2D);
        page.Button("Show", Show);
        Show();
        return page.Screen;

        void Show()
        {
            var last = tex2D.Image;
            tex2D.Image = JUtils.GenerateBarcode(text.Text);
            last?.Dispose();
        }
    }

    public static StagePanel Sound()
    {
        var page = new ToolPage("Microphone", $"Keeps {Recording} seconds of what the microphone hears, and plays them.");
        var filter = new TestAudioFilter();
        page.Button("Record", async () =>
        {
            filter.Init(Recording * Mixer.Rate, 1);
            Platform.Current.Microphone.Start(filter.OnAudioFilterRead);
            page.Log("Recording");

            await Clocks.Delay(Recording);
            Platform.Current.Microphone.Stop(filter.OnAudioFilterRead);
            page.Log(FormattableString.Invariant($"{filter.Length:0.0} s"));
        });
        page.Button("Play", () => user.audio.PlaySfx(filter.GetClip(Platform.Current.Files.PathOf("microphone.wav"))));
        return page.Screen;
    }
}
