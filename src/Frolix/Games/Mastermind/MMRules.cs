using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Mastermind;

/// <summary>
/// The rules of Mastermind. All players race to find the same code of four colours, with ten guesses each.
/// A code or guess is stored as the numbers of its colours, separated by commas.
/// A player's guesses are in <c>PlayerInfo.deck</c>.
/// </summary>
sealed class MMRules(WolfRoom room) : GameRules(room)
{
    public override void StartGame(Dictionary<string, int>? lastSeats)
    {
        SeatPlayers(room.d_players.Values);
        AssignTopic();
        StartLoop(Wolf.StateID.mastermind_playing);
    }

    public override StateSteps? Steps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.mastermind_playing => new(Tick: UpdateState_MastermindPlaying, Act: UpdateStateAction_MastermindPlaying),
        _ => null,
    };

    /// <summary>The hidden code; empty if there is none.</summary>
    public string CurrentTopic() => roomStatus.topics is [var code, ..] ? code : "";

    /// <summary>Whether the player's last guess is the code.</summary>
    public bool Mastermind_HasWon(string uid) => room.PlayerInfo(uid).deck is [.., var last] && last == CurrentTopic();

    /// <summary>Whether the player has used all guesses without finding the code.</summary>
    public bool Mastermind_HasLost(string uid) => room.PlayerInfo(uid).deck.Count >= MMCode.MaxGuesses && !Mastermind_HasWon(uid);

    public bool Mastermind_HasFinished(string uid) =>
        roomStatus.state != Wolf.StateID.mastermind_playing || Mastermind_HasWon(uid) || Mastermind_HasLost(uid);

    /// <summary>
    /// The result of a guess: 1 for each colour in its place, then 0 for each that is elsewhere in the code,
    /// then -1 for each that is missing.
    /// </summary>
    public static List<int> Mastermind_GetPegs(List<int> submit, List<int> answer)
    {
        List<int> guess = [], code = [], pegs = [];
        for (var i = 0; i < MMCode.Length; i++)
        {
            if (submit[i] == answer[i])
            {
                // A colour in its place can't be counted again for another place.
                pegs.Add(1);
                continue;
            }
            guess.Add(submit[i]);
            code.Add(answer[i]);
        }

        foreach (var colour in code)
            if (guess.Remove(colour))
                pegs.Add(0);
        return [.. pegs, .. Enumerable.Repeat(-1, MMCode.Length - pegs.Count)];
    }

    public static string Mastermind_IntListToStr(IEnumerable<int> list) =>
        string.Join(',', list.Select(number => number.ToString(CultureInfo.InvariantCulture)));

    /// <summary>Parts that aren't numbers become -1.</summary>
    public static List<int> Mastermind_StrToIntList(string text)
    {
        return [.. text.Split(',').Select(Read)];

        static int Read(string part) =>
            int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : -1;
    }

    /// <summary>
    /// The players whose results the host has recorded, from the best, and their ranks. At the end, these are all players.
    /// Equal winners share a rank. But if four or more players have finished, the first four have different ranks.
    /// </summary>
    public void Mastermind_RankingList(out List<string> uids, out List<int> rank)
    {
        var bySteps = settings.mastermind_win_con_steps;
        Wolf.PlayerInfo[] order =
        [
            .. room.d_playerInfos.Values
                .Where(info => info.finish_time > 0 || roomStatus.state != Wolf.StateID.mastermind_playing)
                .OrderByDescending(info => info.won)
                .ThenBy(RankingValue)
                .ThenBy(info => bySteps ? info.finish_time : info.steps),
        ];

        uids = [.. order.Select(info => info.uid)];
        rank = [];
        for (var i = 0; i < order.Length; i++)
        {
            if (i == 0)
                rank.Add(1);
            else
                rank.Add(IsBehind(order[i], order[i - 1]) ? rank[i - 1] + 1 : rank[i - 1]);
        }

        for (var p = 1; p < 4 && rank.Count >= 4; p++)
        {
            if (rank[p] == p)
                for (var i = p; i < rank.Count; i++)
                    rank[i]++;
        }

        long RankingValue(Wolf.PlayerInfo info) => bySteps ? info.steps : info.finish_time;

        bool IsBehind(Wolf.PlayerInfo info, Wolf.PlayerInfo better) =>
            better.won && (!info.won || RankingValue(info) > RankingValue(better));
    }

    void AssignTopic()
    {
        List<int> code = [];
        if (settings.mastermind_allow_repeat)
        {
            for (var i = 0; i < MMCode.Length; i++)
                code.Add(JUtils.Random.Next(0, settings.mastermind_total_colors));
        }
        else
        {
            JUtils.PickFromList(Enumerable.Range(0, settings.mastermind_total_colors).ToList(), MMCode.Length, code);
        }
        roomStatus.topics = [Mastermind_IntListToStr(code)];
    }

    /// <summary>
    /// Adds a guess to the player's deck.
    /// The action contains the guess's index, so a guess that is sent twice counts once.
    /// </summary>
    void UpdateStateAction_MastermindPlaying(Wolf.PlayerAction action)
    {
        if (room.StateFinished || action.id != Wolf.PlayerActionID.mastermind_submit || !IsGuess(action.target))
            return;
        var info = room.PlayerInfo(action.uid);
        if (action.param_int != info.deck.Count || info.deck.Count >= MMCode.MaxGuesses || Mastermind_HasWon(info.uid))
            return;
        info.deck.Add(action.target!);
        room.UploadPlayerInfo(info);
    }

    void UpdateState_MastermindPlaying()
    {
        var newlyFinished = room.d_playerInfos.Values
            .Where(info => info.finish_time == 0 && Mastermind_HasFinished(info.uid))
            .ToArray();
        foreach (var info in newlyFinished)
        {
            info.finish_time = Math.Max(1, room.TimeElasped);
            info.steps = info.deck.Count;
            info.won = Mastermind_HasWon(info.uid);
            room.UploadPlayerInfo(info);
        }

        var playing = room.d_playerInfos.Values.Where(info => info.finish_time == 0).ToArray();
        // With a time limit, absent players can return until it ends.
        // The game ends earlier only if all players who are still guessing have left.
        var waitsForAbsent = room.IsActionNoTimeLimit
            || room.StateExpired
            || playing.All(info => room.Player(info.uid) is { left: true, disconnected: true });
        if (playing.Length == 0
            || room.HasFinishedAction
            || waitsForAbsent && HasWaitedForAbsent(playing, limit: settings.action_time))
        {
            EnterStateIn(0, false, Wolf.StateID.mastermind_end);
        }
    }

    bool IsGuess(string? text)
    {
        if (text == null || Mastermind_StrToIntList(text) is not { Count: MMCode.Length } colours)
            return false;
        return colours.All(colour => colour >= 0 && colour < settings.mastermind_total_colors)
            && Mastermind_IntListToStr(colours) == text;
    }
}
