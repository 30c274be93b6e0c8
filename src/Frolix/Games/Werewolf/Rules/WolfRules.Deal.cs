using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Roles and seats. Every player is dealt a role, but draws a face-down card afterwards, and the role behind that card counts.
/// Card i is what the i-th player was dealt.
/// </summary>
partial class WolfRules
{
    /// <summary>The seat of somebody who has none yet.</summary>
    public const int NoSeat = -1;

    /// <summary>Ends the moderated game for everybody. For the host.</summary>
    public void SimpleEnd() => EnterState(Wolf.StateID.simple_end);

    StateSteps? DealSteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.choose_seat => new(Tick: SeatTheAbsent, Act: UpdateStateAction_ChooseSeat),
        Wolf.StateID.choose_card => new(EnterState_ChooseCard, DrawForTheAbsent, UpdateStateAction_ChooseCard),
        Wolf.StateID.simple => new(Enter: () => Report(Wolf.EventID.simple_start), Tick: AwaitModerator),
        Wolf.StateID.simple_end => new(Enter: () =>
        {
            Report(Wolf.EventID.simple_end);
            roomStatus.status = Wolf.StatusID.simple_end;
        }),
        _ => null,
    };

    /// <summary>Null when there are more special wolves than wolves.</summary>
    List<Wolf.JobID>? WolfDeck()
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
        var deck = JUtils.ShuffleFromMemory(WolfDeck()!, "wolf_jobs");
        var players = Players();
        var choosesSeats = roomStatus.gameLoop.Contains(Wolf.StateID.choose_seat);
        if (lastSeats != null && !Fit(lastSeats))
            lastSeats = null;

        room.d_playerInfos.Clear();
        foreach (var player in room.d_players.Values.OrderByDescending(player => player.uid.Length).ToArray())
        {
            if (players.Contains(player))
            {
                var n = room.d_playerInfos.Count;
                room.UploadPlayerInfo(new()
                {
                    uid = player.uid,
                    job = deck[n],
                    pid = lastSeats?[player.uid] ?? (choosesSeats ? NoSeat : n + 1),
                });
            }
            player.ready = false;
            player.left = player.disconnected;
            room.UploadPlayer(player);
        }

        bool Fit(Dictionary<string, int> seats) =>
            seats.Keys.ToHashSet().SetEquals(players.Select(player => player.uid))
            && seats.Values.Order().SequenceEqual(Enumerable.Range(1, deck.Count));
    }

    void UpdateStateAction_ChooseSeat(Wolf.PlayerAction action)
    {
        if (roomStatus.state_ended)
            return;
        if (action.id == Wolf.PlayerActionID.assign_seat_done && !Unseated().Any())
            NextStateIn(0);
        else if (action.id == Wolf.PlayerActionID.choose_seat && MayTake(action.param_int))
            TakeSeat(room.PlayerInfo(action.uid), action.param_int);

        bool MayTake(int seat) => seat == NoSeat || FreeSeats().Contains(seat);
    }

    void TakeSeat(Wolf.PlayerInfo info, int seat)
    {
        info.pid = seat;
        room.UploadPlayerInfo(info);
        Report(Wolf.EventID.assign_seat, info.uid, seat);
    }

    IEnumerable<Wolf.PlayerInfo> Unseated() => room.d_playerInfos.Values.Where(info => info.pid == NoSeat);

    IEnumerable<int> FreeSeats() =>
        Enumerable.Range(1, room.d_playerInfos.Count).Except(room.d_playerInfos.Values.Select(info => info.pid));

    void SeatTheAbsent()
    {
        if (HasWaitedForAbsent(Unseated()))
            foreach (var info in Unseated().ToArray())
                TakeSeat(info, FreeSeats().First());
    }

    void EnterState_ChooseCard()
    {
        roomStatus.jobs = [.. room.d_playerInfos.Values.Select(info => info.job)];
        Report(Wolf.EventID.choose_card_start);
    }

    void UpdateStateAction_ChooseCard(Wolf.PlayerAction action)
    {
        if (action.id == Wolf.PlayerActionID.assign_card_done)
        {
            DealOpenCards();
            // The device on which the story was tried out, and will be told.
            roomStatus.main_host = roomStatus.host;
            NextState();
        }
        else if (action.id == Wolf.PlayerActionID.choose_card)
        {
            if (CardOf(action.uid) == null && OpenCards().Contains(action.param_int))
                TakeCard(room.PlayerInfo(action.uid), action.param_int);
            if (OpenCards().Any())
                return;
            if (settings.game == Wolf.GameID.wolf)
                Report(Wolf.EventID.assign_card_finish);
            else
                NextState();
        }
    }

    /// <summary>The record goes first, so that nobody sees the role that was only dealt.</summary>
    void TakeCard(Wolf.PlayerInfo info, int card)
    {
        info.job = roomStatus.jobs![card];
        room.UploadPlayerInfo(info);
        Report(Wolf.EventID.assign_card, info.uid, card);
    }

    int? CardOf(string uid) => CardsTaken().FirstOrDefault(taken => taken.target == uid)?.param_int;

    IEnumerable<int> OpenCards() =>
        Enumerable.Range(0, roomStatus.jobs?.Count ?? 0).Except(CardsTaken().Select(taken => taken.param_int));

    IEnumerable<Wolf.RoomEvent> CardsTaken() => room.roomEvents.Where(roomEvent => roomEvent.id == Wolf.EventID.assign_card);

    void DealOpenCards()
    {
        foreach (var info in room.d_playerInfos.Values.Where(info => CardOf(info.uid) == null).ToArray())
            if (OpenCards().ToArray() is { Length: > 0 } open)
                TakeCard(info, open[JUtils.Random.Next(0, open.Length)]);
    }

    /// <summary>Who is gone neither keeps the others from playing nor loses the role.</summary>
    void DrawForTheAbsent()
    {
        var isSimple = settings.game == Wolf.GameID.wolf_simple;
        var awaited = room.d_playerInfos.Values.Where(IsAwaited).ToArray();
        if (!HasWaitedForAbsent(awaited))
            return;

        DealOpenCards();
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
