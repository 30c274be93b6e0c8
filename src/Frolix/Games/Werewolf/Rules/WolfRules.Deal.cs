using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Roles and seats. Each player is dealt a role, and then takes a card that is face down.
/// The role on that card replaces the dealt one. Card i has the role that player i was dealt.
/// </summary>
partial class WolfRules
{
    /// <summary>The seat number of players who have no seat yet.</summary>
    public const int NoSeat = -1;

    /// <summary>Ends the moderated game for all players. Only the host may call it.</summary>
    public void SimpleEnd() => EnterState(Wolf.StateID.simple_end);

    StateSteps? DealSteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.choose_seat => new(Tick: SeatAbsentPlayers, Act: UpdateStateAction_ChooseSeat),
        Wolf.StateID.choose_card => new(EnterState_ChooseCard, DealToAbsentPlayers, UpdateStateAction_ChooseCard),
        Wolf.StateID.simple => new(Enter: () => SendEvent(Wolf.EventID.simple_start), Tick: UpdateModeratorTimeout),
        Wolf.StateID.simple_end => new(Enter: () =>
        {
            SendEvent(Wolf.EventID.simple_end);
            roomStatus.status = Wolf.StatusID.simple_end;
        }),
        _ => null,
    };

    /// <summary>Null if the number of wolves is lower than the number of chosen special wolves.</summary>
    List<Wolf.JobID>? CreateDeck()
    {
        var special = settings.selected_wolfs.Where(job => job != Wolf.JobID.wolf).ToArray();
        if (settings.wolves < special.Length)
            return null;
        return
        [
            .. Enumerable.Repeat(Wolf.JobID.wolf, settings.wolves - special.Length),
            .. special,
            .. Enumerable.Repeat(Wolf.JobID.peasant, Math.Max(0, settings.peasants)),
            .. settings.selected_gods,
        ];
    }

    void AssignJobs(Dictionary<string, int>? lastSeats)
    {
        var deck = JUtils.ShuffleFromMemory(CreateDeck()!, "wolf_jobs");
        var players = Players();
        var choosesSeats = roomStatus.gameLoop.Contains(Wolf.StateID.choose_seat);
        // Players keep their last seats. If others have left since then, the gaps are closed.
        var lastOrder = lastSeats != null && players.All(player => lastSeats.ContainsKey(player.uid))
            ? players.OrderBy(player => lastSeats[player.uid]).ToList()
            : null;

        room.d_playerInfos.Clear();
        foreach (var player in room.d_players.Values.OrderByDescending(player => player.uid.Length).ToArray())
        {
            if (players.Contains(player))
            {
                var index = room.d_playerInfos.Count;
                room.UploadPlayerInfo(new()
                {
                    uid = player.uid,
                    job = deck[index],
                    pid = lastOrder != null ? lastOrder.IndexOf(player) + 1
                        : choosesSeats ? NoSeat
                        : index + 1,
                });
            }
            player.ready = false;
            player.left = player.disconnected;
            room.UploadPlayer(player);
        }
    }

    void UpdateStateAction_ChooseSeat(Wolf.PlayerAction action)
    {
        if (roomStatus.state_ended)
            return;
        if (action.id == Wolf.PlayerActionID.assign_seat_done && !PlayersWithoutSeat().Any())
            NextStateIn(0);
        else if (action.id == Wolf.PlayerActionID.choose_seat && CanTake(action.param_int))
            TakeSeat(room.PlayerInfo(action.uid), action.param_int);

        bool CanTake(int seat) => seat == NoSeat || FreeSeats().Contains(seat);
    }

    void TakeSeat(Wolf.PlayerInfo info, int seat)
    {
        info.pid = seat;
        room.UploadPlayerInfo(info);
        SendEvent(Wolf.EventID.assign_seat, info.uid, seat);
    }

    IEnumerable<Wolf.PlayerInfo> PlayersWithoutSeat() => room.d_playerInfos.Values.Where(info => info.pid == NoSeat);

    IEnumerable<int> FreeSeats() =>
        Enumerable.Range(1, room.d_playerInfos.Count).Except(room.d_playerInfos.Values.Select(info => info.pid));

    void SeatAbsentPlayers()
    {
        if (HasWaitedForAbsent(PlayersWithoutSeat()))
            foreach (var info in PlayersWithoutSeat().ToArray())
                TakeSeat(info, FreeSeats().First());
    }

    void EnterState_ChooseCard()
    {
        roomStatus.jobs = [.. room.d_playerInfos.Values.Select(info => info.job)];
        SendEvent(Wolf.EventID.choose_card_start);
    }

    void UpdateStateAction_ChooseCard(Wolf.PlayerAction action)
    {
        if (action.id == Wolf.PlayerActionID.assign_card_done)
        {
            DealRemainingCards();
            // The volume of this device was tested, so it becomes the narrator.
            roomStatus.main_host = roomStatus.host;
            NextState();
        }
        else if (action.id == Wolf.PlayerActionID.choose_card)
        {
            if (CardOf(action.uid) == null && RemainingCards().Contains(action.param_int))
                TakeCard(room.PlayerInfo(action.uid), action.param_int);
            if (RemainingCards().Any())
                return;
            if (settings.game == Wolf.GameID.wolf)
                SendEvent(Wolf.EventID.assign_card_finish);
            else
                NextState();
        }
    }

    /// <summary>Sends the record before the event, so that no screen shows the dealt role.</summary>
    void TakeCard(Wolf.PlayerInfo info, int card)
    {
        info.job = roomStatus.jobs![card];
        room.UploadPlayerInfo(info);
        SendEvent(Wolf.EventID.assign_card, info.uid, card);
    }

    int? CardOf(string uid) => CardAssignments().FirstOrDefault(taken => taken.target == uid)?.param_int;

    IEnumerable<int> RemainingCards() =>
        Enumerable.Range(0, roomStatus.jobs?.Count ?? 0).Except(CardAssignments().Select(taken => taken.param_int));

    IEnumerable<Wolf.RoomEvent> CardAssignments() => room.roomEvents.Where(roomEvent => roomEvent.id == Wolf.EventID.assign_card);

    void DealRemainingCards()
    {
        foreach (var info in room.d_playerInfos.Values.Where(info => CardOf(info.uid) == null).ToArray())
            if (RemainingCards().ToArray() is { Length: > 0 } remaining)
                TakeCard(info, remaining[JUtils.Random.Next(0, remaining.Length)]);
    }

    /// <summary>Deals cards to absent players after a while, so that the game continues and they still get a role.</summary>
    void DealToAbsentPlayers()
    {
        var isSimple = settings.game == Wolf.GameID.wolf_simple;
        var awaited = room.d_playerInfos.Values.Where(IsAwaited).ToArray();
        if (!HasWaitedForAbsent(awaited))
            return;

        DealRemainingCards();
        if (isSimple)
        {
            NextState();
            return;
        }
        foreach (var info in awaited)
        {
            room.UploadPlayerAction(new()
            {
                uid = info.uid,
                id = Wolf.PlayerActionID.choose_card_confirm,
                confirmed = true,
                day = roomStatus.day, turn = roomStatus.turn, call = roomStatus.call,
            });
        }

        bool IsAwaited(Wolf.PlayerInfo info) => isSimple
            ? CardOf(info.uid) == null
            : room.PlayerAction(info.uid)?.id != Wolf.PlayerActionID.choose_card_confirm;
    }
}
