using Frolix.Devtools.Benches;
using Frolix.Devtools.Lists;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Charades;
using Frolix.Games.Songs;
using Frolix.Online;
using Frolix.Services;

namespace Frolix.Devtools;

/// <summary>The pages of the small developer tools.</summary>
static class ToolPages
{
    /// <summary>Seconds.</summary>
    const int RecordingTime = 5;

    public static StagePanel Songs()
    {
        var page = new ToolPage(
            "Song checker",
            "Looks for the clip of every song. The full check writes four reports: all, titles, links and reasons.");
        var songs = user.guess_song;
        var list = page.AddField("CSV file (empty for the region's list)");
        var reports = page.AddField("Folder for the reports", Path.Combine(Environment.CurrentDirectory, "reports"));

        page.AddButton("Full check", async () =>
        {
            await Refresh();
            await new ZarpYoutubeTest(songs, FindLength, reports.Text, page.Log).StartTask();
        });

        var quick = new YoutubeTest(songs, FindLength, page.Log);
        page.AddButton("Quick check", async () =>
        {
            await Refresh();
            await quick.Run();
        });

        var link = page.AddField("Link");
        page.AddButton("Play", () => quick._SetEntry(link.Text));
        page.AddButton("Stop", SongPlayer.Instance.StopVideo);
        return page.Screen;

        async Task Refresh()
        {
            if (list.Text.Length > 0)
            {
                songs.ProcessCSV(File.ReadAllText(list.Text));
                return;
            }
            songs.ApplyRegion(user.regions.currentEntry!);
            if (songs.Server.Length > 0 && songs.docID.Length > 0 && !await songs.UpdateCSV())
                throw new IOException("The newest list can't be fetched, so nothing is checked.");
        }

        static Task<TimeSpan?> FindLength(string id, CancellationToken cancel) => Task.Run(
            () => SongFiles.Find(id) is { } file && Mixer.LengthOf(file.Path) is > 0 and var seconds
                ? (TimeSpan?)TimeSpan.FromSeconds(seconds)
                : null,
            cancel);
    }

    public static StagePanel Keywords()
    {
        var page = new ToolPage(
            "Keyword search",
            "Collects words about a topic from a search engine, like the word search of charades.");
        var host = page.AddField("Search engine's host", Servers.Search);
        var keyword = page.AddField("Topic");
        page.AddButton("Search", () => new KeywordTest(new SearchPages(host.Text), page.Log).Run(keyword.Text));
        return page.Screen;
    }

    public static StagePanel Words()
    {
        var page = new ToolPage(
            "Word lists",
            "Downloads a sheet of words to assets/lists, and shows one of its columns.");
        var fields = new
        {
            Server = page.AddField("Spreadsheet server", Servers.Spreadsheets),
            Document = page.AddField("Document"),
            Sheet = page.AddField("Sheet"),
            Name = page.AddField("File name without extension", "csv"),
        };

        CSVTest? list = null;
        page.AddButton("Download", async () =>
        {
            list = new CSVTest(fields.Server.Text.TrimEnd('/'), Path.Combine(Assets.Folder, "lists"));
            var error = await list.Download(fields.Document.Text, fields.Sheet.Text, fields.Name.Text);
            page.Log(error ?? $"Columns: {string.Join(", ", list._dict.Keys)}");
        });

        var column = page.AddField("Column");
        page.AddButton("Show column", () =>
        {
            var found = list?.d2(column.Text) ?? [];
            page.Log($"{found.Count} words: {string.Join(", ", found)}");
        });
        return page.Screen;
    }

    public static StagePanel Socket()
    {
        var page = new ToolPage("Server connection", "Sends single events to a room server, and shows its responses and messages.");
        var server = page.AddField("Server", user.envars.ServerIP.Server);
        var app = new RoomApp(null);
        var line = new TestSocketIO(ip => app.Connect(ip, Platform.Current.Post), page.Log);
        page.AddButton("Connect", () => line.Open(server.Text));
        var name = page.AddField("Event", "time");
        var arguments = page.AddField("Arguments, as JSON");
        page.AddButton("Send", () => line.Send(name.Text, arguments.Text));
        return page.Screen;
    }

    public static StagePanel Records()
    {
        var page = new ToolPage(
            "Length-prefixed records",
            "Downloads a file of records, each with its length in front, and shows the beginning of each record.");
        var url = page.AddField("Address");
        page.AddButton("Download", async () =>
        {
            var response = await Web.Get(url.Text);
            if (!response.IsOk)
            {
                page.Log(response.Error!);
                return;
            }

            foreach (var record in jsbuffertest.ByteArrayToByteArrayList(response.Bytes))
                page.Log($"{record.Length}: {Convert.ToHexString(record.AsSpan(0, Math.Min(64, record.Length)))}");
        });
        return page.Screen;
    }

    public static StagePanel Qr()
    {
        var page = new ToolPage("QR code", "Shows a text as a QR code.");
        var text = page.AddField("Text", "https://example.com/frolix?room=40309");
        var tex2D = new Texture { Width = 700, Height = 700 };
        page.LogPanel.Add(tex2D);
        page.AddButton("Show", Show);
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
        var page = new ToolPage("Microphone", $"Records {RecordingTime} seconds with the microphone, and plays the recording.");
        var filter = new TestAudioFilter();
        page.AddButton("Record", async () =>
        {
            filter.Init(RecordingTime * Mixer.Rate, 1);
            Platform.Current.Microphone.Start(filter.OnAudioFilterRead);
            page.Log("Recording");

            await Clocks.Delay(RecordingTime);
            Platform.Current.Microphone.Stop(filter.OnAudioFilterRead);
            page.Log(FormattableString.Invariant($"{filter.Length:0.0} s"));
        });
        page.AddButton("Play", () => user.audio.PlaySfx(filter.GetClip(Platform.Current.Files.PathOf("microphone.wav"))));
        return page.Screen;
    }
}
