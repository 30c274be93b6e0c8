using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Undercover;

/// <summary>
/// Undercover: everybody takes a card with a word, all but a few the same one. Those who live vote until only one side is
/// left, or too few civilians. Seats count from 0. No state has a time limit; each goes on when the last one has acted.
/// </summary>
sealed class CoverOnlineRules(WolfRoom room) : GameRules(room)
{
    /// <summary>Of two, each would know who the other is.</summary>
    public const int MinPlayers = 3;

    public override void StartGame(Dictionary<string, int>? lastSeats)
    {
        if (!CanStart())
            return;
        if (FitSettings(ConnectedPlayers().Length))
            room.UploadSettings(settings);

        room.UploadRoomEvent(Wolf.EventID.clear, null, null);
        room.roomEvents.Clear();
        AssignJobs();
        BeginGame([]);
        EnterState(Wolf.StateID.spy_choose_card, target: FirstSpeaker());
    }

    public override StateSteps? Steps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.spy_choose_card => new(EnterState_Spy_ChooseCard, UpdateState_Spy_ChooseCard, UpdateStateAction_Spy_ChooseCard),
        Wolf.StateID.spy_vote or Wolf.StateID.spy_resolve => new(Tick: UpdateState_Spy_Vote),
        Wolf.StateID.spy_end => new(Enter: EnterState_Spy_End),
        _ => null,
    };

    /// <summary>Those who would play if the game began now. Whoever is gone by then gets no card, which nobody would describe.</summary>
    public Wolf.Player[] ConnectedPlayers() => [.. room.d_players.Values.Where(player => !player.disconnected)];

    public bool CanStart() => ConnectedPlayers().Length >= MinPlayers;

    public bool HasCard(string uid) => room.roomEvents.Exists(e => e.id == Wolf.EventID.spy_assign_card && e.target == uid);

    /// <summary>The action by which players vote now.</summary>
    public Wolf.PlayerActionID VoteID =>
        roomStatus.state == Wolf.StateID.spy_resolve ? Wolf.PlayerActionID.spy_resolve_vote : Wolf.PlayerActionID.spy_vote;

    /// <summary>The votes that count, the latest of each player.</summary>
    public List<Wolf.PlayerAction> Votes()
    {
        var id = VoteID;
        return
        [
            .. room.d_playerActions.Values
                .Where(action => action.id == id && room.IsAlive(action.uid) && room.IsAlive(action.target)),
        ];
    }

    /// <summary>Keeps the undercover side as small as the number of players demands. Sends nothing.</summary>
    /// <param name="players">While the host chooses, those who are away for a moment count too.</param>
    /// <returns>Whether anything has changed.</returns>
    public bool FitSettings(int players)
    {
        var oldCounts = (settings.civs, settings.spies, settings.whites);
        // In spite of its name it is the number of all players.
        settings.civs = players;
        settings.whites = Math.Clamp(settings.whites, 0, 1);
        settings.spies = Math.Clamp(settings.spies, 1 - settings.whites, CoverGame.MaxUndercoverFor(settings.civs) - settings.whites);
        return oldCounts != (settings.civs, settings.spies, settings.whites);
    }

    void AssignJobs()
    {
        var players = ConnectedPlayers();
        var jobs = JUtils.ShuffleFromMemory<Wolf.JobID>(
        [
            .. Enumerable.Repeat(Wolf.JobID.spy_civ, players.Length - settings.spies - settings.whites),
            .. Enumerable.Repeat(Wolf.JobID.spy_spy, settings.spies),
            .. Enumerable.Repeat(Wolf.JobID.spy_white, settings.whites),
        ], "spy_jobs");

        room.d_playerInfos.Clear();
        foreach (var player in room.d_players.Values.ToArray())
        {
            player.left = player.disconnected;
            player.ready = false;
            room.UploadPlayer(player);
        }
        for (var i = 0; i < players.Length; i++)
            room.UploadPlayerInfo(new() { uid = players[i].uid, pid = i, job = jobs[i] });
    }

    /// <summary>Who opens the first day. The blank may be spared that, as long as there is somebody else.</summary>
    string? FirstSpeaker() => RandomSpeaker(settings.b_white_no_first ? info => info.job != Wolf.JobID.spy_white : _ => true);

    /// <summary>One of the living by chance: of those who may if there are any, and of these one who is there.</summary>
    string? RandomSpeaker(Predicate<Wolf.PlayerInfo> isAllowed)
    {
        var alive = room.Alive();
        if (alive.FindAll(isAllowed) is { Count: > 0 } allowed)
            alive = allowed;
        if (alive.FindAll(info => !room.IsAbsent(info.uid)) is { Count: > 0 } present)
            alive = present;
        return alive.Count > 0 ? alive[JUtils.Random.Next(0, alive.Count)].uid : null;
    }

    // ---- cards

    void EnterState_Spy_ChooseCard() => roomStatus.jobs = [.. room.d_playerInfos.Values.Select(info => info.job)];

    void UpdateStateAction_Spy_ChooseCard(Wolf.PlayerAction action)
    {
        if (action.id == Wolf.PlayerActionID.spy_choose_card)
            GiveCard(action.uid, action.param_int);
    }

    /// <summary>The role of a player is that of the card. A card that is gone, or a second one, is not given.</summary>
    void GiveCard(string uid, int card)
    {
        var jobs = roomStatus.jobs ?? [];
        if (card < 0 || card >= jobs.Count || HasCard(uid) || IsTaken(card))
            return;

        var info = room.PlayerInfo(uid);
        info.job = jobs[card];
        room.UploadPlayerInfo(info);

        var cardEvent = new Wolf.RoomEvent { id = Wolf.EventID.spy_assign_card, day = roomStatus.day, target = uid, param_int = card };
        room.roomEvents.Add(cardEvent);
        room.UploadRoomEvent(cardEvent);
    }

    bool IsTaken(int card) => room.roomEvents.Exists(e => e.id == Wolf.EventID.spy_assign_card && e.param_int == card);

    /// <summary>Whose line was dead when the words were dealt plays on with the one that most have.</summary>
    void DealLate(string uid)
    {
        roomStatus.jobs = [.. roomStatus.jobs ?? [], Wolf.JobID.spy_civ];
        room.UploadRoomStatus(roomStatus);
        room.UploadPlayerInfo(new() { uid = uid, pid = room.d_playerInfos.Count, job = Wolf.JobID.spy_civ });
        GiveCard(uid, roomStatus.jobs.Count - 1);
    }

    void UpdateState_Spy_ChooseCard()
    {
        foreach (var uid in room.d_players.Keys.Where(uid => !room.d_playerInfos.ContainsKey(uid) && !room.IsAbsent(uid)).ToArray())
            DealLate(uid);

        Wolf.PlayerInfo[] missing = [.. room.d_playerInfos.Values.Where(info => !HasCard(info.uid))];
        if (!HaveAllLeft(missing) && !HasWaitedForAbsent(missing))
            return;
        foreach (var info in missing)
            GiveCard(info.uid, Enumerable.Range(0, room.d_playerInfos.Count).First(card => !IsTaken(card)));
        EnterState(Wolf.StateID.spy_vote, new(), target: FirstSpeaker(), clearActions: false);
    }

    // ---- votes

    void UpdateState_Spy_Vote()
    {
        if (room.d_playerInfos.Values.FirstOrDefault(info => info.is_dead && info.trigger?.day == roomStatus.day) is { } eliminated)
        {
            // The former host dropped out before telling what follows.
            ContinueWithout(eliminated);
            return;
        }

        var votes = Votes();
        Wolf.PlayerInfo[] missing = [.. room.Alive().Where(info => !votes.Exists(vote => vote.uid == info.uid))];
        // Everybody who is here has seen the last result and voted anew; waiting for the others must not show it again.
        if (missing.Length > 0 && missing.All(info => room.IsAbsent(info.uid)))
            roomStatus.trigger = null;
        if (!HaveAllLeft(missing) && !HasWaitedForAbsent(missing))
            return;

        if (votes.Count == 0)
        {
            // Only those who are out are still here, and nobody can find the undercover any more.
            EnterState(Wolf.StateID.spy_end, target: $"{CoverGame.Role.Cover}");
            return;
        }
        Resolve(votes);
    }

    /// <summary>Nobody waits for who has left on purpose or missed a whole vote, until they are back.</summary>
    bool HaveAllLeft(Wolf.PlayerInfo[] missing) =>
        missing.All(info => !room.d_players.TryGetValue(info.uid, out var player) || player.left);

    void Resolve(List<Wolf.PlayerAction> votes)
    {
        var isRunOff = roomStatus.state == Wolf.StateID.spy_resolve;
        var leaders = MostVoted(votes.Select(vote => vote.target!));
        var id = (leaders.Length == 1, isRunOff) switch
        {
            (true, false) => Wolf.EventID.spy_kill,
            (true, true) => Wolf.EventID.spy_resolve_kill,
            (false, false) => Wolf.EventID.spy_resolve,
            _ => Wolf.EventID.spy_resolve_tie,
        };
        var result = room.UploadRoomEvent(id, Json.Write(votes), null);

        if (leaders.Length == 1)
        {
            var info = room.PlayerInfo(leaders[0]);
            info.is_dead = true;
            info.trigger = result;
            room.UploadPlayerInfo(info);
            ContinueWithout(info);
        }
        else if (isRunOff)
        {
            StartNextVote(result);
        }
        else
        {
            var seats = string.Join(',', leaders.Select(uid => room.PID(uid).ToString(CultureInfo.InvariantCulture)));
            EnterState(Wolf.StateID.spy_resolve, result, target: seats);
        }
    }

    void ContinueWithout(Wolf.PlayerInfo info)
    {
        roomStatus.dead_sequence.Add(info.uid);
        roomStatus.trigger = info.trigger;
        if (!CheckWinCondition())
            StartNextVote(info.trigger);
    }

    void StartNextVote(Wolf.RoomEvent? result)
    {
        roomStatus.day++;
        EnterState(Wolf.StateID.spy_vote, result, target: RandomSpeaker(_ => true));
    }

    // ---- the end

    /// <summary>The undercover side, blanks included, counts as it was dealt, whoever of it is out.</summary>
    public override bool CheckWinCondition()
    {
        var alive = room.Alive();
        var civilians = alive.Count(info => info.job == Wolf.JobID.spy_civ);
        if (civilians < alive.Count && civilians > settings.spies + settings.whites)
            return false;
        var winner = civilians == alive.Count ? CoverGame.Role.Normal : CoverGame.Role.Cover;
        EnterState(Wolf.StateID.spy_end, target: $"{winner}");
        return true;
    }

    void EnterState_Spy_End()
    {
        // Everybody may play the next one.
        foreach (var uid in room.d_players.Keys.ToArray())
            room.SetLeft(uid, false);
    }
}
