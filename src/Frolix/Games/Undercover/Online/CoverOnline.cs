using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Undercover;

/// <summary>What the shared screens of online games need to know of undercover.</summary>
static class CoverOnline
{
    public static readonly OnlineTraits Traits = new(Wolf.GameID.spy, "undercover", "spy")
    {
        Guide = () => [.. Enumerable.Range(1, 4).Select(page => new GuidePage($"Cover_Online_guide_{page}", $"undercover-{page}"))],
        Ended = Wolf.StatusID.spy_end,
        EndState = Wolf.StateID.spy_end,
        LoadSettings = () => user.data.LoadSettings_Cover(),
        SettingsFit = room => room.settings.civs == room.playerCount,
    };

    /// <summary>The side of a role; null for what is no role of this game.</summary>
    public static CoverGame.Role? RoleOf(Wolf.JobID job) => job switch
    {
        Wolf.JobID.spy_civ => CoverGame.Role.Normal,
        Wolf.JobID.spy_spy => CoverGame.Role.Cover,
        Wolf.JobID.spy_white => CoverGame.Role.White,
        _ => null,
    };

    /// <summary>The word on a role's card; a blank has none.</summary>
    public static string WordOf(CoverGame.Role? role) => role switch
    {
        CoverGame.Role.Normal => user.room.settings.word_civ,
        CoverGame.Role.Cover => user.room.settings.word_spy,
        _ => "",
    };
}
