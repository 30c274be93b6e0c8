using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>The marks at the seats in each phase, and the effect of a tap on a seat.</summary>
partial class WolfPlayingComponent
{
    enum IconState
    {
        none, init, normal, day_start, night_cupid_confirm, night_gargoyle, night_wolf, night_wolf_lady, night_witch,
        day_speak, day_vote, day_vote_end, day_resolve_speak, day_resolve, day_resolve_end, hunter, wolf_king, day_end, end, choose_seat,
    }

    IconState iconState;

    void SetIconState(IconState next)
    {
        iconState = next;
        StopDraw();
        if (next != IconState.choose_seat)
            foreach (var (seat, info) in d_players.ToArray())
                EnterIconState(seat, info);
        UpdateDead();
        UpdateIconState();
    }

    void EnterIconState(WolfPlayingItem seat, PlayerInfo info)
    {
        if (iconState != IconState.day_end)
            seat.Reset();
        seat.SetKilled(IsShownDead(info), play: iconState != IconState.init);
        switch (iconState)
        {
            case IconState.night_gargoyle when !room.settings.b_hideGargoyleSeeWolf && Helper.IsWolf(info.job):
                seat.SetJob(JobID.bad);
                break;
            case IconState.night_wolf or IconState.night_wolf_lady when Helper.IsWolf(info.job):
                seat.SetJob(info.job);
                break;
            case IconState.end:
                seat.SetJob(info.job, hasRoleName: true);
                seat.KeepsColour = true;
                break;
            case IconState.day_speak or IconState.day_resolve_speak:
                seat.IsSpeaking = seat.pid == status.pid;
                break;
            case IconState.day_vote_end:
                ShowVotes(seat, info, PlayerActionID.day_vote);
                break;
            case IconState.day_resolve_end:
                ShowVotes(seat, info, PlayerActionID.resolve_vote);
                break;
        }
    }

    /// <summary>
    /// Whether the seat shows the player as dead.
    /// A death is shown only when it is announced. In their turns, the wolf lady and the witch already see the victim.
    /// </summary>
    bool IsShownDead(PlayerInfo info) => iconState switch
    {
        IconState.night_wolf_lady => info.is_dead || info.uid == room.RoomEventTarget(EventID.wolf_kill, -1),
        IconState.night_witch => info.is_dead || info.uid == Victim,
        _ => info.is_dead && !DeathsBeingAnnounced.Contains(info.uid),
    };

    /// <summary>The user ids of players whose death is being announced now. In the rules, they are already dead.</summary>
    static string[] DeathsBeingAnnounced => status.state switch
    {
        StateID.night_end => SplitUids(room.RoomEventTarget(EventID.night_end, status.day)),
        StateID.day_start => SplitUids(room.RoomEventTarget(EventID.night_end, status.day - 1)),
        _ => VotedOut,
    };

    /// <summary>
    /// The user ids of the players who die by the vote that has just ended.
    /// Until the result is announced, they look alive, and their votes are shown.
    /// </summary>
    static string[] VotedOut
    {
        get
        {
            if (status is not { state: StateID.day or StateID.day_resolve, state_ended: true })
                return [];
            return status.trigger?.next is { id: EventID.day_kill or EventID.resolve_kill } kill ? SplitUids(kill.target) : [];
        }
    }

    /// <summary>Shows at the seat that the player has died, when the death is announced.</summary>
    void ShowDeathAtSeat(string uid, bool late)
    {
        if (!late)
            PlayEffect("card_push");
        d_players.FirstOrDefault(player => player.Info.uid == uid).Seat?.SetKilled(true, play: !late);
    }

    void ShowVotes(WolfPlayingItem seat, PlayerInfo info, PlayerActionID vote)
    {
        if (room.PlayerAction(info.uid) is { } action && action.id == vote && HasVote(info.uid))
            seat.ShowVote(action.target is { Length: > 0 } target ? Face(target) : null);
        seat.Votes = room.d_playerActions.Values.Count(other =>
            other.id == vote && other.target == info.uid && HasVote(other.uid));

        static bool HasVote(string uid) => !room.PlayerInfo(uid).is_dead || VotedOut.Contains(uid);
    }

    /// <summary>Updates the seats after every change of the room.</summary>
    void UpdateIconState()
    {
        switch (iconState)
        {
            case IconState.night_cupid_confirm:
                ShowDone(PlayerActionID.cupid_confirm);
                if (HasActed(PlayerActionID.cupid_confirm))
                    desc.HideButtons();
                break;
            case IconState.night_wolf:
                foreach (var (seat, info) in d_players)
                {
                    seat.IsDone = room.PlayerAction(info.uid) is { id: PlayerActionID.wolf_vote, confirmed: true };
                    seat.IsChosen = IsOwnVote(PlayerActionID.wolf_vote, info.uid);
                }
                break;
            case IconState.day_speak:
                StopDraw();
                var order = ParseSeats(status.target);
                var speakerIndex = Math.Max(0, order.IndexOf(status.pid));
                foreach (var (seat, info) in d_players)
                {
                    seat.SetKilled(IsShownDead(info), play: true);
                    seat.IsSpeaking = seat.pid == status.pid;
                    var index = order.IndexOf(seat.pid);
                    seat.IsDone = index >= 0 && index < speakerIndex;
                }
                break;
            case IconState.day_vote:
                UpdateVote(PlayerActionID.day_vote);
                break;
            case IconState.day_resolve_speak:
                foreach (var (seat, _) in d_players)
                {
                    seat.IsSpeaking = seat.pid == status.pid;
                    seat.Enabled = rules.RoomTargets().Contains(seat.pid);
                }
                break;
            case IconState.day_resolve:
                foreach (var (seat, _) in d_players)
                    seat.Enabled = rules.RoomTargets().Contains(seat.pid);
                UpdateVote(PlayerActionID.resolve_vote);
                break;
            case IconState.choose_seat:
                OfferSeats();
                break;
        }
    }

    static bool IsOwnVote(PlayerActionID vote, string uid) =>
        room.PlayerAction(room.self_uid) is { } own && own.id == vote && own.target == uid;

    /// <summary>Updates the seats during a vote. A player who has voted can't vote again.</summary>
    void UpdateVote(PlayerActionID vote)
    {
        if (room.PlayerAction(room.self_uid) is { confirmed: true } own && own.id == vote && own.day == status.day)
        {
            ClearIconCallbacks();
            desc.HideAuxBtn();
            if (!hasVoted)
            {
                hasVoted = true;
                ComposeSingleLine("wolf_txt_vote_done", lamps = new VoteLamps());
            }
        }

        ShowDone(vote);
        if (lamps is { IsDestroyed: false })
            lamps.Show([.. d_players.Where(player => CanVote(player.Info)).Select(player => player.Seat.IsDone)]);
        foreach (var (seat, info) in d_players)
            seat.IsChosen = IsOwnVote(vote, info.uid);

        bool CanVote(PlayerInfo info) =>
            !info.is_dead && (vote == PlayerActionID.day_vote || !rules.RoomTargets().Contains(info.pid));
    }

    void ShowDone(PlayerActionID id)
    {
        foreach (var (seat, info) in d_players)
            seat.IsDone = room.PlayerAction(info.uid) is { } action && action.id == id && action.day == status.day;
    }

    static List<int> ParseSeats(string? target) =>
        [.. (target ?? "").Split(',').Select(part => int.TryParse(part, out var pid) ? pid : -1)];

    // ---- taps

    /// <summary>Lets the player choose one of the others by a tap on the seat.</summary>
    /// <param name="callback">Called with the chosen player.</param>
    /// <param name="name">Key of the text for the action.</param>
    /// <param name="check">Whether this player can be chosen.</param>
    void SetIconCallback(string name, Func<PlayerInfo, bool> check, Action<PlayerInfo> callback)
    {
        foreach (var (seat, info) in d_players)
        {
            var uid = info.uid;
            if (check(info))
                seat.SetCallback(() => callback(room.PlayerInfo(uid)), name);
            else
                seat.SetCallback(null);
        }
    }

    void ClearIconCallbacks()
    {
        foreach (var seat in d_players_idx.Values)
            seat.SetCallback(null);
    }
}
