using Frolix.Games.Werewolf;

namespace Frolix.Room;

partial class Wolf
{
    /// <summary>What the roles are.</summary>
    partial class Helper
    {
        public static bool IsWolf(JobID jobID) => Roles.Find(jobID) is { IsWolf: true };

        /// <summary>As another role sees it: the oracle takes the white wolf for a good one.</summary>
        public static bool IsWolf(JobID jobID, JobID selfJobID) =>
            IsWolf(jobID) && !(jobID == JobID.white_wolf && selfJobID == JobID.oracle);

        /// <summary>Votes with the wolves at night.</summary>
        public static bool CanVoteWolf(JobID jobID) => IsWolf(jobID) && jobID != JobID.gargoyle;

        /// <summary>May be the wolves' victim.</summary>
        public static bool CanWolfKill(JobID jobID) => jobID != JobID.wolf_lady;

        /// <summary>May blow itself up during a speech.</summary>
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
