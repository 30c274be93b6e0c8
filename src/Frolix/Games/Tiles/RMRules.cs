using Frolix.Framework;
using Frolix.Room;
using Hands = System.Collections.Generic.Dictionary<int, System.Collections.Generic.List<int>>;

namespace Frolix.Games.Tiles;

/// <summary>
/// The rules of the tile game. The player whose turn it is arranges the board, and all others see it.
/// A valid board is accepted at the end of the turn.
/// Otherwise the old board is restored, and the player draws a tile. The room has the board and the hands twice:
/// <c>…_current</c> as they are now, and <c>…_prev</c> from the beginning of the turn.
/// </summary>
sealed class RMRules(WolfRoom room) : GameRules(room)
{
    const int StartingHandSize = 14;

    public override void StartGame(Dictionary<string, int>? lastSeats)
    {
        SeatPlayers(JUtils.ShuffleFromMemory<string>([.. room.d_players.Keys], "rummi_pid").Select(room.Player));
        BeginGame([Wolf.StateID.rummi_turn_start, Wolf.StateID.rummi_play_card]);
        AssignCards();
        NextState();
    }

    public override StateSteps? Steps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.rummi_turn_start => new(Enter: EnterState_RummiTurnStart),
        Wolf.StateID.rummi_play_card => new(EnterState_RummiPlayCard, UpdateState_RummiPlayCard, UpdateStateAction_RummiPlayCard),
        _ => null,
    };

    /// <summary>The tiles that the player in this seat has put on the board in this turn.</summary>
    public List<int> Rummi_OuttedHand(int pid)
    {
        var currentHand = Hand(roomStatus.rummiHands_current, pid);
        return currentHand == null ? [] : [.. (Hand(roomStatus.rummiHands_prev, pid) ?? []).Except(currentHand)];
    }

    /// <summary>
    /// Whether the board is valid. A player's first play must also have enough points, without the others' tiles.
    /// </summary>
    public bool Rummi_CurrentBoardValid()
    {
        var board = roomStatus.rummiBoard_current ?? new();
        if (!Rummi.IsBoardValid(board, out _))
            return false;
        if (room.PlayerInfo(room.UID(roomStatus.turn)).rummi_iceBroke)
            return true;
        var ownTiles = Rummi_OuttedHand(roomStatus.turn);
        return Rummi.IsInitialMeld(board, ownTiles) && Rummi.IsWorthFirstMeld(board, ownTiles);
    }

    /// <summary>
    /// Milliseconds that are left in the turn, including the extra time for messages that are still arriving;
    /// -1 without a limit.
    /// </summary>
    public long Rummi_TimeLeft() => settings.rummi_turn_time == -1 ? -1 : room.TimeLeftFor(settings.rummi_turn_time);

    /// <summary>
    /// Whether the time to move tiles is over. It ends a little before the turn, so that the last moves still arrive.
    /// </summary>
    public bool IsTooLateToMove =>
        room.StateFinished
        || settings.rummi_turn_time != -1 && Rummi_TimeLeft() < k("rummi_extra_time");

    static List<int>? Hand(Hands? hands, int pid) => hands?.GetValueOrDefault(pid);

    void AssignCards()
    {
        var (jokers, copies) = room.d_playerInfos.Count < 5 ? (2, 2) : (4, 3);
        var pile = JUtils.ShuffleFromMemory<int>(
            [.. Enumerable.Range(-jokers, jokers), .. Enumerable.Range(1, copies * 4 * Rummi.MaxNumber)],
            "rummi_deck");

        Hands hands = roomStatus.rummiHands_current = [];
        foreach (var info in room.d_playerInfos.Values)
        {
            hands[info.pid] = pile[..StartingHandSize];
            pile.RemoveRange(0, StartingHandSize);
        }

        roomStatus.rummiPile = pile;
        roomStatus.rummiHands_prev = ObjectCopier.Clone(hands);
        roomStatus.rummiBoard_prev = new();
        roomStatus.rummiBoard_current = new();
    }

    void EnterState_RummiTurnStart()
    {
        var isFirst = roomStatus.day == 1;
        if (!isFirst)
            roomStatus.turn = roomStatus.turn % Math.Max(1, room.d_playerInfos.Count) + 1;
        NextStateIn(isFirst ? 0 : 1);
    }

    void EnterState_RummiPlayCard()
    {
        roomStatus.extra_round_time = k("rummi_extra_time") + (roomStatus.day == 1 ? k("rummi_first_turn_extra_time") : 0);
        roomStatus.day++;
    }

    void UpdateStateAction_RummiPlayCard(Wolf.PlayerAction action)
    {
        if (IsTooLateToMove || room.PID(action.uid) != roomStatus.turn)
            return;

        // A submitted turn contains the board, because earlier updates may have been lost with the former host.
        var containsBoard = action.id is Wolf.PlayerActionID.rummi_update or Wolf.PlayerActionID.rummi_submit;
        if (containsBoard && action is { rummi_board: { } board, rummi_hand: { } hand } && IsPossibleArrangement(board, hand))
        {
            roomStatus.rummiBoard_current = ObjectCopier.Clone(board);
            roomStatus.rummiHands_current![roomStatus.turn] = [.. hand];
            room.UploadRoomStatus(roomStatus);
        }

        var isOver = action.id switch
        {
            Wolf.PlayerActionID.rummi_update => Hand(roomStatus.rummiHands_current, roomStatus.turn) is { Count: 0 } && IsTurnAcceptable,
            Wolf.PlayerActionID.rummi_submit => IsTurnAcceptable,
            Wolf.PlayerActionID.rummi_pass => true,
            _ => false,
        };
        if (isOver)
            ExpireStateIn(0);
    }

    /// <summary>
    /// Whether the player has only moved tiles that they may move.
    /// No tile is missing, added, or taken from the old board into the hand, and no cell has two tiles.
    /// </summary>
    bool IsPossibleArrangement(RummiBoardData board, List<int> hand)
    {
        if (roomStatus is not { rummiBoard_prev: { } previousBoard, rummiHands_current: not null })
            return false;
        if (Hand(roomStatus.rummiHands_prev, roomStatus.turn) is not { } previousHand)
            return false;
        return board.IsValid
            && hand.TrueForAll(previousHand.Contains)
            && board.IDs().Concat(hand).Order().SequenceEqual(previousBoard.IDs().Concat(previousHand).Order());
    }

    bool IsTurnAcceptable => Rummi_OuttedHand(roomStatus.turn).Count > 0 && Rummi_CurrentBoardValid();

    void UpdateState_RummiPlayCard()
    {
        var limit = settings.rummi_turn_time;
        var isTimeUp = room.StateFinished || limit != -1 && Rummi_TimeLeft() <= 0;
        if (!IsDoneWaitingFor([room.PlayerInfo(room.UID(roomStatus.turn))], isTimeUp, limit))
            return;

        var isAccepted = IsTurnAcceptable;
        if (isAccepted)
            AcceptTurn();
        var isOver = isAccepted ? roomStatus.rummiHands_current!.Values.Any(hand => hand is not { Count: > 0 }) : !UndoTurn();
        if (isOver)
            EnterStateIn(0, false, Wolf.StateID.rummi_end);
        else
            NextStateIn(0);
    }

    void AcceptTurn()
    {
        var status = roomStatus;
        var info = room.PlayerInfo(room.UID(status.turn));
        if (!info.rummi_iceBroke)
        {
            info.rummi_iceBroke = true;
            room.UploadPlayerInfo(info);
        }

        var board = status.rummiBoard_current!;
        board.highlighted = [.. board.IDs().Except(status.rummiBoard_prev!.IDs())];
        status.rummiBoard_prev = ObjectCopier.Clone(board);
        status.rummiHands_prev = ObjectCopier.Clone(status.rummiHands_current);

        if (status.rummiHands_current!.Values.All(hand => hand.Count > 0))
            room.UploadRoomEvent(Wolf.EventID.rummi_next, status.turn);
    }

    /// <summary>Restores the board and the hands, and lets the player draw a tile. False if the pile is empty.</summary>
    bool UndoTurn()
    {
        var status = roomStatus;
        var hands = status.rummiHands_prev ??= [];
        var canDraw = status.rummiPile is { Count: > 0 };
        if (canDraw)
        {
            if (!hands.TryGetValue(status.turn, out var hand))
                hands[status.turn] = hand = [];
            hand.Add(status.rummiPile![0]);
            status.rummiPile.RemoveAt(0);
        }

        status.rummiBoard_current = ObjectCopier.Clone(status.rummiBoard_prev);
        status.rummiHands_current = ObjectCopier.Clone(hands);
        room.UploadRoomEvent(canDraw ? Wolf.EventID.rummi_pass : Wolf.EventID.rummi_out_of_cards, status.turn);
        return canDraw;
    }
}
