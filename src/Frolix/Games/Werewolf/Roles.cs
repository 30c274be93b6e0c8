using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>A role of the werewolf game. Its pictures and texts are called after it.</summary>
/// <param name="Call">When it is called at night, counted from 1; 0 for who sleeps through.</param>
/// <param name="Turns">The states in which it acts at night. The narrator's clips are called after them.</param>
sealed record Role(JobID Job, Side Side, int Call = 0, params StateID[] Turns)
{
    /// <summary>Several players may have it.</summary>
    public bool IsPlain => Job is JobID.wolf or JobID.peasant;

    public bool IsWolf => Side == Side.Wolves;

    public bool IsIn(Settings settings) => settings.selected_gods.Contains(Job) || settings.selected_wolfs.Contains(Job);
}

/// <summary>All roles there are, in the order in which every page shows them.</summary>
static class Roles
{
    public static readonly Role[] All =
    [
        new(JobID.wolf_king, Side.Wolves),
        new(JobID.wolf, Side.Wolves, 3, StateID.night_wolf),
        new(JobID.white_wolf, Side.Wolves),
        new(JobID.wolf_lady, Side.Wolves, 4, StateID.night_wolf_lady),
        new(JobID.gargoyle, Side.Wolves, 2, StateID.night_gargoyle),
        new(JobID.oracle, Side.Gifted, 6, StateID.night_oracle),
        new(JobID.witch, Side.Gifted, 5, StateID.night_witch),
        new(JobID.knight, Side.Gifted),
        new(JobID.hunter, Side.Gifted),
        new(JobID.guardian, Side.Gifted, 7, StateID.night_guardian),
        new(JobID.elder, Side.Gifted, 9, StateID.night_elder),
        new(JobID.gravekeeper, Side.Gifted, 8, StateID.night_gravekeeper),
        new(JobID.cupid, Side.ThirdParty, 1, StateID.night_cupid, StateID.night_cupid_confirm),
        new(JobID.peasant, Side.Peasants),
    ];

    /// <summary>Those who are called at night, one after the other.</summary>
    public static readonly Role[] AtNight = [.. All.Where(role => role.Call > 0).OrderBy(role => role.Call)];

    /// <summary>Null for what is no role of this game.</summary>
    public static Role? Find(JobID job) => Array.Find(All, role => role.Job == job);

    /// <summary>Those of whom there is one at most, on the wolves' side or against it.</summary>
    public static JobID[] Special(bool wolves) =>
        [.. All.Where(role => !role.IsPlain && role.IsWolf == wolves).Select(role => role.Job)];
}
