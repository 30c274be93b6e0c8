using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Makes its widget tappable and answers by tinting it and what it holds: a little lighter while pressed, darker while
/// disabled. For tiles, rows and pictures that have no button's look of their own.
/// </summary>
public sealed class UIButtonColors : Component
{
    public enum State { Normal, Pressed, Disabled }

    /// <summary>The button whose click is being carried out; other clicks are ignored meanwhile.</summary>
    [ThreadStatic]
    public static UIButtonColors? current;

    /// <summary>Seconds of the change into each state.</summary>
    public float duration_pressed = .02f, duration_released = .2f, duration_disabled;

    public List<EventCallback> onClick = [];
    public List<Entry> l_entries = [];
    bool mInitDone;
    State mState;

    /// <summary>How some widgets look in each state.</summary>
    public sealed class Entry
    {
        /// <summary>The widgets, with everything below them; the button's own when empty.</summary>
        public List<Widget> l_targets = [];
        public SKColor normal_color = SKColors.White, normal_blend = new(255, 255, 255, 0);
        public float normal_gamma = 1;
        public SKColor pressed_color = SKColors.White, pressed_blend = new(255, 255, 255, 32);
        public float pressed_gamma = 1.064f;
        public SKColor disabled_color = new(128, 128, 128), disabled_blend = new(0, 0, 0, 128);
        public float disabled_gamma = 1;
        public bool b_tweenColor;
        public bool b_tweenBlend = true, b_tweenGamma = true;

        internal (SKColor Color, SKColor Blend, float Gamma) Look(State state) => state switch
        {
            State.Pressed => (pressed_color, pressed_blend, pressed_gamma),
            State.Disabled => (disabled_color, disabled_blend, disabled_gamma),
            _ => (normal_color, normal_blend, normal_gamma),
        };
    }

    /// <summary>Where the widgets are on their way to, or stand.</summary>
    public State state
    {
        get => mState;
        set => SetState(value, false);
    }

    /// <summary>A disabled button keeps its look; set <see cref="state"/> to show it.</summary>
    public bool isEnabled
    {
        get => Enabled;
        set => Enabled = value;
    }

    protected override void OnCreate()
    {
        var widget = (Widget)Object;
        widget.Touchable = true;
        widget.Tapped += OnClick;
        widget.Pressed += OnPress;
        if (!isEnabled)
            SetState(State.Disabled, true);
    }

    protected override void OnEnable()
    {
        if (Platform.Current.Input.IsTouching((Widget)Object))
            OnPress(true);
    }

    protected override void OnDisable()
    {
        if (mInitDone && !Object.IsDestroyed)
            SetState(State.Normal, true);
    }

    public void SetCallback(Action action) => onClick = [action];

    void OnPress(bool isPressed)
    {
        if (isEnabled)
            SetState(isPressed ? State.Pressed : State.Normal, false);
    }

    void OnClick()
    {
        if (current != null || !isEnabled)
            return;
        current = this;
        try
        {
            foreach (var callback in onClick.ToArray())
                callback.Action();
        }
        finally
        {
            current = null;
        }
    }

    void Init()
    {
        mInitDone = true;
        if (l_entries.Count == 0)
            l_entries.Add(new Entry());

        foreach (var entry in l_entries)
        {
            if (entry.l_targets.Count > 0)
                continue;
            // Without targets of its own it rests at the widget's present look.
            var widget = (Widget)Object;
            entry.l_targets.Add(widget);
            entry.normal_color = entry.pressed_color = (widget as ITinted)?.Colour ?? SKColors.White;
            entry.normal_blend = widget.BlendColor;
            entry.normal_gamma = widget.GammaCorrection;
        }
    }

    /// <summary>Shows a state, at once or by a short fade.</summary>
    public void SetState(State state, bool instant)
    {
        if (!mInitDone)
            Init();
        mState = state;

        var duration = instant ? 0 : state switch
        {
            State.Pressed => duration_pressed,
            State.Normal => duration_released,
            _ => duration_disabled,
        };
        foreach (var entry in l_entries)
        {
            var look = entry.Look(state);
            foreach (var target in entry.l_targets)
                foreach (var widget in target.Tree().OfType<Widget>().Where(w => w.Active).ToArray())
                {
                    TweenColor.Begin(
                        widget, duration, entry.b_tweenColor, look.Color,
                        entry.b_tweenBlend, entry.b_tweenGamma, look.Blend, look.Gamma);
                }
        }
    }
}
