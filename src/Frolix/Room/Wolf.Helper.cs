using Frolix.Engine;

namespace Frolix.Room;

partial class Wolf
{
    /// <summary>What the roles are, and texts for what may happen in a room.</summary>
    public static class Helper
    {
        public static bool IsWolf(JobID jobID) => jobID is JobID.wolf or JobID.wolf_king or JobID.white_wolf or JobID.wolf_lady or JobID.gargoyle;

        /// <summary>As another role sees it: the oracle takes the white wolf for a good one.</summary>
        public static bool IsWolf(JobID jobID, JobID selfJobID) => IsWolf(jobID) && !(jobID == JobID.white_wolf && selfJobID == JobID.oracle);

        /// <summary>Votes with the wolves at night.</summary>
        public static bool CanVoteWolf(JobID jobID) => IsWolf(jobID) && jobID != JobID.gargoyle;

        /// <summary>May be the wolves' victim.</summary>
        public static bool CanWolfKill(JobID jobID) => jobID != JobID.wolf_lady;

        /// <summary>May blow itself up during a speech.</summary>
        public static bool CanSuicideWolf(JobID jobID) =>
            jobID is JobID.wolf or JobID.wolf_king or JobID.white_wolf && WolfRoom.Instance is { settings.b_wolfSuicide: true };

        public static string JobString(JobID id) => JobText("wolf_job_", id);

        public static string JobDesc(JobID id) => JobText("wolf_job_desc_", id);

        /// <summary>The text for the player; empty when all went well.</summary>
        public static string ErrorString(ResponseCode code) => code switch
        {
            ResponseCode.TIMEOUT => user.loc("error_timeout"),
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

        /// <summary>Whether the server still has the room; null when nobody knows, so that a saved room isn't forgotten for a bad connection.</summary>
        public static async Task<bool?> CheckIfExists(string id)
        {
            await Clocks.Delay(0.5);
            if (WolfRoom.Instance is not { } room)
                return null;
            return await room.Query(id, false) switch
            {
                ResponseCode.OK => true,
                ResponseCode.ROOM_NOT_FOUND => false,
                _ => null,
            };
        }

        static string JobText(string prefix, JobID id) => id switch
        {
            <= JobID.cupid => user.loc($"{prefix}{id}"),
            JobID.good => user.loc("wolf_camp_peasant"),
            JobID.bad => user.loc("wolf_camp_wolf"),
            _ => "",
        };
    }
}
