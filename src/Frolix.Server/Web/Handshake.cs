using System.Net.Sockets;
using System.Net.WebSockets;
using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Connections.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.WebUtilities;
using Microsoft.Extensions.Primitives;

namespace Frolix.Server.Web;

/// <summary>
/// The first request of a connection, when it opens a WebSocket. It is answered here, before the web server makes a request of it: that would
/// take most of the memory and of the time of a line that stays open for hours. What is sent then goes straight to the system.
/// </summary>
sealed class Handshake
{
    const int MostRead = 8 << 10;
    const string Guid = "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(10);

    readonly ConnectionContext connection;
    readonly Socket socket;
    readonly string key;
    readonly int length;

    Handshake(ConnectionContext connection, Socket socket, string target, string key, int length)
    {
        (this.connection, this.socket, this.key, this.length) = (connection, socket, key, length);
        var query = target.IndexOf('?', StringComparison.Ordinal);
        Path = query < 0 ? target : target[..query];
        Query = QueryHelpers.ParseQuery(query < 0 ? "" : target[query..]);
    }

    public PathString Path { get; }

    public Dictionary<string, StringValues> Query { get; }

    /// <summary>Null when it's something else. Nothing is taken from the connection yet.</summary>
    public static async Task<Handshake?> ReadAsync(ConnectionContext connection, TimeProvider time, CancellationToken stopping)
    {
        if (connection.Features.Get<IConnectionSocketFeature>()?.Socket is not { } socket)
            return null;
        using var limit = new CancellationTokenSource(Patience, time);
        await using var stop = stopping.UnsafeRegister(_ => limit.Cancel(), null);
        var input = connection.Transport.Input;
        while (true)
        {
            var read = await input.ReadAsync(limit.Token).ConfigureAwait(false);
            var text = Encoding.Latin1.GetString(read.Buffer.Slice(0, Math.Min(read.Buffer.Length, MostRead)));
            var end = text.IndexOf("\r\n\r\n", StringComparison.Ordinal);
            if (end < 0 && text.Length < MostRead && !read.IsCompleted)
            {
                input.AdvanceTo(read.Buffer.Start, read.Buffer.End);
                continue;
            }
            input.AdvanceTo(read.Buffer.Start);
            return end < 0 ? null : Parse(connection, socket, text[..end].Split("\r\n"), end + 4);
        }
    }

    public async Task<WebSocket> AcceptAsync(WebSocketAcceptContext options)
    {
        var input = connection.Transport.Input;
        var read = await input.ReadAsync().ConfigureAwait(false);
        input.AdvanceTo(read.Buffer.GetPosition(length));
        var proof = Convert.ToBase64String(SHA1.HashData(Encoding.Latin1.GetBytes(key + Guid)));
        var line = new Line(input, new NetworkStream(socket));
        await line.WriteAsync(Encoding.Latin1.GetBytes($"HTTP/1.1 101 Switching Protocols\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Accept: {proof}\r\n\r\n")).ConfigureAwait(false);
        return WebSocket.CreateFromStream(line, new WebSocketCreationOptions
        {
            IsServer = true,
            KeepAliveInterval = options.KeepAliveInterval ?? Timeout.InfiniteTimeSpan,
            KeepAliveTimeout = options.KeepAliveTimeout ?? Timeout.InfiniteTimeSpan,
        });
    }

    static Handshake? Parse(ConnectionContext connection, Socket socket, string[] lines, int length)
    {
        var headers = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        foreach (var line in lines[1..])
            if (line.IndexOf(':', StringComparison.Ordinal) is > 0 and var colon)
                headers[line[..colon]] = line[(colon + 1)..].Trim();
        return lines[0].Split(' ') is ["GET", ['/', ..] target, "HTTP/1.1"] && !headers.ContainsKey("Origin")
            && headers.GetValueOrDefault("Connection", "").Contains("Upgrade", StringComparison.OrdinalIgnoreCase)
            && "websocket".Equals(headers.GetValueOrDefault("Upgrade"), StringComparison.OrdinalIgnoreCase)
            && headers.GetValueOrDefault("Sec-WebSocket-Version") == "13" && headers.GetValueOrDefault("Sec-WebSocket-Key") is { Length: 24 } key
            ? new(connection, socket, target, key, length) : null;
    }
}
