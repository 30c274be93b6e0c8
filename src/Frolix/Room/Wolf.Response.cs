namespace Frolix.Room;

partial class Wolf
{
    /// <summary>The result of a request to the server.</summary>
    public sealed class Response
    {
        public bool failed;
        public ResponseCode code;
        public string? message;

        /// <summary>Why the request has failed, for the log file.</summary>
        public string reason = "";

        /// <summary>Milliseconds between request and response, and the server's Unix time in milliseconds.</summary>
        public double RTT, serverTime;

        /// <summary>The game of the room that was joined or refused.</summary>
        public GameID game;

        /// <summary>The downloaded drawings: blocks of steps, and how many steps each holds.</summary>
        public object? dynamic, dynamic2;

        /// <summary>Which records have arrived after a join.</summary>
        public bool settings, status, playerActions, players, playerInfos, events;

        internal static Response Failed(ResponseCode code, string reason = "") =>
            new() { failed = true, code = code, reason = reason };
    }
}
