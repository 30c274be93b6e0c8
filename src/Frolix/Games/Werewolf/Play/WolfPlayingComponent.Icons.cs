using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>What the seats show in each phase, and what a tap on one does.</summary>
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
            foreach (var (tile, info) in d_players.ToArray())
                EnterIconState(tile, info);
        UpdateDead();
        UpdateIconState();
    }

    void EnterIconState(WolfPlayingItem tile, PlayerInfo info)
    {
        if (iconState != IconState.day_end)
            tile.Reset();
        tile.SetKilled(IsShownDead(info), play: iconState != IconState.init);
        switch (iconState)
        {
            case IconState.night_gargoyle when !room.settings.b_hideGargoyleSeeWolf && Helper.IsWolf(info.job):
                tile.SetJob(JobID.bad);
                break;
            case IconState.night_wolf or IconState.night_wolf_lady when Helper.IsWolf(info.job):
                tile.SetJob(info.job);
                break;
            case IconState.end:
                tile.SetJob(info.job, named: true);
                tile.KeepsColour = true;
                break;
            case IconState.day_speak or IconState.day_resolve_speak:
                tile.IsSpeaking = tile.pid == status.pid;
                break;
            case IconState.day_vote_end:
                ShowVotes(tile, info, PlayerActionID.day_vote);
                break;
            case IconState.day_resolve_end:
                ShowVotes(tile, info, PlayerActionID.resolve_vote);
                break;
        }
    }

    /// <summary>Deaths are seen when they have been told.</summary>
    bool IsShownDead(PlayerInfo info) => iconState switch
    {
        IconState.night_wolf_lady => info.is_dead || info.uid == room.RoomEventTarget(EventID.wolf_kill, -1),
        IconState.night_witch => info.is_dead || info.uid == Victim,
        _ => info.is_dead && !BeingTold.Contains(info.uid),
    };

    /// <summary>Whose death everybody is only being told, from the moment in which the rules know of it.</summary>
    static string[] BeingTold => status.state switch
    {
        StateID.night_end => Uids(room.RoomEventTarget(EventID.night_end, status.day)),
        StateID.day_start => Uids(room.RoomEventTarget(EventID.night_end, status.day - 1)),
        _ => VotedOut,
    };

    /// <summary>Whom the vote that has just ended kills; they vote and can be seen until it has been told.</summary>
    static string[] VotedOut
    {
        get
        {
            if (status is not { state: StateID.day or StateID.day_resolve, state_ended: true })
                return [];
            return status.trigger?.next is { id: EventID.day_kill or EventID.resolve_kill } kill ? Uids(kill.target) : [];
        }
    }

    /// <summary>The light goes out at the seat of somebody whose death is being told.</summary>
    void Fall(string uid, bool late)
    {
        if (!late)
            PlayEffect("card_push");
        d_players.FirstOrDefault(player => player.Info.uid == uid).Tile?.SetKilled(true, play: !late);
    }

    void ShowVotes(WolfPlayingItem tile, PlayerInfo info, PlayerActionID vote)
    {
        if (room.PlayerAction(info.uid) is { } action && action.id == vote && HasVote(info.uid))
            tile.ShowVote(action.target is { Length: > 0 } target ? Face(target) : null);
        tile.Votes = room.d_playerActions.Values.Count(other =>
            other.id == vote && other.target == info.uid && HasVote(other.uid));

        static bool HasVote(string uid) => !room.PlayerInfo(uid).is_dead || VotedOut.Contains(uid);
    }

    /// <summary>Follows what the players do; runs on every change of the room.</summary>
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
                foreach (var (tile, info) in d_players)
                {
                    tile.IsDone = room.PlayerAction(info.uid) is { id: PlayerActionID.wolf_vote, confirmed: true };
                    tile.IsChosen = IsOwnVote(PlayerActionID.wolf_vote, info.uid);
                }
                break;
            case IconState.day_speak:
                StopDraw();
                var order = Seats(status.target);
                var at = Math.Max(0, order.IndexOf(status.pid));
                foreach (var (tile, info) in d_players)
                {
                    tile.SetKilled(IsShownDead(info), play: true);
                    tile.IsSpeaking = tile.pid == status.pid;
                    var place = order.IndexOf(tile.pid);
                    tile.IsDone = place >= 0 && place < at;
                }
                break;
            case IconState.day_vote:
                FollowVote(PlayerActionID.day_vote);
                break;
            case IconState.day_resolve_speak:
                foreach (var (tile, _) in d_players)
                {
                    tile.IsSpeaking = tile.pid == status.pid;
                    tile.Enabled = rules.RoomTargets().Contains(tile.pid);
                }
                break;
            case IconState.day_resolve:
                foreach (var (tile, _) in d_players)
                    tile.Enabled = rules.RoomTargets().Contains(tile.pid);
                FollowVote(PlayerActionID.resolve_vote);
                break;
            case IconState.choose_seat:
                OfferSeats();
                break;
        }
    }

    static bool IsOwnVote(PlayerActionID vote, string uid) =>
        room.PlayerAction(room.self_uid) is { } own && own.id == vote && own.target == uid;

    /// <summary>Who has voted can't do so again.</summary>
    void FollowVote(PlayerActionID vote)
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
            lamps.Show([.. d_players.Where(player => MayVote(player.Info)).Select(player => player.Tile.IsDone)]);
        foreach (var (tile, info) in d_players)
            tile.IsChosen = IsOwnVote(vote, info.uid);

        bool MayVote(PlayerInfo info) =>
            !info.is_dead && (vote == PlayerActionID.day_vote || !rules.RoomTargets().Contains(info.pid));
    }

    void ShowDone(PlayerActionID id)
    {
        foreach (var (tile, info) in d_players)
            tile.IsDone = room.PlayerAction(info.uid) is { } action && action.id == id && action.day == status.day;
    }

    static List<int> Seats(string? target) =>
        [.. (target ?? "").Split(',').Select(part => int.TryParse(part, out var pid) ? pid : -1)];

    // ---- taps

    /// <summary>Lets the player choose a seat.</summary>
    /// <param name="callback">Gets the player in it.</param>
    /// <param name="name">What a tap does, by its key.</param>
    /// <param name="check">Who can be chosen.</param>
    void SetIconCallback(string name, Func<PlayerInfo, bool> check, Action<PlayerInfo> callback)
    {
        foreach (var (tile, info) in d_players)
        {
            var uid = info.uid;
            if (check(info))
                tile.SetCallback(() => callback(room.PlayerInfo(uid)), name);
            else
                tile.SetCallback(null);
        }
    }

    void ClearIconCallbacks()
    {
        foreach (var tile in d_players_idx.Values)
            tile.SetCallback(null);
    }
}
