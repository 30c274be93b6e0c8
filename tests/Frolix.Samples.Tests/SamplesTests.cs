using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.CardRing;
using Frolix.Games.Werewolf;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Samples.Tests;

/// <summary>
/// Opens every sample in both languages and looks for what a person would stumble over. The pictures go to the folder that the
/// variable FROLIX_PICTURES names, when it is set.
/// </summary>
public sealed class SamplesTests
{
    public static TheoryData<string, string> Samples()
    {
        var data = new TheoryData<string, string>();
        foreach (var sample in Sample.All.Where(s => !s.Name.StartsWith("Engine/", StringComparison.Ordinal)))
            foreach (var language in (string[])["english", "t.chinese"])
                data.Add(sample.Name, language);
        return data;
    }

    [Theory]
    [MemberData(nameof(Samples))]
    public void Opens_whole_and_without_dead_buttons(string name, string language)
    {
        var faults = new List<string>();
        void Missing(string kind, string what) => faults.Add($"missing {kind}: {what}");
        void Logged(LogLevel level, string text)
        {
            if (level == LogLevel.Error)
                faults.Add(text);
        }
        Assets.Missing += Missing;
        Log.Written += Logged;
        try
        {
            using var stage = new Stage(new App(), new StartOptions { Sample = name, Language = language });
            stage.Run(3);
            if (Environment.GetEnvironmentVariable("FROLIX_PICTURES") is { Length: > 0 } folder)
                stage.SavePicture(Path.Combine(Directory.CreateDirectory(folder).FullName, $"{name.Replace('/', '-')}-{language}.png"));
            using var _ = stage.Platform.Enter();
            stage.Scene.Layout();
            if (MenuController.Instance?.viewController.IsTweening == true)
                faults.Add("the transition has not ended");
            faults.AddRange(stage.Scene.Root.Tree().OfType<Label>().Where(l => l.IsActive && l.IsCut && !l.MayBeCut).Select(l => $"cut: {l.Text}"));
            faults.AddRange(Unreachable(stage.Scene));
        }
        finally
        {
            Assets.Missing -= Missing;
            Log.Written -= Logged;
        }
        Assert.True(faults.Count == 0, string.Join("\n", faults.Distinct()));
    }

    /// <summary>The buttons of the top view that no finger could press: covered, or off the screen.</summary>
    static IEnumerable<string> Unreachable(Scene scene)
    {
        var top = MenuController.Instance?.viewController.getExistingShowingComponentsOfCurrentView() ?? [];
        foreach (var button in scene.Root.Tree().OfType<ScreenButton>().Where(b => b.IsActive && b.Touchable && IsSeen(b)))
        {
            if (button.Btn.comp_belong is { } screen && !top.Contains(screen.menuViewComponentType))
                continue;
            // What a list has scrolled away can be scrolled back.
            if (button.Parent?.FindUp<ScrollView>() != null)
                continue;
            SceneObject? found = InputState.Find(scene, button.WorldPosition);
            // A dialog or a sheet covers what it is about.
            if (Cover(found) is { } cover && Cover(button) != cover)
                continue;
            // So does a layer over several views.
            if (ScreenOf(found) is { } layer && layer != button.Btn.comp_belong)
                continue;
            while (found != null && found != button)
                found = found.Parent;
            if (found == null)
                yield return $"out of reach: {button} {string.Join(' ', button.Tree().OfType<Label>().Select(l => l.Text))} at {button.WorldPosition}";
        }

        static bool IsSeen(SceneObject? o) => o == null || o.Visible && o.Alpha > 0 && IsSeen(o.Parent);

        static GenericMenuViewComponent? ScreenOf(SceneObject? o) => o == null ? null : o.Get<GenericMenuViewComponent>() ?? ScreenOf(o.Parent);

        static Widget? Cover(SceneObject? o) => (Widget?)o?.FindUp<DialogPanel>() ?? (Widget?)o?.FindUp<SheetPanel>() ?? (Widget?)o?.FindUp<EyesClosed>() ?? (Widget?)o?.FindUp<Curtain>() ?? (Widget?)o?.FindUp<WolfPlayingComponent_Marker>() ?? (Widget?)o?.FindUp<RulePopup>() ?? o?.FindUp<VoicePanel>();
    }
}
