using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Asks or tells something: dims the screen, and a member of the crew looks over the edge. It comes in by itself whenever
/// it becomes active. The safe choice is the last button, yolk; the other one Soft.
/// Most questions are one of two kinds: <see cref="ByAccident"/> and <see cref="OnPurpose"/>.
/// </summary>
public sealed class DialogPanel : Widget, ICaptioned
{
    readonly DialogCard card;
    float shown, peeking;
    bool closing;
    Action? then;

    /// <param name="key">Key of the title.</param>
    public DialogPanel(string key = "")
    {
        Anchor = Anchor.Fill;
        // What lies below can't be touched.
        Touchable = true;
        Add(card = new DialogCard());
        Add(new WhenShown(Arrive));
        Add(new Expiry());
        // The key that answered the last question doesn't answer the next.
        Add(new EnterKey(() => peeking >= 1 ? Buttons.LastOrDefault(b => b.Active) : null));
        if (key.Length > 0)
            Label.Key = key;
    }

    /// <summary>
    /// Asks before something is lost that the player may have touched by accident. The yolk button keeps things as they are.
    /// </summary>
    /// <param name="lose">What the other button does, by its key.</param>
    /// <param name="desc">Key of what that means; empty for nothing.</param>
    /// <param name="more">Something else that ends what one is in. It closes the dialog.</param>
    /// <param name="extra">Lies between text and buttons.</param>
    public static DialogPanel ByAccident(
        string question, string lose, Action then,
        string desc = "", Button? more = null, Widget? extra = null)
    {
        DialogPanel dialog = null!;
        if (more?.Tapped is { } tapped)
            more.Tapped = () => dialog.Close(tapped);
        return dialog = new DialogPanel(question)
        {
            Active = false,
            Message = { Key = desc },
            Extra = extra,
            Moment = Always,
            Buttons =
            [
                .. more == null ? Array.Empty<Button>() : [more],
                new SoftButton(lose, "leave") { Tapped = () => dialog.Close(then) },
                new Button(ButtonKind.Primary, "common_btn_stay", back: true) { Tapped = () => dialog.Close() },
            ],
        };
    }

    /// <summary>Asks once more for what the player has just chosen. Its last button does it.</summary>
    /// <param name="act">The button's key, with the question's own verb.</param>
    /// <param name="harms">Somebody dies or something is deleted: the button is red, and no key presses it.</param>
    /// <param name="desc">Key of what it means for the others; empty for nothing.</param>
    public static DialogPanel OnPurpose(string question, string act, Action then, bool harms = false, string desc = "")
    {
        DialogPanel dialog = null!;
        return dialog = new DialogPanel(question)
        {
            Active = false,
            Message = { Key = desc },
            Buttons =
            [
                new Button(ButtonKind.Soft, "common_btn_cancel", back: true) { Tapped = () => dialog.Close() },
                new Button(harms ? ButtonKind.Danger : ButtonKind.Primary, act) { Tapped = () => dialog.Close(then) },
            ],
        };
    }

    /// <summary>
    /// What the question is about. When that changes, it closes, and an answer that has just been given counts for nothing.
    /// By default what its screen is about; <see cref="Always"/> for what only tells, and for what can be answered at any time.
    /// </summary>
    public Func<object?>? Moment { get; set; }

    /// <summary>No moment in particular.</summary>
    public static object? Always() => null;

    public Label Label => card.Title;

    /// <summary>What "$1" to "$5" in the title stand for. Players among them are shown as tags.</summary>
    public object?[] Arguments
    {
        get => card.Title.Arguments;
        set => card.Ask(value);
    }

    /// <summary>The text below the title.</summary>
    public Label Message => card.Message;

    /// <summary>
    /// Makes the card this large instead of as high as what it holds,
    /// and the message this large unless it needs to be smaller.
    /// </summary>
    public void Resize(float width, float height, float fontSize) => card.Wants = (width, height, fontSize);

    /// <summary>As high as what it holds.</summary>
    public void Resize() => card.Wants = null;

    /// <summary>Something between text and buttons: a field, a checkbox, a picture.</summary>
    public Widget? Extra
    {
        get => card.Extra;
        init => card.Extra = value;
    }

    /// <summary>A small button in the upper right corner.</summary>
    public Widget? Corner
    {
        get => card.Corner;
        init => card.Corner = value;
    }

    /// <summary>One to three, from left to right.</summary>
    public IReadOnlyList<Button> Buttons
    {
        get => card.Buttons;
        init => card.Buttons = value;
    }

    protected override void ArrangeChildren()
    {
        card.FitInto(Size);
        base.ArrangeChildren();
    }

    protected override bool ShieldsChildren => closing;

    /// <summary>
    /// Moves out, switches itself off and then runs the action, unless the question's <see cref="Moment"/> is over by then.
    /// From now on it takes no tap and no key.
    /// </summary>
    public void Close(Action? then)
    {
        this.then = then;
        closing = true;
        Platform.Current.Input.LetGo(this);
        StartAnimating();
    }

    public void Close() => Close(null);

    void Arrive()
    {
        shown = 0;
        peeking = 0;
        closing = false;
        then = null;

        card.Peeks = Peeker.Choose(Scene!);
        Pose();
        // Who looks over the edge has just been chosen.
        Platform.Current.Ahead.Hold(card, StartAnimating);
    }

    protected override bool Animate(float seconds)
    {
        if (closing)
        {
            shown = Math.Max(0, shown - seconds / Motion.SceneOut);
            Pose();
            if (shown > 0)
                return true;
            closing = false;
            Active = false;
            then?.Invoke();
            return false;
        }

        shown = Math.Min(1, shown + seconds / Motion.Scene);
        if (shown > .5f)
            peeking = Math.Min(1, peeking + seconds / Motion.Scene);
        Pose();
        return peeking < 1;
    }

    void Pose()
    {
        Redraw();
        // Soon whole, since its texts lie over others.
        card.Alpha = Math.Min(1, shown * 6);
        card.Zoom = closing ? .94f + .06f * Ease.Out(shown) : .86f + .14f * Ease.Pop(shown);
        card.Up = Ease.Pop(peeking);
    }

    protected override void Draw(Painter p) =>
        p.Box(0, 0, Size.X, Size.Y, 0, Colours.Fade(Theme.Dimmer, Math.Min(1, shown * 2.5f)));

    /// <summary>Closes the question when its <see cref="Moment"/> is over.</summary>
    sealed class Expiry : Component
    {
        object? asked;

        DialogPanel Question => (DialogPanel)Object;

        object? Now => Question.Moment is { } moment ? moment() : GenericMenuViewComponent.ScreenOf(Object)?.QuestionMoment;

        protected override void OnEnable() => asked = Now;

        protected override void OnStep()
        {
            if (Now is not { } now)
                return;
            asked ??= now;
            if (now.Equals(asked))
                return;

            if (Question.closing)
                Question.then = null;
            else
                Question.Close();
        }
    }
}
