using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>An attacker at one address who tries to disturb all games, until the test stops the attacks.</summary>
/// <param name="connectionFraction">
/// The fraction of the usual connections that are opened, from 0 to 1.
/// A process that also does other work should open fewer.
/// </param>
sealed class Stranger(string endpoint, double connectionFraction = 1)
{
    /// <summary>
    /// The first command-line argument of a process that only attacks. The server and the names of the attacks follow.
    /// </summary>
    public const string Argument = "--stranger";

    const int MaxPacketSize = 999_000;

    static readonly HttpClient SecondAddressHttp = new(new SocketsHttpHandler
    {
        UseProxy = false,
        ConnectCallback = async (context, stop) =>
            new NetworkStream(await SecondAddress.ConnectAsync(context.DnsEndPoint.Port, stop), ownsSocket: true),
    })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    static readonly Dictionary<string, Func<Stranger, CancellationToken, Task>> Attacks = new()
    {
        ["rooms of empty records"] = (stranger, stop) => stranger.RunConnections(100, stop, async connection =>
        {
            var room = await connection.HostRoom();
            var maps = new byte[MaxPacketSize / 2];
            Array.Fill(maps, (byte)0x80);
            for (var i = 0; ; i++)
            {
                await connection.Emit("upload_status", room, new WireMap { ["x"] = new string('x', MaxPacketSize / 2) });
                await connection.EmitEncoded("upload_event", room, EncodeList(maps));
                await connection.EmitEncoded("upload_player_info", room, $"{i % 100}", EncodeList(maps[..100_000]));
            }
        }),
        ["rooms of boards"] = (stranger, stop) => stranger.RunConnections(100, stop, async connection =>
        {
            var room = await connection.HostRoom();
            for (var i = 0; ; i++)
            {
                byte[] bucket = i % 2 == 0 ? new byte[12] : [160, 134, 1, 0, .. new byte[8 + 100_000 * 18 / 2]];
                await connection.Emit("upload_player_bucket", room, $"{i % 5000}", bucket);
            }
        }),
        ["lists in lists"] = (stranger, stop) => stranger.RunConnections(50, stop, async connection =>
        {
            // Each list claims to have as many items as there are bytes.
            byte[] lists =
            [
                .. Enumerable.Repeat<byte[]>([0xDD, 0, 13, 187, 160], 60).SelectMany(list => list),
                .. Enumerable.Repeat((byte)0xC0, 900_000),
            ];
            while (true)
                await connection.EmitEncoded("upload_event", "1", lists);
        }),
        ["packets without an end"] = (stranger, stop) => stranger.RunConnections(3000, stop, async connection =>
        {
            await connection.Socket.SendAsync(new byte[MaxPacketSize], WebSocketMessageType.Binary, false, stop);
            await Task.Delay(-1, stop);
        }),
        ["questions without reading the answers"] = (stranger, stop) => stranger.RunConnections(1000, stop, async connection =>
        {
            var room = await connection.HostRoom();
            for (var i = 0; i < 5; i++)
                await connection.Emit("upload_event", room, new WireMap { ["x"] = new string('x', MaxPacketSize) });
            while (true)
                await connection.Request("download_events", room);
        }),
        ["a room full of those who don't listen"] = async (stranger, stop) =>
        {
            var room = "";
            await stranger.RunConnections(1, stop, async connection => room = await connection.HostRoom(), staysOpen: true);
            await stranger.RunConnections(200, stop, async connection =>
            {
                await connection.Request("join", room, $"{Guid.NewGuid()}");
                while (true)
                    await connection.Emit("upload_player_event", room, new WireMap { ["msg"] = new string('x', 100_000) });
            });
        },
        ["thousands of rooms in a row"] = (stranger, stop) => stranger.RunConnections(20, stop, async connection =>
        {
            var room = await connection.HostRoom();
            await connection.Emit("upload_player", room, connection.Uid, new WireMap());
            await connection.Request("time");
        }),
        ["all codes"] = (stranger, stop) => stranger.RunConnections(50, stop, async connection =>
        {
            while (true)
                await connection.Request("join", $"{Random.Shared.Next(10000, 100000)}", connection.Uid);
        }),
        ["feedback and pictures"] = async (stranger, stop) =>
        {
            var picture = new ByteArrayContent([.. "RIFF\0\0\0\0WEBP"u8, .. new byte[200_000]]);
            while (!stop.IsCancellationRequested)
            {
                var feedback = new FormUrlEncodedContent([new("command", "mail"), new("content", new('x', 200_000))]);
                await SecondAddressHttp.PostAsync($"http://{stranger.endpoint}/frolix_app.php", feedback, stop);

                var profile = new MultipartFormDataContent
                {
                    { new StringContent("update_profile"), "command" },
                    { new StringContent($"{Guid.NewGuid()}"), "uid" },
                    { picture, "file2", "a.webp" },
                };
                await SecondAddressHttp.PostAsync($"http://{stranger.endpoint}/~melkorin/upload.php", profile, stop);
            }
        },
    };

    readonly string endpoint = endpoint;

    public static IEnumerable<string> AttackNames => Attacks.Keys;

    public async Task RunAttack(string attack, CancellationToken stop)
    {
        try
        {
            await Attacks[attack](this, stop);
        }
        catch (Exception e) when (stop.IsCancellationRequested || e is HttpRequestException)
        {
        }
    }

    /// <summary>Keeps this many connections open. If the server closes one, it is opened again.</summary>
    /// <param name="staysOpen">Whether to return after the action, and leave the connections open.</param>
    async Task RunConnections(int count, CancellationToken stop, Func<Connection, Task> act, bool staysOpen = false)
    {
        var connectionCount = (int)Math.Ceiling(count * connectionFraction);
        await Task.WhenAll(Enumerable.Range(0, connectionCount).Select(_ => RunConnection()));

        async Task RunConnection()
        {
            while (!stop.IsCancellationRequested)
            {
                var connection = new Connection(stop);
                try
                {
                    await connection.Socket.ConnectAsync(
                        new($"ws://{endpoint}/socket.io/?EIO=4&transport=websocket"), SecondAddressHttp, stop);
                    await connection.Socket.SendAsync(Packet.Connect().ToFrame(4), WebSocketMessageType.Binary, true, stop);
                    await act(connection);
                    if (staysOpen)
                        return;
                }
                catch (Exception e) when (e is WebSocketException or OperationCanceledException
                    or IOException or InvalidDataException or ObjectDisposedException)
                {
                }
                connection.Socket.Dispose();
                await Task.Delay(10, default(CancellationToken));
            }
        }
    }

    static byte[] EncodeList(byte[] items) =>
    [
        0xDD, (byte)(items.Length >> 24), (byte)(items.Length >> 16), (byte)(items.Length >> 8), (byte)items.Length,
        .. items,
    ];

    /// <summary>A connection that reads only while it waits for a response.</summary>
    sealed class Connection(CancellationToken stop)
    {
        readonly byte[] buffer = new byte[16 << 10];

        public string Uid { get; } = $"{Guid.NewGuid()}";

        public ClientWebSocket Socket { get; } = new() { Options = { KeepAliveInterval = TimeSpan.Zero } };

        public async Task<string> HostRoom()
        {
            await Request("host", Uid);
            while (true)
            {
                var part = await Socket.ReceiveAsync(buffer.AsMemory(), stop);
                if (part.MessageType == WebSocketMessageType.Close)
                    throw new WebSocketException("closed");
                if (part.MessageType == WebSocketMessageType.Binary
                    && Packet.Decode(buffer.AsMemory(0, part.Count), 4)
                        is { Type: PacketType.Acknowledgement, Data: object?[] and [WireMap response] })
                {
                    return (string)response["msg"]!;
                }
            }
        }

        public Task Request(string name, params object?[] arguments) => Send(Packet.Event(name, arguments, 1).ToFrame(4));

        public Task Emit(string name, params object?[] arguments) => Send(Packet.Event(name, arguments).ToFrame(4));

        /// <summary>Sends an event whose last value is already encoded.</summary>
        public Task EmitEncoded(string name, string room, byte[] encodedValue) =>
            Send(
            [
                .. EncodePacketStart(3), .. EncodeText(name), .. EncodeText(room), .. encodedValue,
                .. EncodeText("nsp"), .. EncodeText("/"),
            ]);

        public Task EmitEncoded(string name, string room, string key, byte[] encodedValue) =>
            Send(
            [
                .. EncodePacketStart(4), .. EncodeText(name), .. EncodeText(room), .. EncodeText(key),
                0x81, .. EncodeText("x"), .. encodedValue,
                .. EncodeText("nsp"), .. EncodeText("/"),
            ]);

        async Task Send(ReadOnlyMemory<byte> frame) => await Socket.SendAsync(frame, WebSocketMessageType.Binary, true, stop);

        Task Send(byte[] frame) => Send(frame.AsMemory());

        static byte[] EncodePacketStart(int argumentCount) =>
            [0x83, .. EncodeText("type"), 2, .. EncodeText("data"), (byte)(0x90 + argumentCount)];

        static byte[] EncodeText(string text) => [0xD9, (byte)text.Length, .. Encoding.ASCII.GetBytes(text)];
    }
}
