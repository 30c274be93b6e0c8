using Frolix.Engine;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// The album at the end of telephone drawing. The host turns the pages, and all players see the same chain,
/// from its first text to the last misunderstanding. Afterwards each player can browse alone.
/// </summary>
sealed partial class DrawPhoneResultComponent : RoomScreen, IRoomScreen
{
    /// <summary>Seconds until a message is sent again if the server hasn't confirmed it.</summary>
    const double ResendInterval = .5;

    /// <summary>Seconds until a page can be reloaded again.</summary>
    const double ReloadInterval = 5;

    /// <summary>Seconds for scrolling to the next item.</summary>
    const double f_scrollDuration = .45;

    /// <summary>Seconds until the screen says that a page is loading. Most pages appear sooner.</summary>
    const double LoadingDelay = .4;

    /// <summary>After this time, even the longest chain has been played on all devices.</summary>
    const long MaxShowMilliseconds = 40_000;

    PhoneAlbum? album;
    PhoneChain? current;
    PhonePageView? page;
    double reportedAt, f_retry_time_next, loadingSince;

    /// <summary>Whether the items of the page are being played one after another.</summary>
    bool playing;

    /// <summary>
    /// Whether the player has lost the room and browses the album alone.
    /// This doesn't change if the room is found again while the others still watch.
    /// </summary>
    bool browsesAlone;

    static Wolf.RoomStatus Status => room.roomStatus;

    static PhoneRules rules => new(room);

    /// <summary>
    /// Whether the player can browse: the last chain was played, the host is back in the lobby, or the room is lost.
    /// Until then, the host turns the pages for all players.
    /// </summary>
    bool FinishedPlaying
    {
        get
        {
            if (playing)
                return false;
            if (IsKeptWithoutRoom || browsesAlone && !room.isHost)
                return true;
            if (Status.status == Wolf.StatusID.waiting)
                return true;
            return Status is { state: Wolf.StateID.draw_phone_result_watch, watching: false }
                && Status.turn >= album?.Chains.Count;
        }
    }

    protected override bool AcceptsStatus(Wolf.StatusID status) => status is Wolf.StatusID.draw_phone_end or Wolf.StatusID.waiting;

    protected override bool IsResult => FinishedPlaying;

    internal override bool HasDrawingsToSave => true;

    protected override bool IsFullyLoaded => album?.Chains.All(chain => chain.Drawings != null) == true;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    public void Init()
    {
        Close();
        browsesAlone = false;
        go_exit.Active = false;
        loadingSince = Clocks.RealTime;
        album = new PhoneAlbum(room);
        chains.Init(album, SeePage);
        Redraw();
    }

    protected override void Redraw()
    {
        if (room.Host() is { } host)
            lbl_pending.Arguments = [host.Face()];
        UpdateBtns();
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing || album == null || room.HasLeft() && !IsKeptWithoutRoom)
            return;
        FollowRoom();
        UpdateBtns();
    }

    /// <summary>Shows what the room's state requires.</summary>
    void FollowRoom()
    {
        if (current == null || !FinishedPlaying && Status.status == Wolf.StatusID.draw_phone_end)
        {
            var roomChain = album!.Chains.ElementAtOrDefault(Math.Max(1, Status.turn) - 1);
            if (roomChain != current)
                SelectChain(roomChain);
        }
        if (current == null)
            return;

        album!.Fetch(current).Forget();
        if (current.Drawings != null && page == null && (IsKeptWithoutRoom || Status.state != Wolf.StateID.draw_phone_result))
            ShowPage(current);
        if (IsKeptWithoutRoom)
            return;

        if (Status.state == Wolf.StateID.draw_phone_result_ready)
        {
            ReportReady();
        }
        else if (Status is { state: Wolf.StateID.draw_phone_result_watch, watching: true }
            && page != null
            && !playing
            && !FinishedPlaying
            && !current.WasPlayed)
        {
            PlayPage();
        }

        // The current host ends the show, even if the drawings couldn't be fetched on this device.
        if (room.isHost
            && Status is { state: Wolf.StateID.draw_phone_result_watch, watching: true }
            && Status.turn >= album.Chains.Count
            && (current.WasPlayed || page == null && room.TimeElasped > MaxShowMilliseconds))
        {
            Status.watching = false;
            room.UploadRoomStatus(Status);
        }

        if (album.Chains.FirstOrDefault(chain => chain.Drawings == null) is { } next && current.Drawings != null)
            album.Fetch(next).Forget();
    }

    void ReportReady()
    {
        if (current!.Drawings == null || rules.HasChain(room.self_uid) || Clocks.RealTime - reportedAt < ResendInterval)
            return;
        reportedAt = Clocks.RealTime;
        room.SetSelfPlayerAction(new Wolf.PlayerAction
        {
            id = Wolf.PlayerActionID.draw_phone_result_ready_downloaded,
            param_int = Status.turn,
        });
    }

    /// <summary>Switches to another chain; null for none.</summary>
    void SelectChain(PhoneChain? chain)
    {
        Platform.Current.Scene.Sequences.Kill(this);
        playing = false;
        // This also releases the memory of its drawings.
        page?.Destroy();
        page = null;
        current = chain;
    }

    /// <summary>
    /// Adds the page of a chain.
    /// Its items stay hidden until they are played, unless the chain was already played or the show is over.
    /// </summary>
    void ShowPage(PhoneChain chain)
    {
        panel.Add(page = new PhonePageView(chain));
        if (!FinishedPlaying && !chain.WasPlayed)
            foreach (var item in page.Items)
                item.Hide();
        panel.ScrollTo(page.Items[0], animated: false);
    }

    /// <summary>
    /// Plays the items of the page.
    /// A player who joins late skips what the others have already seen, so that all players laugh at the same time.
    /// </summary>
    void PlayPage()
    {
        playing = true;
        var missedSeconds = room.TimeElasped * .001;
        var sequence = new Sequence(this, unscaled: true);
        foreach (var item in page!.Items)
        {
            var scrollTime = item == page.Items[0] ? 0 : f_scrollDuration;
            var length = scrollTime + item.duration;
            if (missedSeconds >= length)
            {
                item.Finish();
                missedSeconds -= length;
                continue;
            }

            missedSeconds = 0;
            sequence
                .Call(() => panel.Reveal(item))
                .Wait(scrollTime)
                .Call(() =>
                {
                    item.Play();
                    page.Redraw();
                })
                .Wait(item.duration);
        }
        sequence.Call(() => panel.Reveal(page.Items[^1])).Call(() => OnPlayed(wasMissed: missedSeconds > 0));
    }

    /// <param name="wasMissed">Whether the others have seen the chain before. Then there is nothing to celebrate.</param>
    void OnPlayed(bool wasMissed)
    {
        playing = false;
        current!.WasPlayed = true;
        if (wasMissed)
            return;
        var isLast = current == album!.Chains[^1];
        AudioSet.playSFX(isLast ? "prize" : "correct");
        if (!isLast)
            return;
        IgnoreTaps();
        confetti.Burst();
    }

    /// <summary>Opens a chain that the player has chosen, once the show is over.</summary>
    void SeePage(PhoneChain chain)
    {
        if (!FinishedPlaying || chain == current)
            return;
        SelectChain(chain);
    }

    /// <summary>
    /// Fetches the drawings of the current chain again, because their last strokes may have reached the server late.
    /// </summary>
    async Task Reload()
    {
        f_retry_time_next = Clocks.RealTime + ReloadInterval;
        var chain = current!;
        // The old drawings stay if the server doesn't answer, or has deleted them for the next game.
        foreach (var (board, drawing) in await album!.FetchDrawings(chain) ?? [])
            chain.Drawings![board] = drawing;
        if (chain == current)
            SelectChain(chain);
    }

    /// <summary>A player who doesn't return to the room turns the pages without the host.</summary>
    protected override void StayWithoutRoom()
    {
        browsesAlone = true;
        base.StayWithoutRoom();
        SelectChain(current);
    }

    void OnBack()
    {
        if (FinishedPlaying)
            AskToLeaveResult();
        else
            go_exit.Active = true;
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        // The screen may already be open again, with the next album.
        if (!IsOpen)
            Close();
    }

    void Close()
    {
        SelectChain(null);
        album?.IsClosed = true;
        album = null;
        confetti.Stop();
    }
}
