using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>A role of the werewolf game. Its pictures and texts are called after it.</summary>
/// <param name="NightNumber">When it is called at night, counted from 1; 0 for who sleeps through.</param>
/// <param name="NightStates">The states in which it acts at night. The narrator's clips are called after them.</param>
sealed record Role(JobID Job, SideColours Side, int NightNumber = 0, params StateID[] NightStates)
{
    /// <summary>Several players may have it.</summary>
    public bool IsPlain => Job is JobID.wolf or JobID.peasant;

    public bool IsWolf => Side == SideColours.Wolves;

    public bool IsIn(Settings settings) => settings.selected_gods.Contains(Job) || settings.selected_wolfs.Contains(Job);
}

/// <summary>All roles there are, in the order in which every page shows them.</summary>
static class Roles
{
    public static readonly Role[] All =
    [
        new(JobID.wolf_king, SideColours.Wolves),
        new(JobID.wolf, SideColours.Wolves, 3, StateID.night_wolf),
        new(JobID.white_wolf, SideColours.Wolves),
        new(JobID.wolf_lady, SideColours.Wolves, 4, StateID.night_wolf_lady),
        new(JobID.gargoyle, SideColours.Wolves, 2, StateID.night_gargoyle),
        new(JobID.oracle, SideColours.Heroes, 6, StateID.night_oracle),
        new(JobID.witch, SideColours.Heroes, 5, StateID.night_witch),
        new(JobID.knight, SideColours.Heroes),
        new(JobID.hunter, SideColours.Heroes),
        new(JobID.guardian, SideColours.Heroes, 7, StateID.night_guardian),
        new(JobID.elder, SideColours.Heroes, 9, StateID.night_elder),
        new(JobID.gravekeeper, SideColours.Heroes, 8, StateID.night_gravekeeper),
        new(JobID.cupid, SideColours.ThirdParty, 1, StateID.night_cupid, StateID.night_cupid_confirm),
        new(JobID.peasant, SideColours.Peasants),
    ];

    /// <summary>Those who are called at night, one after the other.</summary>
    public static readonly Role[] NightRoles = [.. All.Where(role => role.NightNumber > 0).OrderBy(role => role.NightNumber)];

    /// <summary>Null for what is no role of this game.</summary>
    public static Role? Find(JobID job) => Array.Find(All, role => role.Job == job);

    /// <summary>Those of whom there is one at most, on the wolves' side or against it.</summary>
    public static JobID[] SpecialJobs(bool wolves) =>
        [.. All.Where(role => !role.IsPlain && role.IsWolf == wolves).Select(role => role.Job)];
}
