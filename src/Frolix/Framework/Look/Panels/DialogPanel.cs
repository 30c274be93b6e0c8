using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Asks or tells something: dims the screen, and a member of the crew looks over the edge. It comes in by itself whenever
/// it becomes active. The safe choice is the last button, yolk; the other one Soft.
/// Most questions are one of two kinds: <see cref="CreateLeaveQuestion"/> and <see cref="CreateConfirmation"/>.
/// </summary>
public sealed class DialogPanel : Widget, ICaptioned
{
    readonly DialogCard card;
    float showProgress, peekProgress;
    bool isClosing;
    Action? onClosed;

    /// <param name="key">Key of the title.</param>
    public DialogPanel(string key = "")
    {
        Anchor = Anchor.Fill;
        // What lies below can't be touched.
        Touchable = true;
        Add(card = new DialogCard());
        Add(new WhenShown(ComeIn));
        Add(new SubjectWatcher());
        // The key that answered the last question doesn't answer the next.
        Add(new EnterKeyHandler(() => peekProgress >= 1 ? Buttons.LastOrDefault(b => b.Active) : null));
        if (key.Length > 0)
            Label.Key = key;
    }

    /// <summary>
    /// Asks before something is lost that the player may have touched by accident. The yolk button keeps things as they are.
    /// </summary>
    /// <param name="leaveKey">What the other button does, by its key.</param>
    /// <param name="messageKey">Key of what that means; empty for nothing.</param>
    /// <param name="otherButton">Something else that ends what one is in. It closes the dialog.</param>
    /// <param name="extra">Lies between text and buttons.</param>
    public static DialogPanel CreateLeaveQuestion(
        string questionKey, string leaveKey, Action onLeave,
        string messageKey = "", Button? otherButton = null, Widget? extra = null)
    {
        DialogPanel dialog = null!;
        if (otherButton?.Tapped is { } tapped)
            otherButton.Tapped = () => dialog.Close(tapped);
        return dialog = new DialogPanel(questionKey)
        {
            Active = false,
            Message = { Key = messageKey },
            Extra = extra,
            GetSubject = NoSubject,
            Buttons =
            [
                .. otherButton == null ? Array.Empty<Button>() : [otherButton],
                new SoftButton(leaveKey, "leave") { Tapped = () => dialog.Close(onLeave) },
                new Button(ButtonKind.Primary, "common_btn_stay", takesBackKey: true) { Tapped = () => dialog.Close() },
            ],
        };
    }

    /// <summary>Asks once more for what the player has just chosen. Its last button does it.</summary>
    /// <param name="confirmKey">The button's key, with the question's own verb.</param>
    /// <param name="isHarmful">Somebody dies or something is deleted: the button is red, and no key presses it.</param>
    /// <param name="messageKey">Key of what it means for the others; empty for nothing.</param>
    public static DialogPanel CreateConfirmation(string questionKey, string confirmKey, Action onConfirm, bool isHarmful = false, string messageKey = "")
    {
        DialogPanel dialog = null!;
        return dialog = new DialogPanel(questionKey)
        {
            Active = false,
            Message = { Key = messageKey },
            Buttons =
            [
                new Button(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true) { Tapped = () => dialog.Close() },
                new Button(isHarmful ? ButtonKind.Danger : ButtonKind.Primary, confirmKey) { Tapped = () => dialog.Close(onConfirm) },
            ],
        };
    }

    /// <summary>
    /// What the question is about. When that changes, it closes, and an answer that has just been given counts for nothing.
    /// By default what its screen is about; <see cref="NoSubject"/> for what only tells, and for what can be answered at any time.
    /// </summary>
    public Func<object?>? GetSubject { get; set; }

    /// <summary>No moment in particular.</summary>
    public static object? NoSubject() => null;

    public Label Label => card.Title;

    /// <summary>What "$1" to "$5" in the title stand for. Players among them are shown as tags.</summary>
    public object?[] Arguments
    {
        get => card.Title.Arguments;
        set => card.SetArguments(value);
    }

    /// <summary>The text below the title.</summary>
    public Label Message => card.Message;

    /// <summary>
    /// Makes the card this large instead of as high as what it holds,
    /// and the message this large unless it needs to be smaller.
    /// </summary>
    public void Resize(float width, float height, float fontSize) => card.RequestedSize = (width, height, fontSize);

    /// <summary>As high as what it holds.</summary>
    public void Resize() => card.RequestedSize = null;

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

    protected override bool ShieldsChildren => isClosing;

    /// <summary>
    /// Moves out, switches itself off and then runs the action, unless the question's <see cref="GetSubject"/> is over by then.
    /// From now on it takes no tap and no key.
    /// </summary>
    public void Close(Action? onClosed)
    {
        this.onClosed = onClosed;
        isClosing = true;
        Platform.Current.Input.Detach(this);
        StartAnimating();
    }

    public void Close() => Close(null);

    void ComeIn()
    {
        showProgress = 0;
        peekProgress = 0;
        isClosing = false;
        onClosed = null;

        card.PeekerLook = Peeker.ChooseLook(Scene!);
        ApplyProgress();
        // Who looks over the edge has just been chosen.
        Platform.Current.Prerenderer.HideUntilReady(card, StartAnimating);
    }

    protected override bool Animate(float seconds)
    {
        if (isClosing)
        {
            showProgress = Math.Max(0, showProgress - seconds / Motion.SceneOut);
            ApplyProgress();
            if (showProgress > 0)
                return true;
            isClosing = false;
            Active = false;
            onClosed?.Invoke();
            return false;
        }

        showProgress = Math.Min(1, showProgress + seconds / Motion.Scene);
        if (showProgress > .5f)
            peekProgress = Math.Min(1, peekProgress + seconds / Motion.Scene);
        ApplyProgress();
        return peekProgress < 1;
    }

    void ApplyProgress()
    {
        Redraw();
        // Soon whole, since its texts lie over others.
        card.Alpha = Math.Min(1, showProgress * 6);
        card.Zoom = isClosing ? .94f + .06f * Ease.Out(showProgress) : .86f + .14f * Ease.Pop(showProgress);
        card.PeekProgress = Ease.Pop(peekProgress);
    }

    protected override void Draw(Painter p) =>
        p.Box(0, 0, Size.X, Size.Y, 0, Colours.Fade(Theme.Dimmer, Math.Min(1, showProgress * 2.5f)));

    /// <summary>Closes the question when its <see cref="GetSubject"/> is over.</summary>
    sealed class SubjectWatcher : Component
    {
        object? firstSubject;

        DialogPanel Dialog => (DialogPanel)Object;

        object? CurrentSubject => Dialog.GetSubject is { } getSubject ? getSubject() : GenericMenuViewComponent.FindScreen(Object)?.QuestionSubject;

        protected override void OnEnable() => firstSubject = CurrentSubject;

        protected override void OnStep()
        {
            if (CurrentSubject is not { } subject)
                return;
            firstSubject ??= subject;
            if (subject.Equals(firstSubject))
                return;

            if (Dialog.isClosing)
                Dialog.onClosed = null;
            else
                Dialog.Close();
        }
    }
}
