namespace Frolix.Room;

partial class Wolf
{
    /// <summary>How a request to the server went.</summary>
    public sealed class Response
    {
        public bool failed;
        public ResponseCode code;
        public string? message;

        /// <summary>Milliseconds from the request to the answer, and the server's time in it (Unix milliseconds).</summary>
        public double RTT, serverTime;

        /// <summary>The game of a room that was joined, or that could not be joined because of it.</summary>
        public GameID game;

        /// <summary>The downloaded drawings: blocks of steps, and how many steps each holds.</summary>
        public object? dynamic, dynamic2;

        /// <summary>After a join: what has arrived.</summary>
        public bool settings, status, playerActions, players, playerInfos, events;

        internal static Response Failed(ResponseCode code) => new() { failed = true, code = code };
    }
}
