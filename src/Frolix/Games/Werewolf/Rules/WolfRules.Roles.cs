using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The turns of single roles at night. The rules only store the choices.
/// Deaths are decided at the end of the night, and the screens show the answers to questions.
/// Dead roles have a turn too, so that the players can't tell who is dead.
/// </summary>
partial class WolfRules
{
    StateSteps? RoleSteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.night_witch => TurnSteps(Wolf.JobID.witch, Wolf.EventID.witch_start, "witch_min_time_elapse",
            IsFinalWitchAction,
            ExecuteState_NightWitch),
        Wolf.StateID.night_oracle => TurnSteps(Wolf.JobID.oracle, Wolf.EventID.oracle_start, "oracle_min_time_elapse",
            action => action is { id: Wolf.PlayerActionID.oracle_reveal, confirmed: true } or { id: Wolf.PlayerActionID.oracle_skip },
            ExecuteState_NightOracle),
        Wolf.StateID.night_guardian => TurnSteps(Wolf.JobID.guardian, Wolf.EventID.guardian_start, "guardian_min_time_elapse",
            action => action is { id: Wolf.PlayerActionID.guardian_guard, confirmed: true } or { id: Wolf.PlayerActionID.guardian_skip },
            ExecuteState_NightGuardian),
        Wolf.StateID.night_gravekeeper => TurnSteps(Wolf.JobID.gravekeeper, Wolf.EventID.night_gravekeeper_start, "gravekeeper_min_time_elapse",
            action => action is { id: Wolf.PlayerActionID.gravekeeper_confirm, confirmed: true },
            ExecuteState_NightGravekeeper),
        Wolf.StateID.night_elder => TurnSteps(Wolf.JobID.elder, Wolf.EventID.night_elder_start, "oracle_min_time_elapse",
            action => action is { id: Wolf.PlayerActionID.elder_mute, confirmed: true },
            ExecuteState_NightElder),
        Wolf.StateID.night_gargoyle => TurnSteps(Wolf.JobID.gargoyle, Wolf.EventID.night_gargoyle_start, "gargoyle_min_time_elapse",
            action => action is { id: Wolf.PlayerActionID.gargoyle, confirmed: true },
            ExecuteState_NightGargoyle),
        Wolf.StateID.night_cupid => TurnSteps(Wolf.JobID.cupid, Wolf.EventID.night_cupid_start, "cupid_min_time_elapse",
            action => action is { id: Wolf.PlayerActionID.cupid_link, confirmed: true },
            ExecuteState_NightCupid),
        Wolf.StateID.night_wolf_lady => TurnSteps(Wolf.JobID.wolf_lady, Wolf.EventID.night_wolf_lady_start, "wolf_lady_min_time_elapse",
            action => action is { id: Wolf.PlayerActionID.wolf_lady_charm, confirmed: true },
            ExecuteState_NightWolf_Lady),
        Wolf.StateID.night_cupid_confirm => new(() => SendEvent(Wolf.EventID.night_cupid_confirm_start),
            UpdateState_NightCupid_Confirm,
            UpdateStateAction_NightCupid_Confirm),
        _ => null,
    };

    /// <summary>The steps for the turn of one role.</summary>
    /// <param name="minTimeKey">Key of the minimum length of the turn.</param>
    /// <param name="isFinal">
    /// Whether the action ends the turn. If the time runs out first, the player's last action counts.
    /// </param>
    /// <param name="resolve">
    /// Stores the choice of the living player with the role, and returns the event about it.
    /// The choice is null if the player has made none.
    /// </param>
    StateSteps TurnSteps(
        Wolf.JobID role, Wolf.EventID startEvent, string minTimeKey,
        Predicate<Wolf.PlayerAction> isFinal,
        Func<Wolf.PlayerAction?, Wolf.RoomEvent?> resolve)
    {
        return new(
            Enter: () =>
            {
                SendEvent(startEvent);
                PretendToThink(FindAwaitedPlayers());
            },
            Tick: () =>
            {
                if (IsDoneWaitingFor(FindAwaitedPlayers()))
                    NextStateIn(
                        k("night_x_end"), ElapsedDelay(k(minTimeKey)),
                        trigger: resolve(room.PlayerAction(FindLivingPlayer(role)?.uid)));
            },
            Act: action =>
            {
                if (!room.StateFinished && action.uid == FindLivingPlayer(role)?.uid && isFinal(action))
                    ExpireStateIn(0);
            });

        Wolf.PlayerInfo[] FindAwaitedPlayers() => FindLivingPlayer(role) is { } holder ? [holder] : [];
    }

    Wolf.PlayerInfo? FindLivingPlayer(Wolf.JobID role) => room.PlayerInfo(role) is { is_dead: false } info ? info : null;

    bool IsFinalWitchAction(Wolf.PlayerAction action) =>
        action.id == Wolf.PlayerActionID.witch_skip
        || action is { id: Wolf.PlayerActionID.witch_heal or Wolf.PlayerActionID.witch_kill, confirmed: true }
            && room.IsAlive(action.target);

    /// <summary>Each potion can be used once.</summary>
    Wolf.RoomEvent? ExecuteState_NightWitch(Wolf.PlayerAction? choice)
    {
        if (FindLivingPlayer(Wolf.JobID.witch) is not { } witch || !room.IsAlive(choice?.target))
            return null;
        if (choice!.id == Wolf.PlayerActionID.witch_kill && !witch.used_1)
            witch.used_1 = true;
        else if (choice.id == Wolf.PlayerActionID.witch_heal && !witch.used_2)
            witch.used_2 = true;
        else
            return null;

        room.UploadPlayerInfo(witch);
        var potion = choice.id == Wolf.PlayerActionID.witch_kill ? Wolf.EventID.witch_kill : Wolf.EventID.witch_heal;
        return SendEvent(potion, choice.target);
    }

    Wolf.RoomEvent? ExecuteState_NightOracle(Wolf.PlayerAction? choice) =>
        choice?.id == Wolf.PlayerActionID.oracle_reveal ? SendEvent(Wolf.EventID.oracle_reveal, choice.target) : null;

    Wolf.RoomEvent? ExecuteState_NightGuardian(Wolf.PlayerAction? choice)
    {
        if (FindLivingPlayer(Wolf.JobID.guardian) is not { } guardian)
            return null;
        guardian.other = choice?.id == Wolf.PlayerActionID.guardian_guard ? choice.target : "";
        room.UploadPlayerInfo(guardian);
        return choice?.id switch
        {
            Wolf.PlayerActionID.guardian_guard => SendEvent(Wolf.EventID.guardian_guard, guardian.other),
            Wolf.PlayerActionID.guardian_skip => SendEvent(Wolf.EventID.guardian_skip),
            _ => null,
        };
    }

    Wolf.RoomEvent? ExecuteState_NightGravekeeper(Wolf.PlayerAction? choice)
    {
        SendEvent(Wolf.EventID.gravekeeper_reveal, GetTarget_NightGravekeeper());
        return null;
    }

    /// <summary>The user id of the player who was voted out on this day. Empty if there is none.</summary>
    public string GetTarget_NightGravekeeper()
    {
        var outcome = (room.RoomEvent(Wolf.EventID.resolve_result, -1) ?? room.RoomEvent(Wolf.EventID.day_result, -1))?.next;
        return outcome is { id: Wolf.EventID.resolve_kill or Wolf.EventID.day_kill, target: { } dead } ? dead.Split(',')[0] : "";
    }

    /// <summary>If the elder chooses the same player in two successive nights, no player is muted.</summary>
    Wolf.RoomEvent ExecuteState_NightElder(Wolf.PlayerAction? choice)
    {
        var muted = "";
        if (FindLivingPlayer(Wolf.JobID.elder) is { } elder)
        {
            if (choice is { id: Wolf.PlayerActionID.elder_mute, target: { } target } && target != elder.other)
                muted = target;
            elder.other = muted;
            room.UploadPlayerInfo(elder);
        }
        roomStatus.elder_muted = muted;
        return SendEvent(Wolf.EventID.elder_mute, muted);
    }

    /// <summary>The gargoyle sees the role of one player. If it is the last wolf, it also kills a player.</summary>
    Wolf.RoomEvent? ExecuteState_NightGargoyle(Wolf.PlayerAction? choice)
    {
        if (AliveWolves() == 1 && FindLivingPlayer(Wolf.JobID.gargoyle) != null)
            SendEvent(Wolf.EventID.gargoyle_kill, TargetOf(Wolf.PlayerActionID.gargoyle_kill));
        SendEvent(Wolf.EventID.gargoyle_reveal, TargetOf(Wolf.PlayerActionID.gargoyle_reveal));
        return null;

        string TargetOf(Wolf.PlayerActionID id) =>
            (choice?.id == Wolf.PlayerActionID.gargoyle ? choice.next?.Find(part => part.id == id)?.target : null) ?? "";
    }

    Wolf.RoomEvent? ExecuteState_NightCupid(Wolf.PlayerAction? choice)
    {
        if (choice?.id != Wolf.PlayerActionID.cupid_link)
            return null;
        if (choice.target?.Split(',') is not [var one, var two] || !room.IsAlive(one) || !room.IsAlive(two))
        {
            roomStatus.cupid_link_1 = roomStatus.cupid_link_2 = "";
            return SendEvent(Wolf.EventID.night_cupid_link, "");
        }
        roomStatus.cupid_link_1 = one;
        roomStatus.cupid_link_2 = two;
        return SendEvent(Wolf.EventID.night_cupid_link, choice.target);
    }

    /// <summary>All living players must confirm whether they are in love, so that the lovers can't be recognised.</summary>
    void UpdateState_NightCupid_Confirm()
    {
        if (IsDoneWaitingFor(UnconfirmedPlayers()))
            NextStateIn(k("night_x_end"));
    }

    void UpdateStateAction_NightCupid_Confirm(Wolf.PlayerAction action)
    {
        if (!room.StateFinished && !UnconfirmedPlayers().Any())
            ExpireStateIn(0);
    }

    IEnumerable<Wolf.PlayerInfo> UnconfirmedPlayers() =>
        room.Alive().Where(info => room.PlayerAction(info.uid)?.id != Wolf.PlayerActionID.cupid_confirm);

    /// <summary>The event isn't sent separately. The other devices receive it with the room's status.</summary>
    Wolf.RoomEvent? ExecuteState_NightWolf_Lady(Wolf.PlayerAction? choice)
    {
        if (FindLivingPlayer(Wolf.JobID.wolf_lady) is not { } lady)
            return null;
        lady.other = choice is { id: Wolf.PlayerActionID.wolf_lady_charm, target: { } target } ? target : "";
        room.UploadPlayerInfo(lady);
        return room.CreateRoomEvent(Wolf.EventID.wolf_lady_charm, lady.other, null);
    }
}
