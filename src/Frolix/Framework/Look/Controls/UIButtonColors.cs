using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// Makes any widget tappable. The widget and its children get lighter while it is pressed,
/// and darker while it is disabled. For tiles, rows and pictures that don't look like buttons.
/// </summary>
public sealed class UIButtonColors : Component
{
    public enum State { Normal, Pressed, Disabled }

    /// <summary>The button whose click callbacks are running. Other clicks are ignored meanwhile.</summary>
    [ThreadStatic]
    public static UIButtonColors? current;

    /// <summary>Seconds. How long the change to each state takes.</summary>
    public float duration_pressed = .02f, duration_released = .2f, duration_disabled;

    public List<EventCallback> onClick = [];
    public List<Entry> l_entries = [];
    bool mInitDone;
    State mState;

    /// <summary>The look of some widgets in each state.</summary>
    public sealed class Entry
    {
        /// <summary>The widgets, including all their descendants. If empty, the widget that has this component.</summary>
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

    /// <summary>The current state. The colours may still be changing to it.</summary>
    public State state
    {
        get => mState;
        set => SetState(value, false);
    }

    /// <summary>
    /// Whether the widget can be tapped.
    /// Disabling it resets it to its normal look. To make it look disabled, set <see cref="state"/> afterwards.
    /// </summary>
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
            // Without other targets, the widget's current look becomes the normal one.
            var widget = (Widget)Object;
            entry.l_targets.Add(widget);
            entry.normal_color = entry.pressed_color = (widget as ITinted)?.Colour ?? SKColors.White;
            entry.normal_blend = widget.BlendColor;
            entry.normal_gamma = widget.GammaCorrection;
        }
    }

    /// <summary>Changes to the look of a state, with or without a short fade.</summary>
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
