using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>How a vote came out, and what is left for those who are out.</summary>
partial class CoverOnline_PlayingComponent
{
    /// <summary>
    /// Seconds after which the screen goes on by itself: for those who only watch, and for those whose vote the others need.
    /// </summary>
    const double Look = 3, LongLook = 30;

    /// <summary>The outcome that is shown, and its votes; null while the game goes on.</summary>
    Wolf.RoomEvent? result;
    IReadOnlyList<Wolf.PlayerAction> result_votes = [];

    /// <summary>The votes are being counted, or a role is about to be told.</summary>
    bool isCounting;

    static (string Room, int Round, int? Day, Wolf.EventID? ID) Outcome(Wolf.RoomEvent? ev) =>
        (room.ID, room.roomStatus.round, ev?.day, ev?.id);

    /// <summary>Who died of it; null after a tie.</summary>
    static Wolf.PlayerInfo? KilledBy(Wolf.RoomEvent ev) => ev.id is Wolf.EventID.spy_kill or Wolf.EventID.spy_resolve_kill
        ? room.d_playerInfos.Values.FirstOrDefault(info => info.is_dead && info.trigger?.id == ev.id && info.trigger.day == ev.day)
        : null;

    /// <param name="animate">Counts the votes one after another.</param>
    void ShowResult(Wolf.RoomEvent ev, bool animate)
    {
        if (isCounting && result?.id == ev.id && result.day == ev.day)
            return;

        result = ev;
        isCounting = true;
        shown = Outcome(ev);
        result_votes = Json.TryRead<List<Wolf.PlayerAction>>(ev.target ?? "", out var read)
            ? [.. read.Where(vote => vote.target != null)]
            : [];
        go_confirm.Active = go_card.Active = false;
        UpdatePlayers();

        var killed = KilledBy(ev);
        foreach (var tile in d_players.Values)
        {
            tile.HideVotes();
            tile.EnableBlk(false);
            tile.Reveal(tile.uid != killed?.uid && room.PlayerInfo(tile.uid).is_dead);
        }

        count.Stop();
        if (animate)
        {
            phase.Wait("CoverOnline_Playing_vote");
            count.Play(result_votes, d_players, ShowLeader, () => Tell(ev, killed, animate));
        }
        else
        {
            VoteCount.Show(result_votes, d_players);
            Tell(ev, killed, animate);
        }
        UpdateControls();
    }

    /// <summary>For samples: shows at once how it came out.</summary>
    internal void SkipCount()
    {
        isCounting = false;
        ShowResult(result!, animate: false);
    }

    void ShowLeader(CoverOnline_Playing_Item tile)
    {
        if (d_players.Values.All(other => other == tile || other.Votes < tile.Votes))
            phase.ShowLeader(Face(tile.uid));
    }

    void Tell(Wolf.RoomEvent ev, Wolf.PlayerInfo? killed, bool animate)
    {
        if (killed != null)
        {
            var role = CoverOnline.RoleOf(killed.job) ?? CoverGame.Role.Normal;
            phase.ShowVerdict(Face(killed.uid), role, animate, () =>
            {
                if (d_players.TryGetValue(killed.uid, out var tile))
                    tile.Reveal(true, slams: true);
                if (role == CoverGame.Role.Normal)
                    Motion.Shake(phase);
                else
                    confetti.Burst();
                AudioSet.playSFX(role == CoverGame.Role.Normal ? "alert" : "correct");
                EndCount();
            });
            return;
        }

        var tie = ev.id == Wolf.EventID.spy_resolve_tie ? "Cover_Online_Playing_tie_again" : "Cover_Online_Playing_tie";
        phase.ShowPlayers(tie, CoverOnlineRules.Leaders(result_votes.Select(vote => vote.target!)).Select(Face));
        AudioSet.playSFX("ding");
        EndCount();
    }

    void EndCount()
    {
        isCounting = false;
        HoldTaps();
        UpdateControls();
        new Sequence(count, unscaled: true).Wait(Own is { IsDead: false } ? LongLook : Look).Call(Next);
    }

    protected override void Stay()
    {
        base.Stay();
        Next();
    }

    /// <summary>From an outcome to whatever the room is at by now.</summary>
    void Next()
    {
        if (!IsOpen || IsAtResult)
            return;
        go_exit.Active = false;
        if (hasEnded)
        {
            user.menu.Follow(UIView.Cover_Online_Playing, UIView.Cover_Online_Result);
            var settings = room.settings;
            user.menu.CountRoomPlay(
                "誰是臥底 online", "play_cover_details",
                ("人數", settings.civs), ("臥底", settings.spies),
                ("白版", settings.whites), ("白版nofirst", settings.b_white_no_first));
        }
        else
        {
            ShowPhase();
        }
    }

    // ---- those who are out

    bool IsOut => Own is { IsDead: true } && !isCounting;

    void UpdateDead()
    {
        var mayLook = JobAds.MayLook;
        btn_ads.Active = IsOut && !mayLook;
        btn_ads_jobs.Active = IsOut && mayLook;
        if (!IsOut)
            ShowAdJobs(false);
    }

    /// <summary>Everybody's role, for as long as the button is held.</summary>
    void ShowAdJobs(bool b)
    {
        foreach (var tile in d_players.Values)
            tile.Peek(b);
    }
}
