using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>Cupid chooses two lovers. Then every living player sees whether they are in love.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Cupid()
    {
        phases[StateID.night_cupid] = new(EnterState_Cupid, EnterState_Cupid_End);
        phases[StateID.night_cupid_confirm] = new(EnterState_Cupid_Confirm, EnterState_Cupid_Confirm_End);
    }

    void EnterState_Cupid()
    {
        // Changes of the room must not undo the choice of the first lover.
        if (state != DescState.night_cupid_2 || state_start != status.state_start)
            EnterNightTurn(DescState.night_cupid, JobID.cupid, ChooseFirstLover);
    }

    void ChooseFirstLover()
    {
        ChoosePlayer(_ => true, EnterState_Cupid_2);
        ComposeSingleLine("wolf_txt_cupid_1");
        desc.AddAuxBtn("wolf_txt_btn_skip", ForfeitLovers);
    }

    void EnterState_Cupid_2(PlayerInfo first)
    {
        if (!Begin(DescState.night_cupid_2))
            return;
        ShowActionTime();
        NarrateWarning();

        ChoosePlayer(info => info.uid != first.uid, second =>
        {
            var isSelf = first.uid == room.self_uid || second.uid == room.self_uid;
            var other = second.uid == room.self_uid ? first.uid : second.uid;
            Sentence question = isSelf
                ? new("wolf_txt_cupid_dialog_self", Face(other))
                : new("wolf_txt_cupid_dialog", Face(second.uid), Face(first.uid));
            Ask(question, "wolf_txt_btn_link", done =>
            {
                var one = isSelf ? room.self_uid : first.uid;
                room.SetSelfPlayerAction(PlayerActionID.cupid_link, $"{one},{other}", done);
            });
        });
        foreach (var (seat, _) in d_players)
            seat.IsChosen = seat.uid == first.uid;

        ComposeLineWithButtons("wolf_txt_cupid_2", [CreateChoice("wolf_txt_btn_back", () =>
        {
            if (!Begin(DescState.night_cupid))
                return;
            ShowActionTime();
            NarrateWarning();
            SetIconState(IconState.normal);
            ChooseFirstLover();
        })]);
        desc.AddAuxBtn("wolf_txt_btn_skip", ForfeitLovers);
    }

    void ForfeitLovers() => Ask(
        "wolf_txt_cupid_forfeit_dialog", "wolf_txt_btn_no_link",
        done => room.SetSelfPlayerAction(PlayerActionID.cupid_link, "", done));

    void EnterState_Cupid_End() => EnterNightTurn_End(DescState.night_cupid_end, JobID.cupid, cupid =>
    {
        if (SplitUids(room.RoomEventTarget(EventID.night_cupid_link, -1)) is not [var one, var two])
            return new("wolf_txt_cupid_spectate_end_skip", cupid);
        if (room.PID(one) == cupid.Seat)
            return new("wolf_txt_cupid_spectate_end_self", cupid, Face(two));
        if (room.PID(two) == cupid.Seat)
            return new("wolf_txt_cupid_spectate_end_self", cupid, Face(one));
        return new("wolf_txt_cupid_spectate_end", cupid, Face(one), Face(two));
    });

    void EnterState_Cupid_Confirm()
    {
        if (!Begin(DescState.night_cupid_confirm))
            return;
        TimeSlice(START, 0, late =>
        {
            WakeUp(late);
            var lover = status.cupid_link_1 == room.self_uid ? status.cupid_link_2
                : status.cupid_link_2 == room.self_uid ? status.cupid_link_1
                : "";
            if (self.is_dead)
            {
                ComposeSingleLine("wolf_txt_cupid_confirm_spectate");
            }
            else
            {
                ComposeLineWithButtons(
                    lover is { Length: > 0 } ? new Sentence("wolf_txt_cupid_confirm", Face(lover)) : "wolf_txt_cupid_confirm_none",
                    [
                        CreateChoice(
                            "confirm", () => room.SetSelfPlayerAction(PlayerActionID.cupid_confirm),
                            kind: ButtonKind.Primary),
                    ]);
            }
            // Must be last, because a player who rejoins may have confirmed already.
            SetIconState(IconState.night_cupid_confirm);
        });
        NarrateWakeUp("night_cupid_confirm_open");
    }

    void EnterState_Cupid_Confirm_End()
    {
        if (!Begin(DescState.night_cupid_confirm_end))
            return;
        TimeSlice(END, 0, late => CloseEyesForTurn(null, late));
        Narrate(END, status.next_state_extra_delay * .001f, "night_cupid_confirm_close");
    }
}
