using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Mastermind;

/// <summary>Describes Mastermind for the shared screens of online games.</summary>
static class MM
{
    public static readonly OnlineGame Online = new(Wolf.GameID.mastermind, "code", "mm")
    {
        CreateRules = room => new MMRules(room),
        Main = UIView.MM_Main,
        Lobby = UIView.MM_Lobby,
        Setting = UIView.MM_Setting,
        Playing = UIView.MM_Playing,
        CreateGuidePages = MMGuide.CreatePages,
        MinPlayers = 1,
        CanChangeHost = false,
        EndedStatus = Wolf.StatusID.mastermind_end,
        EndState = Wolf.StateID.mastermind_end,
        LoadSettings = () => user.data.LoadSettings_MM(),
        SaveSettings = () => user.data.SaveSettings_MM(),
        Choices =
        [
            new("MM_Setting_colors", "background", s => s.mastermind_total_colors, (s, v) => s.mastermind_total_colors = v)
            {
                Values = [new(6, "MM_Setting_btn_c", 6), new(8, "MM_Setting_btn_c", 8), new(10, "MM_Setting_btn_c", 10)],
                DescriptionKey = "MM_Setting_colors_desc",
                CreatePicture = () => new ColoursPicture(),
            },
            new("MM_Setting_rep", "repeat", s => s.mastermind_allow_repeat ? 1 : 0, (s, v) => s.mastermind_allow_repeat = v == 1)
            {
                Values = [new(0, "MM_Setting_btn_rep_0"), new(1, "MM_Setting_btn_rep_1")],
                DescriptionKey = "MM_Setting_rep_desc",
                CreatePicture = () => new RepeatsPicture(),
            },
            new("MM_Setting_limit", "timer", s => s.action_time, (s, v) => s.action_time = v)
            {
                Values = [new(180_000, "common_minutes", 3), new(300_000, "common_minutes", 5), new(-1, "common_no_limit")],
                CreatePicture = () => new LimitPicture(),
            },
            new("MM_Setting_win", "star", s => s.mastermind_win_con_steps ? 1 : 0, (s, v) => s.mastermind_win_con_steps = v == 1)
            {
                Values = [new(1, "MM_Setting_btn_steps"), new(0, "MM_Setting_btn_time")],
                CreatePicture = () => new RankingPicture(),
            },
        ],
    };
}

sealed class MMMainComponent() : OnlineMainComponent(MM.Online);

sealed class MMLobbyComponent() : OnlineLobbyComponent(MM.Online);

sealed class MMSettingComponent() : OnlineSettingComponent(MM.Online);
