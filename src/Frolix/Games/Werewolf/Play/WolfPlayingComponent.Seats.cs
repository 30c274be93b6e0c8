using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>The seats of the players, and the information that only dead players can see.</summary>
partial class WolfPlayingComponent
{
    /// <summary>The seats by their numbers, including free ones.</summary>
    readonly Dictionary<int, WolfPlayingItem> d_players_idx = [];

    /// <summary>Whether a dead player is looking at all roles.</summary>
    bool b_adsShowingJobs;

    /// <summary>The occupied seats, with the records of the players.</summary>
    IEnumerable<(WolfPlayingItem Seat, Wolf.PlayerInfo Info)> d_players =>
        d_players_idx.Values.Where(seat => seat.uid.Length > 0).Select(seat => (seat, room.PlayerInfo(seat.uid)));

    void UpdatePlayers()
    {
        var seats = room.d_playerInfos.Count;
        if (d_players_idx.Count != seats)
        {
            foreach (var pid in d_players_idx.Keys.Where(pid => pid > seats).ToArray())
                d_players_idx.Remove(pid);
            for (var pid = 1; pid <= seats; pid++)
                d_players_idx.TryAdd(pid, new WolfPlayingItem(pid));
            table.Seats = [.. d_players_idx.OrderBy(seat => seat.Key).Select(seat => seat.Value)];
        }

        foreach (var (pid, seat) in d_players_idx)
        {
            var uid = room.UID(pid);
            if (uid.Length == 0)
            {
                seat.SetEmpty();
            }
            else
            {
                if (uid != seat.uid)
                {
                    seat.Reset();
                    seat.SetKilled(IsShownDead(room.PlayerInfo(uid)), false);
                }
                seat.SetProfile(room.Player(uid));
                seat.IsAway = room.IsAbsent(uid);
                UpdateMarkerOf(seat);
            }
        }
    }

    // ---- the dead

    void UpdateDead()
    {
        // The players must not learn about their own death here before it is announced.
        go_dead.Active = self.is_dead
            && IsShownDead(self)
            && !rules.HasPendingTurn(self)
            && status.status == Wolf.StatusID.playing;
        lbl_dead.Key = room.IsInGame ? "Wolf_Playing_dead" : "Wolf_Playing_sits_out";
        if (!go_dead.Active && b_adsShowingJobs)
            ShowAdJobs(false);
        btn_ads_jobs.Key = b_adsShowingJobs ? "wolf_txt_ads_hide" : "wolf_txt_ads_show";

        // A player who sees all roles has nothing to guess.
        btn_marker.Active = status.status == Wolf.StatusID.playing && !b_adsShowingJobs;
        if (b_showingMarkers && !btn_marker.Active)
            ShowIconMarkers(false);
    }

    void ToggleAdJobs()
    {
        ShowAdJobs(!b_adsShowingJobs);
        UpdateDead();
    }

    void ShowAdJobs(bool b)
    {
        b_adsShowingJobs = b;
        foreach (var (seat, info) in d_players)
            seat.SetJobAds(b ? info.job : Wolf.JobID.none);
    }
}
