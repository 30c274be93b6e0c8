using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// The rules of draw and guess. Each day another player draws, and the others guess aloud.
/// In time attack, a drawer gets one word after another, and each word is a turn.
/// For a guessed word, the drawer and the player who guessed it get a point each.
/// </summary>
sealed class DrawRules(WolfRoom room) : GameRules(room)
{
    /// <summary>How many seconds the players wait for an absent drawer, and the host for an inactive one.</summary>
    internal const int DrawerTimeout = 15;

    /// <summary>The shortest time that a word takes in time attack.</summary>
    const int MinWordMilliseconds = 3000;

    /// <summary>The smallest number of words for a time attack, and of unplayed words to choose from.</summary>
    const int MinWords = 10;

    public override void StartGame(Dictionary<string, int>? lastSeats)
    {
        SeatPlayers(room.d_players.Values);
        roomStatus.answers = [];
        roomStatus.answering = "";
        room.ClearPlayerBuckets();
        StartLoop(Wolf.StateID.draw_start, Wolf.StateID.drawing, Wolf.StateID.draw_finish);
    }

    public override StateSteps? Steps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.draw_start => new(EnterState_DrawStart, UpdateState_DrawStart, UpdateStateAction_DrawStart),
        Wolf.StateID.drawing => new(EnterState_Drawing, UpdateState_Drawing, UpdateStateAction_Drawing),
        Wolf.StateID.drawing_timeout => new(EnterState_DrawingTimeout, UpdateState_DrawingTimeout, UpdateStateAction_DrawingTimeout),
        Wolf.StateID.draw_finish => new(EnterState_DrawFinish),
        _ => null,
    };

    /// <summary>A drawing is skipped if the player who should draw lost the connection before it began.</summary>
    public override bool IsStateSkippable(Wolf.StateID state) =>
        state == Wolf.StateID.drawing
        && roomStatus.trigger is { id: Wolf.EventID.draw_disconnect } trigger
        && trigger.day == roomStatus.day;

    /// <summary>The server's key for the current drawing. In time attack, each word has a separate drawing.</summary>
    public string CurrentBoardID() =>
        string.Create(CultureInfo.InvariantCulture, $"{roomStatus.round}_{roomStatus.day}_{roomStatus.turn}_board");

    /// <summary>Whether it is this player's turn to draw.</summary>
    public bool IsDrawing() => room.PID(room.self_uid) is > 0 and var pid && pid == room.CurrentPID();

    /// <summary>A player's points for drawing and for guessing. They stay available until the next game.</summary>
    public int ScoreOf(string uid) =>
        roomStatus.answers.Count(answer => answer.uid == uid) + roomStatus.answers.Count(answer => answer.target == uid);

    /// <summary>The word to draw; empty if there is no word.</summary>
    public string CurrentTopic()
    {
        if (roomStatus.topics is not { Count: > 0 } topics)
            return "";
        var index = settings.b_timeAttack ? (roomStatus.turn - 1) % topics.Count : roomStatus.day - 1;
        return topics.ElementAtOrDefault(index) ?? "";
    }

    string Drawer => room.UID(room.CurrentPID());

    // ---- the drawer presses start

    void EnterState_DrawStart()
    {
        if (roomStatus.day > 1)
            return;
        var seated = room.d_playerInfos.Values.Where(info => !room.Player(info.uid).left);
        roomStatus.pids = [.. FromRandomStart(seated.Select(info => info.pid))];
        AssignTopic();
    }

    void UpdateStateAction_DrawStart(Wolf.PlayerAction action)
    {
        if (IsHostSkippingDrawer(action))
            SkipDrawer();
        else if (!room.StateFinished && action.uid == Drawer && action.id == Wolf.PlayerActionID.draw_ready)
            ExpireStateIn(0);
    }

    void UpdateState_DrawStart()
    {
        if (HasLostDrawer())
            SkipDrawer();
        else if (room.StateFinished)
            NextStateIn(0);
    }

    /// <summary>Ends the drawer's turn before it begins.</summary>
    void SkipDrawer() => NextStateIn(0, trigger: room.UploadRoomEvent(Wolf.EventID.draw_disconnect, Drawer, null));

    // ---- the drawer draws

    void EnterState_Drawing()
    {
        roomStatus.turn = 1;
        roomStatus.answering = "";
        if (settings.b_timeAttack && roomStatus.day > 1)
            AssignTopic();
    }

    void UpdateStateAction_Drawing(Wolf.PlayerAction action)
    {
        if (IsHostSkippingDrawer(action))
        {
            EndTurn(UploadDrawEvent(Wolf.DrawResult_Type.DISCONNECT));
            return;
        }
        if (room.StateFinished)
            return;

        if (action.uid != Drawer)
        {
            AcceptAnswer(action);
        }
        else if (IsDecision(action))
        {
            AcceptDecision(action);
        }
        else if (action.id == Wolf.PlayerActionID.draw_answer_wrong
            && settings.b_sayAnswer
            && roomStatus.answering is { Length: > 0 } answering)
        {
            roomStatus.answering = "";
            ClearPlayerActions();
            room.UploadRoomEvent(Wolf.EventID.draw_answer_wrong, answering, null);
        }
    }

    void AcceptDecision(Wolf.PlayerAction action)
    {
        roomStatus.answering = "";
        var result = UploadDecision(action);
        if (!settings.b_timeAttack || roomStatus.state == Wolf.StateID.drawing_timeout)
        {
            EndTurn(result);
            return;
        }
        roomStatus.turn++;
        ClearPlayerActions();
    }

    void UpdateState_Drawing()
    {
        if (HasLostDrawer())
            EndTurn(UploadDrawEvent(Wolf.DrawResult_Type.DISCONNECT));
        else if (room.HasFinishedActionForPlayer(Drawer))
            EnterState(Wolf.StateID.drawing_timeout);
    }

    // ---- the time is up, but a player may just have said the word

    void EnterState_DrawingTimeout()
    {
        roomStatus.answering = "";
        if (settings.b_sayAnswer)
            EndTurn(UploadDrawEvent(Wolf.DrawResult_Type.SKIP));
    }

    void UpdateStateAction_DrawingTimeout(Wolf.PlayerAction action)
    {
        if (IsHostSkippingDrawer(action))
            EndTurn(UploadDrawEvent(Wolf.DrawResult_Type.DISCONNECT));
        else if (!room.StateFinished && action.uid == Drawer && IsDecision(action))
            AcceptDecision(action);
    }

    void UpdateState_DrawingTimeout()
    {
        if (HasLostDrawer())
            EndTurn(UploadDrawEvent(Wolf.DrawResult_Type.DISCONNECT));
        else if (room.StateFinished)
            EndTurn(UploadDrawEvent(Wolf.DrawResult_Type.TIMEOUT));
    }

    void EnterState_DrawFinish()
    {
        if (roomStatus.day >= roomStatus.pids?.Count)
        {
            EnterStateIn(0, false, Wolf.StateID.draw_end);
            return;
        }
        roomStatus.day++;
        roomStatus.turn = 1;
        NextStateIn(0);
    }

    void EndTurn(Wolf.RoomEvent result) => NextStateIn(0, trigger: result);

    // ---- answers and decisions

    /// <summary>Lets the first player who asks for it say the word.</summary>
    void AcceptAnswer(Wolf.PlayerAction action)
    {
        if (action.id != Wolf.PlayerActionID.draw_answer || !settings.b_sayAnswer)
            return;
        if (roomStatus.answering is { Length: > 0 } || room.IsAbsent(action.uid))
            return;
        roomStatus.answering = action.uid;
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>Whether the drawer is done with the word. Only another player can have guessed it.</summary>
    bool IsDecision(Wolf.PlayerAction action) => action.id switch
    {
        Wolf.PlayerActionID.draw_skip or Wolf.PlayerActionID.draw_timeout => true,
        Wolf.PlayerActionID.draw_score =>
            action.target is { } guesser && guesser != action.uid && room.d_playerInfos.ContainsKey(guesser),
        _ => false,
    };

    /// <summary>Counts the points, if there are any, and reports the result to all players.</summary>
    Wolf.RoomEvent UploadDecision(Wolf.PlayerAction action)
    {
        if (action.id != Wolf.PlayerActionID.draw_score)
            return UploadDrawEvent(Wolf.DrawResult_Type.SKIP);
        var result = UploadDrawEvent(Wolf.DrawResult_Type.SCORE, action.uid, action.target!);

        var drawer = room.PlayerInfo(action.uid);
        var guesser = room.PlayerInfo(action.target!);
        // The points are counted again, not increased: a former host may have sent them without the matching status.
        drawer.score = roomStatus.answers.Count(answer => answer.uid == drawer.uid);
        guesser.score2 = roomStatus.answers.Count(answer => answer.target == guesser.uid);
        room.UploadPlayerInfo(drawer);
        room.UploadPlayerInfo(guesser);
        return result;
    }

    /// <summary>Reports the result of the word to all players. The caller must send the status afterwards.</summary>
    internal Wolf.RoomEvent UploadDrawEvent(Wolf.DrawResult_Type type, string uid = "", string target = "")
    {
        Wolf.DrawResult_Data result = new()
        {
            type = type,
            round = roomStatus.round, day = roomStatus.day, turn = roomStatus.turn,
            uid = uid, target = target,
            answer = CurrentTopic(), id = CurrentBoardID(),
        };
        roomStatus.answers.Add(result);
        return room.UploadRoomEvent(Wolf.EventID.draw_result, Json.Write(result), null);
    }

    // ---- absent and inactive drawers

    /// <summary>
    /// Whether the host continues without the drawer.
    /// The host can do this at once if the drawer is absent, otherwise only after a while.
    /// </summary>
    bool IsHostSkippingDrawer(Wolf.PlayerAction action)
    {
        if (action.id != Wolf.PlayerActionID.draw_disconnect || action.uid != roomStatus.host)
            return false;
        if (action.uid == Drawer || roomStatus.state_ended)
            return false;
        return room.IsAbsent(Drawer) || room.TimeElasped >= DrawerTimeout * 1000;
    }

    /// <summary>Whether the drawer has left the game, or was absent for too long.</summary>
    bool HasLostDrawer() => room.Player(Drawer).left || HasWaitedForAbsent([room.PlayerInfo(Drawer)], DrawerTimeout);

    // ---- words

    void AssignTopic()
    {
        var count = settings.b_timeAttack
            ? Math.Max(MinWords, (settings.action_time + MinWordMilliseconds - 1) / MinWordMilliseconds)
            : roomStatus.pids!.Count;
        var words = FindWords(count);

        List<string> topics = [], picked = [];
        // If the categories have too few words, the words repeat.
        while (topics.Count < count)
        {
            JUtils.PickFromList(words, count - topics.Count, picked);
            topics.AddRange(picked);
        }
        roomStatus.topics = topics;
    }

    /// <summary>
    /// Finds words of the chosen categories. Includes words that were already played only if too few others are left.
    /// </summary>
    List<string> FindWords(int count)
    {
        var categories = settings.categories;
        if (user.draw is not { } draw || categories.Count == 0)
        {
            return
            [
                .. Enumerable.Range(0, 20).Select(i =>
                    string.Create(CultureInfo.InvariantCulture, $"topic_{roomStatus.round}_{roomStatus.day}_{i}")),
            ];
        }

        // A former host may have chosen categories that this device doesn't have.
        if (!categories.Exists(draw.HasKey) && draw.map.Count > 0)
            categories = [.. draw.map.Keys];

        draw.GetPlayed();
        List<string> unplayed = [.. FindInCategories().Except(draw.l_played)];
        if (unplayed.Count >= Math.Max(MinWords, count))
            return unplayed;
        draw.ClearPlayed(categories);
        return FindInCategories();

        List<string> FindInCategories()
        {
            if (categories.Count != 1 && draw.GetPhrasesBalanced(categories, draw.l_played, 100) is { Count: > 0 } words)
                return words;
            return draw.GetPhrases(categories);
        }
    }
}
