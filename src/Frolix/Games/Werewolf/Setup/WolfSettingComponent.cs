using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The first page of the settings, with the roles in the game.
/// The number of roles must match the number of players. The moderated game begins after this page.
/// </summary>
sealed class WolfSettingComponent() : WolfSettingPage(Wolf.StateID.setting)
{
    TakeOverQuestion take_over = null!;
    RoleGroup l_wolves = null!, l_gods = null!, l_peasant = null!;

    static int PlayerCount => rules.Players().Length;

    static bool AreAllChosen => WolfOnline.ChosenRoleCount(room.settings) == PlayerCount;

    protected override string TitleKey => "Wolf_Setting_title";

    protected override Widget Layout()
    {
        var stage = base.Layout();
        take_over = new TakeOverQuestion();
        stage.Add(take_over.Panel);
        return stage;
    }

    public override void Init()
    {
        take_over.Reset();
        base.Init();
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (isShowing && hasFinishedShowing && !room.HasLeft())
            take_over.Step(Redraw);
    }

    protected override IReadOnlyList<Widget> CreateContent() =>
    [
        l_wolves = new RoleGroup("wolf_setting_wolves", "Wolf_Setting_wolves_desc", Roles.SpecialJobs(wolves: true), Wolf.JobID.wolf)
        {
            Anchor = Anchor.FillLeft, Width = 800,
            Picked = Select,
        },
        l_gods = new RoleGroup("wolf_setting_gods", "Wolf_Setting_gods_desc", Roles.SpecialJobs(wolves: false), Wolf.JobID.none)
        {
            Anchor = Anchor.Fill, Margin = new Edges(800 + Theme.PanelGap, 0, 532 + Theme.PanelGap, 0),
            Picked = Select,
        },
        l_peasant = new RoleGroup("wolf_setting_peasants", "Wolf_Setting_peasant_desc", [], Wolf.JobID.peasant)
        {
            Anchor = Anchor.FillRight, Width = 532,
            Picked = Select,
        },
    ];

    protected override void ShowSettings()
    {
        var s = room.settings;
        var suggested = new Wolf.Settings();
        Services.UserDataController.SuggestRoles(suggested, PlayerCount);
        l_wolves.Show(
            s.selected_wolfs, s.selected_wolfs.Count(job => job == Wolf.JobID.wolf),
            PlayerCount, suggested.wolves, room.isHost);
        l_gods.Show(s.selected_gods, 0, 0, suggested.gods, room.isHost);
        l_peasant.Show([], s.peasants, PlayerCount, suggested.peasants, room.isHost);

        lbl_total.Key = "wolf_setting_total";
        lbl_total.Arguments = [WolfOnline.ChosenRoleCount(s), PlayerCount];
        btn_start.Enabled = AreAllChosen;
        (btn_start.Key, btn_start.Icon) = s.game == Wolf.GameID.wolf_simple ? ("wolf_start", "play") : ("wolf_next", "next");
    }

    static void Select(WolfJobIcon icon) => ChangeSettings(s =>
    {
        var job = icon.jobID;
        var isAdded = !icon.selected;
        if (job == Wolf.JobID.peasant)
            s.peasants += isAdded ? 1 : -1;
        else if (Wolf.Helper.IsWolf(job))
            s.wolves = Toggle(s.selected_wolfs);
        else
            s.gods = Toggle(s.selected_gods);

        int Toggle(List<Wolf.JobID> chosen)
        {
            if (isAdded)
                chosen.Add(job);
            else
                chosen.Remove(job);
            return chosen.Count;
        }
    });

    protected override void StartGame()
    {
        if (!room.isHost || !AreAllChosen)
            return;
        if (room.settings.game != Wolf.GameID.wolf_simple)
        {
            room.ToSettings3();
            return;
        }
        if (!rules.IsModerator)
        {
            ShowToast("Wolf_MC_wait", room.Player(room.roomStatus.main_host).name);
            return;
        }

        base.StartGame();
        // The app doesn't learn when a moderated game ends, so it counts the game at the start.
        if (room.roomStatus.status == Wolf.StatusID.playing)
            user.menu.CountPlay("狼人殺_助手", "play_wolf_simple_details", ("players", room.d_players.Count));
    }
}
