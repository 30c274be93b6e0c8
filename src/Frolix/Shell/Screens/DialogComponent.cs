using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// The app's message box, above all screens.
/// It can have a title, a size, a button to refuse and a checkbox. A new message replaces the previous one.
/// </summary>
public sealed class DialogComponent : GenericMenuViewComponent
{
    const int DefaultWidth = 1858, DefaultHeight = 889, DefaultFontSize = 71;

    DialogPanel dialog = null!;
    SoftButton btn_close = null!;
    PrimaryButton btn = null!;
    IconButton btn_corner = null!;
    Checkbox btn_toggle = null!;

    /// <summary>The button that the back key presses.</summary>
    Pressable backKeyButton = null!;

    /// <summary>Returns true when the question needs no answer any more.</summary>
    Func<bool>? isOver;

    /// <summary>Created when it is first needed.</summary>
    public static DialogComponent Instance => user.menu.Screen<DialogComponent>(UIView.Dialog);

    /// <summary>The text that was shown last.</summary>
    internal string Message => dialog.Message.Text;

    protected override bool HasDefaultMotion => false;

    protected override Widget Layout()
    {
        dialog = new DialogPanel
        {
            Corner = btn_corner = new IconButton("close", ButtonKind.Soft, 64),
            Extra = btn_toggle = new Checkbox("Dialog_dont_show"),
            Buttons = [btn_close = new SoftButton(), btn = new PrimaryButton()],
        };
        dialog.Tweens["close"] = [Tween.Fade(dialog, 1, 0, Motion.SceneOut)];
        return dialog;
    }

    /// <summary>Shows a plain message. Both buttons close it and run the action.</summary>
    public void Show(string msg, Action? action)
    {
        Init(msg, action);
        Open();
    }

    /// <summary>Shows a message in a dialog of this size.</summary>
    /// <param name="cancel">If given, the message has a button to refuse.</param>
    /// <param name="dismiss">
    /// If given, the message has a checkbox. Called with false immediately, and after every change.
    /// </param>
    public void Show2(int width, int height, int fontsize, string msg, Action? confirm, Action? cancel, Action<bool>? dismiss)
    {
        Init2(width, height, fontsize, msg, confirm, cancel, dismiss);
        Open();
    }

    /// <summary>Shows a short question that players can refuse.</summary>
    /// <param name="isOver">The question closes when this returns true.</param>
    public void Ask(string key, Action confirm, Func<bool>? isOver = null)
    {
        Show2(1300, 520, (int)Theme.H3, user.loc(key), confirm, () => { }, null);
        this.isOver = isOver;
    }

    /// <summary>
    /// Asks before something ends, because the players may have tapped by accident.
    /// The primary button keeps everything as it is.
    /// </summary>
    /// <param name="endKey">The text key of the button that runs <paramref name="onEnd"/>.</param>
    /// <param name="isOver">The question closes when this returns true.</param>
    public void AskToStay(string msg, string endKey, Action onEnd, Func<bool>? isOver = null)
    {
        Show2(1300, 520, (int)Theme.H3, msg, () => { }, onEnd, null);
        this.isOver = isOver;
        btn_close.Key = endKey;
        btn_close.Icon = "leave";
        btn.Key = "common_btn_stay";
        backKeyButton = btn;
    }

    /// <summary>
    /// Shows a question with two answers, of which the second one is the default.
    /// If a player closes the question, neither is chosen.
    /// </summary>
    public void Choose(string key, string otherKey, Action onOther, string defaultKey, Action onDefault)
    {
        Show2(1300, 520, (int)Theme.H3, user.loc(key), onDefault, onOther, null);
        btn_close.Key = otherKey;
        btn.Key = defaultKey;
        backKeyButton = btn_corner;
        btn_corner.Tapped = CreateCloseAction(null);
        btn_corner.Active = true;
    }

    /// <summary>
    /// Shows a message whose layout is a JSON object with "type" (1 plain, 2 with a size,
    /// otherwise with a title), "width", "height" and "fontsize".
    /// </summary>
    /// <exception cref="JsonException">The layout isn't a JSON object. Nothing is shown.</exception>
    public void ShowJson(string json, string msg, Action? confirm, Action? cancel, Action<bool>? dismiss)
    {
        using var document = JsonDocument.Parse(json);
        var layout = document.RootElement;
        if (layout.ValueKind != JsonValueKind.Object)
            throw new JsonException("The layout of a dialog must be an object.");

        // Other sizes are mistakes, and would leave no space for the buttons or the text.
        var width = Math.Clamp(Value("width", DefaultWidth), 640, 4000);
        var height = Math.Clamp(Value("height", DefaultHeight), 320, 4000);
        var fontsize = (int)Math.Clamp(Value("fontsize", DefaultFontSize), Theme.MinFontSize, Theme.Mega);

        switch (Value("type", 1))
        {
            case 1: Init(msg, confirm); break;
            case 2: Init2(width, height, fontsize, msg, confirm, cancel, dismiss); break;
            default: Init3(width, height, fontsize, msg, confirm, cancel, dismiss); break;
        }
        Open();

        int Value(string key, int defaultValue) =>
            layout.TryGetProperty(key, out var value)
            && value.ValueKind == JsonValueKind.Number
            && value.TryGetInt32(out var number)
                ? number
                : defaultValue;
    }

    void Open()
    {
        if (dialog.IsActive)
            dialog.Appear();
        if (user.menu.currentViewEnum != UIView.Dialog)
            user.menu.AddViewOnTop(UIView.Dialog, false, false);
    }

    void Init(string msg, Action? action)
    {
        isOver = null;
        dialog.Text = "";
        dialog.Message.Text = msg;
        dialog.Resize();

        btn.Tapped = btn_corner.Tapped = CreateCloseAction(action);
        btn_corner.Active = true;
        btn_close.Active = btn_toggle.Active = false;
        btn.Key = "ok";
        backKeyButton = btn;
    }

    void Init2(int width, int height, int fontsize, string msg, Action? confirm, Action? cancel, Action<bool>? dismiss)
    {
        isOver = null;
        dialog.Text = "";
        dialog.Message.Text = msg;
        dialog.Resize(width, height, fontsize);

        btn.Tapped = CreateCloseAction(confirm);
        btn_corner.Active = false;
        btn_close.Active = cancel != null;
        btn_close.Tapped = CreateCloseAction(cancel);
        btn_close.Key = "common_btn_cancel";
        btn_close.Icon = "";
        btn.Key = "ok";
        // The back key refuses, if that is possible.
        backKeyButton = cancel != null ? btn_close : btn;

        btn_toggle.Active = dismiss != null;
        btn_toggle.IsOn = false;
        btn_toggle.Changed = dismiss;
        dismiss?.Invoke(false);
    }

    /// <summary>The text contains the title and the message, with a backslash between them.</summary>
    void Init3(int width, int height, int fontsize, string msg, Action? confirm, Action? cancel, Action<bool>? dismiss)
    {
        var parts = msg.Split('\\');
        Init2(width, height, fontsize, parts.Length > 1 ? parts[1] : msg, confirm, cancel, dismiss);
        if (parts.Length > 1)
            dialog.Text = parts[0];
        else
            Log.Error("A dialog with a title has none.");
    }

    static Action CreateCloseAction(Action? action) => () =>
    {
        user.menu.RemoveViewOnTop();
        action?.Invoke();
    };

    protected override void OnStep()
    {
        base.OnStep();
        // An invitation may cover the dialog.
        if (isShowing && user.menu.currentViewEnum == UIView.Dialog && isOver?.Invoke() == true)
            CreateCloseAction(null)();
        else if (isShowing && backKeyButton.Btn.IsBackPressed)
            backKeyButton.Btn.clicked();
    }
}
