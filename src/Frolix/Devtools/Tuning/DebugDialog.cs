using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Tuning;

/// <summary>A dialog with a list of choices.</summary>
static class DebugUIPopupList
{
    public static void Open(string title, bool canCancel, params ReadOnlySpan<(string Name, Action Callback)> entries)
    {
        var list = new Column { Anchor = Anchor.FillMiddle, Gap = Theme.Gap3 };
        var dialog = DebugDialog.Open(title, canCancel, list);
        foreach (var (name, callback) in entries)
        {
            list.Add(new SoftButton
            {
                Text = name, Anchor = Anchor.FillMiddle,
                Tapped = () => DebugDialog.Close(dialog, callback),
            });
        }
    }
}

/// <summary>A dialog that asks for a short text. It stays open until the text is valid.</summary>
static class DebugUINamePopup
{
    const int MaxNameLength = 32;

    public static void Open(string title, bool canCancel, Action<string> callback)
    {
        var input = new InputField { Anchor = Anchor.FillMiddle };
        var confirm = new PrimaryButton { Text = "OK" };
        var dialog = DebugDialog.Open(title, canCancel, input, confirm);
        confirm.Tapped = () => Accept(input.Text);
        input.Submitted = Accept;

        void Accept(string name)
        {
            if (JUtils.NameValidation(name, MaxNameLength))
                DebugDialog.Close(dialog, () => callback(name));
        }
    }
}

/// <summary>A dialog of a developer tool. It covers all screens, and is removed after the answer.</summary>
static class DebugDialog
{
    public static DialogPanel Open(string title, bool canCancel, Widget extra, params Button[] buttons)
    {
        var cancel = new Button(ButtonKind.Soft, takesBackKey: true) { Text = "Cancel" };
        var dialog = new DialogPanel { Text = title, Extra = extra, Buttons = canCancel ? [cancel, .. buttons] : buttons };
        cancel.Tapped = () => Close(dialog, null);
        Platform.Current.Scene.Root.Add(dialog);
        return dialog;
    }

    public static void Close(DialogPanel dialog, Action? onClosed) => dialog.Close(() =>
    {
        dialog.Destroy();
        onClosed?.Invoke();
    });
}
