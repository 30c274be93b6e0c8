using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// The rules of telephone drawing. Each player begins a chain with a text, and then the chains are passed on.
/// In odd turns the players write, in even turns they draw. The texts are in the room's status,
/// and the drawings are boards on the server. At the end the host shows one chain after another.
/// </summary>
sealed class PhoneRules(WolfRoom room) : GameRules(room)
{
    const int MaxTurns = 7;

    /// <summary>How many seconds the others wait for an absent player.</summary>
    const int PlayerReturnTime = 5;

    /// <summary>How long the show waits for devices that haven't fetched the next chain.</summary>
    const long DownloadTimeoutMilliseconds = 10_000;

    public override void StartGame(Dictionary<string, int>? lastSeats)
    {
        // A player who left while the host was choosing the settings gets no chain.
        // Otherwise another player would have to continue an empty page in every turn.
        var leftPlayers = room.d_players.Values
            .Where(player => player is { left: true, disconnected: true })
            .Select(player => player.uid)
            .ToArray();
        SeatPlayers(JUtils.ShuffleFromMemory([.. room.d_players.Keys], "draw_phone_pid")
            .OrderBy(leftPlayers.Contains)
            .Select(uid => room.d_players[uid]));
        foreach (var uid in leftPlayers)
            room.UploadPlayerInfo(new() { uid = uid });

        roomStatus.totalPlayers = room.ActivePlayerCount();
        roomStatus.totalTurns = Math.Min(MaxTurns, roomStatus.totalPlayers);
        roomStatus.draw_phone_topics = [];
        roomStatus.watching = false;
        PlanChains();
        room.ClearPlayerBuckets();
        StartLoop(Wolf.StateID.draw_phone_topic, Wolf.StateID.draw_phone_draw);
    }

    public override StateSteps? Steps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.draw_phone_topic => new(EnterState_DrawPhoneTopic, UpdateState_DrawPhoneTopic),
        Wolf.StateID.draw_phone_draw => new(() => AddTime("draw_phone_draw_extra"), UpdateState_DrawPhoneDraw),
        Wolf.StateID.draw_phone_result => new(EnterState_DrawPhoneResult, Act: UpdateStateAction_DrawPhoneResult),
        Wolf.StateID.draw_phone_result_ready => new(Tick: UpdateState_DrawPhoneResultReady),
        Wolf.StateID.draw_phone_result_watch => new(Act: UpdateStateAction_DrawPhoneResultWatch),
        _ => null,
    };

    /// <summary>The players with a chain. A player who returns too late for a chain watches from seat 0.</summary>
    public IEnumerable<Wolf.PlayerInfo> SeatedPlayers => room.d_playerInfos.Values.Where(info => info.pid > 0);

    /// <summary>The chain that a seat works on in a turn.</summary>
    public int DrawPhoneGroup(int pid, int turn) =>
        roomStatus.draw_phone_group_from_pid_turn.TryGetValue(PlanKey(pid, turn), out var group)
            ? group
            : ((pid - turn) % Seats + Seats) % Seats + 1;

    /// <summary>The seat that works on a chain in a turn.</summary>
    public int DrawPhonePID(int group, int turn)
    {
        for (var pid = 1; pid <= roomStatus.totalPlayers; pid++)
            if (DrawPhoneGroup(pid, turn) == group)
                return pid;
        return 1;
    }

    /// <summary>The latest text of the chain that a seat has in a turn; empty if there is none.</summary>
    /// <param name="ignoreEmpty">Whether an earlier text of the chain replaces an empty one.</param>
    public string DrawPhoneTopic(int pid, int turn, bool ignoreEmpty)
    {
        if (!roomStatus.draw_phone_topics.TryGetValue(DrawPhoneGroup(pid, turn), out var topics))
            return "";
        var latest = (turn - 1) / 2;
        return ignoreEmpty
            ? topics.Take(latest + 1).LastOrDefault(text => text.Length > 0) ?? ""
            : topics.ElementAtOrDefault(latest) ?? "";
    }

    /// <summary>The key of the board for a chain's drawing in a turn.</summary>
    public string DrawPhoneBoardID(int group, int turn) =>
        string.Create(CultureInfo.InvariantCulture, $"{roomStatus.round}_{group}_{turn}_board");

    /// <summary>The board of the chain's latest drawing up to a turn; empty if there is none.</summary>
    /// <param name="avail">The boards that hold drawings.</param>
    public string DrawPhoneBoardID(int group, int turn, IReadOnlyCollection<string> avail)
    {
        // A faulty host may send any number, but there are never more turns than players.
        for (turn = Math.Min(turn, Wolf.MaxPlayers); turn > 0; turn--)
        {
            var id = DrawPhoneBoardID(group, turn);
            if (avail.Contains(id))
                return id;
        }
        return "";
    }

    public long TimeLeftForDrawPhoneTopic => room.TimeLeftFor(settings.draw_phone_topic_time);

    public long TimeLeftForDrawPhoneDraw => room.TimeLeftFor(settings.draw_phone_draw_time);

    /// <summary>Whether the player has handed in the text or the drawing of this turn.</summary>
    public bool HasFinished(string uid) =>
        room.PlayerAction(uid) is { confirmed: true } action && action.id == SubmitAction && action.turn == roomStatus.turn;

    /// <summary>
    /// The progress of all players, such as "3/5": three have finished, and the game still waits for two.
    /// </summary>
    public string DescribeProgress(Func<string, bool> hasFinished, Func<string, bool> isAwaited)
    {
        var finished = SeatedPlayers.Count(info => hasFinished(info.uid));
        var awaited = SeatedPlayers.Count(info => !hasFinished(info.uid) && isAwaited(info.uid));
        return string.Create(CultureInfo.InvariantCulture, $"{finished}/{finished + awaited}");
    }

    /// <summary>The action that hands in this turn's work.</summary>
    Wolf.PlayerActionID SubmitAction => roomStatus.state == Wolf.StateID.draw_phone_draw
        ? Wolf.PlayerActionID.draw_phone_draw_finish
        : Wolf.PlayerActionID.draw_phone_topic_assign;

    int Seats => Math.Max(1, roomStatus.totalPlayers);

    static string PlanKey(int pid, int turn) => string.Create(CultureInfo.InvariantCulture, $"{pid},{turn}");

    void AddTime(string extraKey) => roomStatus.extra_round_time = k(extraKey) + k("draw_phone_finish_extra");

    /// <summary>
    /// Decides for each turn which seat works on which chain.
    /// In each turn, the chains are at another distance from the seats where they began.
    /// This way, each player gets a chain at most once, and not always from the same player.
    /// </summary>
    void PlanChains()
    {
        var seats = roomStatus.totalPlayers;
        List<int> unusedOffsets = [.. Enumerable.Range(1, Math.Max(0, seats - 1))];
        List<int> offsets = [0];
        for (var i = 0; i < roomStatus.totalTurns && i < unusedOffsets.Count; i++)
        {
            offsets.Add(unusedOffsets[i]);
            unusedOffsets.RemoveAt(i);
        }
        JUtils.Shuffle(unusedOffsets);
        offsets.AddRange(unusedOffsets);

        roomStatus.draw_phone_group_from_pid_turn = [];
        for (var turn = 1; turn <= roomStatus.totalTurns; turn++)
            for (var chain = 0; chain < seats; chain++)
                roomStatus.draw_phone_group_from_pid_turn[PlanKey((offsets[turn - 1] + chain) % seats + 1, turn)] = chain + 1;
    }

    void EnterState_DrawPhoneTopic() => AddTime(roomStatus.turn == 1 ? "draw_phone_start_extra" : "draw_phone_topic_extra");

    void UpdateState_DrawPhoneTopic()
    {
        if (!IsTurnOver(roomStatus.turn == 1 ? -1 : settings.draw_phone_topic_time))
            return;
        for (var chain = 1; chain <= roomStatus.totalPlayers; chain++)
        {
            var writer = room.UID(DrawPhonePID(chain, roomStatus.turn));
            var text = "";
            if (room.PlayerAction(writer) is { id: Wolf.PlayerActionID.draw_phone_topic_assign } action
                && action.turn == roomStatus.turn)
            {
                text = action.target ?? "";
            }

            if (!roomStatus.draw_phone_topics.TryGetValue(chain, out var topics))
                roomStatus.draw_phone_topics[chain] = topics = [];
            topics.Add(text);
        }
        StartNextTurn();
    }

    void UpdateState_DrawPhoneDraw()
    {
        if (IsTurnOver(settings.draw_phone_draw_time))
            StartNextTurn();
    }

    /// <summary>
    /// Whether all players have handed in their work, or the time is up.
    /// Doesn't wait for players who have left, and only a short time for absent players.
    /// </summary>
    /// <param name="limit">In milliseconds; -1 for no limit.</param>
    bool IsTurnOver(int limit)
    {
        if (limit != -1 && room.TimeLeftFor(limit) <= 0)
            return true;
        var missing = SeatedPlayers.Where(info => !room.Player(info.uid).left && !HasFinished(info.uid)).ToArray();
        return missing.Length == 0 || HasWaitedForAbsent(missing, PlayerReturnTime, limit);
    }

    /// <summary>
    /// Changes the turn and the state together. Otherwise the players would see a page that belongs to neither.
    /// </summary>
    void StartNextTurn()
    {
        roomStatus.turn++;
        if (roomStatus.turn <= roomStatus.totalTurns)
            NextState();
        else
            EnterState(Wolf.StateID.draw_phone_result);
    }

    // ---- the album

    void EnterState_DrawPhoneResult()
    {
        roomStatus.turn = -1;
        roomStatus.watching = false;
    }

    void UpdateStateAction_DrawPhoneResult(Wolf.PlayerAction action)
    {
        if (IsSentByHost(action, Wolf.PlayerActionID.draw_phone_result_start))
            ShowChain(1);
    }

    void UpdateState_DrawPhoneResultReady()
    {
        if (room.TimeElasped < DownloadTimeoutMilliseconds
            && !SeatedPlayers.All(info => room.IsAbsent(info.uid) || HasChain(info.uid)))
        {
            return;
        }

        roomStatus.watching = true;
        EnterState(Wolf.StateID.draw_phone_result_watch);
    }

    /// <summary>Whether the player's device has fetched the chain that is shown next.</summary>
    public bool HasChain(string uid) =>
        room.PlayerAction(uid) is { id: Wolf.PlayerActionID.draw_phone_result_ready_downloaded } action
        && action.param_int == roomStatus.turn;

    void UpdateStateAction_DrawPhoneResultWatch(Wolf.PlayerAction action)
    {
        if (IsSentByHost(action, Wolf.PlayerActionID.draw_phone_result_next) && roomStatus.turn < roomStatus.totalPlayers)
            ShowChain(roomStatus.turn + 1);
    }

    bool IsSentByHost(Wolf.PlayerAction action, Wolf.PlayerActionID id) =>
        !room.StateExpired && action.id == id && action.uid == roomStatus.host && action.turn == roomStatus.turn;

    void ShowChain(int chain)
    {
        roomStatus.turn = chain;
        roomStatus.watching = false;
        EnterState(Wolf.StateID.draw_phone_result_ready);
    }
}
