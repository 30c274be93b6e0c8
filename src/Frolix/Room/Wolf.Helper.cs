using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Room;

partial class Wolf
{
    /// <summary>Helpers for rooms, such as error messages.</summary>
    public static partial class Helper
    {
        /// <summary>The error message for the player; empty if there was no error.</summary>
        /// <param name="room">The code of the room that the player wanted to enter; empty for a new room.</param>
        public static string ErrorString(ResponseCode code, string room = "") => code switch
        {
            ResponseCode.TIMEOUT => CreateMessage(TimeoutKeyFor(room)),
            ResponseCode.ROOM_NOT_FOUND => CreateMessage("error_not_found"),
            ResponseCode.ROOM_ALREADY_STARTED => CreateMessage("error_already_started"),
            ResponseCode.ROOM_NOT_SET_UP or ResponseCode.SERVER_ERROR or ResponseCode.ROOM_ALREADY_EXISTS =>
                CreateMessage("error"),
            ResponseCode.VERSION_MISMATCH => CreateMessage("error_version"),
            ResponseCode.ROOM_TYPE_MISMATCH => CreateMessage("error_type"),
            ResponseCode.DISCONNECTED => CreateMessage("error_disconnect"),
            ResponseCode.ROOM_FULL => CreateMessage("error_full"),
            ResponseCode.ALREADY_HERE => CreateMessage("error_already_here"),
            _ => "",
        };

        /// <summary>The server may be at home, belong to the makers of the app, or belong to friends elsewhere.</summary>
        static string TimeoutKeyFor(string room)
        {
            var server = (room.Length > 0 ? user.envars.ServerIPForJoining(room) : user.envars.ServerIP).Server;
            if (ServerFinder.IsInHomeNetwork(server))
                return "error_timeout";
            return Servers.HasAppServer && user.envars.IsConfiguredServer(server) ? "wolf_no_internet" : "error_server";
        }

        /// <summary>The reason why a room couldn't be joined, with the name of its game if that helps.</summary>
        public static string ErrorString(Response response) => response.code switch
        {
            ResponseCode.ROOM_ALREADY_STARTED => CreateMessage("error_already_started_game", user.loc($"game_{response.game}")),
            ResponseCode.ROOM_TYPE_MISMATCH when response.game == GameID.remote => CreateMessage("error_type_voice"),
            ResponseCode.ROOM_TYPE_MISMATCH => CreateMessage("error_type_game", user.loc($"game_{response.game}")),
            _ => ErrorString(response.code),
        };

        /// <summary>The text for the player. The log file contains its key, so that maintainers know what the player saw.</summary>
        internal static string CreateMessage(string key, params object?[] arguments)
        {
            Log.Notice($"The player is told \"{key}\".");
            return user.loc(key, arguments);
        }

        /// <summary>
        /// Whether the server still has the room.
        /// Null if no server responds, so that a bad connection doesn't remove a saved room.
        /// </summary>
        public static async Task<bool?> CheckIfExists(string id)
        {
            // The room server on this computer may just have ended with the last window.
            // The second request starts a new server.
            return await CheckOnce(id) ?? await CheckOnce(id);
        }

        static async Task<bool?> CheckOnce(string id)
        {
            await Clocks.Delay(.5);
            if (WolfRoom.Instance is not { } room)
                return null;
            return await room.Query(id, empty: false) switch
            {
                ResponseCode.OK => true,
                ResponseCode.ROOM_NOT_FOUND => false,
                _ => null,
            };
        }
    }
}
