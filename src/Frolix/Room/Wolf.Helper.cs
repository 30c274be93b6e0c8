using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Room;

partial class Wolf
{
    /// <summary>Texts for what may happen in a room.</summary>
    public static partial class Helper
    {
        /// <summary>The text for the player; empty when all went well.</summary>
        public static string ErrorString(ResponseCode code) => code switch
        {
            // The player's server belongs to somebody at home, to the makers, or to friends elsewhere.
            ResponseCode.TIMEOUT => user.loc(
                user.envars.ServerIP.Server == LocalServer.Address ? "error_timeout"
                : Servers.HasAppServer && ServerFinder.FriendsServer == null ? "wolf_no_internet"
                : "error_server"),
            ResponseCode.ROOM_NOT_FOUND => user.loc("error_not_found"),
            ResponseCode.ROOM_ALREADY_STARTED => user.loc("error_already_started"),
            ResponseCode.ROOM_NOT_SET_UP or ResponseCode.SERVER_ERROR or ResponseCode.ROOM_ALREADY_EXISTS => user.loc("error"),
            ResponseCode.VERSION_MISMATCH => user.loc("error_version"),
            ResponseCode.ROOM_TYPE_MISMATCH => user.loc("error_type"),
            ResponseCode.DISCONNECTED => user.loc("error_disconnect"),
            ResponseCode.ROOM_FULL => user.loc("error_full"),
            ResponseCode.ALREADY_HERE => user.loc("error_already_here"),
            _ => "",
        };

        /// <summary>Why a room couldn't be joined, with the name of its game where that helps.</summary>
        public static string ErrorString(Response response) => response.code switch
        {
            ResponseCode.ROOM_ALREADY_STARTED => user.loc("error_already_started_game", user.loc($"game_{response.game}")),
            ResponseCode.ROOM_TYPE_MISMATCH when response.game == GameID.remote => user.loc("error_type_voice"),
            ResponseCode.ROOM_TYPE_MISMATCH => user.loc("error_type_game", user.loc($"game_{response.game}")),
            _ => ErrorString(response.code),
        };

        /// <summary>
        /// Whether the server still has the room; null when nobody knows,
        /// so that a saved room isn't forgotten for a bad connection.
        /// </summary>
        /// <param name="id">Empty when none was saved.</param>
        /// <param name="isVoice">Where nobody is, only a running game counts, and a voice room.</param>
        public static async Task<bool?> CheckIfExists(string id, bool isVoice = false)
        {
            if (id.Length == 0)
                return false;
            // The last window of this machine may just have taken the room server with it: the second time there is a new one.
            return await CheckOnce(id, isVoice) ?? await CheckOnce(id, isVoice);
        }

        static async Task<bool?> CheckOnce(string id, bool isVoice)
        {
            await Clocks.Delay(.5);
            if (WolfRoom.Instance is not { } room)
                return null;
            return await room.Query(id, isVoice) switch
            {
                ResponseCode.OK => true,
                ResponseCode.ROOM_NOT_FOUND => false,
                _ => null,
            };
        }
    }
}
