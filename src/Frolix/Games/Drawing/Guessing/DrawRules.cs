using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>
/// Draw and guess: the players draw in turn, one a day, while the others guess aloud. In time attack a drawer goes from word
/// to word, a turn each. Who drew a word that was guessed gets a point, and so does who guessed it.
/// </summary>
sealed class DrawRules(WolfRoom room) : GameRules(room)
{
    /// <summary>For how many seconds the others wait for a drawer who is gone, and the host for one who does nothing.</summary>
    internal const int DrawerTimeout = 15;

    /// <summary>A word's least time in time attack, in milliseconds, and the fewest words for it.</summary>
    const int MinWordMilliseconds = 3000, MinWords = 10;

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

    /// <summary>Nobody draws when today's drawer is gone.</summary>
    public override bool IsStateSkippable(Wolf.StateID state) =>
        state == Wolf.StateID.drawing
        && roomStatus.trigger is { id: Wolf.EventID.draw_disconnect } trigger
        && trigger.day == roomStatus.day;

    /// <summary>The server's key of the drawing that is made now. In time attack each word has its own.</summary>
    public string CurrentBoardID() =>
        string.Create(CultureInfo.InvariantCulture, $"{roomStatus.round}_{roomStatus.day}_{roomStatus.turn}_board");

    /// <summary>It is this player's turn to draw.</summary>
    public bool IsDrawing() => room.PID(room.self_uid) is > 0 and var pid && pid == room.CurrentPID();

    /// <summary>A player's points for drawing and for guessing. They are known until the next game.</summary>
    public int DrawScore(string uid) =>
        roomStatus.answers.Count(answer => answer.uid == uid) + roomStatus.answers.Count(answer => answer.target == uid);

    /// <summary>The word to draw; empty when there is none.</summary>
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

    /// <summary>The turn of this drawer doesn't begin.</summary>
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

    // ---- the time is up: somebody may just have said the word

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

    // ---- what the players say

    /// <summary>Whoever is first to know the word may say it.</summary>
    void AcceptAnswer(Wolf.PlayerAction action)
    {
        if (action.id != Wolf.PlayerActionID.draw_answer || !settings.b_sayAnswer)
            return;
        if (roomStatus.answering is { Length: > 0 } || room.IsAbsent(action.uid))
            return;
        roomStatus.answering = action.uid;
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>The drawer is done with the word. Only somebody else can have guessed it.</summary>
    bool IsDecision(Wolf.PlayerAction action) => action.id switch
    {
        Wolf.PlayerActionID.draw_skip or Wolf.PlayerActionID.draw_timeout => true,
        Wolf.PlayerActionID.draw_score =>
            action.target is { } guesser && guesser != action.uid && room.d_playerInfos.ContainsKey(guesser),
        _ => false,
    };

    /// <summary>Counts the points, if there are any, and tells everybody.</summary>
    Wolf.RoomEvent UploadDecision(Wolf.PlayerAction action)
    {
        if (action.id != Wolf.PlayerActionID.draw_score)
            return UploadDrawEvent(Wolf.DrawResult_Type.SKIP);
        var result = UploadDrawEvent(Wolf.DrawResult_Type.SCORE, action.uid, action.target!);

        var drawer = room.PlayerInfo(action.uid);
        var guesser = room.PlayerInfo(action.target!);
        // A host that was lost before the status went may have told these already.
        drawer.score = roomStatus.answers.Count(answer => answer.uid == drawer.uid);
        guesser.score2 = roomStatus.answers.Count(answer => answer.target == guesser.uid);
        room.UploadPlayerInfo(drawer);
        room.UploadPlayerInfo(guesser);
        return result;
    }

    /// <summary>Tells everybody how the word ended. The status must follow.</summary>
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

    // ---- a drawer who is gone

    /// <summary>
    /// The host may go on: at once without a drawer who is gone, and after a while without one who is there but does nothing.
    /// </summary>
    bool IsHostSkippingDrawer(Wolf.PlayerAction action)
    {
        if (action.id != Wolf.PlayerActionID.draw_disconnect || action.uid != roomStatus.host)
            return false;
        if (action.uid == Drawer || roomStatus.state_ended)
            return false;
        return room.IsAbsent(Drawer) || room.TimeElasped >= DrawerTimeout * 1000;
    }

    /// <summary>The others have waited for the drawer, or the drawer isn't coming back.</summary>
    bool HasLostDrawer() => room.Player(Drawer).left || HasWaitedForAbsent([room.PlayerInfo(Drawer)], DrawerTimeout);

    // ---- words

    void AssignTopic()
    {
        var count = settings.b_timeAttack
            ? Math.Max(MinWords, (settings.action_time + MinWordMilliseconds - 1) / MinWordMilliseconds)
            : roomStatus.pids!.Count;
        var words = FindWords(count);

        List<string> topics = [], picked = [];
        // A category may have too few: then they come again.
        while (topics.Count < count)
        {
            JUtils.PickFromList(words, count - topics.Count, picked);
            topics.AddRange(picked);
        }
        roomStatus.topics = topics;
    }

    /// <summary>Words of the chosen categories, without those that were played unless too few are left.</summary>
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

        // They may be those of a host who has left.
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
