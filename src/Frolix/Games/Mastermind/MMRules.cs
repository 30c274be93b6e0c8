using System.Globalization;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Mastermind;

/// <summary>
/// Mastermind: everybody races for the same code of four colours, with ten guesses. A code or guess is the numbers of its
/// colours, joined by commas; a player's guesses are in the deck of the player's info.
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

    /// <summary>The code to crack; empty when there is none.</summary>
    public string CurrentTopic() => roomStatus.topics is [var code, ..] ? code : "";

    /// <summary>The player's last guess is the code.</summary>
    public bool Mastermind_HasWon(string uid) => room.PlayerInfo(uid).deck is [.., var last] && last == CurrentTopic();

    /// <summary>The player has no guesses left.</summary>
    public bool Mastermind_HasLost(string uid) => room.PlayerInfo(uid).deck.Count >= MMCode.MaxGuesses && !Mastermind_HasWon(uid);

    public bool Mastermind_HasFinished(string uid) =>
        roomStatus.state != Wolf.StateID.mastermind_playing || Mastermind_HasWon(uid) || Mastermind_HasLost(uid);

    /// <summary>
    /// How good a guess is: 1 for each colour in its place, then 0 for each that is elsewhere, then -1 for each that is missing.
    /// </summary>
    public static List<int> Mastermind_GetPegs(List<int> submit, List<int> answer)
    {
        List<int> guess = [], code = [], pegs = [];
        for (var i = 0; i < MMCode.Length; i++)
        {
            if (submit[i] == answer[i])
            {
                // What is in its place can't be counted again elsewhere.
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

    /// <summary>A part that is no number becomes -1.</summary>
    public static List<int> Mastermind_StrToIntList(string text)
    {
        return [.. text.Split(',').Select(Read)];

        static int Read(string part) =>
            int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : -1;
    }

    /// <summary>
    /// Those who have finished, the best first, and their ranks.
    /// Winners who are equal share a rank, but with four players or more the first four never do.
    /// </summary>
    public void Mastermind_RankingList(out List<string> uids, out List<int> rank)
    {
        var bySteps = settings.mastermind_win_con_steps;
        Wolf.PlayerInfo[] order =
        [
            .. room.d_playerInfos.Values
                .Where(info => Mastermind_HasFinished(info.uid))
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

        bool IsBehind(Wolf.PlayerInfo info, Wolf.PlayerInfo better) => better.won && (!info.won || RankingValue(info) > RankingValue(better));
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

    /// <summary>A guess counts once: it says which one it is.</summary>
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
        // With a limit it is the clock of the whole race, in which everybody may still come back but who has left for good.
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
