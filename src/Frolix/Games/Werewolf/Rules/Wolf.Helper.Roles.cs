using Frolix.Games.Werewolf;

namespace Frolix.Room;

partial class Wolf
{
    /// <summary>Sides, powers and names of the roles.</summary>
    partial class Helper
    {
        public static bool IsWolf(JobID jobID) => Roles.Find(jobID) is { IsWolf: true };

        /// <summary>
        /// Whether a player with the second role sees the first role as a wolf. The oracle sees the white wolf as good.
        /// </summary>
        public static bool IsWolf(JobID jobID, JobID selfJobID) =>
            IsWolf(jobID) && !(jobID == JobID.white_wolf && selfJobID == JobID.oracle);

        /// <summary>Whether the role votes with the wolves at night.</summary>
        public static bool CanVoteWolf(JobID jobID) => IsWolf(jobID) && jobID != JobID.gargoyle;

        /// <summary>Whether the wolves can kill the role at night.</summary>
        public static bool CanWolfKill(JobID jobID) => jobID != JobID.wolf_lady;

        /// <summary>Whether the role can blow itself up during a speech.</summary>
        public static bool CanSuicideWolf(JobID jobID) =>
            jobID is JobID.wolf or JobID.wolf_king or JobID.white_wolf && WolfRoom.Instance is { settings.b_wolfSuicide: true };

        public static string JobString(JobID id) => JobText("wolf_job_", id);

        public static string JobDesc(JobID id) => JobText("wolf_job_desc_", id);

        static string JobText(string prefix, JobID id) => id switch
        {
            <= JobID.cupid => user.loc($"{prefix}{id}"),
            JobID.good => user.loc("wolf_camp_peasant"),
            JobID.bad => user.loc("wolf_camp_wolf"),
            _ => "",
        };
    }
}
