using System.Globalization;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>When things happen: steps at moments that all devices share, eyes, the narrator's voice, the time left and the day.</summary>
partial class WolfPlayingComponent
{
    /// <summary>Seconds before the end of a night turn at which the voice says so.</summary>
    const int WarningTime = 6;

    readonly TimeSlices slices = new(() => room.GameNow);

    /// <summary>Milliseconds left, if there is a limit; null while no time is shown.</summary>
    Func<long?>? func_time;

    /// <summary>All that <see cref="func_time"/> began with.</summary>
    long time_total;

    /// <summary>Who shows the time beside the header's chip.</summary>
    SpeakerPicture? speakerPicture;

    bool closedEyes;

    static long START => status.state_start;

    static long END => status.state_end;

    static long STEP => status.state_step;

    static int k(string key) => WolfRoom.k(key);

    /// <param name="time"><see cref="START"/>, <see cref="END"/> or <see cref="STEP"/>.</param>
    /// <param name="delay">Seconds after it.</param>
    /// <param name="step">Hears whether it comes late.</param>
    /// <param name="compulsory">It must run even when its moment has passed.</param>
    void TimeSlice(long time, float delay, Action<bool> step, bool compulsory = true) =>
        slices.Add(time, delay, step, compulsory);

    /// <summary>Lets the voice say something at its moment; who comes later doesn't hear it.</summary>
    void Narrate(long time, float delay, string clip) => TimeSlice(time, delay, _ => PlaySfx(clip), compulsory: false);

    /// <summary>The clip that tells people to open their eyes in this phase, until it has been said to its end.</summary>
    string? wakeUpClip;

    /// <summary>How many devices have begun to say it.</summary>
    int wakeUpDeviceCount;

    /// <summary>When the last turn began in which this one did, since its app has started.</summary>
    string? lastWakeUpTurn;

    /// <summary>
    /// The same for what opens eyes. People lie there until they hear it,
    /// so whichever device tells the story says it late rather than never.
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
        // The music of the others makes way from the first word on.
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
            // This app has died with the sentence.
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
        // Whose device is gone before the last word has taken the sentence along.
        if (!IsNarrator || callers.Any(one => !room.IsAbsent(one.uid)))
            return;
        // Where only the line blinks, it is back before the music.
        if (wakeUpDeviceCount > 0 && user.audio.IsMusicLoweredForSpeech)
            return;
        PlaySfx(clip);
        player.called = lastWakeUpTurn = turn;
        room.UploadPlayer(player);
    }

    /// <summary>
    /// Only one device speaks when the players sit together: the one that was tried out, for as long as it is in the room.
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

    /// <summary>The same for a sound of the day.</summary>
    static void PlayEffect(string name)
    {
        if (IsNarrator)
            AudioSet.playSFX(name);
    }

    /// <summary>The dead watch, and players who are apart can't see each other's screens.</summary>
    void CloseEyes(bool immediate)
    {
        if (self.is_dead || isRemote)
            return;
        if (!closedEyes)
            ClearTable();
        closedEyes = true;

        // Nobody leaves a card open on the table.
        PutCardsAway();
        if (immediate)
            go_eyes.CloseAtOnce();
        else
            go_eyes.Close();
    }

    /// <summary>Takes away what lies over the table and would shine through the room.</summary>
    void ClearTable()
    {
        PutCardsAway();
        go_exit.Active = go_end.Active = false;
        user.remote_menu.Close();
        // What the app itself has to say stays.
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

    /// <param name="total">Of how many milliseconds that is the rest.</param>
    void ShowTimer(Func<long?> left, long total)
    {
        func_time = left;
        time_total = total;
    }

    /// <summary>The time left for the player's choice, if there is a limit.</summary>
    void ShowActionTime() => ShowTimer(() => room.IsActionNoTimeLimit ? AbsentTimeLeft : room.TimeLeft, room.TotalRoundTime);

    void ShowSpeakTime() =>
        ShowTimer(() => room.IsSpeakNoTimeLimit ? AbsentTimeLeft : room.TimeLeftFor(room.settings.speak_time), room.settings.speak_time);

    /// <summary>Without a limit there is still one for those who dropped out.</summary>
    static long? AbsentTimeLeft => status.state_end > room.GameNow ? room.TimeLeft : null;

    void HideTimer() => func_time = null;

    void StepTimer()
    {
        var left = func_time?.Invoke();
        // Who speaks has a clock of their own.
        timer.Active = left != null && speakerPicture is not { IsActive: true };
        if (left != null)
            timer.Seconds = (int)Math.Ceiling(left.Value / 1000.0);
        if (speakerPicture is { IsDestroyed: false })
            speakerPicture.ShowTime(left, left == null ? 1 : left.Value / (float)Math.Max(1, time_total));
    }

    void ShowDay(bool daytime)
    {
        // The counter rises at dawn, so the first day is 2.
        var day = Math.Clamp(daytime ? status.day - 1 : status.day, 1, 99);
        lbl_day.Key = daytime ? "wolf_txt_day" : "wolf_txt_night";
        lbl_day.Arguments = [Number(day)];
    }

    void HideDay() => lbl_day.Text = "";

    /// <summary>A day or night as a word, for as long as there are words.</summary>
    internal static string Number(int day)
    {
        var words = user.loc("numbers").Split('/');
        return day >= 1 && day < words.Length ? words[day - 1] : day.ToString(CultureInfo.InvariantCulture);
    }
}
