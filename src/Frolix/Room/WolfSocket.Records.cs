using System.Text.Json;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Sends and receives records as events of the server.</summary>
partial class WolfSocket
{
    // The downloads return null if the server doesn't respond.

    public Task<Wolf.Settings?> DownloadSettings() => Download("download_settings", Read<Wolf.Settings>);

    public Task<Wolf.RoomStatus?> DownloadRoomStatus() => Download("download_status", Read<Wolf.RoomStatus>);

    /// <summary>Downloads only the part of the status that every version can read.</summary>
    public Task<Wolf.RoomVersion?> DownloadVersion() => Download("download_status", Read<Wolf.RoomVersion>);

    public Task<List<Wolf.Player>?> DownloadPlayers() => Download("download_players", ReadByUid<Wolf.Player>);

    public Task<List<Wolf.PlayerInfo>?> DownloadPlayerInfos() => Download("download_player_infos", ReadByUid<Wolf.PlayerInfo>);

    public Task<List<Wolf.PlayerAction>?> DownloadPlayerActions() => Download("download_player_actions", ReadByUid<Wolf.PlayerAction>);

    public Task<List<Wolf.RoomEvent>?> DownloadRoomEventList() => Download("download_events", Json.FromWire<List<Wolf.RoomEvent>>);

    /// <summary>The keys of the boards that contain drawings.</summary>
    public Task<List<string>?> GetPlayerBinaryListKeys() => Download("shared_binaries_list", Json.FromWire<List<string>>);

    public void UploadSettings(Wolf.Settings settings) => Emit("upload_settings", Json.ToWire(settings));

    public void UploadRoomStatus(Wolf.RoomStatus status) => Emit("upload_status", Json.ToWire(status));

    public void UploadPlayer(Wolf.Player player) => Emit("upload_player", player.uid, Json.ToWire(player));

    public void UploadPlayerInfo(Wolf.PlayerInfo info) => Emit("upload_player_info", info.uid, Json.ToWire(info));

    public void UploadRoomEvent(Wolf.RoomEvent roomEvent) => Emit("upload_event", Json.ToWire(roomEvent));

    public void UploadPlayerEvent(Wolf.PlayerEvent playerEvent) => Emit("upload_player_event", Json.ToWire(playerEvent));

    /// <param name="onDone">Called when the server has stored the action.</param>
    public void UploadPlayerAction(Wolf.PlayerAction action, Action? onDone = null)
    {
        if (onDone == null)
        {
            Emit("upload_player_action", action.uid, Json.ToWire(action));
        }
        else
        {
            Emit<string>("upload_player_action_callback", response =>
            {
                if (response == "success")
                    onDone();
            }, action.uid, Json.ToWire(action));
        }
    }

    /// <param name="onRefused">Called if the server has no memory left for the drawing.</param>
    public void UploadPlayerBucket(string key, byte[] bytes, Action onRefused) =>
        Emit<string>("upload_player_bucket", response =>
        {
            if (response == "failed")
                onRefused();
        }, key, bytes);

    public void UpdateProfilePic(string uid) => Emit("updated_profile_pic", uid);

    public void RestartGame() => Emit("restart");

    public void RemoveDisconnected() => Emit("remove_disconnected");

    // Each listener replaces the earlier one, and is kept for later connections. Null removes it.

    public void SetConnectedListener(Action? action) => _connected = action;

    public void SetDisconnectedListener(Action? action) => _disconnected = action;

    public void SetSettingsListener(Action<Wolf.Settings>? onChanged) => Listen("changed_settings", onChanged);

    public void SetRoomStatusListener(Action<Wolf.RoomStatus>? onChanged) => Listen("changed_status", onChanged);

    public void SetRoomEventListener(Action<Wolf.RoomEvent>? onAdded) => Listen("added_event", onAdded);

    public void SetPlayerEventListener(Action<Wolf.PlayerEvent>? onAdded) => Listen("added_player_event", onAdded);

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

    public void SetPlayerActionListener(Action<Wolf.PlayerAction>? onChanged) => ListenByUid("changed_player_action", onChanged);

    public void SetProfilePicListener(Action<string>? onUpdated) => ListenText("updated_profile_pic", onUpdated);

    public void SetRestartGameListener(Action? onRestarted) => Listen("restart", onRestarted == null ? null : _ => onRestarted());

    public void SetPlayerBucketListener(Action<string, byte[]>? onUpdated) =>
        Listen("updated_player_bucket", onUpdated == null
            ? null
            : arguments => onUpdated((string)arguments[0]!, (byte[])arguments[1]!));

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
        var response = await Request(name, [roomID], timeout);
        downloads.Remove(download);
        if (response is not [{ } value, ..])
            return null;

        LogLine(name, response, OnLogDownload);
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

    /// <summary>Skips damaged records, so that one player's record can't keep all others from joining.</summary>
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
        record.CorrectValues();
        return record;
    }
}
