using System.Buffers;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.WebUtilities;
using Microsoft.Extensions.Primitives;

namespace Frolix.Server.Web;

/// <summary>The first request of a connection, if it opens a WebSocket.</summary>
sealed class Handshake
{
    const int MaxRequestSize = 8 << 10;
    const string WebSocketGuid = "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    static readonly TimeSpan ReadTimeout = TimeSpan.FromSeconds(10);

    readonly string key;
    readonly int length;

    Handshake(string target, string host, string key, int length, string? forwardedFor)
    {
        Host = host;
        this.key = key;
        this.length = length;
        // Some proxies add the port.
        ForwardedFor = IPEndPoint.TryParse(forwardedFor?.Split(',')[^1].Trim() ?? "", out var client) ? client.Address : null;
        var query = target.IndexOf('?', StringComparison.Ordinal);
        Path = query < 0 ? target : target[..query];
        Query = QueryHelpers.ParseQuery(query < 0 ? "" : target[query..]);
    }

    public PathString Path { get; }

    /// <summary>The server's host name or address, as the client knows it.</summary>
    public string Host { get; }

    /// <summary>The client's address, if a reverse proxy has sent the request.</summary>
    public IPAddress? ForwardedFor { get; }

    public Dictionary<string, StringValues> Query { get; }

    /// <summary>
    /// Null if the request doesn't open a WebSocket, comes from a web page, or is incomplete.
    /// The data stays in the socket, so the web server can still read it.
    /// </summary>
    public static async Task<Handshake?> ReadAsync(Socket socket, TimeProvider time, CancellationToken stopping)
    {
        using (var limit = new CancellationTokenSource(ReadTimeout, time))
        await using (stopping.UnsafeRegister(_ => limit.Cancel(), null))
            await socket.ReceiveAsync(Memory<byte>.Empty, limit.Token).ConfigureAwait(false);

        var buffer = ArrayPool<byte>.Shared.Rent(MaxRequestSize);
        try
        {
            var text = Encoding.Latin1.GetString(buffer, 0, socket.Receive(buffer, SocketFlags.Peek));
            var end = text.IndexOf("\r\n\r\n", StringComparison.Ordinal);
            return end < 0 ? null : Parse(text[..end].Split("\r\n"), end + 4);
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }
    }

    public async Task<WebSocket> AcceptAsync(Stream stream, WebSocketAcceptContext options)
    {
        await stream.ReadExactlyAsync(new byte[length]).ConfigureAwait(false);
        var proof = Convert.ToBase64String(SHA1.HashData(Encoding.Latin1.GetBytes(key + WebSocketGuid)));
        var response = "HTTP/1.1 101 Switching Protocols\r\n"
            + "Connection: Upgrade\r\n"
            + "Upgrade: websocket\r\n"
            + $"Sec-WebSocket-Accept: {proof}\r\n\r\n";
        await stream.WriteAsync(Encoding.Latin1.GetBytes(response)).ConfigureAwait(false);

        return WebSocket.CreateFromStream(stream, new WebSocketCreationOptions
        {
            IsServer = true,
            KeepAliveInterval = options.KeepAliveInterval ?? Timeout.InfiniteTimeSpan,
            KeepAliveTimeout = options.KeepAliveTimeout ?? Timeout.InfiniteTimeSpan,
        });
    }

    static Handshake? Parse(string[] lines, int length)
    {
        var headers = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        foreach (var line in lines[1..])
            if (line.IndexOf(':', StringComparison.Ordinal) is > 0 and var colon)
                headers[line[..colon]] = line[(colon + 1)..].Trim();

        if (lines[0].Split(' ') is not ["GET", ['/', ..] target, "HTTP/1.1"] || headers.ContainsKey("Origin"))
            return null;
        if (!headers.GetValueOrDefault("Connection", "").Contains("Upgrade", StringComparison.OrdinalIgnoreCase))
            return null;
        if (!"websocket".Equals(headers.GetValueOrDefault("Upgrade"), StringComparison.OrdinalIgnoreCase))
            return null;
        if (headers.GetValueOrDefault("Sec-WebSocket-Version") != "13")
            return null;
        if (headers.GetValueOrDefault("Sec-WebSocket-Key") is not { Length: 24 } key)
            return null;
        return new(target, headers.GetValueOrDefault("Host", ""), key, length, headers.GetValueOrDefault("X-Forwarded-For"));
    }
}
