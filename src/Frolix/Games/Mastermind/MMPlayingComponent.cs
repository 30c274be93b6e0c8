using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Mastermind;

/// <summary>
/// The screen on which the players race to find the code.
/// It sends the player's guesses and shows the state of the room. The host's rules judge the guesses and end the game.
/// </summary>
sealed partial class MMPlayingComponent : RoomScreen, IRoomScreen
{
    /// <summary>
    /// How long a player who has finished sees the code before the ranking opens, if others are still playing. Seconds.
    /// </summary>
    const double RankingDelay = 2;

    /// <summary>Seconds until all pegs of a guess are visible.</summary>
    const double PegRevealTime = .6;

    /// <summary>The colours of the current guess.</summary>
    readonly List<int> l_current_beads = [.. MMCode.NoColours];

    /// <summary>Identifies the current guess by its game and the number of earlier guesses.</summary>
    (string Room, int Round, int Guesses) current_beads_index;

    /// <summary>Identifies the guess that was sent last in the same way.</summary>
    (string Room, int Round, int Guesses) sent_beads_index;

    /// <summary>Whether the room was playing, and whether the player had finished, at the last update.</summary>
    bool playing, finished;

    /// <summary>
    /// Whether the winners still have to be cheered.
    /// All players cheer together, when the player who finished last has seen the code.
    /// A player who returns later, for example after the computer slept, sees the ranking without cheers.
    /// </summary>
    bool isCheerPending;

    /// <summary>The number of the game that is shown.</summary>
    int shownRound = -1;

    static MMRules rules => new(room);

    static bool IsFinished => rules.Mastermind_HasFinished(room.self_uid);

    static string SettingsText
    {
        get
        {
            var settings = room.settings;
            var colours = settings.mastermind_allow_repeat ? "MM_Setting_dup" : "MM_Setting_unique";
            var ranking = settings.mastermind_win_con_steps ? "MM_Setting_step" : "MM_Setting_time";
            return $"{user.loc(colours)} · {user.loc(ranking)}";
        }
    }

    static List<string> Guesses => room.selfPlayerInfo.deck;

    protected override bool AcceptsStatus(Wolf.StatusID status) => status is Wolf.StatusID.playing or Wolf.StatusID.mastermind_end;

    protected override void Redraw() => UpdateElements(true);

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerInfosChanged += WhenOpen(ShowChanges);
        room.OnPlayerActionsChanged += WhenOpen(Redraw);
        user.texts.OnLocalizationUpdate += HandleTextsUpdated;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.texts.OnLocalizationUpdate -= HandleTextsUpdated;
    }

    /// <summary>Some texts are made of several others, and don't update automatically.</summary>
    void HandleTextsUpdated()
    {
        if (IsOpen && !IsKeptWithoutRoom)
            ShowChanges();
    }

    /// <summary>
    /// If a guess was lost with the connection, the player can send it again.
    /// If the first message has arrived after all, the second is ignored.
    /// </summary>
    protected override void OnDisconnected()
    {
        sent_beads_index = default;
        base.OnDisconnected();
    }

    protected override void Sleep(bool isAsleep)
    {
        sent_beads_index = default;
        base.Sleep(isAsleep);
    }

    /// <summary>
    /// True only for the game that is shown.
    /// The room may be at the result of another game, in which this player didn't take part.
    /// </summary>
    protected override bool IsResult =>
        room.roomStatus.status == Wolf.StatusID.mastermind_end
        && room.roomStatus.round == shownRound;

    protected override bool IsFullyLoaded => IsResult;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    public void Init()
    {
        AudioSet.preloadSFX("mm0", "mm1", "mm2", "mm3", "mm4", "card_flip", "correct", "prize");
        Platform.Current.Scene.Sequences.Kill(this);
        go_exit.Active = false;
        board.Confetti.Stop();
        foreach (var column in l_cols)
            column.Reset();
        tray.ColourCount = room.settings.mastermind_total_colors;
        players.Stop();
        players.Init();

        playing = room.roomStatus.status == Wolf.StatusID.playing;
        isCheerPending = false;
        finished = IsFinished;
        shownRound = room.roomStatus.round;
        col_result.InitAnswerOff();
        UpdateElements(false);

        if (finished)
            leaderboard.Open();
        else
            leaderboard.Close(true);
        ShowControls(finished);
    }

    /// <summary>Updates everything from the room.</summary>
    void UpdateElements(bool animate)
    {
        var guesses = Guesses;
        var index = (room.ID, room.roomStatus.round, guesses.Count);
        var isNew = index != current_beads_index;
        if (isNew)
            ClearBeads();
        current_beads_index = index;

        var code = MMCode.Read(rules.CurrentTopic());
        var isOver = IsFinished;
        for (var i = 0; i < l_cols.Length; i++)
        {
            if (i < guesses.Count)
            {
                var guess = MMCode.Read(guesses[i]);
                l_cols[i].InitOn(false, i + 1, guess, null, MMRules.Mastermind_GetPegs(guess, code));
                if (i == guesses.Count - 1 && isNew && animate)
                    l_cols[i].Play();
            }
            else if (i == guesses.Count && !isOver)
            {
                l_cols[i].InitOn(true, i + 1, l_current_beads, OnClickCol, MMPegs.NotJudged);
            }
            else
            {
                l_cols[i].InitOff(i + 1);
            }
        }
        board.HighlightColumn(isOver || guesses.Count >= MMCode.MaxGuesses ? -1 : guesses.Count, animate);

        players.UpdateBotPlayers(animate);
        lbl_setting.Text = SettingsText;
        if (isOver)
            col_result.InitAnswerOn(code, animate, isNew ? PegRevealTime : 0);
        else
            col_result.InitAnswerOff();
        UpdateControls();
    }

    // ---- news from the room

    /// <summary>Also called after a rejoin, when the room may already be at another game.</summary>
    protected override void OnStatusChanged()
    {
        var status = room.roomStatus.status;
        if (playing && status != Wolf.StatusID.playing)
        {
            playing = false;
            // "Leave room" has just become "Play again", which may take everybody to the lobby.
            IgnoreTaps();
            isCheerPending = room.TimeElasped_s < RankingDelay;
            user.menu.CountRoomPlay("Mastermind");
        }
        if (!AcceptsStatus(status))
            base.OnStatusChanged();
        else if (shownRound != room.roomStatus.round)
            Init();
        else
            ShowChanges();
    }

    void ShowChanges()
    {
        UpdateElements(true);
        if (!finished && IsFinished)
        {
            finished = true;
            OnFinish();
        }
        // At the end, the ranking is updated even before it opens, because the room may be closed by then.
        if (leaderboard.active || IsResult)
            leaderboard.UpdateElements();
    }

    /// <summary>Shows the result of the player's own game.</summary>
    void OnFinish()
    {
        IgnoreTaps();
        ShowControls(true);

        if (rules.Mastermind_HasWon(room.self_uid))
        {
            new Sequence(this, unscaled: true).Wait(PegRevealTime).Call(() =>
            {
                AudioSet.playSFX("correct");
                board.Confetti.Burst();
            });
        }

        var areOthersPlaying = room.roomStatus.state == Wolf.StateID.mastermind_playing;
        new Sequence(this, unscaled: true).Wait(areOthersPlaying ? RankingDelay : 0).Call(leaderboard.Open);
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing || room.HasLeft())
            return;
        // Even a game without a time limit has a deadline while it waits for absent players.
        var isTimed = (!room.IsActionNoTimeLimit || room.StateExpired)
            && room.roomStatus is { state: Wolf.StateID.mastermind_playing, state_ended: false };
        timer.Active = isTimed;
        if (isTimed)
            timer.Seconds = (int)Math.Ceiling(room.TimeLeft / 1000.0);
        players.UpdatePage();

        if (isCheerPending && leaderboard.active && room.TimeElasped_s >= RankingDelay)
        {
            isCheerPending = false;
            if (leaderboard.Cheer())
                AudioSet.playSFX("prize");
        }
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        Platform.Current.Scene.Sequences.Kill(this);
        board.Confetti.Stop();
    }

    void OnBack()
    {
        if (IsResult || IsKeptWithoutRoom)
        {
            GoToLobby();
            return;
        }
        go_exit.Key = finished ? "Lobby_quit_ask" : "Room_quit_ask";
        go_exit.Active = true;
    }
}
