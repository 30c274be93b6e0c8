using System.Diagnostics;
using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Frolix.Engine.Tests;

public sealed class StorageTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-storage-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void Files_can_be_written_listed_and_deleted()
    {
        var files = new FileStore(folder);
        Assert.Null(files.ReadText("a.txt"));
        files.WriteText("a.txt", "首 🐺");
        files.WriteText("a.txt", "次");
        files.WriteBytes("cache/b.png", [1, 2]);
        Assert.Equal("次", files.ReadText("a.txt"));
        Assert.Equal(["a.txt", "cache/b.png"], files.List());
        Assert.Equal(["cache/b.png"], files.List("cache/"));

        files.Delete("a.txt");
        files.Delete("a.txt");
        Assert.False(files.Exists("a.txt"));
    }

    [Fact]
    public void A_failed_write_keeps_the_old_file_and_is_reported_without_an_exception()
    {
        var files = new FileStore(folder);
        Assert.True(files.WriteText("a.txt", "old") && !files.HasFailed);

        // A folder with the name of the temporary file prevents writing.
        var obstacle = Directory.CreateDirectory(Path.Combine(folder, "a.txt.unfinished"));
        Assert.False(files.WriteText("a.txt", "new"));
        Assert.Equal(("old", true), (files.ReadText("a.txt"), files.HasFailed));
        obstacle.Delete();
        Assert.True(files.WriteText("a.txt", "new"));

        var unusableFiles = new FileStore(Path.Combine(folder, "a.txt"));
        Assert.True(unusableFiles.HasFailed);
        using var store = new PreferenceStore(unusableFiles);
        store.SetInt("a", 1);
        store.Flush();
        Assert.Equal((1, false), (store.GetInt("a"), unusableFiles.WriteText("b", "")));
    }

    [Fact]
    public void An_error_can_be_logged_if_the_output_goes_to_a_full_disk()
    {
        var output = Console.Error;
        Console.SetError(new FullDisk());
        try
        {
            Log.Error("The disk is full.");
        }
        finally
        {
            Console.SetError(output);
        }
    }

    sealed class FullDisk : StringWriter
    {
        public override void WriteLine(string? text) => throw new IOException();
    }

    [Fact]
    public void Settings_that_could_not_be_written_are_written_later()
    {
        var files = new FileStore(folder);
        using (var store = new PreferenceStore(files))
        {
            store.SetInt("a", 1);
            store.Flush();

            var obstacle = Directory.CreateDirectory(Path.Combine(folder, "preferences.txt.unfinished"));
            store.SetInt("a", 2);
            store.Flush();
            using (var meanwhile = new PreferenceStore(files))
                Assert.Equal(1, meanwhile.GetInt("a"));
            obstacle.Delete();
        }
        using var later = new PreferenceStore(files);
        Assert.Equal(2, later.GetInt("a"));
    }

    [Theory]
    [InlineData("../out")]
    [InlineData("a/../../out")]
    [InlineData("/etc/passwd")]
    [InlineData("a\\..\\b")]
    [InlineData("C:x")]
    [InlineData("")]
    [InlineData("a//b")]
    [InlineData("a\0b")]
    [InlineData("..")]
    public void A_file_name_can_not_lead_outside_the_folder(string name)
    {
        var files = new FileStore(folder);
        Assert.False(FileStore.IsValid(name));
        Assert.Throws<ArgumentException>(() => files.ReadBytes(name));
        Assert.Throws<ArgumentException>(() => files.WriteText(name, ""));
    }

    [Fact]
    public void Preferences_are_restored_as_they_were_set()
    {
        var files = new FileStore(folder);
        using (var first = new PreferenceStore(files))
        {
            first.SetString("name", "阿明\n\"🐺");
            first.SetString("cut", "🐺"[..1]);
            first.SetInt("count", -3);
            first.SetFloat("volume", 0.78f);
            first.SetFloat("whole", 60);
            first.SetInt("gone", 1);
            first.Delete("gone");
        }

        using var second = new PreferenceStore(files);
        Assert.Equal("阿明\n\"🐺", second.GetString("name"));
        Assert.True(second.Has("cut"));
        Assert.Equal(-3, second.GetInt("count"));
        Assert.Equal(0.78f, second.GetFloat("volume", 1));
        Assert.Equal(60, second.GetFloat("whole", 1));
        Assert.False(second.Has("gone"));
        Assert.Equal(7, second.GetInt("name", 7));

        second.DeleteAll();
        Assert.Equal("?", second.GetString("name", "?"));
    }

    [Theory]
    [InlineData("ia\t1\n")]
    [InlineData("ia\t1x\nend\n")]
    [InlineData("")]
    public void An_unreadable_preference_file_is_replaced_by_the_previous_copy(string damage)
    {
        var files = new FileStore(folder);
        using (var store = new PreferenceStore(files))
        {
            store.SetInt("a", 1);
            store.Flush();
            store.SetInt("a", 2);
        }

        files.WriteText("preferences.txt", damage);
        using (var store = new PreferenceStore(files))
        {
            Assert.Equal(1, store.GetInt("a"));
            store.SetInt("b", 5);
        }

        Assert.Equal(damage, files.ReadText("preferences.damaged.txt"));
        using (var store = new PreferenceStore(files))
            Assert.Equal((1, 5), (store.GetInt("a"), store.GetInt("b")));

        // If both are damaged, both are kept, because a maintainer may still be able to read one of them.
        files.WriteText("preferences.txt", "newest");
        files.WriteText("preferences.previous.txt", "previous");
        new PreferenceStore(files).Dispose();
        Assert.Equal("newest", files.ReadText("preferences.damaged.txt"));
        Assert.Equal("previous", files.ReadText("preferences.previous.damaged.txt"));
    }

    /// <summary>Kills a process again and again while it writes. Everything that it had flushed must still exist.</summary>
    [Fact]
    public void Nothing_flushed_is_lost_when_the_process_is_killed()
    {
        for (var round = 0; round < 12; round++)
        {
            using var writer = Process.Start(new ProcessStartInfo("dotnet", [typeof(StorageTests).Assembly.Location, folder])
            {
                RedirectStandardOutput = true,
                RedirectStandardError = true,
            })!;

            long reported = -1;
            for (var line = 0; line < 5 + round * 7; line++)
            {
                reported = long.Parse(writer.StandardOutput.ReadLine()
                    ?? throw new InvalidOperationException(writer.StandardError.ReadToEnd()));
            }

            writer.Kill();
            while (writer.StandardOutput.ReadLine() is { Length: > 0 } line && long.TryParse(line, out var more))
                reported = more;
            writer.WaitForExit();

            var files = new FileStore(folder);
            using var store = new PreferenceStore(files);
            var saved = store.GetInt("number");
            Assert.InRange(saved, reported, reported + 1);
            Assert.Equal(new string('x', 5000) + saved, store.GetString("text"));
            Assert.EndsWith(".", files.ReadText("record.txt"));
        }
    }

    [Fact]
    public async Task Web_requests_return_status_and_text_and_never_throw()
    {
        using var web = new WebAccess(TaskScheduler.Default);
        var sent = "";
        web.Handler = new TestHandler(async request =>
        {
            sent = request.Content == null ? "" : await request.Content.ReadAsStringAsync();
            return request.RequestUri!.AbsolutePath switch
            {
                "/ok" => new(HttpStatusCode.OK) { Content = new StringContent("好") },
                "/long" => new(HttpStatusCode.OK) { Content = new ByteArrayContent(new byte[2000]) },
                "/damaged" => new(HttpStatusCode.OK)
                {
                    Content = new StreamContent(new GZipStream(new MemoryStream(new byte[100]), CompressionMode.Decompress)),
                },
                "/down" => throw new HttpRequestException("unreachable"),
                _ => new(HttpStatusCode.NotFound),
            };
        });

        Assert.Equal("好", (await web.Get("http://a/ok")).Text);
        Assert.True((await web.Post("http://a/ok", [new("q", "a b&c=狼")])).IsOk);
        Assert.Equal("q=a+b%26c%3D%E7%8B%BC", sent);
        var file = new WebFile("file2", "p.webp", "image/webp", Encoding.ASCII.GetBytes("RIFF"));
        Assert.True((await web.PostFiles("http://a/ok", [new("uid", "7")], [file])).IsOk);
        Assert.Contains("name=\"file2\"; filename=\"p.webp\"", sent);
        Assert.Contains("RIFF", sent);

        Assert.False((await web.Get("http://a/long", maxBytes: 1999)).IsOk);
        Assert.True((await web.Get("http://a/long", maxBytes: 2000)).IsOk);
        Assert.Equal(404, (await web.Get("http://a/none")).Status);
        Assert.False((await web.Get("http://a/damaged")).IsOk);
        Assert.Equal("unreachable", (await web.Get("http://a/down")).Error);
        Assert.False((await web.Get("file:///etc/passwd")).IsOk);
        Assert.Equal("http://a/?x=1&q=a%20b%26%2F", Web.WithQuery("http://a/?x=1", ("q", "a b&/")));
    }

    /// <summary>
    /// Some scripts accept a form and redirect to a page with the result. That page is requested without the form.
    /// </summary>
    [Theory]
    [InlineData("http://a/301", "POST https://a/new q=1")]
    [InlineData("http://a/302", "POST https://a/new q=1")]
    [InlineData("http://a/303", "GET https://a/new ")]
    [InlineData("http://a/307", "POST https://a/new q=1")]
    [InlineData("http://a/308", "POST https://a/new q=1")]
    [InlineData("https://a/308", "POST https://a/new q=1")]
    [InlineData("http://a/script", "GET http://a/script?done ")]
    [InlineData("http://a/taken", "GET https://a/result ")]
    public async Task A_posted_form_follows_redirects(string address, string expected)
    {
        using var web = new WebAccess(TaskScheduler.Default);
        var requests = new List<string>();
        web.Handler = new TestHandler(async request =>
        {
            var form = request.Content == null ? "" : await request.Content.ReadAsStringAsync();
            requests.Add($"{request.Method} {request.RequestUri} {form}");
            return request.RequestUri!.AbsolutePath switch
            {
                "/new" => new(HttpStatusCode.OK),
                "/result" when request.Method == HttpMethod.Post => new(HttpStatusCode.MethodNotAllowed),
                "/result" => new(HttpStatusCode.OK),
                "/taken" => new(HttpStatusCode.Found) { Headers = { Location = new Uri("https://a/result") } },
                "/script" when request.RequestUri.Query.Length > 0 => new(HttpStatusCode.OK),
                "/script" => new(HttpStatusCode.Found) { Headers = { Location = new Uri("?done", UriKind.Relative) } },
                "/unsafe" => new(HttpStatusCode.PermanentRedirect) { Headers = { Location = new Uri("http://a/new") } },
                "/inward" => new(HttpStatusCode.TemporaryRedirect)
                {
                    Headers = { Location = new Uri(Uri.UnescapeDataString(request.RequestUri.Query[1..])) }
                },
                "/nowhere" => new(HttpStatusCode.Found) { Headers = { { "Location", "http://xn--é/" } } },
                "/" => throw new UriFormatException("as the network does it for such a name"),
                "/circle" => new(HttpStatusCode.Found) { Headers = { Location = new Uri("/circle", UriKind.Relative) } },
                var path => new((HttpStatusCode)int.Parse(path[1..])) { Headers = { Location = new Uri("https://a/new") } },
            };
        });

        Assert.True((await web.Post(address, [new("q", "1")])).IsOk);
        Assert.Equal(expected, requests[^1]);

        // After a redirect, a POST request without content may become a GET request.
        Assert.True((await web.Post("http://a/302", [])).IsOk);
        Assert.Equal("GET https://a/new ", requests[^1]);

        Assert.Equal(308, (await web.Post("https://a/unsafe", [new("q", "1")])).Status);
        Assert.False((await web.Get("https://a/circle")).IsOk);
        Assert.False((await web.Get("http://a/nowhere")).IsOk);
        Assert.Equal(301, (await web.Get("http://192.168.1.7:5005/301")).Status);
        foreach (var localAddress in (string[])
            ["127.0.0.1:5005", "localhost", "0.0.0.0", "[::1]", "[::ffff:127.0.0.2]", "[::ffff:0.0.0.0]"])
            Assert.Equal(307, (await web.Post($"http://a/inward?http://{localAddress}/yield", [new("q", "1")])).Status);
    }

    [Fact]
    public async Task Requests_to_a_local_server_bypass_the_systems_proxy()
    {
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var defaultProxy = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = new WebProxy("127.0.0.1", 1);
        try
        {
            using var web = new WebAccess(TaskScheduler.Default);
            _ = AnswerAsync();
            Assert.Equal("here", (await web.Get($"http://{server.LocalEndpoint}/")).Text);
        }
        finally
        {
            HttpClient.DefaultProxy = defaultProxy;
        }

        async Task AnswerAsync()
        {
            using var client = await server.AcceptTcpClientAsync();
            await client.GetStream().WriteAsync("HTTP/1.0 200 OK\r\n\r\nhere"u8.ToArray());
        }
    }

    sealed class TestHandler(Func<HttpRequestMessage, Task<HttpResponseMessage>> respond) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            respond(request);
    }
}
