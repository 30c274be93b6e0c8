namespace Frolix.Room;

/// <summary>Deaths that the werewolf game deals with before it goes on.</summary>
partial class WolfRoom
{
    bool EnterInterrupt()
    {
        var infos = d_playerInfos.Values;
        return Enter(Wolf.StateID.last_word, infos.FirstOrDefault(info => info.last_word))
            || Enter(Wolf.StateID.hunter, infos.FirstOrDefault(info => info.job == Wolf.JobID.hunter && CanShoot(info)))
            || Enter(Wolf.StateID.wolf_king, infos.FirstOrDefault(info => info.job == Wolf.JobID.wolf_king && CanShoot(info)))
            || infos.FirstOrDefault(TakesCharmedAlong) is { } lady && Enter(Wolf.StateID.wolf_lady_kill, lady, lady.other)
            || WidowedLover() is { } lover && Enter(Wolf.StateID.cupid_kill, lover, lover.uid);

        bool Enter(Wolf.StateID state, Wolf.PlayerInfo? info, string? target = null)
        {
            if (info != null)
                EnterState(state, info.trigger, info.pid, target, true);
            return info != null;
        }
    }

    static bool CanShoot(Wolf.PlayerInfo info) =>
        info is { is_dead: true, used_1: false } && info.trigger?.id is not (Wolf.EventID.witch_kill or Wolf.EventID.cupid_kill or Wolf.EventID.wolf_lady_kill);

    bool TakesCharmedAlong(Wolf.PlayerInfo info) =>
        info is { job: Wolf.JobID.wolf_lady, is_dead: true, used_1: false, other.Length: > 0 } && !PlayerInfo(info.other).is_dead;

    Wolf.PlayerInfo? WidowedLover()
    {
        if (roomStatus is not { cupid_link_1: { Length: > 0 } one, cupid_link_2: { Length: > 0 } two })
            return null;
        return Widowed(one, two) ?? Widowed(two, one);

        Wolf.PlayerInfo? Widowed(string uid, string partner) =>
            d_playerInfos.TryGetValue(uid, out var info) && !info.is_dead && PlayerInfo(partner).is_dead ? info : null;
    }
}
