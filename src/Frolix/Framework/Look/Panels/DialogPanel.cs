using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A question or message. It dims the screen, and an animal looks over its edge. It appears automatically
/// when it becomes active. The last button is the main one, usually in yellow. The others are soft buttons.
/// For most questions use <see cref="CreateLeaveQuestion"/> or <see cref="CreateConfirmation"/>.
/// </summary>
public sealed class DialogPanel : Widget, ICaptioned
{
    readonly DialogCard card;
    float showProgress, peekProgress;
    bool isClosing;
    Action? onClosed;

    /// <param name="key">The title's key.</param>
    public DialogPanel(string key = "")
    {
        Anchor = Anchor.Fill;
        // Prevents taps from reaching the screen below.
        Touchable = true;
        Add(card = new DialogCard());
        Add(new WhenShown(Appear));
        Add(new SubjectWatcher());
        // The Enter key works only after the animation, so that the key press for the last question doesn't answer this one.
        Add(new EnterKeyHandler(() => peekProgress >= 1 ? Buttons.LastOrDefault(b => b.Active) : null));
        if (key.Length > 0)
            Label.Key = key;
    }

    /// <summary>
    /// Asks before the player loses something, because the tap may have been an accident.
    /// The yellow button changes nothing.
    /// </summary>
    /// <param name="leaveKey">The text key of the button that leaves.</param>
    /// <param name="messageKey">Key of a text that explains the consequences. Empty for none.</param>
    /// <param name="otherButton">A button for another way to leave. It closes the dialog first.</param>
    /// <param name="extra">A widget between the text and the buttons.</param>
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
                new SoftButton(leaveKey, "leave") { Tapped = () => dialog.Close(onLeave) },
                .. otherButton == null ? Array.Empty<Button>() : [otherButton],
                new Button(ButtonKind.Primary, "common_btn_stay", takesBackKey: true) { Tapped = () => dialog.Close() },
            ],
        };
    }

    /// <summary>Asks the player to confirm a choice. The last button confirms it.</summary>
    /// <param name="confirmKey">The text key of the button that confirms. Use the same verb as in the question.</param>
    /// <param name="isHarmful">
    /// Whether a player dies or something is deleted. Then the button is red, and Enter isn't a shortcut for it.
    /// </param>
    /// <param name="messageKey">Key of a text about the consequences for other players. Empty for none.</param>
    public static DialogPanel CreateConfirmation(
        string questionKey, string confirmKey, Action onConfirm,
        bool isHarmful = false, string messageKey = "")
    {
        DialogPanel dialog = null!;
        return dialog = new DialogPanel(questionKey)
        {
            Active = false,
            Message = { Key = messageKey },
            Buttons =
            [
                new Button(ButtonKind.Soft, "common_btn_cancel", takesBackKey: true) { Tapped = () => dialog.Close() },
                new Button(isHarmful ? ButtonKind.Danger : ButtonKind.Primary, confirmKey)
                {
                    Tapped = () => dialog.Close(onConfirm),
                },
            ],
        };
    }

    /// <summary>
    /// Returns the subject of the question, for example a round of the game. When it changes, the dialog closes,
    /// and an answer that was given just before is ignored. By default it is the subject of the screen's questions.
    /// Use <see cref="NoSubject"/> for messages, and for questions that can be answered at any time.
    /// </summary>
    public Func<object?>? GetSubject { get; set; }

    /// <summary>For dialogs that never close automatically.</summary>
    public static object? NoSubject() => null;

    public Label Label => card.Title;

    /// <summary>The values for "$1" to "$5" in the title. Players are shown as tags.</summary>
    public object?[] Arguments
    {
        get => card.Title.Arguments;
        set => card.SetArguments(value);
    }

    /// <summary>The text below the title.</summary>
    public Label Message => card.Message;

    /// <summary>Sets the card's size, and the message's maximum font size.</summary>
    public void Resize(float width, float height, float fontSize) => card.RequestedSize = (width, height, fontSize);

    /// <summary>Makes the card as high as its content again.</summary>
    public void Resize() => card.RequestedSize = null;

    /// <summary>A widget between the text and the buttons, for example a field, a checkbox or a picture.</summary>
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

    /// <summary>One to three buttons, from left to right.</summary>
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
    /// Hides the dialog and then runs the action,
    /// unless the subject has changed in the meantime (see <see cref="GetSubject"/>).
    /// From now on the dialog ignores taps and keys.
    /// </summary>
    public void Close(Action? onClosed)
    {
        this.onClosed = onClosed;
        isClosing = true;
        Platform.Current.Input.Detach(this);
        StartAnimating();
    }

    public void Close() => Close(null);

    /// <summary>Plays the animation. Call this if a new question replaces the last one in an open dialog.</summary>
    internal void Appear()
    {
        showProgress = 0;
        peekProgress = 0;
        isClosing = false;
        onClosed = null;
        // One of the buttons may have appeared at the place of the tap that has opened the question.
        Platform.Current.Input.IgnoreRepeatedTap();

        card.PeekerLook = Peeker.ChooseLook(Scene!);
        ApplyProgress();
        // The animal has just been chosen, so its picture may not be ready.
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
        // The card becomes opaque quickly, because its texts are above other texts.
        card.Alpha = Math.Min(1, showProgress * 6);
        card.Zoom = isClosing ? .94f + .06f * Ease.Out(showProgress) : .86f + .14f * Ease.Pop(showProgress);
        card.PeekProgress = Ease.Pop(peekProgress);
    }

    protected override void Draw(Painter p) =>
        p.Box(0, 0, Size.X, Size.Y, 0, Colours.Fade(Theme.Dimmer, Math.Min(1, showProgress * 2.5f)));

    /// <summary>Closes the dialog when its subject changes, see <see cref="GetSubject"/>.</summary>
    sealed class SubjectWatcher : Component
    {
        object? firstSubject;

        DialogPanel Dialog => (DialogPanel)Object;

        object? CurrentSubject => Dialog.GetSubject is { } getSubject
            ? getSubject()
            : GenericMenuViewComponent.FindScreen(Object)?.QuestionSubject;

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
