namespace Frolix.Room;

/// <summary>Values for all screens. Nothing here changes the room.</summary>
partial class SharedRoom
{
    /// <summary>The room's code; empty after leaving.</summary>
    public string ID => socket.roomID;

    public bool connected => socket.IsConnected;

    public string self_uid => app.UID;

    public string self_player_name => app.ProfileName;

    /// <summary>This player's record. If the room has none, a temporary one from the user's profile.</summary>
    public Wolf.Player selfPlayer => d_players.GetValueOrDefault(self_uid) ?? createSelfPlayerFromScratch();

    /// <summary>The number of players who take part in the game.</summary>
    public int playerCount => d_players.Values.Count(player => !player.left);

    public bool HasLeft() => socket.HasLeft() || !isSetUp;

    public Wolf.Player createSelfPlayerFromScratch() => new()
    {
        uid = self_uid,
        name = self_player_name,
        profile_type = app.ProfilePicType,
        profile_icon = app.ProfilePicType is 1 or -1 ? "" : app.ProfilePicIconID,
        photo = app.PhotoAt(server),
    };

    /// <summary>The player's record. For an unknown player, a temporary one that is marked as left.</summary>
    public Wolf.Player Player(string? uid) => d_players.GetValueOrDefault(uid ?? "") ?? new() { left = true };

    /// <summary>The host's record; null if the room has none.</summary>
    public Wolf.Player? Host() => d_players.GetValueOrDefault(roomStatus.host ?? "");

    public List<Wolf.Player> ActivePlayers() => [.. d_players.Values.Where(player => !player.left)];
}
