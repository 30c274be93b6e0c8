using System.Text.Json;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>The records as the server's events carry them.</summary>
partial class WolfSocket
{
    // Null when the server did not answer.

    public Task<Wolf.Settings?> DownloadSettings() => Download("download_settings", Read<Wolf.Settings>);

    public Task<Wolf.RoomStatus?> DownloadRoomStatus() => Download("download_status", Read<Wolf.RoomStatus>);

    /// <summary>The part of the status that every version can read.</summary>
    public Task<Wolf.RoomVersion?> DownloadVersion() => Download("download_status", Read<Wolf.RoomVersion>);

    public Task<List<Wolf.Player>?> DownloadPlayers() => Download("download_players", ReadByUid<Wolf.Player>);

    public Task<List<Wolf.PlayerInfo>?> DownloadPlayerInfos() => Download("download_player_infos", ReadByUid<Wolf.PlayerInfo>);

    public Task<List<Wolf.PlayerAction>?> DownloadPlayerActions() => Download("download_player_actions", ReadByUid<Wolf.PlayerAction>);

    public Task<List<Wolf.RoomEvent>?> DownloadRoomEventList() => Download("download_events", Json.FromWire<List<Wolf.RoomEvent>>);

    /// <summary>The keys of the boards that hold drawings.</summary>
    public Task<List<string>?> GetPlayerBinaryListKeys() => Download("shared_binaries_list", Json.FromWire<List<string>>);

    public void UploadSettings(Wolf.Settings settings) => Emit("upload_settings", Json.ToWire(settings));

    public void UploadRoomStatus(Wolf.RoomStatus status) => Emit("upload_status", Json.ToWire(status));

    public void UploadPlayer(Wolf.Player player) => Emit("upload_player", player.uid, Json.ToWire(player));

    public void UploadPlayerInfo(Wolf.PlayerInfo info) => Emit("upload_player_info", info.uid, Json.ToWire(info));

    public void UploadRoomEvent(Wolf.RoomEvent roomEvent) => Emit("upload_event", Json.ToWire(roomEvent));

    public void UploadPlayerEvent(Wolf.PlayerEvent playerEvent) => Emit("upload_player_event", Json.ToWire(playerEvent));

    /// <param name="onDone">Called when the server has stored it.</param>
    public void UploadPlayerAction(Wolf.PlayerAction action, Action? onDone = null)
    {
        if (onDone == null)
        {
            Emit("upload_player_action", action.uid, Json.ToWire(action));
        }
        else
        {
            Emit<string>("upload_player_action_callback", answer =>
            {
                if (answer == "success")
                    onDone();
            }, action.uid, Json.ToWire(action));
        }
    }

    /// <param name="refused">Called when the server has no room for it.</param>
    public void UploadPlayerBucket(string key, byte[] bytes, Action refused) =>
        Emit<string>("upload_player_bucket", answer =>
        {
            if (answer == "failed")
                refused();
        }, key, bytes);

    public void UpdateProfilePic(string uid) => Emit("updated_profile_pic", uid);

    public void RestartGame() => Emit("restart");

    public void RemoveDisconnected() => Emit("remove_disconnected");

    // Each replaces the earlier listener and stays for later connections; null removes it.

    public void SetConnectedListener(Action? action) => _connected = action;

    public void SetDisconnectedListener(Action? action) => _disconnected = action;

    public void SetSettingsListener(Action<Wolf.Settings>? changed) => Listen("changed_settings", changed);

    public void SetRoomStatusListener(Action<Wolf.RoomStatus>? changed) => Listen("changed_status", changed);

    public void SetRoomEventListener(Action<Wolf.RoomEvent>? added) => Listen("added_event", added);

    public void SetPlayerEventListener(Action<Wolf.PlayerEvent>? added) => Listen("added_player_event", added);

    public void SetPlayerListener(Action<Wolf.Player>? update, Action<string>? remove)
    {
        ListenByUid("changed_player", update);
        ListenText("removed_player", remove);
    }

    public void SetPlayerInfoListener(Action<Wolf.PlayerInfo>? update, Action<string>? remove)
    {
        ListenByUid("changed_player_info", update);
        ListenText("removed_player_info", remove);
    }

    public void SetPlayerActionListener(Action<Wolf.PlayerAction>? changed) => ListenByUid("changed_player_action", changed);

    public void SetProfilePicListener(Action<string>? updated) => ListenText("updated_profile_pic", updated);

    public void SetRestartGameListener(Action? restarted) => Listen("restart", restarted == null ? null : _ => restarted());

    public void SetPlayerBucketListener(Action<string, byte[]>? updated) =>
        Listen("updated_player_bucket", updated == null ? null : arguments => updated((string)arguments[0]!, (byte[])arguments[1]!));

    void Listen<T>(string name, Action<T>? action) where T : Wolf.Entity =>
        Listen(name, action == null ? null : arguments => action(Read<T>(arguments[0])));

    void ListenByUid<T>(string name, Action<T>? action) where T : Wolf.OwnedEntity =>
        Listen(name, action == null ? null : arguments => action(Read<T>((string)arguments[0]!, arguments[1])));

    void ListenText(string name, Action<string>? action) =>
        Listen(name, action == null ? null : arguments => action((string)arguments[0]!));

    void Listen(string name, Action<object?[]>? listener)
    {
        if (listener == null)
        {
            listeners.Remove(name);
            Manager?.Off(name);
            return;
        }
        listeners[name] = arguments =>
        {
            LogLine(name, arguments, OnLogCallback, received: true);
            listener(arguments);
        };
        Manager?.On(name, listeners[name]);
    }

    async Task<T?> Download<T>(string name, Func<object?, T?> read) where T : class
    {
        var download = (name, ++downloadNumber);
        downloads.Add(download);
        var answer = await Ask(name, [roomID], timeout);
        downloads.Remove(download);
        if (answer is not [{ } value, ..])
            return null;

        LogLine(name, answer, OnLogDownload);
        try
        {
            return read(value);
        }
        catch (Exception e) when (e is JsonException or InvalidCastException)
        {
            LogError($"[WolfSocket] {name}: {e.Message}");
            return null;
        }
    }

    /// <summary>One player's damaged record must not keep the others out.</summary>
    List<T> ReadByUid<T>(object? value) where T : Wolf.OwnedEntity
    {
        List<T> records = [];
        foreach (var (uid, record) in (WireMap)value!)
        {
            try
            {
                records.Add(Read<T>(uid, record));
            }
            catch (JsonException e)
            {
                LogError($"[WolfSocket] {uid}: {e.Message}");
            }
        }
        return records;
    }

    static T Read<T>(string uid, object? value) where T : Wolf.OwnedEntity
    {
        var record = Read<T>(value);
        record.uid = uid;
        return record;
    }

    static T Read<T>(object? value) where T : Wolf.Entity
    {
        var record = Json.FromWire<T>(value) ?? throw new JsonException("The record is missing.");
        record.PutRight();
        return record;
    }
}
