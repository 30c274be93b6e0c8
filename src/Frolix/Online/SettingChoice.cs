using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>A setting that the host chooses from a few values.</summary>
/// <param name="Key">
/// The text key of the question. With "_short" at the end, the key of the setting's name in the lobby.
/// </param>
public sealed record SettingChoice(string Key, string Icon, Func<Wolf.Settings, int> Get, Action<Wolf.Settings, int> Set)
{
    public required IReadOnlyList<SettingValue> Values { get; init; }

    /// <summary>The text key of a sentence below the question; empty for none.</summary>
    public string DescriptionKey { get; init; } = "";

    /// <summary>The text key of a longer explanation; empty for none.</summary>
    public string InfoKey { get; init; } = "";

    /// <summary>Creates a picture of the answer. The picture is updated whenever the settings change.</summary>
    public Func<SettingPicture>? CreatePicture { get; init; }

    /// <summary>The index of the room's value in <see cref="Values"/>; -1 if the value isn't among them.</summary>
    public int SelectedIndexFor(Wolf.Settings settings)
    {
        var value = Get(settings);
        for (var i = 0; i < Values.Count; i++)
            if (Values[i].Value == value)
                return i;
        return -1;
    }

    /// <summary>Shows the setting's current value on a label.</summary>
    public void Show(Label label, Wolf.Settings settings)
    {
        if (SelectedIndexFor(settings) is >= 0 and var selected)
            Values[selected].Show(label, settings);
        else
            label.Text = "";
    }
}

/// <param name="Key">The text key of the value's name. In the text, "$1" is replaced by the argument.</param>
public readonly record struct SettingValue(int Value, string Key, object? Argument = null)
{
    /// <summary>Whether the value can be chosen with the other settings. Null if it always can.</summary>
    public Func<Wolf.Settings, bool>? Fits { get; init; }

    /// <summary>Returns the name of the selected value if it depends on other settings. The option keeps its own name.</summary>
    public Func<Wolf.Settings, (string Key, object? Argument)>? GetName { get; init; }

    public void Show(Label label, Wolf.Settings settings)
    {
        var (key, argument) = GetName?.Invoke(settings) ?? (Key, Argument);
        label.Key = key;
        label.Arguments = [argument];
    }
}

/// <summary>A picture that explains a setting.</summary>
public abstract class SettingPicture : Widget
{
    public abstract void Show(Wolf.Settings settings);
}
