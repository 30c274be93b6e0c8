using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The moderator of a moderated game, who is also the host. If the moderator is absent, another player is the host
/// until the moderator returns. If the moderator doesn't return, the new host is asked to take over.
/// After a "no", the next player becomes the host and is asked. This way, only players who agree can see all roles.
/// </summary>
partial class WolfRules
{
    /// <summary>Whether a player leads the game at the table and has no role.</summary>
    public bool IsModerated => settings.b_simple || settings.game == Wolf.GameID.wolf_simple;

    /// <summary>
    /// The user id of the chosen moderator, even if another player is the host now.
    /// If no moderator has been chosen, the host.
    /// </summary>
    string? Moderator => room.d_players.ContainsKey(roomStatus.main_host ?? "") ? roomStatus.main_host : roomStatus.host;

    /// <summary>
    /// Whether the player on this device is the moderator. A host who only stands in for the moderator isn't.
    /// </summary>
    public bool IsModerator => IsModerated && roomStatus.main_host == room.self_uid;

    bool IsModeratorAway => room.IsAbsent(roomStatus.main_host ?? "");

    bool IsInSettings => roomStatus.status == Wolf.StatusID.setting;

    /// <summary>
    /// Whether the game or its settings can't continue, because the moderator has left or has been absent for too long.
    /// </summary>
    public bool LacksModerator =>
        IsModerated
        && (IsInSettings || roomStatus.state == Wolf.StateID.simple)
        && IsModeratorAway
        && (room.Player(roomStatus.main_host).left || room.StateFinished);

    /// <summary>The user ids of players who don't want to take over from the absent moderator.</summary>
    string[] PlayersWhoDeclined => (roomStatus.target ?? "").Split(',');

    /// <summary>
    /// The user id of the player to ask next. Null if no player is left. Players without a role are first,
    /// because they lose nothing. Then comes the current host, so that the room doesn't need a new one.
    /// </summary>
    public string? ModeratorCandidate =>
        room.d_players.Keys
            .Where(uid => !room.IsAbsent(uid) && !PlayersWhoDeclined.Contains(uid))
            .OrderBy(room.d_playerInfos.ContainsKey)
            .ThenBy(uid => uid != room.self_uid)
            .FirstOrDefault();

    /// <summary>Whether the player on this device is being asked to take over as moderator.</summary>
    public bool IsAskedToTakeOver => room.isHost && LacksModerator && ModeratorCandidate == room.self_uid;

    /// <summary>Saves the player's answer. No player is asked twice before the moderator returns.</summary>
    public void AnswerTakeOver(bool agrees)
    {
        if (agrees)
            roomStatus.main_host = room.self_uid;
        else
            roomStatus.target = string.Join(',', [.. PlayersWhoDeclined, room.self_uid]);
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>
    /// Makes the moderator the host again, or the next player who can be asked to take over.
    /// Must be called after every change of the room.
    /// </summary>
    public void PassRoomToModerator()
    {
        if (!room.isHost || !IsModerated || room.selfPlayer.left)
            return;
        // The rules don't run in the settings, so the time to wait is updated here.
        if (IsInSettings)
            UpdateModeratorTimeout();
        if (IsModerator)
            return;
        if (!IsModeratorAway)
        {
            // A player may have declined because the moderator was about to return. The next time, they are asked again.
            if (!string.IsNullOrEmpty(roomStatus.target))
            {
                roomStatus.target = null;
                room.UploadRoomStatus(roomStatus);
            }
            room.TransferHost(roomStatus.main_host!);
        }
        else if (LacksModerator && ModeratorCandidate is { } candidate)
        {
            if (candidate != room.self_uid)
                room.TransferHost(candidate);
        }
        else if (LacksModerator && IsInSettings)
        {
            // No player wants to moderate, so the host chooses a moderator in the lobby again.
            roomStatus.selectedMC = false;
            room.BackFromSettings();
        }
        else if (roomStatus.status is not (Wolf.StatusID.playing or Wolf.StatusID.setting)
            && roomStatus.selectedMC
            && room.Player(roomStatus.main_host).left)
        {
            // Before a game there are no secret roles, so the host can take over without a question.
            roomStatus.main_host = room.self_uid;
            room.UploadRoomStatus(roomStatus);
        }
    }

    /// <summary>
    /// Starts the time to wait for an absent moderator, and stops it when the moderator returns.
    /// A change of the host doesn't start it again.
    /// </summary>
    void UpdateModeratorTimeout()
    {
        if (IsModeratorAway == room.StateExpired)
            return;
        if (IsModeratorAway)
        {
            ExpireStateIn(AbsentTimeout);
            return;
        }
        roomStatus.state_end = 0;
        room.UploadRoomStatus(roomStatus);
    }
}
