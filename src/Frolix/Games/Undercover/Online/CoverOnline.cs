using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>Describes undercover to the shared screens of online games.</summary>
static class CoverOnline
{
    public static readonly OnlineGame Online = new(Wolf.GameID.spy, "undercover", "spy")
    {
        CreateRules = room => new CoverOnlineRules(room),
        GreetingPrefix = "cover",
        Main = UIView.Cover_Online_Main,
        Lobby = UIView.Cover_Online_Lobby,
        ChooseView = static room => (room.roomStatus.status, room.roomStatus.state) switch
        {
            (Wolf.StatusID.waiting or Wolf.StatusID.spy_end, _) => UIView.Cover_Online_Lobby,
            (Wolf.StatusID.setting, _) => UIView.Cover_Online_Setting,
            (Wolf.StatusID.playing, Wolf.StateID.spy_choose_card)
                when room.IsInGame && !new CoverOnlineRules(room).HasCard(room.self_uid) => UIView.Cover_Online_ChooseCard,
            (Wolf.StatusID.playing, Wolf.StateID.spy_choose_card or Wolf.StateID.spy_vote
                or Wolf.StateID.spy_resolve or Wolf.StateID.spy_end) => UIView.Cover_Online_Playing,
            _ => UIView.None,
        },
        BackSteps = [(UIView.Cover_Online_Lobby, [UIView.Cover_Online_Setting, UIView.Cover_Online_Playing, UIView.Cover_Online_Result])],
        CreateGuidePages = () =>
            [.. Enumerable.Range(1, 4).Select(page => new GuidePage($"Cover_Online_guide_{page}", $"undercover-{page}"))],
        EndedStatus = Wolf.StatusID.spy_end,
        EndState = Wolf.StateID.spy_end,
        MinPlayers = CoverOnlineRules.MinPlayers,
        LoadSettings = () => user.data.LoadSettings_Cover(),
        SaveSettings = () => user.data.SaveSettings_Cover(),
    };

    /// <summary>The role that belongs to a job; null if this game doesn't have the job.</summary>
    public static CoverGame.Role? RoleOf(Wolf.JobID job) => job switch
    {
        Wolf.JobID.spy_civ => CoverGame.Role.Normal,
        Wolf.JobID.spy_spy => CoverGame.Role.Cover,
        Wolf.JobID.spy_white => CoverGame.Role.White,
        _ => null,
    };

    /// <summary>The word on the card of a role; empty for the blank.</summary>
    public static string WordOf(CoverGame.Role? role) => role switch
    {
        CoverGame.Role.Normal => user.room.settings.word_civ,
        CoverGame.Role.Cover => user.room.settings.word_spy,
        _ => "",
    };
}
