using Frolix.Server.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// What members may ask of their room. The host writes everything, everybody else only what is their own.
/// A change goes to the other members; players and actions come back to their sender too.
/// </summary>
partial class Room
{
    public void Receive(string uid, string name, object?[] arguments, Action<object?> answer)
    {
        var isHost = uid == host || uid == formerHost;
        switch (name, arguments)
        {
            case ("download_settings", _): answer(settings); break;
            case ("download_status", _): answer(status); break;
            case ("download_players", _): answer(ByUid(players)); break;
            case ("download_player_infos", _): answer(ByUid(infos)); break;
            case ("download_player_actions", _): answer(ByUid(actions)); break;
            case ("download_events", _): answer(events.ToArray<object?>()); break;
            case ("shared_binaries_list", _): answer(Boards.Keys); break;

            case ("upload_status", [WireMap record]): StoreStatus(uid, record, isHost); break;
            case ("upload_player", [string owner, WireMap record]) when isHost || owner == uid: StorePlayer(owner, record); break;
            case ("upload_player_action", [string owner, WireMap record]) when isHost || owner == uid:
                StoreAction(owner, record);
                break;
            case ("upload_player_action_callback", [string owner, WireMap record]) when isHost || owner == uid:
                answer(StoreAction(owner, record) ? "success" : "failed");
                break;
            case ("upload_player_event", [WireMap record]):
                record["uid"] = uid;
                TellOthers(uid, "added_player_event", record);
                break;
            case ("upload_player_bucket", [string key, byte[] bucket]) when Boards.Add(key, bucket):
                TellOthers(uid, "updated_player_bucket", key, bucket);
                break;
            case ("updated_profile_pic", [string owner]) when owner == uid: TellOthers(uid, name, uid); break;

            case ("upload_settings", [WireMap record]) when isHost:
                settings = record;
                TellOthers(uid, "changed_settings", record);
                break;
            case ("upload_player_info", [string owner, WireMap record]) when isHost && Store(infos, owner, record):
                TellOthers(uid, "changed_player_info", owner, record);
                break;
            case ("upload_event", [WireMap record]) when isHost: StoreEvent(uid, record); break;
            case ("restart", _) when isHost: Restart(uid); break;
            case ("remove_disconnected", _) when isHost: RemoveAbsent(); break;
            case ("clear_player_bucket", _) when isHost: Boards.Clear(); break;
            case ("transfer_host", [string next]) when uid == host && next != uid && connected.ContainsKey(next) && players.ContainsKey(next):
                HandOver(next);
                answer("success");
                break;

            default: answer("failed"); break;
        }
    }

    /// <summary>Whoever sent a status that the room does not hold that way is told what it holds.</summary>
    void StoreStatus(string uid, WireMap record, bool isHost)
    {
        if (!isHost)
        {
            if (status is not null)
                connected[uid].Send(Packet.Event("changed_status", [status]));
            return;
        }
        if (uid == host)
            formerHost = null;
        var agreed = record.GetValueOrDefault("host") is string named && named == host;
        record["host"] = host;
        status = record;
        TellOthers(agreed ? uid : null, "changed_status", record);
    }

    /// <summary>
    /// Only the room knows who is connected. The sender hears of the change too: the player, the host and the room all write
    /// this record, and whatever crosses on the way must end as the same one everywhere.
    /// </summary>
    void StorePlayer(string uid, WireMap record)
    {
        var isAway = !connected.ContainsKey(uid);
        if (isAway && !players.ContainsKey(uid))
            return;
        record.Remove("disconnected");
        if (isAway)
            record["disconnected"] = true;
        if (!Store(players, uid, record))
            return;
        Tell("changed_player", uid, record);
        NameHost();
    }

    bool StoreAction(string uid, WireMap record)
    {
        if (!Store(actions, uid, record))
            return false;
        Tell("changed_player_action", uid, record);
        return true;
    }

    /// <summary>The event "clear" empties the log on every device, so late comers must not find older events either.</summary>
    void StoreEvent(string sender, WireMap record)
    {
        if (record.GetValueOrDefault("id") is "clear")
            events.Clear();
        else if (events.Count < MaxEvents)
            events.Add(record);
        else
            return;
        TellOthers(sender, "added_event", record);
    }

    void Restart(string sender)
    {
        infos.Clear();
        actions.Clear();
        events.Clear();
        TellOthers(sender, "restart");
    }

    void RemoveAbsent()
    {
        foreach (var uid in players.Keys.Where(uid => !connected.ContainsKey(uid)).ToArray())
            RemovePlayer(uid);
    }

    void HandOver(string next)
    {
        formerHost = host;
        host = next;
        if (status is null)
            return;
        status["host"] = next;
        TellOthers(formerHost, "changed_status", status);
    }

    static bool Store(OrderedDictionary<string, WireMap> records, string uid, WireMap record)
    {
        if (!records.ContainsKey(uid) && records.Count >= MaxRecords)
            return false;
        records[uid] = record;
        return true;
    }

    static WireMap ByUid(OrderedDictionary<string, WireMap> records)
    {
        var map = new WireMap(records.Count);
        foreach (var (uid, record) in records)
            map[uid] = record;
        return map;
    }
}
