using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Decides who has won a werewolf game, and ends it.</summary>
partial class WolfRules
{
    StateSteps? EndSteps(Wolf.StateID state) => state switch
    {
        Wolf.StateID.wolf_win => new(() => EndGame(Wolf.EventID.wolf_win)),
        Wolf.StateID.peasant_win => new(() => EndGame(Wolf.EventID.peasant_win)),
        Wolf.StateID.early_end => new(() => EndGame(Wolf.EventID.early_end)),
        _ => null,
    };

    void EndGame(Wolf.EventID id)
    {
        SendEvent(id);
        roomStatus.status = Wolf.StatusID.wolf_end;
    }

    /// <summary>
    /// Marks a player as dead. Every death must use this method, because the order of deaths decides who has won.
    /// The caller must send the record.
    /// </summary>
    internal void SetIsDead(Wolf.PlayerInfo info)
    {
        info.is_dead = true;
        if (!roomStatus.dead_sequence.Contains(info.uid))
            roomStatus.dead_sequence.Add(info.uid);
    }

    /// <summary>
    /// Ends the game if a side has won.
    /// If several players have died since the last check, the first death that decided the game counts.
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

    /// <summary>The state for the victory of a side if only these players are alive. None if the game continues.</summary>
    internal Wolf.StateID CheckWinCondition(IReadOnlyCollection<Wolf.PlayerInfo> alive)
    {
        var villagers = alive.Count(IsVillager);
        var heroes = alive.Count(IsHero);
        if (villagers + heroes == 0)
            return Wolf.StateID.wolf_win;

        // Villagers and heroes can't be wiped out if the game began without them.
        var isSideLost = villagers == 0 && room.d_playerInfos.Values.Any(IsVillager)
            || heroes == 0 && room.d_playerInfos.Values.Any(IsHero);
        if (isSideLost && settings.b_killSide)
            return Wolf.StateID.wolf_win;
        return alive.Any(info => Wolf.Helper.IsWolf(info.job)) ? Wolf.StateID.none : Wolf.StateID.peasant_win;

        static bool IsVillager(Wolf.PlayerInfo info) => info.job == Wolf.JobID.peasant;

        static bool IsHero(Wolf.PlayerInfo info) => !IsVillager(info) && !Wolf.Helper.IsWolf(info.job);
    }
}
