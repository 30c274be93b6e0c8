using System.Net;
using Frolix.Wire;

namespace Frolix.Server.Rooms;

/// <summary>
/// The requests that players send to their room. The host can change all records, the others only their own.
/// Each change is sent to the other players. Changes of players and actions are also sent back to the sender.
/// </summary>
partial class Room
{
    public void Receive(string uid, string name, object?[] arguments, Action<object?> respond)
    {
        var isHost = uid == HostUid || uid == formerHost;
        switch (name, arguments)
        {
            case ("download_settings", _): respond(Settings); break;
            case ("download_status", _): respond(Status); break;
            case ("download_players", _): respond(ByUid(RecordKind.Players)); break;
            case ("download_player_infos", _): respond(ByUid(RecordKind.Infos)); break;
            case ("download_player_actions", _): respond(ByUid(RecordKind.Actions)); break;
            case ("download_events", _): respond(Records[RecordKind.Events].Values.ToArray<object?>()); break;
            case ("shared_binaries_list", _): respond(Records.Boards.Keys); break;

            case ("upload_status", [WireRecord record]): StoreStatus(uid, record, isHost); break;
            case ("upload_player", [string owner, WireRecord record]) when isHost || owner == uid:
                StorePlayer(owner, record);
                break;
            case ("upload_player_action", [string owner, WireRecord record]) when isHost || owner == uid:
                StoreAction(owner, record);
                break;
            case ("upload_player_action_callback", [string owner, WireRecord record]) when isHost || owner == uid:
                respond(StoreAction(owner, record) ? "success" : "failed");
                break;
            case ("upload_player_event", [WireRecord record]):
                SendToOthers(uid, "added_player_event", record.With("uid", uid));
                break;
            case ("upload_player_bucket", [string key, byte[] bucket])
                when Records.Boards.Add(uid, key, bucket, AddressOfGuest(uid)):
                SendToOthers(uid, "updated_player_bucket", key, bucket);
                respond("success");
                break;
            case ("updated_profile_pic", [string owner]) when owner == uid: SendToOthers(uid, name, uid); break;

            case ("upload_settings", [WireRecord record]) when isHost && Records.Set(RecordKind.Room, "settings", record):
                SendToOthers(uid, "changed_settings", record);
                break;
            case ("upload_player_info", [string owner, WireRecord record])
                when isHost && Records.Set(RecordKind.Infos, owner, record):
                SendToOthers(uid, "changed_player_info", owner, record);
                break;
            case ("upload_event", [WireRecord record]) when isHost: StoreEvent(uid, record); break;
            case ("restart", _) when isHost: Restart(uid); break;
            case ("remove_disconnected", _) when isHost: RemoveAbsent(); break;
            case ("clear_player_bucket", _) when isHost: Records.Boards.Clear(); break;
            case ("transfer_host", [string next])
                when uid == HostUid && next != uid && connected.ContainsKey(next) && Players.ContainsKey(next):
                HandOver(next);
                respond("success");
                break;

            default: respond("failed"); break;
        }
    }

    /// <summary>If the room refuses or changes a status, the sender receives the current one.</summary>
    void StoreStatus(string uid, WireRecord record, bool isHost)
    {
        if (!isHost)
        {
            if (Status != null)
                connected[uid].Send(Packet.Event("changed_status", [Status]));
            return;
        }
        if (uid == HostUid)
            formerHost = null;
        var agreed = record["host"] is string named && named == HostUid;
        if (!Records.Set(RecordKind.Room, "status", agreed ? record : record.With("host", HostUid)))
            return;
        SendToOthers(agreed ? uid : null, "changed_status", Status);
    }

    /// <summary>
    /// Only the server knows who is connected. The change is also sent back to the sender:
    /// the player, the host and the server all write this record, and all devices must end up with the same version.
    /// </summary>
    void StorePlayer(string uid, WireRecord record)
    {
        var isAway = !connected.ContainsKey(uid);
        if (isAway && !Players.ContainsKey(uid))
            return;
        record = record.Without("disconnected");
        if (isAway)
            record = record.With("disconnected", true);
        if (!Records.Set(RecordKind.Players, uid, record))
            return;
        HadPlayers = true;
        SendToAll("changed_player", uid, record);
        ReplaceAbsentHost();
    }

    bool StoreAction(string uid, WireRecord record)
    {
        if (!Records.Set(RecordKind.Actions, uid, record))
            return false;
        SendToAll("changed_player_action", uid, record);
        return true;
    }

    /// <summary>
    /// The event "clear" empties the log on every device, so players who join later must not receive the older events.
    /// </summary>
    void StoreEvent(string sender, WireRecord record)
    {
        if (record["id"] is "clear")
            Records.Clear(RecordKind.Events);
        else if (!Records.Add(record))
            return;
        SendToOthers(sender, "added_event", record);
    }

    void Restart(string sender)
    {
        foreach (var kind in (RecordKind[])[RecordKind.Infos, RecordKind.Actions, RecordKind.Events])
            Records.Clear(kind);
        SendToOthers(sender, "restart");
    }

    void RemoveAbsent()
    {
        var latestLoss = time.GetUtcNow() - MinReturnTime;
        var absent = Players.Keys.Where(uid => !connected.ContainsKey(uid) && awaySince.GetValueOrDefault(uid) <= latestLoss);
        foreach (var uid in absent.ToArray())
            RemovePlayer(uid);
    }

    void HandOver(string next)
    {
        formerHost = HostUid;
        HostUid = next;
        if (Status == null)
            return;
        Status = Status.With("host", next);
        SendToOthers(formerHost, "changed_status", Status);
    }

    /// <summary>Null if the room was hosted from the player's address.</summary>
    IPAddress? AddressOfGuest(string uid)
    {
        var home = connected[uid].Household;
        return home == Household ? null : home.Address;
    }

    WireMap ByUid(RecordKind kind)
    {
        var records = Records[kind];
        var map = new WireMap(records.Count);
        foreach (var (uid, record) in records)
            map[uid] = record;
        return map;
    }
}
