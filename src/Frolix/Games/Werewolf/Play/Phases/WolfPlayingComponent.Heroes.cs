using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>The heroes who choose one player each night or learn something, and the wolf lady.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Heroes()
    {
        phases[StateID.night_oracle] = new(EnterState_NightOracle, EnterState_NightOracle_End);
        phases[StateID.night_guardian] = new(EnterState_NightGuardian, EnterState_NightGuardian_End);
        phases[StateID.night_gravekeeper] = new(EnterState_NightGravekeeper, EnterState_NightGravekeeper_End);
        phases[StateID.night_elder] = new(EnterState_NightElder, EnterState_NightElder_End);
        phases[StateID.night_wolf_lady] = new(EnterState_NightWolfLady, EnterState_NightWolfLady_End);
    }

    // ---- oracle

    void EnterState_NightOracle() => EnterNightTurn(DescState.night_oracle, JobID.oracle, () =>
    {
        ChoosePlayer(info => info.uid != room.self_uid, info => Ask(
            new("wolf_txt_oracle_dialog", Face(info.uid)), "wolf_txt_btn_look",
            _ => room.SetSelfPlayerAction(PlayerActionID.oracle_reveal, info.uid, confirmed: false)));
        ComposeSingleLine("wolf_txt_oracle");
        desc.AddAuxBtn("wolf_txt_btn_skip", () => room.SetSelfPlayerAction(PlayerActionID.oracle_skip));
        tempState = "look";
        RefreshActions_NightOracle();
    });

    /// <summary>Runs on every change of the room.</summary>
    void RefreshActions_NightOracle()
    {
        if (state != DescState.night_oracle || tempState.Length == 0)
            return;
        if (room.selfPlayerAction is not { id: PlayerActionID.oracle_reveal } look)
            return;

        var info = room.PlayerInfo(look.target);
        ShowAnswer(
            info,
            SideKeyOf(info, JobID.oracle),
            Helper.IsWolf(info.job, JobID.oracle) ? JobID.bad : JobID.good,
            () => room.SetSelfPlayerAction(PlayerActionID.oracle_reveal, look.target));
    }

    static string SideKeyOf(PlayerInfo info, JobID viewer) =>
        Helper.IsWolf(info.job, viewer) ? "wolf_txt_oracle_dialog_bad" : "wolf_txt_oracle_dialog_good";

    void EnterState_NightOracle_End() => EnterNightTurn_End(DescState.night_oracle_end, JobID.oracle, oracle =>
    {
        if (room.RoomEvent(EventID.oracle_reveal, -1) is not { } reveal)
            return new("wolf_txt_oracle_spectate_end_skip", oracle);
        var side = SideKeyOf(room.PlayerInfo(reveal.target), JobID.oracle);
        return new("wolf_txt_oracle_spectate_end", oracle, Face(reveal.target), user.loc(side));
    });

    // ---- guardian

    void EnterState_NightGuardian() => EnterNightTurn(DescState.night_guardian, JobID.guardian, () =>
    {
        ChoosePlayer(_ => true, info =>
        {
            if (info.uid == self.other && !room.settings.b_guardianCanSameNight)
            {
                ShowMessage("wolf_txt_guardian_repeat");
            }
            else
            {
                Ask(
                    new("wolf_txt_guardian_dialog", Face(info.uid)), "wolf_txt_btn_guard",
                    done => room.SetSelfPlayerAction(PlayerActionID.guardian_guard, info.uid, done));
            }
        });
        ComposeSingleLine("wolf_txt_guardian");
        desc.AddAuxBtn("wolf_txt_btn_skip_guard", () => Ask(
            "wolf_txt_skip_guard_confirm", "wolf_txt_btn_skip_guard",
            done => room.SetSelfPlayerAction(PlayerActionID.guardian_skip, done)));
    });

    void EnterState_NightGuardian_End() => EnterNightTurn_End(DescState.night_guardian_end, JobID.guardian, guardian =>
        room.RoomEvent(EventID.guardian_guard, -1) is { } guard
            ? new("wolf_txt_guardian_spectate_end", guardian, Face(guard.target))
            : new("wolf_txt_guardian_spectate_end_skip", guardian));

    // ---- gravekeeper

    void EnterState_NightGravekeeper()
    {
        var executed = rules.GetTarget_NightGravekeeper();
        EnterNightTurn(DescState.night_gravekeeper, JobID.gravekeeper, ShowChoice, showToDead: ShowToDead);

        void ShowChoice()
        {
            var text = executed.Length == 0
                ? "wolf_txt_gravekeeper_none"
                : new Sentence("wolf_txt_gravekeeper_reveal", Face(executed), DescribeSide());
            ComposeLineWithButtons(text,
            [
                CreateChoice("ok", () => room.SetSelfPlayerAction(PlayerActionID.gravekeeper_confirm), kind: ButtonKind.Primary),
            ]);
        }

        void ShowToDead(PlayerFace keeper) => ComposeSingleLine(executed.Length == 0
            ? new("wolf_txt_gravekeeper_spectate_none", keeper)
            : new("wolf_txt_gravekeeper_spectate_reveal", keeper, Face(executed), DescribeSide()));

        string DescribeSide()
        {
            var isWolf = Helper.IsWolf(room.PlayerInfo(executed).job, JobID.gravekeeper);
            return user.loc(isWolf ? "wolf_txt_gravekeeper_bad" : "wolf_txt_gravekeeper_good");
        }
    }

    void EnterState_NightGravekeeper_End() => EnterNightTurn_End(DescState.night_gravekeeper_end, JobID.gravekeeper);

    // ---- elder

    void EnterState_NightElder() => EnterNightTurn(DescState.night_elder, JobID.elder, () =>
    {
        ChoosePlayer(info => info.uid != self.other && info.uid != room.self_uid, info =>
        {
            if (!HasActed(PlayerActionID.elder_mute))
            {
                Ask(
                    new("wolf_txt_elder_dialog", Face(info.uid)), "wolf_txt_btn_mute",
                    done => room.SetSelfPlayerAction(PlayerActionID.elder_mute, info.uid, done));
            }
        });
        ComposeSingleLine("wolf_txt_elder");
        desc.AddAuxBtn("wolf_txt_btn_skip", () => Ask(
            "wolf_txt_elder_dialog_forfeit", "wolf_txt_btn_mute_nobody",
            done => room.SetSelfPlayerAction(PlayerActionID.elder_mute, "", done)));
    });

    void EnterState_NightElder_End() => EnterNightTurn_End(DescState.night_elder_end, JobID.elder, elder =>
        room.RoomEventTarget(EventID.elder_mute, -1) is { Length: > 0 } muted
            ? new("wolf_txt_elder_spectate_end", elder, Face(muted))
            : new("wolf_txt_elder_spectate_end_skip", elder));

    // ---- wolf lady

    void EnterState_NightWolfLady() => EnterNightTurn(DescState.night_wolf_lady, JobID.wolf_lady, () =>
    {
        ChoosePlayer(info => info.uid != room.self_uid, info =>
        {
            if (!HasActed(PlayerActionID.wolf_lady_charm))
            {
                Ask(
                    new("wolf_txt_wolf_lady_dialog", Face(info.uid)), "wolf_txt_btn_charm",
                    done => room.SetSelfPlayerAction(PlayerActionID.wolf_lady_charm, info.uid, done));
            }
        });
        ComposeSingleLine("wolf_txt_wolf_lady");
        desc.AddAuxBtn("wolf_txt_btn_skip", () => room.SetSelfPlayerAction(PlayerActionID.wolf_lady_charm, ""));
    }, seatState: self.job == JobID.wolf_lady ? IconState.night_wolf_lady : IconState.normal);

    void EnterState_NightWolfLady_End() => EnterNightTurn_End(DescState.night_wolf_lady_end, JobID.wolf_lady, lady =>
        room.RoomEventTarget(EventID.wolf_lady_charm, -1) is { Length: > 0 } charmed
            ? new("wolf_txt_wolf_lady_spectate_end", lady, Face(charmed))
            : new("wolf_txt_wolf_lady_spectate_end_skip", lady));
}
