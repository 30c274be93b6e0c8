using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Tests.Shell;

/// <summary>Players fill in a list by moving from field to field with Enter or Tab.</summary>
public sealed class TypingTests
{
    /// <param name="firstIndex">The field that is tapped, counted from the top.</param>
    /// <param name="keys">"/" stands for Enter, ">" for Tab.</param>
    /// <param name="texts">The texts in this field and in the next ones.</param>
    [Theory]
    [InlineData("Wheel/first-time", 1, "Anna/Ben/", "Anna", "Ben", "Korean")]
    [InlineData("Wheel/first-time", 6, "Anna/Ben", "Anna")]
    [InlineData("Wheel/first-time", 0, "Lunch/x", "Lunch", "Dim sum")]
    [InlineData("Calc_MJ_Setting/own-points", 0, "30/40/", "30", "40")]
    [InlineData("Calc_MJ_Setting/own-points", 7, "30/40", "30")]
    [InlineData("Calc_MJ_EnterName/new", 0, "Anna/Ben", "Anna")]
    [InlineData("Fire_Settings/own", 0, "Sip/Everybody drinks", "Sip", "Everybody drinks")]
    [InlineData("Fire_Settings/own", 0, "Sip>Everybody drinks>Sing", "Sip", "Everybody drinks", "Sing")]
    [InlineData("Settings/feedback", 1, "a@b.c/1", "a@b.c", "")]
    public void Enter_leads_to_the_next_field_of_a_list_or_ends_the_typing(
        string sample, int firstIndex, string keys, params string[] texts)
    {
        using var stage = new Stage(new App(), new StartOptions { Sample = sample, Language = "english" });
        stage.Run(2);
        List<TextField> Fields() => [.. stage.Scene.Root.Tree().OfType<TextField>().Where(field => field.IsActive)];
        stage.Tap(Fields()[firstIndex]);
        stage.Press(Key.A, control: true);
        foreach (var key in keys)
            if (key is '/' or '>')
                stage.Press(key == '/' ? Key.Enter : Key.Tab);
            else
                stage.Type($"{key}");
        Assert.Equal(texts, Fields().Skip(firstIndex).Take(texts.Length).Select(field => field.Text));
    }
}
