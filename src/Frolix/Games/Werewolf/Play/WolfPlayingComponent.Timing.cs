using System.Globalization;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Everything that depends on time: the steps of a phase, closed eyes, the narrator's voice, the timer, and the day.
/// </summary>
partial class WolfPlayingComponent
{
    /// <summary>Seconds between the narrator's warning and the end of a turn at night.</summary>
    const int WarningTime = 6;

    readonly TimeSlices slices = new(() => room.GameNow);

    /// <summary>Returns the milliseconds left, or null without a limit. The field itself is null if no time is shown.</summary>
    Func<long?>? func_time;

    /// <summary>The total time for <see cref="func_time"/>, in milliseconds.</summary>
    long time_total;

    /// <summary>The picture of the current speaker. While it is visible, it shows the time, and the header doesn't.</summary>
    SpeakerPicture? speakerPicture;

    bool closedEyes;

    static long START => status.state_start;

    static long END => status.state_end;

    static long STEP => status.state_step;

    static int k(string key) => WolfRoom.k(key);

    /// <param name="time"><see cref="START"/>, <see cref="END"/> or <see cref="STEP"/>.</param>
    /// <param name="delay">Seconds after that time.</param>
    /// <param name="step">Called with true if the step was missed, otherwise with false.</param>
    /// <param name="compulsory">Whether a missed step must still run.</param>
    void TimeSlice(long time, float delay, Action<bool> step, bool compulsory = true) =>
        slices.Add(time, delay, step, compulsory);

    /// <summary>The clip that <see cref="Narrate"/> has played last, and the start of its state.</summary>
    (long Start, string Clip) lastNarration;

    /// <summary>
    /// Plays a clip of the narrator at this time. A device that is late skips it.
    /// If the phase is shown again just after that, the clip isn't repeated. At night, a repetition could reveal
    /// that the player on this device has a turn.
    /// </summary>
    void Narrate(long time, float delay, string clip)
    {
        var narration = (START, clip);
        TimeSlice(time, delay, _ =>
        {
            if (narration == lastNarration)
                return;
            lastNarration = narration;
            PlaySfx(clip);
        }, compulsory: false);
    }

    /// <summary>
    /// The clip that tells players to open their eyes in this phase. Null after a device has played all of it.
    /// </summary>
    string? wakeUpClip;

    /// <summary>How many devices have begun to play the clip.</summary>
    int wakeUpDeviceCount;

    /// <summary>
    /// The start of the last turn in which this device began to play a clip that tells players to open their eyes.
    /// Null after a restart of the app.
    /// </summary>
    string? lastWakeUpTurn;

    /// <summary>
    /// Plays a clip that tells players to open their eyes.
    /// They wait until they hear it, so the clip must be played even if the narrator's device is late or lost.
    /// </summary>
    void NarrateWakeUp(string clip)
    {
        if (isRemote)
        {
            Narrate(START, 0, clip);
            return;
        }
        wakeUpClip = clip;
        wakeUpDeviceCount = 0;
        // The other devices lower their music when the clip begins.
        TimeSlice(START, 0, _ =>
        {
            if (!IsNarrator)
                PlaySfx(clip);
        }, compulsory: false);
    }

    void UpdateWakeUp()
    {
        if (wakeUpClip is not { } clip || room.GameNow < START)
            return;
        var player = room.selfPlayer;
        var turn = status.state_start_str;
        if (room.d_players.Values.Any(one => one.told == turn))
        {
            wakeUpClip = null;
            return;
        }

        if (player.called == turn && lastWakeUpTurn != turn)
        {
            // The app was closed while it played the clip.
            player.called = null;
            room.UploadPlayer(player);
        }

        Wolf.Player[] callers = [.. room.d_players.Values.Where(one => one.called == turn)];
        if (callers.Length > wakeUpDeviceCount && !IsNarrator)
            PlaySfx(clip);
        wakeUpDeviceCount = callers.Length;
        if (wakeUpDeviceCount > 0 && user.audio.IsSpeechPlaying)
            return;

        if (player.called == turn)
        {
            player.told = turn;
            room.UploadPlayer(player);
            return;
        }
        // If a device is lost before the end of its clip, the narrator must play the clip again.
        if (!IsNarrator || callers.Any(one => !room.IsAbsent(one.uid)))
            return;
        // A device that has lost only its connection may still return. The narrator waits for it until the music is back.
        if (wakeUpDeviceCount > 0 && user.audio.IsMusicLoweredForSpeech)
            return;
        PlaySfx(clip);
        player.called = lastWakeUpTurn = turn;
        room.UploadPlayer(player);
    }

    /// <summary>
    /// Whether this device plays the narrator's voice. If the players sit together, only one device does:
    /// the device whose volume was tested, or the host's device if the tested one is absent.
    /// </summary>
    static bool IsNarrator
    {
        get
        {
            if (isRemote)
                return true;
            if (status.main_host is { Length: > 0 } testedHost && !room.IsAbsent(testedHost))
                return testedHost == room.self_uid;
            return room.isHost;
        }
    }

    static void PlaySfx(string name) => WolfAudioSet.Instance.Play(name, IsNarrator);

    /// <summary>Plays a sound effect, but only on the narrator's device.</summary>
    static void PlayEffect(string name)
    {
        if (IsNarrator)
            AudioSet.playSFX(name);
    }

    /// <summary>
    /// Does nothing for dead players, who may watch, and for players in different places, who keep their eyes open.
    /// </summary>
    void CloseEyes(bool immediate)
    {
        if (self.is_dead || isRemote)
            return;
        if (!closedEyes)
            ClearTable();
        closedEyes = true;

        // No card may stay face up on the table.
        PutCardsAway();
        if (immediate)
            go_eyes.CloseAtOnce();
        else
            go_eyes.Close();
    }

    /// <summary>Closes everything above the table. At night it would light up the room.</summary>
    void ClearTable()
    {
        PutCardsAway();
        go_exit.Active = go_end.Active = false;
        user.remote_menu.Close();
        // Messages of the app stay open.
        while (user.menu.HasView(UIView.Wolf_Playing)
            && user.menu.currentViewEnum is not (UIView.Wolf_Playing or UIView.Dialog or UIView.Wolf_Join_Dlink))
        {
            user.menu.RemoveViewOnTop();
        }
    }

    void OpenEyes(bool immediate)
    {
        closedEyes = false;
        if (immediate)
            go_eyes.Active = false;
        else if (go_eyes.Active)
            go_eyes.Open();
    }

    /// <param name="total">The total time in milliseconds.</param>
    void ShowTimer(Func<long?> left, long total)
    {
        func_time = left;
        time_total = total;
    }

    /// <summary>Shows the time left for the player's choice, if there is a limit.</summary>
    void ShowActionTime() => ShowTimer(() => room.IsActionNoTimeLimit ? AbsentTimeLeft : room.TimeLeft, room.TotalRoundTime);

    void ShowSpeakTime() =>
        ShowTimer(
            () => room.IsSpeakNoTimeLimit ? AbsentTimeLeft : room.TimeLeftFor(room.settings.speak_time),
            room.settings.speak_time);

    /// <summary>
    /// How many milliseconds the others still wait for absent players, if the game has no time limit.
    /// Null if they don't wait.
    /// </summary>
    static long? AbsentTimeLeft => status.state_end > room.GameNow ? room.TimeLeft : null;

    void HideTimer() => func_time = null;

    void StepTimer()
    {
        // If a state ends early, its time is 0 for a moment. The next phase hides the time.
        if (room.StateFinished && !status.state_ended)
            return;

        var left = func_time?.Invoke();
        // Without a time limit, the time begins when the game waits for an absent player.
        time_total = Math.Max(time_total, left ?? 0);
        // The speaker's picture has a separate timer.
        timer.Active = left != null && speakerPicture is not { IsActive: true };
        if (left != null)
            timer.Seconds = (int)Math.Ceiling(left.Value / 1000.0);
        if (speakerPicture is { IsDestroyed: false })
            speakerPicture.ShowTime(left, left == null ? 1 : left.Value / (float)Math.Max(1, time_total));
    }

    void ShowDay(bool daytime)
    {
        // The room counts from the first night and adds 1 at dawn, so the first day is 2.
        var day = Math.Clamp(daytime ? status.day - 1 : status.day, 1, 99);
        lbl_day.Key = daytime ? "wolf_txt_day" : "wolf_txt_night";
        lbl_day.Arguments = [Number(day)];
    }

    void HideDay() => lbl_day.Text = "";

    /// <summary>The number of a day or night as a word. High numbers are digits.</summary>
    internal static string Number(int day)
    {
        var words = user.loc("numbers").Split('/');
        return day >= 1 && day < words.Length ? words[day - 1] : day.ToString(CultureInfo.InvariantCulture);
    }
}
