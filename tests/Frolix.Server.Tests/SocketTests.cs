using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>
/// The real server and client on a free port of this machine.
/// Their clock stands still: nothing may wait for the end of somebody's patience.
/// </summary>
public sealed class SocketTests : IAsyncLifetime
{
    static readonly TimeSpan Limit = TimeSpan.FromMinutes(2);

    readonly ManualTime time = new();
    readonly string pictures = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n"));
    readonly RoomServer server;
    readonly HttpClient http = new();

    public SocketTests() => server = new(time, pictures);

    string Endpoint => $"127.0.0.1:{server.Port}";

    public async Task InitializeAsync() => Assert.True(await server.StartAsync(0));

    public async Task DisposeAsync()
    {
        await server.StopAsync();
        if (Directory.Exists(pictures))
            Directory.Delete(pictures, recursive: true);
    }

    [Fact]
    public async Task Two_players_share_a_room_and_the_second_takes_over()
    {
        var host = await ConnectAsync();
        var room = (string)((WireMap)await AskAsync(host, "host", "a"))["msg"]!;
        host.Emit("upload_status", room, new WireMap { ["host"] = "a", ["status"] = "playing" });
        host.Emit("upload_player", room, "a", new WireMap());
        Assert.NotNull(await RequestAsync(host, "time")); // the server has both before the guest comes

        var guest = await ConnectAsync();
        await AskAsync(guest, "join", room, "b");
        var action = Next(guest, "changed_player_action");
        guest.Emit("upload_player", room, "b", new WireMap());
        guest.Emit("upload_player_action", room, "b", new WireMap { ["id"] = "day_vote" });
        Assert.Equal("""["b",{"id":"day_vote"}]""", WireJson.Write(await action.WaitAsync(Limit)));

        var status = Next(guest, "changed_status");
        host.Close();
        Assert.Equal("""[{"host":"b","status":"playing"}]""", WireJson.Write(await status.WaitAsync(Limit)));

        var disconnected = new TaskCompletionSource();
        guest.Disconnected += disconnected.SetResult;
        await server.StopAsync();
        await disconnected.Task.WaitAsync(Limit);
        Assert.False(guest.Emit("time"));
        Assert.Null(await RequestAsync(guest, "time"));
    }

    [Theory]
    [InlineData(true, "removed_player", """["b"]""")]
    [InlineData(false, "changed_player", """["b",{"ready":true,"disconnected":true}]""")]
    public async Task Who_comes_back_at_once_keeps_the_place_in_the_lobby(bool goodbye, string told, string what)
    {
        var host = await ConnectAsync();
        var room = (string)((WireMap)await AskAsync(host, "host", "a"))["msg"]!;
        host.Emit("upload_status", room, new WireMap { ["host"] = "a", ["status"] = "waiting" });
        host.Emit("upload_player", room, "a", new WireMap());
        await AskAsync(host, "time");

        var guest = await ConnectAsync();
        await AskAsync(guest, "join", room, "b");
        var came = Next(host, "changed_player");
        guest.Emit("upload_player", room, "b", new WireMap { ["ready"] = true });
        await came.WaitAsync(Limit);

        var gone = Next(host, told);
        guest.Close(goodbye);
        Assert.Equal(what, WireJson.Write(await gone.WaitAsync(Limit)));
    }

    [Fact]
    public async Task Callers_learn_from_where_they_are_seen()
    {
        using var caller = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        var id = Stun.NewId();
        foreach (var question in new[] { [1, 2, 3], new byte[600], Stun.Write(Stun.Request, id) })
            await caller.SendAsync(question, new IPEndPoint(IPAddress.Loopback, server.Port));
        var answer = Stun.Read((await caller.ReceiveAsync().WaitAsync(Limit)).Buffer)!;
        Assert.Equal((Stun.Success, id, (IPEndPoint)caller.Client.LocalEndPoint!), (answer.Type, answer.Id, answer.Mapped));
    }

    [Fact]
    public async Task What_the_server_would_not_take_is_not_sent()
    {
        var player = await ConnectAsync();
        Assert.False(player.Emit("upload_event", new byte[1_000_000]));
        Assert.Null(await RequestAsync(player, "upload_event", new byte[1_000_000]));
        Assert.IsType<double>(await AskAsync(player, "time"));
    }

    [Fact]
    public async Task A_missing_server_and_a_taken_port_are_reported()
    {
        await using var second = new RoomServer(time, pictures);
        Assert.False(await second.StartAsync(server.Port));

        var port = server.Port;
        await server.StopAsync();
        Assert.False(await new SocketConnection($"127.0.0.1:{port}", Inline, time).ConnectAsync().WaitAsync(Limit));
        Assert.False(await new SocketConnection("no address", Inline, time).ConnectAsync().WaitAsync(Limit));
        Assert.True(await second.StartAsync(port));
    }

    [Fact]
    public async Task A_server_that_follows_at_once_has_all_rooms()
    {
        using var silent = new ClientWebSocket(); // the old server waits for its goodbye
        await silent.ConnectAsync(new($"ws://{Endpoint}/socket.io/?EIO=4&transport=websocket"), default);
        var host = await ConnectAsync();
        var room = (string)((WireMap)await AskAsync(host, "host", "a"))["msg"]!;
        host.Emit("upload_player", room, "a", new WireMap());
        await AskAsync(host, "download_players", room);

        var port = server.Port;
        var stopping = server.StopAsync();
        await using var next = new RoomServer(time, pictures);
        while (!await next.StartAsync(port))
            Assert.False(stopping.IsCompleted);
        Assert.Equal("""{"exists":true}""", await http.GetStringAsync($"http://127.0.0.1:{port}/query/{room}"));
        silent.Abort();
        await stopping;
    }

    [Theory]
    [InlineData(4, "2", null)] // in version 4 the client does not ping
    [InlineData(4, null, "83A47479706502A46461746191A474696D65A36E7370A12F")] // an event before the connect packet
    [InlineData(4, null, "00")]
    [InlineData(4, "4{}", null)]
    [InlineData(3, "3", null)]
    [InlineData(3, "", null)]
    public async Task A_peer_that_breaks_the_protocol_is_dropped(int version, string? text, string? binary)
    {
        using var socket = await OpenAsync(version);
        if (text is not null)
            await socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, default);
        if (binary is not null)
            await socket.SendAsync(Convert.FromHexString(binary), WebSocketMessageType.Binary, true, default);
        while (await ReceiveAsync(socket) is not null)
        {
        }
    }

    [Fact]
    public async Task Version_3_connects_unasked_and_prefixes_its_packets()
    {
        using var socket = await OpenAsync(3);
        Assert.StartsWith("30", await ReceiveAsync(socket));
        Assert.Equal("0482A47479706500A36E7370A12F", await ReceiveAsync(socket));
        await socket.SendAsync("2"u8.ToArray(), WebSocketMessageType.Text, true, default);
        Assert.Equal("33", await ReceiveAsync(socket));
        await socket.SendAsync(Packet.Event("time", [], 7).Frame(3), WebSocketMessageType.Binary, true, default);
        Assert.Equal(7, Packet.Decode(Convert.FromHexString((await ReceiveAsync(socket))!), 3).Id);
    }

    [Fact]
    public async Task The_client_falls_back_to_version_3()
    {
        var address = $"localhost:{ServerProcess.FreePort()}";
        using var listener = new HttpListener { Prefixes = { $"http://{address}/" } };
        listener.Start();
        var serving = ServeVersion3Async(listener);

        var connection = new SocketConnection(address, Inline, time);
        Assert.True(await connection.ConnectAsync().WaitAsync(Limit));
        Assert.Equal("time", await AskAsync(connection, "time"));
        await serving.WaitAsync(Limit);
    }

    /// <summary>Refuses version 4, then answers one request with its own name.</summary>
    static async Task ServeVersion3Async(HttpListener listener)
    {
        var refused = await listener.GetContextAsync();
        Assert.Equal("4", refused.Request.QueryString["EIO"]);
        refused.Response.StatusCode = 400;
        refused.Response.Close();

        var accepted = await listener.GetContextAsync();
        using var socket = (await accepted.AcceptWebSocketAsync(null)).WebSocket;
        string[] greetings =
        [
            """0{"sid":"x","upgrades":[],"pingInterval":25000,"pingTimeout":5000}""",
            """4{"type":0,"nsp":"/"}""",
        ];
        foreach (var text in greetings)
            await socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, default);

        var request = Packet.Decode(Convert.FromHexString((await ReceiveAsync(socket))!), 3);
        var answer = Packet.Acknowledgement(request.Id!.Value, ((object?[])request.Data!)[0]);
        await socket.SendAsync(answer.Frame(3), WebSocketMessageType.Binary, true, default);
    }

    [Fact]
    public async Task Web_pages_are_refused()
    {
        http.DefaultRequestHeaders.Add("Origin", "http://example.org");
        Assert.Equal(HttpStatusCode.Forbidden, (await http.GetAsync($"http://{Endpoint}/query/1")).StatusCode);
    }

    [Fact]
    public async Task A_picture_is_kept_under_its_players_id()
    {
        var webp = "RIFF\0\0\0\0WEBPVP8 picture"u8.ToArray();
        var page = $"http://{Endpoint}/~melkorin/profile_pics/{Uri.EscapeDataString("../a/b")}.webp";
        Assert.Equal(HttpStatusCode.NotFound, (await http.GetAsync(page)).StatusCode);
        Assert.Equal(HttpStatusCode.BadRequest, (await UploadAsync("../a/b", "no picture"u8.ToArray())).StatusCode);
        Assert.Equal(HttpStatusCode.BadRequest, (await UploadAsync("../a/b", [.. webp, .. new byte[300_000]])).StatusCode);
        Assert.Equal(HttpStatusCode.OK, (await UploadAsync("../a/b", webp)).StatusCode);
        Assert.Equal(webp, await http.GetByteArrayAsync(page));
    }

    Task<HttpResponseMessage> UploadAsync(string uid, byte[] picture)
    {
        var file = new ByteArrayContent(picture) { Headers = { ContentType = new MediaTypeHeaderValue("image/webp") } };
        return http.PostAsync($"http://{Endpoint}/~melkorin/upload.php", new MultipartFormDataContent
        {
            { new StringContent("update_profile"), "command" },
            { new StringContent(uid), "uid" },
            { file, "file2", "myImage.webp" },
        });
    }

    async Task<RoomConnection> ConnectAsync()
    {
        var connection = new SocketConnection(Endpoint, Inline, time);
        Assert.True(await connection.ConnectAsync().WaitAsync(Limit));
        return connection;
    }

    async Task<ClientWebSocket> OpenAsync(int version)
    {
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(new($"ws://{Endpoint}/socket.io/?EIO={version}&transport=websocket"), default);
        return socket;
    }

    /// <summary>A frame as hexadecimal digits; null at the end.</summary>
    static async Task<string?> ReceiveAsync(WebSocket socket)
    {
        using var limit = new CancellationTokenSource(Limit);
        var buffer = new byte[4096];
        var frame = await socket.ReceiveAsync(buffer, limit.Token);
        return frame.MessageType == WebSocketMessageType.Close ? null : Convert.ToHexString(buffer, 0, frame.Count);
    }

    static Task<object?[]> Next(RoomConnection connection, string name)
    {
        var next = new TaskCompletionSource<object?[]>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.On(name, arguments => next.TrySetResult(arguments));
        return next.Task;
    }

    static async Task<object> AskAsync(RoomConnection connection, string name, params object?[] arguments) =>
        Assert.Single((await RequestAsync(connection, name, arguments))!)!;

    static Task<object?[]?> RequestAsync(RoomConnection connection, string name, params object?[] arguments)
    {
        var answer = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.Request(name, arguments, answer.SetResult);
        return answer.Task.WaitAsync(Limit);
    }

    static void Inline(Action action) => action();
}
