using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>A role of the werewolf game. Its pictures and texts are named after <see cref="Job"/>.</summary>
/// <param name="NightNumber">The role's place in the order of turns at night, from 1. 0 if the role has no turn.</param>
/// <param name="NightStates">The states of the role's turn at night. The narrator's clips are named after them.</param>
sealed record Role(JobID Job, SideColours Side, int NightNumber = 0, params StateID[] NightStates)
{
    /// <summary>Whether several players can have the role.</summary>
    public bool IsPlain => Job is JobID.wolf or JobID.peasant;

    public bool IsWolf => Side == SideColours.Wolves;

    public bool IsIn(Settings settings) => settings.selected_gods.Contains(Job) || settings.selected_wolfs.Contains(Job);
}

/// <summary>All roles, in the order in which the list of roles and the settings show them.</summary>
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

    /// <summary>The roles that have a turn at night, in the order of their turns.</summary>
    public static readonly Role[] NightRoles = [.. All.Where(role => role.NightNumber > 0).OrderBy(role => role.NightNumber)];

    /// <summary>Null if the game has no such role.</summary>
    public static Role? Find(JobID job) => Array.Find(All, role => role.Job == job);

    /// <summary>The roles that only one player can have, either of the wolf side or of all others.</summary>
    public static JobID[] SpecialJobs(bool wolves) =>
        [.. All.Where(role => !role.IsPlain && role.IsWolf == wolves).Select(role => role.Job)];
}
