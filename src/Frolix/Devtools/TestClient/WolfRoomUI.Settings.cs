using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Room;

namespace Frolix.Devtools.TestClient;

/// <summary>The settings of werewolf and undercover rooms.</summary>
partial class WolfRoomUI
{
    static readonly Wolf.JobID[] Gods =
    [
        Wolf.JobID.cupid, Wolf.JobID.oracle, Wolf.JobID.witch, Wolf.JobID.knight,
        Wolf.JobID.hunter, Wolf.JobID.guardian, Wolf.JobID.gravekeeper, Wolf.JobID.elder,
    ];

    static readonly Wolf.JobID[] Wolves =
        [Wolf.JobID.wolf_lady, Wolf.JobID.gargoyle, Wolf.JobID.wolf_king, Wolf.JobID.white_wolf];

    readonly Dictionary<Wolf.JobID, Button> d_gods = [], d_wolves = [];
    readonly Label lbl_wolves = CreateLabel(Theme.Body), lbl_peasants = CreateLabel(Theme.Body), lbl_gods = CreateLabel(Theme.Body);
    readonly Label lbl_gods_desc = CreateLabel(Theme.Small), lbl_wolves_desc = CreateLabel(Theme.Small);
    readonly Label lbl_civ = CreateLabel(Theme.Body), lbl_spy = CreateLabel(Theme.Body), lbl_white = CreateLabel(Theme.Body);
    readonly SoftButton go_killSide = new() { Height = 64, Width = 240 };
    readonly SoftButton go_simple = new() { Height = 64, Width = 240 };
    readonly Column go_settings_wolf = new() { Anchor = Anchor.Top, Gap = Theme.Gap3 };
    readonly Column go_settings_spy = new() { Anchor = Anchor.Top, Gap = Theme.Gap3 };

    readonly PaperPanel go_settings_game = new()
    {
        Anchor = Anchor.FillLeft, Width = SettingsWidth, X = WaitingWidth + Theme.PanelGap,
        Padding = new(Theme.Gap4),
    };

    void LayOutSettings()
    {
        go_settings.Add(CreatePlayerList(grid_player_waiting, WaitingWidth));
        go_settings.Add(go_settings_game);
        go_settings_game.Add(go_settings_wolf);
        go_settings_game.Add(go_settings_spy);

        foreach (var widget in (Widget[])
            [
                new Row { Gap = 60, Children = [lbl_wolves, lbl_peasants, lbl_gods] },
                lbl_gods_desc,
                CreateRoleButtons(Gods, d_gods, settings => settings.selected_gods),
                lbl_wolves_desc,
                CreateRoleButtons(Wolves, d_wolves, settings => settings.selected_wolfs),
                new Row { Gap = Theme.Gap4, Children = [go_killSide, go_simple] },
            ])
        {
            go_settings_wolf.Add(widget);
        }
        go_killSide.Tapped = () => Change(settings => settings.b_killSide = !settings.b_killSide);
        go_simple.Tapped = () => Change(settings => settings.b_simple = !settings.b_simple);

        foreach (var widget in (Widget[])
            [
                lbl_civ, lbl_spy, lbl_white,
                new Row
                {
                    Gap = Theme.Gap4,
                    Children =
                    [
                        WithAction(new SoftButton { Text = "臥底 +" }, () => ChangeSpies(1)),
                        WithAction(new SoftButton { Text = "臥底 −" }, () => ChangeSpies(-1)),
                        WithAction(
                            new SoftButton { Text = "白板" },
                            () => Change(settings => settings.whites = settings.whites == 0 ? 1 : 0)),
                    ],
                },
            ])
        {
            go_settings_spy.Add(widget);
        }
    }

    UIGrid CreateRoleButtons(
        Wolf.JobID[] roles, Dictionary<Wolf.JobID, Button> buttons,
        Func<Wolf.Settings, List<Wolf.JobID>> chosen)
    {
        foreach (var role in roles)
        {
            var button = new SoftButton { Height = 60, Width = 370, FontSize = Theme.Small, Name = $"role_{role}" };
            buttons[role] = WithAction(button, () => Change(settings =>
            {
                if (!chosen(settings).Remove(role))
                    chosen(settings).Add(role);
            }));
        }
        return new UIGrid { Columns = 2, Gap = Theme.Gap3, Children = [.. buttons.Values] };
    }

    /// <summary>Changes the settings. Only the host can do this.</summary>
    void Change(Action<Wolf.Settings> change)
    {
        if (!room.isHost)
            return;
        change(room.settings);
        room.UploadSettings(room.settings);
    }

    void ChangeSpies(int by) => Change(settings => settings.spies = Math.Clamp(settings.spies + by, 0, room.d_players.Count));

    void UpdateSettings()
    {
        var settings = room.settings;
        if (settings.game == Wolf.GameID.spy)
        {
            lbl_civ.Text = $"玩家：{room.d_players.Count}";
            lbl_spy.Text = $"臥底：{settings.spies}";
            lbl_white.Text = $"白板：{settings.whites}";
        }
        if (settings.game is not (Wolf.GameID.wolf or Wolf.GameID.wolf_simple))
            return;

        Mark(d_gods, settings.selected_gods);
        Mark(d_wolves, settings.selected_wolfs);
        lbl_wolves.Text = $"狼人：{settings.wolves}";
        lbl_peasants.Text = $"村民：{settings.peasants}";
        lbl_gods.Text = $"神職：{settings.gods}";
        lbl_gods_desc.Text = room.isHost ? $"請選擇{settings.gods}個神職" : $"房主正在選擇{settings.gods}個神職";
        lbl_wolves_desc.Text = room.isHost ? "任意選擇特別狼人" : "房主可以任意選擇特別狼人";
        go_killSide.Text = settings.b_killSide ? "屠邊" : "屠城";
        go_simple.Text = settings.b_simple ? "手動版" : "自動版";

        static void Mark(Dictionary<Wolf.JobID, Button> buttons, List<Wolf.JobID> selected)
        {
            foreach (var (role, button) in buttons)
                button.Text = Wolf.Helper.JobString(role) + (selected.Contains(role) ? "（已選擇）" : "");
        }
    }

    /// <summary>Distributes the players evenly among peasants, wolves and gods.</summary>
    void UpdateSettingsForNewPlayer_d()
    {
        var settings = room.settings;
        var count = room.d_players.Count - (settings.b_simple ? 1 : 0);
        if (room.roomStatus.status != Wolf.StatusID.waiting
            || settings.game is not (Wolf.GameID.wolf or Wolf.GameID.wolf_simple)
            || count == settings.peasants + settings.gods + settings.wolves)
        {
            return;
        }

        settings.peasants = settings.wolves = settings.gods = 0;
        for (var i = 0; i < count; i++)
        {
            if (i % 3 == 1)
                settings.wolves++;
            else if (i % 3 == 2 && settings.gods < WolfRules.kAvailableGods)
                settings.gods++;
            else
                settings.peasants++;
        }
        room.UploadSettings(settings);
    }
}
