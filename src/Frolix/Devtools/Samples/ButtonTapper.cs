using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools.Samples;

/// <summary>
/// Taps the buttons of samples.
/// In a window, a screen may open later than its sample expects. The tap then waits for the button.
/// </summary>
sealed class ButtonTapper(string name) : Component
{
    /// <summary>The name of the button that hasn't appeared yet.</summary>
    public string ButtonName => name;

    /// <param name="name">The button's text key or icon.</param>
    public static void Tap(string name)
    {
        if (Find(name) is { } button)
            button.Btn.clicked();
        else
            Platform.Current.Scene.Root.Add(new SceneObject { Components = [new ButtonTapper(name)] });
    }

    /// <summary>Returns a button that is visible. Throws if there is none.</summary>
    public static ScreenButton FindButton(string name) =>
        Find(name) ?? throw new InvalidOperationException($"There is no button {name}.");

    static ScreenButton? Find(string name) =>
        Platform.Current.Scene.Root.Tree().OfType<ScreenButton>().FirstOrDefault(b => b.IsActive && HasName(b, name));

    static bool HasName(ScreenButton button, string name) =>
        button is IconButton icon ? icon.Icon == name : button is ICaptioned text && text.Key == name;

    protected override void OnStep()
    {
        if (Find(name) is not { } button)
            return;
        Object.Destroy();
        button.Btn.clicked();
    }
}
