using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The moderator's screen. The app has only dealt the roles, and the moderator leads the game.
/// Marks, random speakers and the timer exist only on this device.
/// </summary>
sealed partial class WolfMCComponent : RoomScreen, IRoomScreen
{
    /// <summary>The first step at which the light can stop at a speaker. It moves for <see cref="dur_rand"/> seconds.</summary>
    const int i_rand_base = 16;
    const double dur_rand = 2;

    /// <summary>The players' seats by user id.</summary>
    readonly OrderedDictionary<string, WolfMCIcon> d_player = [];

    readonly HashSet<string> l_dead = [];

    /// <summary>The preference that stores the game and its marks of dead players, for a restart of the app.</summary>
    const string MarksKey = "wolf_mc_dead";

    static string CurrentGame => $"{room.ID}/{room.roomStatus.round}";

    /// <summary>The step at which the last random choice stopped.</summary>
    float f_curr_rand = -1;

    bool showingJob;

    protected override bool AcceptsStatus(Wolf.StatusID status) => status == Wolf.StatusID.playing;

    protected override string NewHostKey => "Wolf_MC_title";

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    public void Init()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        showingJob = false;
        go_quit.Active = go_guide.Active = false;
        ShowPanel(go_main);

        l_dead.Clear();
        var marks = Preferences.GetString(MarksKey).Split(' ');
        if (marks[0] == CurrentGame)
            l_dead.UnionWith(marks[1..]);
        else if (room.IsInGame)
            // A player who has taken over as moderator knows all roles, and can't play on.
            l_dead.Add(room.self_uid);

        d_player.Clear();
        table.Seats = [];
        Redraw();

        if (room.roomStatus.suspended)
        {
            room.roomStatus.suspended = false;
            room.UploadRoomStatus(room.roomStatus);
        }
    }

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerInfosChanged += WhenOpen(Redraw);
        room.OnRoomEvent += _ => WhenOpen(Redraw)();
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        SetJobsVisible(false);
        Platform.Current.Scene.Sequences.Kill(this);
    }

    /// <summary>Another player may have become the host while this device was offline.</summary>
    protected override void OnStatusChanged()
    {
        base.OnStatusChanged();
        if (AcceptsStatus(room.roomStatus.status))
            user.menu.Refresh();
    }

    protected override void Redraw()
    {
        foreach (var uid in d_player.Keys.Except(room.d_playerInfos.Keys).ToArray())
            d_player.Remove(uid);

        foreach (var (uid, info) in room.d_playerInfos)
        {
            if (!d_player.TryGetValue(uid, out var seat))
            {
                d_player[uid] = seat = new WolfMCIcon(uid);
                seat.Tapped = () => ToggleDead(seat);
                seat.IsDead = l_dead.Contains(uid);
            }
            seat.SetProfile(room.Player(uid), info.pid);
            seat.IsAway = room.IsAbsent(uid);
        }

        table.Seats = [.. d_player.Values.OrderBy(seat => seat.Number)];
        notes.Show(room.settings);
        ShowJobs();
    }

    void ToggleDead(WolfMCIcon seat)
    {
        if (!l_dead.Remove(seat.uid))
            l_dead.Add(seat.uid);
        seat.IsDead = l_dead.Contains(seat.uid);
        Preferences.SetString(MarksKey, string.Join(' ', [CurrentGame, .. l_dead]));
    }

    /// <summary>The roles are visible only while the button is held.</summary>
    void SetJobsVisible(bool visible)
    {
        if (showingJob == visible)
            return;
        showingJob = visible;
        ShowJobs();
    }

    void ShowJobs()
    {
        var assigned = room.roomEvents.Where(e => e.id == Wolf.EventID.assign_card).Select(e => e.target).ToHashSet();
        var areChoosing = room.roomStatus.state == Wolf.StateID.choose_card;
        foreach (var (uid, seat) in d_player)
        {
            var hasCard = assigned.Contains(uid);
            seat.IsDone = areChoosing && hasCard;
            if (showingJob && hasCard)
                seat.ShowJob(room.PlayerInfo(uid).job);
            else
                seat.ShowPlayer();
        }

        lbl_hint.Key = areChoosing ? "Wolf_MC_choosing" : "Wolf_MC_hint";
    }

    // ---- the speaker

    void SetSpeak(WolfMCIcon? speaker)
    {
        foreach (var seat in d_player.Values)
            seat.IsSpeaking = seat == speaker;
    }

    /// <summary>Chooses a random speaker. A light moves round the living players and stops at one of them.</summary>
    void RandomSpeak()
    {
        WolfMCIcon[] alive = [.. table.Seats.OfType<WolfMCIcon>().Where(seat => !l_dead.Contains(seat.uid))];
        if (alive.Length == 0)
            return;
        if (alive.Length == 1)
        {
            SetSpeak(alive[0]);
            return;
        }

        Platform.Current.Scene.Sequences.Kill(this);
        float from = (int)f_curr_rand % alive.Length;
        float to = i_rand_base + JUtils.Random.Next(0, alive.Length);
        var lastStep = -1;
        new Sequence(this, unscaled: true)
            .Run(dur_rand, t =>
            {
                f_curr_rand = from + (to - from) * Ease.Out(t);
                // Rounding must not skip the last step.
                var step = t >= 1 ? (int)to : Math.Max(0, (int)f_curr_rand);
                if (step == lastStep)
                    return;
                lastStep = step;
                SetSpeak(alive[step % alive.Length]);
                AudioSet.playSFX("card_push");
            })
            .Call(() =>
            {
                f_curr_rand = to;
                AudioSet.playSFX("ding");
            });
    }

    /// <summary>Sends all players back to the lobby.</summary>
    void End()
    {
        if (room.isHost)
            room.RestartGame();
    }
}
