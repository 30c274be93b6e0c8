using System.Net.Sockets;
using System.Net.WebSockets;

namespace Frolix.Wire;

/// <summary>Recognises and describes the exceptions of connections.</summary>
public static class ConnectionErrors
{
    /// <summary>
    /// The reason if the other program, or a router or proxy in between, ends a connection without a goodbye.
    /// </summary>
    public const string Cut = "the connection was cut";

    /// <summary>Whether the connection or the other end is the cause of an exception.</summary>
    public static bool IsConnectionError(Exception e) =>
        e is OperationCanceledException or SocketException or IOException or ObjectDisposedException or WebSocketException;

    /// <summary>The reason for a log file, in English on every system, without names and words of players.</summary>
    public static string Describe(Exception e)
    {
        for (var cause = e; cause != null; cause = cause.InnerException)
            if (cause is SocketException { SocketErrorCode: var code })
                return $"{Describe(code)} ({code})";
        return e switch
        {
            WebSocketException { WebSocketErrorCode: WebSocketError.ConnectionClosedPrematurely } => Cut,
            InvalidDataException => $"the received data was invalid: {e.Message}",
            WebSocketException => e.Message.TrimEnd('.'),
            // The messages of other exceptions may quote the data.
            _ => e.GetType().Name,
        };
    }

    static string Describe(SocketError error) => error switch
    {
        SocketError.ConnectionRefused => "no program accepts connections there",
        SocketError.ConnectionReset or SocketError.ConnectionAborted => Cut,
        SocketError.NetworkUnreachable or SocketError.NetworkDown => "this computer has no network that leads there",
        SocketError.HostUnreachable or SocketError.HostDown => "no computer responds at this address",
        SocketError.TimedOut => "the network no longer delivers anything",
        SocketError.HostNotFound or SocketError.NoData or SocketError.TryAgain => "the server's name can't be resolved",
        _ => "the network reported an error",
    };
}
