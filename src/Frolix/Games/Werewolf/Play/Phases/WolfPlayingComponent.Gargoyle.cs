using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The gargoyle sees the role of one player. If it is the last wolf, it kills a player first.
/// Each step begins when the room has received the choice of the previous step.
/// </summary>
partial class WolfPlayingComponent
{
    void AddPhases_Gargoyle() => phases[StateID.night_gargoyle] = new(EnterState_NightGargoyle, EnterState_NightGargoyle_end);

    /// <summary>The shown step, with its result. Empty before the turn is shown.</summary>
    string tempState = "";

    void EnterState_NightGargoyle() => EnterNightTurn(
        DescState.night_gargoyle, JobID.gargoyle, RefreshActions_NightGargoyle_Self,
        seatState: IconState.night_gargoyle,
        showToDead: _ => RefreshActions_NightGargoyle_Spectate());

    void EnterState_NightGargoyle_end() => EnterNightTurn_End(DescState.night_gargoyle_end, JobID.gargoyle);

    /// <summary>Runs on every change of the room.</summary>
    void RefreshActions_NightGargoyle()
    {
        if (state != DescState.night_gargoyle || tempState.Length == 0)
            return;
        if (!self.is_dead)
            RefreshActions_NightGargoyle_Self();
        else
            RefreshActions_NightGargoyle_Spectate();
    }

    static PlayerActionSub? FindStep(PlayerAction? action, PlayerActionID id) =>
        action is { id: PlayerActionID.gargoyle } ? action.next?.Find(sub => sub.id == id) : null;

    bool TrySetStep(string step)
    {
        var isNew = step != tempState;
        tempState = step;
        return isNew;
    }

    void RefreshActions_NightGargoyle_Self()
    {
        if (rules.AliveWolves() == 1 && FindStep(room.selfPlayerAction, PlayerActionID.gargoyle_kill) == null)
        {
            if (!TrySetStep("kill"))
                return;
            ChoosePlayer(info => Helper.CanWolfKill(info.job), info => Ask(
                new("wolf_txt_gargoyle_kill_dialog", Face(info.uid)), "wolf_txt_btn_kill",
                done => Send(PlayerActionID.gargoyle_kill, info.uid, done),
                harms: true));
            ComposeDoubleLines("wolf_txt_gargoyle_kill_1", "wolf_txt_gargoyle_kill_2");
            desc.AddAuxBtn("wolf_txt_btn_empty", () => Ask(
                "wolf_txt_gargoyle_kill_empty_confirm", "wolf_txt_btn_empty",
                done => Send(PlayerActionID.gargoyle_kill, "", done)));
            return;
        }

        if (TrySetStep("reveal"))
        {
            CloseDialogs();
            ChoosePlayer(_ => true, info => Ask(
                new("wolf_txt_gargoyle_reveal_dialog", Face(info.uid)), "wolf_txt_btn_look",
                _ => Send(PlayerActionID.gargoyle_reveal, info.uid)));
            ComposeSingleLine("wolf_txt_gargoyle_reveal");
            desc.AddAuxBtn("wolf_txt_btn_skip", () => Send(PlayerActionID.gargoyle_reveal, "", isLast: true));
        }

        if (FindStep(room.selfPlayerAction, PlayerActionID.gargoyle_reveal) is not { } look)
            return;
        var seen = room.PlayerInfo(look.target);
        ShowAnswer(seen, $"wolf_job_{seen.job}", seen.job, () => SendSteps(Steps(), isLast: true));

        static void Send(PlayerActionID id, string target, Action? done = null, bool isLast = false)
        {
            var step = new PlayerActionSub { uid = room.self_uid, id = id, target = target, confirmed = true, day = status.day };
            SendSteps([.. Steps(), step], isLast, done);
        }

        static void SendSteps(List<PlayerActionSub> steps, bool isLast, Action? done = null) =>
            room.SetSelfPlayerAction(new PlayerAction { id = PlayerActionID.gargoyle, confirmed = isLast, next = steps }, done);

        static List<PlayerActionSub> Steps() =>
            room.selfPlayerAction is { id: PlayerActionID.gargoyle, next: { } steps } ? steps : [];
    }

    /// <summary>Shows each step to dead players.</summary>
    void RefreshActions_NightGargoyle_Spectate()
    {
        if (room.PlayerInfo(JobID.gargoyle) is not { is_dead: false } holder)
            return;
        var gargoyle = Face(holder.uid);
        var action = room.PlayerAction(holder.uid);
        var look = FindStep(action, PlayerActionID.gargoyle_reveal);
        var kill = FindStep(action, PlayerActionID.gargoyle_kill);
        if (TrySetStep($"{kill?.target} {kill != null} {look?.target} {look != null}"))
            ComposeSingleLine(LastStep());

        Sentence LastStep()
        {
            if (look is { target.Length: > 0 })
            {
                var role = Helper.JobString(room.PlayerInfo(look.target).job);
                var bracket = user.loc("wolf_txt_gargoyle_reveal_bracket", role);
                return new("wolf_txt_gargoyle_reveal_spectate_end", gargoyle, Face(look.target), bracket);
            }
            if (look != null)
                return new("wolf_txt_gargoyle_reveal_spectate_end_skip", gargoyle);
            if (kill is { target.Length: > 0 })
                return new("wolf_txt_gargoyle_kill_spectate_end", gargoyle, Face(kill.target));
            if (kill != null)
                return new("wolf_txt_gargoyle_kill_spectate_end_skip", gargoyle);
            return new(rules.AliveWolves() == 1 ? "wolf_txt_gargoyle_kill_spectate" : "wolf_txt_gargoyle_reveal_spectate", gargoyle);
        }
    }
}
