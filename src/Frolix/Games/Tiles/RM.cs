using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Tiles;

/// <summary>Describes the tile game for the shared screens of online games.</summary>
static class RM
{
    public static readonly OnlineGame Online = new(Wolf.GameID.rummi, "tiles", "rm")
    {
        CreateRules = room => new RMRules(room),
        Main = UIView.RM_Main,
        Lobby = UIView.RM_Lobby,
        Setting = UIView.RM_Setting,
        Playing = UIView.RM_Playing,
        ReopensResult = true,
        History = UIView.RM_History,
        CreateGuidePages = () => [.. Enumerable.Range(1, 5).Select(i => new GuidePage($"RM_guide_{i}", $"tiles-{i}"))],
        MaxPlayers = 6,
        EndedStatus = Wolf.StatusID.rummi_end,
        EndState = Wolf.StateID.rummi_end,
        LoadSettings = () => user.data.LoadSettings_RM(),
        SaveSettings = () => user.data.SaveSettings_RM(),
        Choices =
        [
            new("RM_Setting_time", "timer", s => s.rummi_turn_time, (s, v) => s.rummi_turn_time = v)
            {
                Values =
                [
                    new(30_000, "common_seconds", 30),
                    new(60_000, "common_seconds", 60),
                    new(90_000, "common_seconds", 90),
                    new(120_000, "common_seconds", 120),
                    new(-1, "common_no_limit"),
                ],
                DescriptionKey = "RM_Setting_time_desc",
            },
        ],
    };
}

sealed class RMMainComponent() : OnlineMainComponent(RM.Online);

sealed class RMLobbyComponent() : OnlineLobbyComponent(RM.Online);

sealed class RMSettingComponent() : OnlineSettingComponent(RM.Online)
{
    readonly TurnTimePanel turnTimePanel = new(RM.Online.Choices[0]);

    protected override IReadOnlyList<Widget> CreateContent() => [turnTimePanel];

    protected override void ShowSettings() => turnTimePanel.Show(room.settings, room.isHost);
}
