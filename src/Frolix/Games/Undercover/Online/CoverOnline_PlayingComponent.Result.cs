using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>The result of a vote, and what players who are out can still do.</summary>
partial class CoverOnline_PlayingComponent
{
    /// <summary>Seconds until the result of a vote closes for players who only watch.</summary>
    const double WatcherResultTime = 3;

    /// <summary>For this many seconds after a vote, the devices count the votes.</summary>
    const float CountingTime = 6;

    /// <summary>The result of a vote that is shown; null while the game goes on.</summary>
    Wolf.RoomEvent? result;
    IReadOnlyList<Wolf.PlayerAction> result_votes = [];

    /// <summary>Whether the votes are being counted, or a role is about to be revealed.</summary>
    bool isCounting;

    static (string Room, int Round, int? Day, Wolf.EventID? ID) OutcomeKey(Wolf.RoomEvent? resultEvent) =>
        (room.ID, room.roomStatus.round, resultEvent?.day, resultEvent?.id);

    /// <summary>The player who was voted out; null after a tie.</summary>
    static Wolf.PlayerInfo? KilledBy(Wolf.RoomEvent resultEvent) =>
        resultEvent.id is Wolf.EventID.spy_kill or Wolf.EventID.spy_resolve_kill
            ? room.d_playerInfos.Values.FirstOrDefault(info =>
                info.is_dead && info.trigger?.id == resultEvent.id && info.trigger.day == resultEvent.day)
            : null;

    /// <summary>Shows the result of a vote. If it is already shown, only updates the players.</summary>
    /// <param name="animate">Whether the votes are counted one after another, with sounds.</param>
    void ShowResult(Wolf.RoomEvent resultEvent, bool animate)
    {
        if (result?.id == resultEvent.id && result.day == resultEvent.day)
        {
            Redraw();
            return;
        }

        result = resultEvent;
        isCounting = true;
        lastOutcome = OutcomeKey(resultEvent);
        result_votes = Json.TryRead<List<Wolf.PlayerAction>>(resultEvent.target ?? "", out var read)
            ? [.. read.Where(vote => vote.target != null)]
            : [];
        go_confirm.Active = go_card.Active = false;
        UpdatePlayers();

        var killed = KilledBy(resultEvent);
        foreach (var tile in d_players.Values)
        {
            tile.HideVotes();
            tile.EnableBlk(false);
            tile.Reveal(tile.uid != killed?.uid && room.PlayerInfo(tile.uid).is_dead);
        }

        voteCountAnimation.Stop();
        if (animate)
        {
            phase.ShowLeaders([]);
            voteCountAnimation.Play(result_votes, d_players, ShowLeaders, () => ShowOutcome(resultEvent, killed, animate));
        }
        else
        {
            VoteCountAnimation.Show(result_votes, d_players);
            ShowOutcome(resultEvent, killed, animate);
        }
        UpdateControls();
    }

    /// <summary>For samples: shows the result without counting the votes.</summary>
    internal void SkipCount()
    {
        var skipped = result!;
        result = null;
        ShowResult(skipped, animate: false);
    }

    void ShowLeaders()
    {
        var mostVotes = d_players.Values.Max(tile => tile.Votes);
        phase.ShowLeaders(d_players.Values.Where(tile => tile.Votes == mostVotes).Select(tile => tile.Face));
    }

    void ShowOutcome(Wolf.RoomEvent resultEvent, Wolf.PlayerInfo? killed, bool animate)
    {
        if (killed != null)
        {
            var role = CoverOnline.RoleOf(killed.job) ?? CoverGame.Role.Normal;
            phase.ShowVerdict(FaceOf(killed.uid), role, animate, () =>
            {
                if (d_players.TryGetValue(killed.uid, out var tile))
                    tile.Reveal(true, animate);
                if (animate)
                    ReactTo(role);
                EndCount();
            });
            return;
        }

        var tieKey = resultEvent.id == Wolf.EventID.spy_resolve_tie
            ? "Cover_Online_Playing_tie_again"
            : "Cover_Online_Playing_tie";
        phase.ShowPlayers(tieKey, CoverOnlineRules.MostVoted(result_votes.Select(vote => vote.target!)).Select(FaceOf));
        if (animate)
            AudioSet.playSFX("ding");
        EndCount();
    }

    /// <summary>Celebrates or regrets that a player with this role is out.</summary>
    void ReactTo(CoverGame.Role role)
    {
        if (role == CoverGame.Role.Normal)
            Motion.Shake(phase);
        else
            confetti.Burst();
        AudioSet.playSFX(role == CoverGame.Role.Normal ? "alert" : "correct");
    }

    void EndCount()
    {
        isCounting = false;
        IgnoreTaps();
        UpdateControls();
        if (OwnTile is not { IsDead: false })
            new Sequence(voteCountAnimation, unscaled: true).Wait(WatcherResultTime).Call(Next);
    }

    /// <summary>Continues from a result to the room's current state, or to the final result.</summary>
    void Next()
    {
        if (!IsOpen || IsAtResult)
            return;
        if (hasEnded)
        {
            user.menu.AddViewOver(UIView.Cover_Online_Playing, UIView.Cover_Online_Result);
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

    /// <summary>Whether the last votes are counted.</summary>
    bool IsOver => hasEnded && !isCounting;

    /// <summary>Asks before the player leaves. After the last vote, the game is over, so the final result opens instead.</summary>
    void GoBack()
    {
        if (IsOver)
            Next();
        else
            go_exit.Active = true;
    }

    // ---- players who are out

    /// <summary>False after the end, because the result will show all roles.</summary>
    bool IsOut => OwnTile is { IsDead: true } && !isCounting && !hasEnded;

    void UpdateDead()
    {
        btn_ads_jobs.Active = IsOut;
        if (!IsOut)
            ShowAdJobs(false);
    }

    /// <summary>Shows the roles of all players while the button is held.</summary>
    void ShowAdJobs(bool b)
    {
        foreach (var tile in d_players.Values)
            tile.Peek(b);
    }
}
