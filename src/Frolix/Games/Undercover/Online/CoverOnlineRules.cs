using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Undercover;

/// <summary>
/// The rules of undercover online. Each player takes a card with a word, and most players have the same word.
/// The players vote until only one side is left, or too few civilians.
/// Seats count from 0. The states have no time limit. Each state ends when the last player has acted.
/// </summary>
sealed class CoverOnlineRules(WolfRoom room) : GameRules(room)
{
    /// <summary>With only two players, each would know the other's role.</summary>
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
        EnterState(Wolf.StateID.spy_choose_card, target: RandomSpeaker());
    }

    public override StateSteps? Steps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.spy_choose_card => new(EnterState_Spy_ChooseCard, UpdateState_Spy_ChooseCard, UpdateStateAction_Spy_ChooseCard),
        Wolf.StateID.spy_vote or Wolf.StateID.spy_resolve => new(Tick: UpdateState_Spy_Vote),
        Wolf.StateID.spy_end => new(Enter: EnterState_Spy_End),
        _ => null,
    };

    /// <summary>
    /// The players who would take part if the game began now.
    /// Absent players get no card, because no player would describe its word.
    /// </summary>
    public Wolf.Player[] ConnectedPlayers() => [.. room.d_players.Values.Where(player => !player.disconnected)];

    public bool CanStart() => ConnectedPlayers().Length >= MinPlayers;

    public bool HasCard(string uid) => room.roomEvents.Exists(e => e.id == Wolf.EventID.spy_assign_card && e.target == uid);

    /// <summary>The action with which the players vote in the current state.</summary>
    public Wolf.PlayerActionID VoteID =>
        roomStatus.state == Wolf.StateID.spy_resolve ? Wolf.PlayerActionID.spy_resolve_vote : Wolf.PlayerActionID.spy_vote;

    /// <summary>The valid votes, with only the latest vote of each player.</summary>
    public List<Wolf.PlayerAction> Votes()
    {
        var id = VoteID;
        return
        [
            .. room.d_playerActions.Values
                .Where(action => action.id == id && room.IsAlive(action.uid) && room.IsAlive(action.target)),
        ];
    }

    /// <summary>Whether the player has taken a card or voted, depending on the current state.</summary>
    public bool HasActed(string uid) =>
        roomStatus.state == Wolf.StateID.spy_choose_card ? HasCard(uid) : Votes().Exists(vote => vote.uid == uid);

    /// <summary>The number of votes that have arrived, and of votes that the game still waits for.</summary>
    public int ExpectedVoteCount => room.Alive().Count(info => HasActed(info.uid) || !HasLeft(info));

    /// <summary>Adjusts the numbers of the roles to the number of players. Sends nothing.</summary>
    /// <param name="players">While the host chooses the settings, absent players count too.</param>
    /// <returns>Whether the settings have changed.</returns>
    public bool FitSettings(int players)
    {
        var oldCounts = (settings.civs, settings.spies, settings.whites);
        // Despite its name, this is the number of all players.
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

    /// <summary>
    /// Chooses a random player who is still in the game to speak first. Prefers players who are present.
    /// On the first day, the settings can exclude the blank, unless no other player is left.
    /// </summary>
    string? RandomSpeaker()
    {
        var alive = room.Alive();
        var excludesBlank = settings.b_white_no_first && roomStatus.day == 1;
        if (excludesBlank && alive.FindAll(info => info.job != Wolf.JobID.spy_white) is { Count: > 0 } others)
            alive = others;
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

    /// <summary>
    /// Gives the player a card and its role. Does nothing if the card is taken, or if the player already has a card.
    /// </summary>
    void GiveCard(string uid, int card)
    {
        var jobs = roomStatus.jobs ?? [];
        if (card < 0 || card >= jobs.Count || HasCard(uid) || IsTaken(card))
            return;

        var info = room.PlayerInfo(uid);
        info.job = jobs[card];
        room.UploadPlayerInfo(info);

        var cardEvent =
            new Wolf.RoomEvent { id = Wolf.EventID.spy_assign_card, day = roomStatus.day, target = uid, param_int = card };
        room.roomEvents.Add(cardEvent);
        room.UploadRoomEvent(cardEvent);
    }

    bool IsTaken(int card) => room.roomEvents.Exists(e => e.id == Wolf.EventID.spy_assign_card && e.param_int == card);

    /// <summary>Gives a civilian's card to a player who had no connection when the cards were dealt.</summary>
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
        if (!missing.All(HasLeft) && !HasWaitedForAbsent(missing))
            return;
        foreach (var info in missing)
            GiveCard(info.uid, Enumerable.Range(0, room.d_playerInfos.Count).First(card => !IsTaken(card)));
        EnterState(Wolf.StateID.spy_vote, new(), target: RandomSpeaker(), clearActions: false);
    }

    // ---- votes

    void UpdateState_Spy_Vote()
    {
        if (room.d_playerInfos.Values.FirstOrDefault(info => info.is_dead && info.trigger?.day == roomStatus.day) is { } eliminated)
        {
            // The former host lost the connection before it could continue the game.
            ContinueWithout(eliminated);
            return;
        }

        var votes = Votes();
        Wolf.PlayerInfo[] missing = [.. room.Alive().Where(info => !votes.Exists(vote => vote.uid == info.uid))];
        // All present players have seen the last result and voted again.
        // While the room waits for the others, the result must not be shown again.
        if (missing.Length > 0 && missing.All(info => room.IsAbsent(info.uid)))
            roomStatus.trigger = null;
        if (votes.Count == 0)
            ReplaceSpeaker();
        if (!missing.All(HasLeft) && !HasWaitedForAbsent(missing))
            return;

        if (votes.Count == 0)
        {
            // Only players who are out are still present, so the undercover side can't be found any more.
            EnterState(Wolf.StateID.spy_end, target: $"{CoverGame.Role.Cover}");
            return;
        }
        Resolve(votes);
    }

    /// <summary>If the first speaker has left, another player begins.</summary>
    void ReplaceSpeaker()
    {
        if (roomStatus.state != Wolf.StateID.spy_vote || !HasLeft(room.PlayerInfo(roomStatus.target)))
            return;
        if (RandomSpeaker() is not { } speaker || room.IsAbsent(speaker))
            return;
        roomStatus.target = speaker;
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>
    /// Whether the game need not wait for this player,
    /// because they have left or the others have already waited for them. It waits again once they have returned.
    /// </summary>
    bool HasLeft(Wolf.PlayerInfo info) => !room.d_players.TryGetValue(info.uid, out var player) || player.left;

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
        EnterState(Wolf.StateID.spy_vote, result, target: RandomSpeaker());
    }

    // ---- the end

    /// <summary>
    /// The undercover side, including the blank, keeps its original size here, even if some of its players are out.
    /// </summary>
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
        // All players can take part in the next game.
        foreach (var uid in room.d_players.Keys.ToArray())
            room.SetPlayerLeft(uid, false);
    }
}
