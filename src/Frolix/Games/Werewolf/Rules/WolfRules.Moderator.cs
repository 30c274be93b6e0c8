using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Who runs a moderated game. That player has the room, and gets it back from whoever stood in for them.
/// When they are gone for good, the stand-in is asked to take over the table, and with a "no" the room
/// goes on to the next one: nobody sees all roles who hasn't agreed.
/// </summary>
partial class WolfRules
{
    /// <summary>The host runs the game at the table and has no role.</summary>
    public bool IsModerated => settings.b_simple || settings.game == Wolf.GameID.wolf_simple;

    /// <summary>Who was chosen, also while somebody else has the room; until then whoever has it.</summary>
    string? Moderator => room.d_players.ContainsKey(roomStatus.main_host ?? "") ? roomStatus.main_host : roomStatus.host;

    /// <summary>Moderates at this device. Whoever only has the room while the moderator is away doesn't.</summary>
    public bool IsModerator => IsModerated && roomStatus.main_host == room.self_uid;

    bool IsModeratorAway => room.IsAbsent(roomStatus.main_host ?? "");

    bool IsInSettings => roomStatus.status == Wolf.StatusID.setting;

    /// <summary>The game, or its beginning, stands still: its moderator has left, or has been away for too long.</summary>
    public bool LacksModerator =>
        IsModerated
        && (IsInSettings || roomStatus.state == Wolf.StateID.simple)
        && IsModeratorAway
        && (room.Player(roomStatus.main_host).left || room.StateFinished);

    /// <summary>Those who don't want to moderate this game.</summary>
    string[] PlayersWhoDeclined => (roomStatus.target ?? "").Split(',');

    /// <summary>
    /// Who is asked next; null when nobody is left. Without a role one has nothing to lose,
    /// and the room moves only when it must.
    /// </summary>
    public string? ModeratorCandidate =>
        room.d_players.Keys
            .Where(uid => !room.IsAbsent(uid) && !PlayersWhoDeclined.Contains(uid))
            .OrderBy(room.d_playerInfos.ContainsKey)
            .ThenBy(uid => uid != room.self_uid)
            .FirstOrDefault();

    /// <summary>This player is to say whether to take over the table.</summary>
    public bool IsAskedToTakeOver => room.isHost && LacksModerator && ModeratorCandidate == room.self_uid;

    /// <summary>The answer to that; nobody is asked twice in a game.</summary>
    public void AnswerTakeOver(bool agrees)
    {
        if (agrees)
            roomStatus.main_host = room.self_uid;
        else
            roomStatus.target = string.Join(',', [.. PlayersWhoDeclined, room.self_uid]);
        room.UploadRoomStatus(roomStatus);
    }

    /// <summary>For every change of the room: whoever has it without being the moderator gives it to whom it belongs.</summary>
    public void PassRoomToModerator()
    {
        if (!room.isHost || !IsModerated || room.selfPlayer.left)
            return;
        // No rules run there to do it.
        if (IsInSettings)
            UpdateModeratorTimeout();
        if (IsModerator)
            return;
        if (!IsModeratorAway)
        {
            room.TransferHost(roomStatus.main_host!);
        }
        else if (LacksModerator && ModeratorCandidate is { } candidate)
        {
            if (candidate != room.self_uid)
                room.TransferHost(candidate);
        }
        else if (LacksModerator && IsInSettings)
        {
            // Nobody wants to: in the lobby somebody is chosen.
            roomStatus.selectedMC = false;
            room.BackFromSettings();
        }
        else if (roomStatus.status is not (Wolf.StatusID.playing or Wolf.StatusID.setting)
            && roomStatus.selectedMC
            && room.Player(roomStatus.main_host).left)
        {
            // Before a game nobody has secrets to lose.
            roomStatus.main_host = room.self_uid;
            room.UploadRoomStatus(roomStatus);
        }
    }

    /// <summary>The others wait for half a minute from when the moderator dropped out, whoever has the room meanwhile.</summary>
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
