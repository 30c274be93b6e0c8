using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Who has won a werewolf game, and its ends.</summary>
partial class WolfRules
{
    StateSteps? EndSteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.wolf_win => new(() => End(Wolf.EventID.wolf_win)),
        Wolf.StateID.peasant_win => new(() => End(Wolf.EventID.peasant_win)),
        Wolf.StateID.early_end => new(() => End(Wolf.EventID.early_end)),
        _ => null,
    };

    void End(Wolf.EventID id)
    {
        Report(id);
        roomStatus.status = Wolf.StatusID.wolf_end;
    }

    /// <summary>Every death goes through here: their order decides who has won. The caller sends the record.</summary>
    internal void SetIsDead(Wolf.PlayerInfo info)
    {
        info.is_dead = true;
        if (!roomStatus.dead_sequence.Contains(info.uid))
            roomStatus.dead_sequence.Add(info.uid);
    }

    /// <summary>
    /// Ends the game when a side has won. Where several have died since the last time,
    /// the first death that decided it counts.
    /// </summary>
    public override bool CheckWinCondition()
    {
        var alive = room.d_playerInfos.Values.ToList();
        var winner = CheckWinCondition(alive);
        foreach (var uid in roomStatus.dead_sequence)
        {
            if (winner != Wolf.StateID.none)
                break;
            alive.RemoveAll(info => info.uid == uid);
            winner = CheckWinCondition(alive);
        }

        if (winner == Wolf.StateID.none)
            return false;
        EnterState(winner);
        return true;
    }

    /// <summary>The state of the winner's end when only these live; none while the game goes on.</summary>
    internal Wolf.StateID CheckWinCondition(IReadOnlyCollection<Wolf.PlayerInfo> alive)
    {
        var peasants = alive.Count(IsPeasant);
        var gods = alive.Count(IsGod);
        if (peasants + gods == 0)
            return Wolf.StateID.wolf_win;

        // A side that nobody was dealt can't be wiped out.
        var isSideLost = peasants == 0 && room.d_playerInfos.Values.Any(IsPeasant)
            || gods == 0 && room.d_playerInfos.Values.Any(IsGod);
        if (isSideLost && settings.b_killSide)
            return Wolf.StateID.wolf_win;
        return alive.Any(info => Wolf.Helper.IsWolf(info.job)) ? Wolf.StateID.none : Wolf.StateID.peasant_win;

        static bool IsPeasant(Wolf.PlayerInfo info) => info.job == Wolf.JobID.peasant;

        static bool IsGod(Wolf.PlayerInfo info) => !IsPeasant(info) && !Wolf.Helper.IsWolf(info.job);
    }
}
