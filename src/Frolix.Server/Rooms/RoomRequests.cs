using System.Net;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// What members may ask of their room. The host writes everything, everybody else only what is their own.
/// A change goes to the other members; players and actions come back to their sender too.
/// </summary>
partial class Room
{
    public void Receive(string uid, string name, object?[] arguments, Action<object?> answer)
    {
        var isHost = uid == Host || uid == formerHost;
        switch (name, arguments)
        {
            case ("download_settings", _): answer(Settings); break;
            case ("download_status", _): answer(Status); break;
            case ("download_players", _): answer(ByUid(Shelf.Players)); break;
            case ("download_player_infos", _): answer(ByUid(Shelf.Infos)); break;
            case ("download_player_actions", _): answer(ByUid(Shelf.Actions)); break;
            case ("download_events", _): answer(Records[Shelf.Events].Values.ToArray<object?>()); break;
            case ("shared_binaries_list", _): answer(Records.Boards.Keys); break;

            case ("upload_status", [WireRecord record]): StoreStatus(uid, record, isHost); break;
            case ("upload_player", [string owner, WireRecord record]) when isHost || owner == uid:
                StorePlayer(owner, record);
                break;
            case ("upload_player_action", [string owner, WireRecord record]) when isHost || owner == uid:
                StoreAction(owner, record);
                break;
            case ("upload_player_action_callback", [string owner, WireRecord record]) when isHost || owner == uid:
                answer(StoreAction(owner, record) ? "success" : "failed");
                break;
            case ("upload_player_event", [WireRecord record]):
                TellOthers(uid, "added_player_event", record.With("uid", uid));
                break;
            case ("upload_player_bucket", [string key, byte[] bucket]) when Records.Boards.Add(uid, key, bucket, AddressOfGuest(uid)):
                TellOthers(uid, "updated_player_bucket", key, bucket);
                answer("success");
                break;
            case ("updated_profile_pic", [string owner]) when owner == uid: TellOthers(uid, name, uid); break;

            case ("upload_settings", [WireRecord record]) when isHost && Records.Set(Shelf.Room, "settings", record):
                TellOthers(uid, "changed_settings", record);
                break;
            case ("upload_player_info", [string owner, WireRecord record]) when isHost && Records.Set(Shelf.Infos, owner, record):
                TellOthers(uid, "changed_player_info", owner, record);
                break;
            case ("upload_event", [WireRecord record]) when isHost: StoreEvent(uid, record); break;
            case ("restart", _) when isHost: Restart(uid); break;
            case ("remove_disconnected", _) when isHost: RemoveAbsent(); break;
            case ("clear_player_bucket", _) when isHost: Records.Boards.Clear(); break;
            case ("transfer_host", [string next])
                when uid == Host && next != uid && connected.ContainsKey(next) && Players.ContainsKey(next):
                HandOver(next);
                answer("success");
                break;

            default: answer("failed"); break;
        }
    }

    /// <summary>Whoever sent a status that the room does not hold that way is told what it holds.</summary>
    void StoreStatus(string uid, WireRecord record, bool isHost)
    {
        if (!isHost)
        {
            if (Status != null)
                connected[uid].Send(Packet.Event("changed_status", [Status]));
            return;
        }
        if (uid == Host)
            formerHost = null;
        var agreed = record["host"] is string named && named == Host;
        if (!Records.Set(Shelf.Room, "status", agreed ? record : record.With("host", Host)))
            return;
        TellOthers(agreed ? uid : null, "changed_status", Status);
    }

    /// <summary>
    /// Only the room knows who is connected. The sender hears of the change too: the player, the host and the room all write
    /// this record, and whatever crosses on the way must end as the same one everywhere.
    /// </summary>
    void StorePlayer(string uid, WireRecord record)
    {
        var isAway = !connected.ContainsKey(uid);
        if (isAway && !Players.ContainsKey(uid))
            return;
        record = record.Without("disconnected");
        if (isAway)
            record = record.With("disconnected", true);
        if (!Records.Set(Shelf.Players, uid, record))
            return;
        HadPlayers = true;
        Tell("changed_player", uid, record);
        NameHost();
    }

    bool StoreAction(string uid, WireRecord record)
    {
        if (!Records.Set(Shelf.Actions, uid, record))
            return false;
        Tell("changed_player_action", uid, record);
        return true;
    }

    /// <summary>The event "clear" empties the log on every device, so late comers must not find older events either.</summary>
    void StoreEvent(string sender, WireRecord record)
    {
        if (record["id"] is "clear")
            Records.Clear(Shelf.Events);
        else if (!Records.Add(record))
            return;
        TellOthers(sender, "added_event", record);
    }

    void Restart(string sender)
    {
        foreach (var shelf in (Shelf[])[Shelf.Infos, Shelf.Actions, Shelf.Events])
            Records.Clear(shelf);
        TellOthers(sender, "restart");
    }

    void RemoveAbsent()
    {
        var blinked = time.GetUtcNow() - Blink;
        var absent = Players.Keys.Where(uid => !connected.ContainsKey(uid) && awaySince.GetValueOrDefault(uid) <= blinked);
        foreach (var uid in absent.ToArray())
            RemovePlayer(uid);
    }

    void HandOver(string next)
    {
        formerHost = Host;
        Host = next;
        if (Status == null)
            return;
        Status = Status.With("host", next);
        TellOthers(formerHost, "changed_status", Status);
    }

    /// <summary>Null for a member who is where the room was hosted.</summary>
    IPAddress? AddressOfGuest(string uid)
    {
        var home = connected[uid].Household;
        return home == Household ? null : home.Address;
    }

    WireMap ByUid(Shelf shelf)
    {
        var records = Records[shelf];
        var map = new WireMap(records.Count);
        foreach (var (uid, record) in records)
            map[uid] = record;
        return map;
    }
}
