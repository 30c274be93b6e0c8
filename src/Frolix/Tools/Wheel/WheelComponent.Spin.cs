using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Tools;

sealed partial class WheelComponent
{
    readonly Animation wheelAnimation = new();

    /// <summary>Whether a spin is running, and whether a result is shown.</summary>
    bool b_started, b_ended;

    /// <summary>Seconds from the end of a spin until the result appears. The wheel moves aside meanwhile.</summary>
    const double MoveAsideTime = .3;

    /// <summary>
    /// How many lamps the light has passed, for each time of the spin in seconds. The light is fast at first.
    /// </summary>
    static readonly Curve curve_light = time => 70 * (1 - MathF.Exp(-time / 3));

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        Platform.Current.Scene.Sequences.Kill(this);
        AudioSet.preloadSFX("wheel", "prize");
        LoadPages();
        ShowPortion(b_showPortion);
        SetIndex(0);

        foreach (var group in (ReadOnlySpan<string>)["StartWheel", "ToMiddle", "StartResult", "StartOptions"])
            anim!.Reset(group);
        confetti.Stop();
        wheelAnimation.Stop();
        stand.Rest();
        b_started = b_ended = false;
        LockName(false);
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        user.audio.StopSFX();
        Platform.Current.Scene.Sequences.Kill(this);
        PostWheel();
    }

    protected override void OnStep()
    {
        base.OnStep();
        // The window may be resized while the wheel is in the middle.
        if (b_started && stand.Face.WinnerIndex < 0 && !twn_wheel.Enabled)
            stand.Shift = twn_wheel.to = ShiftToMiddle;

        if (!isShowing || !wheelAnimation.b_running)
            return;
        wheelAnimation.Advance(Clocks.UnscaledDelta);
        stand.Angle = wheelAnimation.angle_current;
        stand.LitLamp = wheelAnimation.b_running ? (int)curve_light(wheelAnimation.time) % WheelStand.LampCount : -1;
    }

    /// <summary>The distance from the wheel's place beside the list to the middle.</summary>
    Vector2 ShiftToMiddle => new((((Widget)stand.Parent!).Size.X - stand.Size.X) / 2, 0);

    /// <summary>The index of the entry under the pointer.</summary>
    public int GetIndex()
    {
        var f = wheelAnimation.angle_current / 360;
        return Math.Max(0, stand.Face.l_slices.FindIndex(slice => slice.to >= f));
    }

    void LockName(bool locked) => input_name.Touchable = !locked;

    /// <summary>Starts a spin. Called by the start button.</summary>
    public void d_debug()
    {
        if (b_started || b_ended)
            return;
        AudioSet.playGenericSFX();
        LockName(true);

        b_started = true;
        twn_alpha.delay = twn_alpha2.delay = twn_alpha3.delay = 0;
        twn_wheel.to = ShiftToMiddle;
        wheelAnimation.OnFinish = Finish;

        anim!.Play("StartWheel");
        anim!.Play("ToMiddle");
        StartTurning(.65);
    }

    /// <summary>Starts the rotation after some seconds.</summary>
    void StartTurning(double delay)
    {
        Platform.Current.Motion.Open();
        new Sequence(this, unscaled: true).Wait(delay).Call(() =>
        {
            stand.Face.IsTurning = true;
            wheelAnimation.Start(stand.Angle);
        });
    }

    /// <summary>Plays a sound and vibrates when a peg passes the pointer.</summary>
    static void SignalPeg()
    {
        // Without this check, every peg would start a search for a gamepad.
        if (JUtils.SupportsHapticVibration)
            JUtils.Vibrate();
        if (AudioSet.getSFX("wheel") is { } clip)
            user.audio.PlayStoppableSFX(clip);
    }

    void Finish()
    {
        var winner = GetIndex();
        stand.Face.IsTurning = false;
        stand.Face.WinnerIndex = winner;

        result.Colour = stand.Face.l_slices[winner].color;
        lbl_result.Colour = stand.Face.l_index_entries[winner].Sub;
        // An entry without a name is called by its number.
        lbl_result.Text = wheel.l_entries[winner].name.Trim() is { Length: > 0 } name ? name : $"{winner + 1}";

        anim!.Play("ToMiddle", forward: false, reset: false);
        new Sequence(this, unscaled: true)
            .Wait(MoveAsideTime)
            .Call(() =>
            {
                anim!.Play("StartResult");
                confetti.Burst();
                AudioSet.playSFX("prize");
            })
            .Wait(1 - MoveAsideTime)
            .Call(() => anim!.Play("StartOptions"))
            .Wait(.5)
            .Call(() =>
            {
                b_started = false;
                b_ended = true;
            });
    }

    /// <summary>Spins again.</summary>
    public void d_restart()
    {
        if (!b_ended)
            return;
        AudioSet.playGenericSFX();
        b_started = true;
        b_ended = false;

        anim!.Play("StartOptions", forward: false, reset: false);
        anim!.Play("StartResult", forward: false, reset: false);
        stand.Face.WinnerIndex = -1;

        twn_wheel.to = ShiftToMiddle;
        anim!.Play("ToMiddle");
        StartTurning(.5);
    }

    /// <summary>Returns to the list.</summary>
    void d_back()
    {
        if (!b_ended)
            return;
        AudioSet.playGenericSFX();
        LockName(false);
        b_ended = false;
        stand.Face.WinnerIndex = -1;

        twn_alpha.delay = twn_alpha2.delay = twn_alpha3.delay = Motion.Quick;
        foreach (var group in (ReadOnlySpan<string>)["StartOptions", "StartResult", "StartWheel"])
            anim!.Play(group, forward: false, reset: false);

        var angle = stand.Angle;
        new Sequence(this, unscaled: true).Run(.5, t => stand.Angle = angle * (1 - Ease.Out(t)));
    }
}
