using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>
/// The screen on which the players describe their words and vote.
/// After each vote it shows the result until the player continues, even if the others have already gone on.
/// </summary>
sealed partial class CoverOnline_PlayingComponent : RoomScreen, IPlayingScreen
{
    readonly Dictionary<string, CoverOnline_Playing_Item> d_players = [];

    /// <summary>The number of the game that is shown. -1 before the first game.</summary>
    int round = -1;

    /// <summary>
    /// Whether the game is over.
    /// The player may still have to see the end, even if the room is already back in the lobby.
    /// </summary>
    bool hasEnded;

    /// <summary>The last random speaker whose choice was animated for this player.</summary>
    (string Room, int Round, int Day, string? Speaker) lastSpeaker;

    /// <summary>
    /// The last vote result that this player has seen, or that was already known when the player joined.
    /// Once the player has gone on, it isn't shown again.
    /// </summary>
    (string Room, int Round, int? Day, Wolf.EventID? ID) lastOutcome;

    /// <summary>
    /// The room, the call for actions and the state for which the last vote was sent.
    /// Empty if the vote may have been lost with the connection.
    /// </summary>
    (string Room, int Call, Wolf.StateID State) sentVote;

    static CoverOnline_GetCardComponent OwnCardLayer => user.menu.Layer<CoverOnline_GetCardComponent>();

    static CoverOnlineRules rules => new(room);

    /// <summary>Whether the final result covers this screen.</summary>
    static bool IsAtResult => user.menu.HasView(UIView.Cover_Online_Result);

    /// <summary>
    /// The tile of the player on this device.
    /// It keeps the player's role while the room is in its lobby. Null for a player who joined later.
    /// </summary>
    CoverOnline_Playing_Item? OwnTile => d_players.GetValueOrDefault(room.self_uid);

    bool HasVoted =>
        room.selfPlayerAction is var action && action.id == rules.VoteID && action.param_int == room.roomStatus.day
        || sentVote == (room.ID, room.roomStatus.call, room.roomStatus.state);

    protected override bool AcceptsStatus(Wolf.StatusID status) =>
        status is Wolf.StatusID.playing or Wolf.StatusID.spy_end || hasEnded && status == Wolf.StatusID.waiting;

    protected override bool IsResult => hasEnded;

    protected override bool IsFullyLoaded => hasEnded;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerActionsChanged += WhenOpen(Redraw);
    }

    public void Init(bool showcard)
    {
        grid_players.Clear();
        d_players.Clear();
        voteCountAnimation.Stop();
        confetti.Stop();

        round = room.roomStatus.round;
        result = null;
        hasEnded = false;
        isCounting = false;
        sentVote = default;
        lastOutcome = OutcomeKey(room.roomStatus.trigger);

        go_exit.Active = go_confirm.Active = false;
        ShowPhase();
        go_card.Active = showcard && btn_card.Active;
        if (showcard)
            OwnCardLayer.Reset();
    }

    /// <summary>
    /// Called for example when a player joins, leaves or votes.
    /// Doesn't show who is out, because the votes are counted first.
    /// </summary>
    protected override void Redraw()
    {
        if (room.d_playerInfos.Count == 0)
            return;
        UpdatePlayers();
        UpdateControls();
    }

    /// <summary>Called even if the player has just returned to the room, which may be playing another game by then.</summary>
    protected override void OnStatusChanged()
    {
        var status = room.roomStatus;
        if (!AcceptsStatus(status.status))
        {
            base.OnStatusChanged();
            return;
        }
        if (status.status == Wolf.StatusID.waiting || status.status == Wolf.StatusID.spy_end && IsAtResult)
            return;

        if (status.round != round)
        {
            user.menu.Refresh();
            if (!IsOpen)
                return;
            Init(showcard: true);
        }

        if (status.status == Wolf.StatusID.spy_end && !hasEnded)
        {
            hasEnded = true;
            user.menu.Screen<CoverOnline_ResultComponent>(UIView.Cover_Online_Result).Init();
        }

        var isNew = lastOutcome != OutcomeKey(status.trigger);
        if ((isNew || result != null)
            && status.trigger is { } trigger
            && trigger.id is Wolf.EventID.spy_kill or Wolf.EventID.spy_resolve
                or Wolf.EventID.spy_resolve_tie or Wolf.EventID.spy_resolve_kill)
        {
            // A player who returns later only reads the result, because the others are already talking again.
            ShowResult(trigger, animate: isNew && room.TimeElasped_s < CountingTime);
        }
        else
        {
            ShowPhase();
            GoToEnd();
        }
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        GoToEnd();
    }

    /// <summary>Goes straight to the final result if the game is over and no vote result is shown.</summary>
    void GoToEnd()
    {
        if (hasFinishedShowing && room.roomStatus.state == Wolf.StateID.spy_end && result == null)
            Next();
    }

    protected override void OnDisconnected()
    {
        sentVote = default;
        base.OnDisconnected();
    }

    protected override void Sleep(bool isAsleep)
    {
        sentVote = default;
        base.Sleep(isAsleep);
    }

    // ---- the table

    void UpdatePlayers()
    {
        foreach (var uid in d_players.Keys.Except(room.d_playerInfos.Keys).ToArray())
        {
            d_players.Remove(uid, out var tile);
            tile!.Destroy();
        }

        foreach (var info in room.d_playerInfos.Values)
        {
            if (!d_players.TryGetValue(info.uid, out var tile))
            {
                tile = new CoverOnline_Playing_Item(info.uid) { Tapped = () => AskToConfirm(info.uid) };
                d_players[info.uid] = tile;
                grid_players.Add(tile);
                tile.Name = info.uid;
                tile.IsMe = info.uid == room.self_uid;
            }
            tile.job = info.job;
            tile.IsDead = info.is_dead;
            // A player who has left the room keeps their name and picture.
            if (room.d_players.TryGetValue(info.uid, out var player))
                tile.SetProfileAuto(player);
            tile.SetMark(result == null && rules.HasActed(info.uid), !info.is_dead && room.IsAbsent(info.uid));
        }
    }

    /// <summary>Shows the room's current state.</summary>
    void ShowPhase()
    {
        voteCountAnimation.Stop();
        confetti.Stop();
        result = null;
        isCounting = false;
        // Without a connection to the room, the table stays as it is.
        if (room.d_playerInfos.Count == 0)
            return;

        UpdatePlayers();
        var status = room.roomStatus;
        var tied = status.state == Wolf.StateID.spy_resolve ? TiedPlayers : null;
        foreach (var tile in d_players.Values)
        {
            tile.HideVotes();
            tile.Reveal(room.PlayerInfo(tile.uid).is_dead);
            tile.EnableBlk(tied?.Contains(tile.uid) == false);
        }

        if (tied != null)
            phase.ShowPlayers("Cover_Online_Playing_resolving", tied.Select(FaceOf));
        else if (status.state == Wolf.StateID.spy_choose_card)
            phase.ShowWaiting("Cover_Online_Playing_waiting");
        else if (room.d_playerInfos.ContainsKey(status.target ?? ""))
            ShowSpeaker(status.target!);
        else
            phase.ShowWaiting("CoverOnline_Playing_vote");
        UpdateControls();
    }

    void ShowSpeaker(string speaker)
    {
        var currentSpeaker = (room.ID, room.roomStatus.round, room.roomStatus.day, speaker);
        phase.ShowSpeaker(
            FaceOf(speaker),
            currentSpeaker == lastSpeaker ? [] : [.. room.Alive().Select(info => FaceOf(info.uid))]);
        lastSpeaker = currentSpeaker;
    }

    /// <summary>The tiles keep the faces while the connection is lost.</summary>
    PlayerFace FaceOf(string uid) => d_players.GetValueOrDefault(uid)?.Face ?? room.Player(uid).Face();

    /// <summary>The players in the run-off. The status lists their seats, which count from 0.</summary>
    static string[] TiedPlayers =>
    [
        .. (room.roomStatus.target ?? "").Split(',')
            .Where(seat => seat.Length > 0)
            .Select(seat => room.d_playerInfos.Values.FirstOrDefault(info => $"{info.pid}" == seat)?.uid ?? ""),
    ];

    // ---- the player's own vote and card

    bool CanVoteFor(string uid)
    {
        if (result != null || HasVoted || !room.IsAlive(room.self_uid) || !room.IsAlive(uid))
            return false;
        var state = room.roomStatus.state;
        return state == Wolf.StateID.spy_vote || state == Wolf.StateID.spy_resolve && TiedPlayers.Contains(uid);
    }

    void AskToConfirm(string uid)
    {
        if (!CanVoteFor(uid))
            return;
        candidate = uid;
        go_confirm.Label.Key = uid == room.self_uid ? "CoverOnline_Playing_vote_self" : "CoverOnline_Playing_vote_confirm";
        go_confirm.Arguments = [FaceOf(uid)];
        go_confirm.Active = true;
    }

    string candidate = "";

    /// <summary>Does nothing if the room has gone on while the player was thinking.</summary>
    void SendVote()
    {
        if (!CanVoteFor(candidate))
            return;
        sentVote = (room.ID, room.roomStatus.call, room.roomStatus.state);
        room.SetSelfPlayerAction(new Wolf.PlayerAction { id = rules.VoteID, target = candidate, param_int = room.roomStatus.day });
        UpdateControls();
    }

    void OpenCard()
    {
        if (OwnTile is not { } tile)
            return;
        go_card.Active = false;
        OwnCardLayer.FlipShowFast(btn_card, CoverOnline.WordOf(CoverOnline.RoleOf(tile.job)));
        OwnCardLayer.Closed = () => OwnCardLayer.FlipHide(btn_card, 0);
    }
}
