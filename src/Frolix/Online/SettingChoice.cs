using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>One thing that the host decides before a game, by choosing among a few values.</summary>
/// <param name="Key">Key of the question. With "_short" behind it, the name under which the lobby shows the answer.</param>
public sealed record SettingChoice(string Key, string Icon, Func<Wolf.Settings, int> Get, Action<Wolf.Settings, int> Set)
{
    public required IReadOnlyList<SettingValue> Values { get; init; }

    /// <summary>Key of a sentence about it; empty for none.</summary>
    public string DescriptionKey { get; init; } = "";

    /// <summary>Key of what the player reads who wants to know more; empty for nothing.</summary>
    public string InfoKey { get; init; } = "";

    /// <summary>Makes a picture of the answer, which is shown the settings whenever they change.</summary>
    public Func<SettingPicture>? CreatePicture { get; init; }

    /// <summary>The place of the room's value among the choices; -1 when it is none of them.</summary>
    public int SelectedIndexFor(Wolf.Settings settings)
    {
        var value = Get(settings);
        for (var i = 0; i < Values.Count; i++)
            if (Values[i].Value == value)
                return i;
        return -1;
    }

    /// <summary>Writes the answer on a label.</summary>
    public void Show(Label label, Wolf.Settings settings)
    {
        if (SelectedIndexFor(settings) is >= 0 and var selected)
            Values[selected].Show(label, settings);
        else
            label.Text = "";
    }
}

/// <param name="Key">Key of its name, in which "$1" stands for the argument.</param>
public readonly record struct SettingValue(int Value, string Key, object? Argument = null)
{
    /// <summary>Whether it goes with the other settings; always when null.</summary>
    public Func<Wolf.Settings, bool>? Fits { get; init; }

    /// <summary>Its name where that depends on the settings.</summary>
    public Func<Wolf.Settings, (string Key, object? Argument)>? GetName { get; init; }

    public void Show(Label label, Wolf.Settings settings)
    {
        var (key, argument) = GetName?.Invoke(settings) ?? (Key, Argument);
        label.Key = key;
        label.Arguments = [argument];
    }
}

/// <summary>A picture that tells what a setting means.</summary>
public abstract class SettingPicture : Widget
{
    public abstract void Show(Wolf.Settings settings);
}
