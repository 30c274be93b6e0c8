using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>Somebody at one address who wants to ruin everybody's evening, and keeps at it until stopped.</summary>
/// <param name="strength">The part of all lines that are opened, for a process that has something else to do.</param>
sealed class Stranger(string endpoint, double strength = 1)
{
    /// <summary>Begins the arguments of a process that does nothing else: the server and the ways follow.</summary>
    public const string Argument = "--stranger";

    const int MostSent = 999_000;

    static readonly HttpClient Way = new(new SocketsHttpHandler
    {
        UseProxy = false,
        ConnectCallback = async (asked, stop) =>
            new NetworkStream(await Neighbour.ConnectAsync(asked.DnsEndPoint.Port, stop), ownsSocket: true),
    })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    static readonly Dictionary<string, Func<Stranger, CancellationToken, Task>> Ways = new()
    {
        ["rooms of empty records"] = (s, stop) => s.Crowd(100, stop, async line =>
        {
            var room = await line.Host();
            var maps = new byte[MostSent / 2];
            Array.Fill(maps, (byte)0x80);
            for (var i = 0; ; i++)
            {
                await line.Say("upload_status", room, new WireMap { ["x"] = new string('x', MostSent / 2) });
                await line.Raw("upload_event", room, List(maps));
                await line.Raw("upload_player_info", room, $"{i % 100}", List(maps[..100_000]));
            }
        }),
        ["rooms of boards"] = (s, stop) => s.Crowd(100, stop, async line =>
        {
            var room = await line.Host();
            for (var i = 0; ; i++)
            {
                byte[] bucket = i % 2 == 0 ? new byte[12] : [160, 134, 1, 0, .. new byte[8 + 100_000 * 18 / 2]];
                await line.Say("upload_player_bucket", room, $"{i % 5000}", bucket);
            }
        }),
        ["lists in lists"] = (s, stop) => s.Crowd(50, stop, async line =>
        {
            // Each claims as many items as there are bytes.
            byte[] lists =
            [
                .. Enumerable.Repeat<byte[]>([0xDD, 0, 13, 187, 160], 60).SelectMany(list => list),
                .. Enumerable.Repeat((byte)0xC0, 900_000),
            ];
            while (true)
                await line.Raw("upload_event", "1", lists);
        }),
        ["packets without an end"] = (s, stop) => s.Crowd(3000, stop, async line =>
        {
            await line.Socket.SendAsync(new byte[MostSent], WebSocketMessageType.Binary, false, stop);
            await Task.Delay(-1, stop);
        }),
        ["questions without reading the answers"] = (s, stop) => s.Crowd(1000, stop, async line =>
        {
            var room = await line.Host();
            for (var i = 0; i < 5; i++)
                await line.Say("upload_event", room, new WireMap { ["x"] = new string('x', MostSent) });
            while (true)
                await line.Ask("download_events", room);
        }),
        ["a room full of those who don't listen"] = async (s, stop) =>
        {
            var room = "";
            await s.Crowd(1, stop, async line => room = await line.Host(), stays: true);
            await s.Crowd(200, stop, async line =>
            {
                await line.Ask("join", room, $"{Guid.NewGuid()}");
                while (true)
                    await line.Say("upload_player_event", room, new WireMap { ["msg"] = new string('x', 100_000) });
            });
        },
        ["thousands of rooms in a row"] = (s, stop) => s.Crowd(20, stop, async line =>
        {
            var room = await line.Host();
            await line.Say("upload_player", room, line.Uid, new WireMap());
            await line.Ask("time");
        }),
        ["all codes"] = (s, stop) => s.Crowd(50, stop, async line =>
        {
            while (true)
                await line.Ask("join", $"{Random.Shared.Next(10000, 100000)}", line.Uid);
        }),
        ["letters and pictures"] = async (s, stop) =>
        {
            var picture = new ByteArrayContent([.. "RIFF\0\0\0\0WEBP"u8, .. new byte[200_000]]);
            while (!stop.IsCancellationRequested)
            {
                var letter = new FormUrlEncodedContent([new("command", "mail"), new("content", new('x', 200_000))]);
                await Way.PostAsync($"http://{s.endpoint}/frolix_app.php", letter, stop);

                var profile = new MultipartFormDataContent
                {
                    { new StringContent("update_profile"), "command" },
                    { new StringContent($"{Guid.NewGuid()}"), "uid" },
                    { picture, "file2", "a.webp" },
                };
                await Way.PostAsync($"http://{s.endpoint}/~melkorin/upload.php", profile, stop);
            }
        },
    };

    readonly string endpoint = endpoint;

    public static IEnumerable<string> All => Ways.Keys;

    public async Task Annoy(string way, CancellationToken stop)
    {
        try
        {
            await Ways[way](this, stop);
        }
        catch (Exception e) when (stop.IsCancellationRequested || e is HttpRequestException)
        {
        }
    }

    /// <summary>So many lines at once; whatever the server ends begins anew.</summary>
    /// <param name="stays">Returns when they have done it, and keeps the lines.</param>
    async Task Crowd(int lines, CancellationToken stop, Func<Line, Task> act, bool stays = false)
    {
        var opened = (int)Math.Ceiling(lines * strength);
        await Task.WhenAll(Enumerable.Range(0, opened).Select(_ => KeepAtIt()));

        async Task KeepAtIt()
        {
            while (!stop.IsCancellationRequested)
            {
                var line = new Line(stop);
                try
                {
                    await line.Socket.ConnectAsync(new($"ws://{endpoint}/socket.io/?EIO=4&transport=websocket"), Way, stop);
                    await line.Socket.SendAsync(Packet.Connect().Frame(4), WebSocketMessageType.Binary, true, stop);
                    await act(line);
                    if (stays)
                        return;
                }
                catch (Exception e) when (e is WebSocketException or OperationCanceledException
                    or IOException or InvalidDataException or ObjectDisposedException)
                {
                }
                line.Socket.Dispose();
                await Task.Delay(10, default(CancellationToken));
            }
        }
    }

    static byte[] List(byte[] items) =>
    [
        0xDD, (byte)(items.Length >> 24), (byte)(items.Length >> 16), (byte)(items.Length >> 8), (byte)items.Length,
        .. items,
    ];

    /// <summary>A line that reads only while it waits for an answer.</summary>
    sealed class Line(CancellationToken stop)
    {
        readonly byte[] buffer = new byte[16 << 10];

        public string Uid { get; } = $"{Guid.NewGuid()}";

        public ClientWebSocket Socket { get; } = new() { Options = { KeepAliveInterval = TimeSpan.Zero } };

        public async Task<string> Host()
        {
            await Ask("host", Uid);
            while (true)
            {
                var part = await Socket.ReceiveAsync(buffer.AsMemory(), stop);
                if (part.MessageType == WebSocketMessageType.Close)
                    throw new WebSocketException("closed");
                if (part.MessageType == WebSocketMessageType.Binary
                    && Packet.Decode(buffer.AsMemory(0, part.Count), 4)
                        is { Type: PacketType.Acknowledgement, Data: object?[] and [WireMap answer] })
                {
                    return (string)answer["msg"]!;
                }
            }
        }

        public Task Ask(string name, params object?[] arguments) => Send(Packet.Event(name, arguments, 1).Frame(4));

        public Task Say(string name, params object?[] arguments) => Send(Packet.Event(name, arguments).Frame(4));

        /// <summary>The last argument is already encoded.</summary>
        public Task Raw(string name, string room, byte[] last) =>
            Send([.. Head(3), .. Text(name), .. Text(room), .. last, .. Text("nsp"), .. Text("/")]);

        public Task Raw(string name, string room, string key, byte[] last) =>
            Send([.. Head(4), .. Text(name), .. Text(room), .. Text(key), 0x81, .. Text("x"), .. last, .. Text("nsp"), .. Text("/")]);

        async Task Send(ReadOnlyMemory<byte> frame) => await Socket.SendAsync(frame, WebSocketMessageType.Binary, true, stop);

        Task Send(byte[] frame) => Send(frame.AsMemory());

        static byte[] Head(int arguments) => [0x83, .. Text("type"), 2, .. Text("data"), (byte)(0x90 + arguments)];

        static byte[] Text(string text) => [0xD9, (byte)text.Length, .. Encoding.ASCII.GetBytes(text)];
    }
}
