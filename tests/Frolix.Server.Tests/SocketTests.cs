/*
 * Runs a real RoomServer on a loopback port and checks its WebSocket, HTTP and UDP sides together
 * with the real client. InitializeAsync starts the server before each test, and DisposeAsync stops
 * it before the data folder is deleted. Tests of game behaviour talk through SocketConnection,
 * while tests of the protocol open a raw WebSocket and compare frames as hexadecimal digits. Since
 * traffic arrives at any moment, a test subscribes to an event before it causes it, and uses an
 * answered request as proof that earlier packets were handled.
 */
using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>
/// The real server and client, on a free port of this computer.
/// Their clock stands still, so a test fails if it has to wait for a timeout.
/// </summary>
public sealed class SocketTests : IAsyncLifetime
{
    /// <summary>
    /// This limit runs on the system's clock, not on the manual one, so it ends a test that hangs.
    /// </summary>
    static readonly TimeSpan TestTimeout = TimeSpan.FromMinutes(2);

    readonly ManualTime time = new();
    /// <summary>
    /// Further servers in a test get this same folder, which is how they find the rooms of the
    /// first.
    /// </summary>
    readonly string dataFolder = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("n"));
    readonly RoomServer server;
    readonly HttpClient http = new();

    /// <summary>
    /// The server is created here because a field initializer cannot refer to other instance
    /// fields.
    /// </summary>
    public SocketTests() => server = new(time, dataFolder);

    /// <summary>
    /// Computed at each use, because the port is known only after InitializeAsync has started the
    /// server with port 0.
    /// </summary>
    string Endpoint => $"127.0.0.1:{server.Port}";

    public async Task InitializeAsync() => Assert.True(await server.StartAsync(0));

    public async Task DisposeAsync()
    {
        // Some tests have already stopped the server, so StopAsync has to accept a second call.
        await server.StopAsync();
        if (Directory.Exists(dataFolder))
            Directory.Delete(dataFolder, recursive: true);
    }

    [Fact]
    public async Task Two_players_share_a_room_and_the_second_becomes_host_when_the_first_leaves()
    {
        var host = await ConnectAsync();
        var room = (string)((WireMap)await RequestValueAsync(host, "host", "a"))["msg"]!;
        host.Emit("upload_status", room, new WireMap { ["host"] = "a", ["status"] = "playing" });
        host.Emit("upload_player", room, "a", new WireMap());
        Assert.NotNull(await RequestAsync(host, "time")); // the server has both records before the guest joins

        var guest = await ConnectAsync();
        await RequestValueAsync(guest, "join", room, "b");
        // Subscribes before the upload, or the event could arrive unnoticed. The server sends a
        // player's action back to its sender, so the guest can wait for its own.
        var action = NextEventAsync(guest, "changed_player_action");
        guest.Emit("upload_player", room, "b", new WireMap());
        guest.Emit("upload_player_action", room, "b", new WireMap { ["id"] = "day_vote" });
        Assert.Equal("""["b",{"id":"day_vote"}]""", WireJson.Write(await action.WaitAsync(TestTimeout)));

        // The server itself rewrites the status when the host leaves: "host" changes from "a" to
        // "b" and "playing" stays.
        var status = NextEventAsync(guest, "changed_status");
        host.Close();
        Assert.Equal("""[{"host":"b","status":"playing"}]""", WireJson.Write(await status.WaitAsync(TestTimeout)));

        var disconnected = new TaskCompletionSource();
        guest.Disconnected += disconnected.SetResult;
        await server.StopAsync();
        await disconnected.Task.WaitAsync(TestTimeout);
        // After the disconnection, sending reports false and a request completes with null instead
        // of waiting forever.
        Assert.False(guest.Emit("time"));
        Assert.Null(await RequestAsync(guest, "time"));
    }

    /// <summary>
    /// With a goodbye the player is removed. Without one the record stays, and the server adds
    /// "disconnected" to the uploaded "ready".
    /// </summary>
    [Theory]
    [InlineData(true, "removed_player", """["b"]""")]
    [InlineData(false, "changed_player", """["b",{"ready":true,"disconnected":true}]""")]
    public async Task A_player_who_disconnects_without_a_goodbye_keeps_the_place_in_the_lobby(
        bool goodbye, string eventName, string eventArguments)
    {
        var host = await ConnectAsync();
        var room = (string)((WireMap)await RequestValueAsync(host, "host", "a"))["msg"]!;
        host.Emit("upload_status", room, new WireMap { ["host"] = "a", ["status"] = "waiting" });
        host.Emit("upload_player", room, "a", new WireMap());
        // The answer shows that the server has handled both uploads, so the guest joins a room
        // with a status and a host.
        await RequestValueAsync(host, "time");

        var guest = await ConnectAsync();
        await RequestValueAsync(guest, "join", room, "b");
        var seated = NextEventAsync(host, "changed_player");
        guest.Emit("upload_player", room, "b", new WireMap { ["ready"] = true });
        // The guest's upload and its later disconnection can both raise changed_player. Waiting
        // for the first here keeps the next listener from mistaking it for the second.
        await seated.WaitAsync(TestTimeout);

        var disconnected = NextEventAsync(host, eventName);
        guest.Close(goodbye);
        Assert.Equal(eventArguments, WireJson.Write(await disconnected.WaitAsync(TestTimeout)));
    }

    [Fact]
    public async Task Callers_receive_their_public_address()
    {
        // Binding to the loopback address, not to any address, gives a local endpoint that can be
        // compared with the one the server reports.
        using var caller = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        var id = Stun.NewId();
        // The first two datagrams are no valid requests and must stay unanswered: the test reads
        // just one datagram and expects the id of the third.
        foreach (var datagram in new[] { [1, 2, 3], new byte[600], Stun.Write(Stun.Request, id) })
            await caller.SendAsync(datagram, new IPEndPoint(IPAddress.Loopback, server.Port));
        var response = Stun.Read((await caller.ReceiveAsync().WaitAsync(TestTimeout)).Buffer)!;
        Assert.Equal((Stun.Success, id, (IPEndPoint)caller.Client.LocalEndPoint!), (response.Type, response.Id, response.Mapped));
    }

    [Fact]
    public async Task The_client_does_not_send_packets_that_are_too_large_for_the_server()
    {
        var player = await ConnectAsync();
        Assert.False(player.Emit("upload_event", new byte[1_000_000]));
        Assert.Null(await RequestAsync(player, "upload_event", new byte[1_000_000]));
        // The oversized packets were refused before sending, so the connection still works.
        Assert.IsType<double>(await RequestValueAsync(player, "time"));
    }

    [Fact]
    public async Task A_missing_server_and_a_taken_port_are_reported()
    {
        // A failed start returns false and leaves the object usable: the same server starts at the
        // end of the test, once the port is free.
        await using var second = new RoomServer(time, dataFolder);
        Assert.False(await second.StartAsync(server.Port));

        var port = server.Port;
        await server.StopAsync();
        Assert.False(await new SocketConnection($"127.0.0.1:{port}", RunInline, time).ConnectAsync().WaitAsync(TestTimeout));
        // Text that is no address also gives false, not an exception.
        Assert.False(await new SocketConnection("no address", RunInline, time).ConnectAsync().WaitAsync(TestTimeout));
        Assert.True(await second.StartAsync(port));
    }

    [Fact]
    public async Task A_server_that_starts_while_the_previous_one_stops_has_all_its_rooms()
    {
        using var silent = new ClientWebSocket(); // the old server waits for this client's goodbye
        await silent.ConnectAsync(new($"ws://{Endpoint}/socket.io/?EIO=4&transport=websocket"), default);
        var host = await ConnectAsync();
        var room = (string)((WireMap)await RequestValueAsync(host, "host", "a"))["msg"]!;
        host.Emit("upload_player", room, "a", new WireMap());
        // Waits for an answer, so that the player's upload has been handled before the server
        // stops.
        await RequestValueAsync(host, "download_players", room);

        var port = server.Port;
        var stopping = server.StopAsync();
        await using var next = new RoomServer(time, dataFolder);
        // The old server must release its port before it has finished stopping. If it finishes
        // while the new one still cannot start, the assertion ends the loop.
        while (!await next.StartAsync(port))
            Assert.False(stopping.IsCompleted);
        Assert.Equal("""{"exists":true}""", await http.GetStringAsync($"http://127.0.0.1:{port}/query/{room}"));
        // Must come after the query, because this client is what keeps the old server stopping
        // until then.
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
    public async Task A_client_that_breaks_the_protocol_is_disconnected(int version, string? text, string? binary)
    {
        using var socket = await OpenAsync(version);
        // Null means that no such frame is sent, while the empty text of the last row is sent as
        // an empty frame.
        if (text is not null)
            await socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, default);
        if (binary is not null)
            await socket.SendAsync(Convert.FromHexString(binary), WebSocketMessageType.Binary, true, default);
        // Discards the greetings until the server closes. If it leaves the connection open, the
        // time limit in ReceiveAsync throws and the test fails.
        while (await ReceiveAsync(socket) is not null)
        {
        }
    }

    [Fact]
    public async Task In_version_3_the_server_connects_without_a_request_and_packets_have_a_prefix()
    {
        using var socket = await OpenAsync(3);
        // ReceiveAsync gives text as hexadecimal digits too, so the character "0" reads as "30",
        // and the "33" below is the "3" that answers the ping "2".
        Assert.StartsWith("30", await ReceiveAsync(socket));
        Assert.Equal("0482A47479706500A36E7370A12F", await ReceiveAsync(socket));
        await socket.SendAsync("2"u8.ToArray(), WebSocketMessageType.Text, true, default);
        Assert.Equal("33", await ReceiveAsync(socket));
        await socket.SendAsync(Packet.Event("time", [], 7).ToFrame(3), WebSocketMessageType.Binary, true, default);
        // The response carries the id 7 of the request, by which a client matches the two.
        Assert.Equal(7, Packet.Decode(Convert.FromHexString((await ReceiveAsync(socket))!), 3).Id);
    }

    [Fact]
    public async Task The_client_falls_back_to_version_3()
    {
        var address = $"localhost:{ServerProcess.FindFreePort()}";
        using var listener = new HttpListener { Prefixes = { $"http://{address}/" } };
        listener.Start();
        // Not awaited yet, because it waits for the connection attempts below. Awaiting it at the
        // end brings its failed assertions into the test.
        var serving = ServeVersion3Async(listener);

        var connection = new SocketConnection(address, RunInline, time);
        Assert.True(await connection.ConnectAsync().WaitAsync(TestTimeout));
        Assert.Equal("time", await RequestValueAsync(connection, "time"));
        await serving.WaitAsync(TestTimeout);
    }

    /// <summary>Refuses version 4. Then responds to one request with the request's own name.</summary>
    static async Task ServeVersion3Async(HttpListener listener)
    {
        var refused = await listener.GetContextAsync();
        Assert.Equal("4", refused.Request.QueryString["EIO"]);
        refused.Response.StatusCode = 400;
        refused.Response.Close();

        // The second attempt comes from the same ConnectAsync call, which retries after the
        // refusal.
        var accepted = await listener.GetContextAsync();
        using var socket = (await accepted.AcceptWebSocketAsync(null)).WebSocket;
        string[] greetings =
        [
            """0{"sid":"x","upgrades":[],"pingInterval":25000,"pingTimeout":5000}""",
            """4{"type":0,"nsp":"/"}""",
        ];
        foreach (var text in greetings)
            await socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, default);

        // The client's first frame is taken as the request, so nothing may precede it. The first
        // element of its data is the event name, which is why the test receives "time".
        var request = Packet.Decode(Convert.FromHexString((await ReceiveAsync(socket))!), 3);
        var response = Packet.Acknowledgement(request.Id!.Value, ((object?[])request.Data!)[0]);
        await socket.SendAsync(response.ToFrame(3), WebSocketMessageType.Binary, true, default);
    }

    [Fact]
    public async Task Requests_of_web_pages_are_refused()
    {
        // Browsers add this header to requests that a page sends to another site. Without it, the
        // same kind of query is answered.
        http.DefaultRequestHeaders.Add("Origin", "http://example.org");
        Assert.Equal(HttpStatusCode.Forbidden, (await http.GetAsync($"http://{Endpoint}/query/1")).StatusCode);
    }

    [Fact]
    public async Task A_picture_is_stored_under_the_id_of_its_player()
    {
        // Only the start resembles a WebP file: "RIFF", four size bytes and "WEBP". The server
        // accepts that without a real image behind it.
        var webp = "RIFF\0\0\0\0WEBPVP8 picture"u8.ToArray();
        // Escaping turns the id into "..%2Fa%2Fb", which keeps it in one segment of the path
        // instead of leading to another folder.
        var address = $"http://{Endpoint}/~melkorin/profile_pics/{Uri.EscapeDataString("../a/b")}.webp";
        Assert.Equal(HttpStatusCode.NotFound, (await http.GetAsync(address)).StatusCode);
        Assert.Equal(HttpStatusCode.BadRequest, (await UploadAsync("../a/b", "no picture"u8.ToArray())).StatusCode);
        // The valid start does not help here, because 300,023 bytes are over the size limit.
        Assert.Equal(HttpStatusCode.BadRequest, (await UploadAsync("../a/b", [.. webp, .. new byte[300_000]])).StatusCode);
        Assert.Equal(HttpStatusCode.OK, (await UploadAsync("../a/b", webp)).StatusCode);
        Assert.Equal(webp, await http.GetByteArrayAsync(address));
    }

    /// <summary>
    /// The id travels unescaped in the form, whereas the download address needs it escaped.
    /// </summary>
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
        var connection = new SocketConnection(Endpoint, RunInline, time);
        Assert.True(await connection.ConnectAsync().WaitAsync(TestTimeout));
        return connection;
    }

    /// <summary>
    /// Performs only the WebSocket handshake, so that the test decides on each packet itself. The
    /// caller disposes the socket.
    /// </summary>
    async Task<ClientWebSocket> OpenAsync(int version)
    {
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(new($"ws://{Endpoint}/socket.io/?EIO={version}&transport=websocket"), default);
        return socket;
    }

    /// <summary>The next frame as hexadecimal digits. Null at the end.</summary>
    static async Task<string?> ReceiveAsync(WebSocket socket)
    {
        using var limit = new CancellationTokenSource(TestTimeout);
        // Reads once, so a frame has to fit into 4096 bytes to be returned whole.
        var buffer = new byte[4096];
        var frame = await socket.ReceiveAsync(buffer, limit.Token);
        return frame.MessageType == WebSocketMessageType.Close ? null : Convert.ToHexString(buffer, 0, frame.Count);
    }

    static Task<object?[]> NextEventAsync(RoomConnection connection, string name)
    {
        // The connection runs handlers inline, so the waiting test must continue elsewhere and not
        // inside the handler. TrySetResult keeps the first event and ignores repetitions.
        var received = new TaskCompletionSource<object?[]>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.On(name, arguments => received.TrySetResult(arguments));
        return received.Task;
    }

    /// <summary>
    /// Fails if the request got no response, or a response without exactly one value.
    /// </summary>
    static async Task<object> RequestValueAsync(RoomConnection connection, string name, params object?[] arguments) =>
        Assert.Single((await RequestAsync(connection, name, arguments))!)!;

    /// <summary>
    /// Completes with null if the request could not be sent, for instance after a disconnection or
    /// with too large a packet.
    /// </summary>
    static Task<object?[]?> RequestAsync(RoomConnection connection, string name, params object?[] arguments)
    {
        var response = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.Request(name, arguments, response.SetResult);
        return response.Task.WaitAsync(TestTimeout);
    }

    static void RunInline(Action action) => action();
}
