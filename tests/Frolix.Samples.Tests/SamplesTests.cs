using Frolix.Devtools;
using Frolix.Devtools.Samples;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.CardRing;
using Frolix.Games.Werewolf;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Samples.Tests;

/// <summary>
/// Opens every sample in both languages and looks for what a person would stumble over, in a wide window and a narrow one.
/// The pictures go to the folder that the variable FROLIX_PICTURES names, when it is set.
/// </summary>
public sealed class SamplesTests
{
    static readonly (int Width, int Height) Wide = (1280, 720), Narrow = (1024, 768), Tall = (720, 1000);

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
        Assets.Missing += Missing;

        try
        {
            // Each language has a narrow window of its own, and only one begins in it:
            // some faults show only in a window that was opened so.
            var (first, second) = language == "english" ? (Wide, Narrow) : (Tall, Wide);
            using var stage = new Stage(new App(), new StartOptions { Sample = name, Language = language }, first.Width, first.Height);
            stage.Run(3);
            Look(stage, first);

            stage.Resize(second.Width, second.Height);
            stage.Run(.5);
            Look(stage, second);
            faults.AddRange(stage.Errors);
        }
        finally
        {
            Assets.Missing -= Missing;
        }
        Assert.True(faults.Count == 0, string.Join("\n", faults.Distinct()));

        void Look(Stage stage, (int Width, int Height) shape)
        {
            if (Environment.GetEnvironmentVariable("FROLIX_PICTURES") is { Length: > 0 } folder)
            {
                var file = $"{name.Replace('/', '-')}-{language}{(shape == Wide ? "" : "-narrow")}.png";
                stage.SavePicture(Path.Combine(Directory.CreateDirectory(folder).FullName, file));
            }

            using var _ = stage.Platform.Enter();
            stage.Scene.Layout();
            // Such a screen is drawn anew for ever.
            if (stage.Scene.Root.LayoutDirty)
                faults.Add($"its layout changes itself: {stage.Scene.Root.ActiveTree().Last(o => o.LayoutDirty).Path}");
            if (MenuController.Instance?.viewController.IsTweening == true)
                faults.Add("the transition has not ended");

            faults.AddRange(stage.Scene.All<Hand>().Select(hand => $"there is no button {hand.Wanted}"));
            var found = stage.Scene.Root.Tree().OfType<Label>()
                .Where(l => l.IsActive && l.IsCut && !l.MayBeCut)
                .Select(l => $"cut: {l.Text}");
            faults.AddRange(found
                .Concat(Unreachable(stage.Scene))
                .Concat(Outside(stage.Scene))
                .Select(fault => $"{shape.Width} x {shape.Height}: {fault}"));
        }
    }

    /// <summary>What sticks out of the window, and faces that stick out of their paper.</summary>
    static IEnumerable<string> Outside(Scene scene)
    {
        foreach (var widget in scene.Root.ActiveTree().OfType<Widget>()
            .Where(w => w is Label { Text.Length: > 0 } or ScreenButton or CrewWaiting && IsSeen(w)))
        {
            // A list may go on beyond its edge.
            if (widget.FindUp<ScrollView>() != null)
                continue;

            var (left, right, bottom, top) = Edges(widget);
            if (left < -scene.Width / 2 - 1 || right > scene.Width / 2 + 1
                || bottom < -Scene.Height / 2 - 1 || top > Scene.Height / 2 + 1)
            {
                yield return $"outside of the window: {widget} {(widget as Label)?.Text}";
            }
            if (widget is CrewWaiting && widget.FindUp<PaperPanel>() is { } paper
                && (left < Edges(paper).Left || right > Edges(paper).Right))
            {
                yield return $"outside of its paper: {widget}";
            }
        }

        static (float Left, float Right, float Bottom, float Top) Edges(Widget widget)
        {
            var a = widget.ToWorld(-widget.Size / 2);
            var b = widget.ToWorld(widget.Size / 2);
            return (Math.Min(a.X, b.X), Math.Max(a.X, b.X), Math.Min(a.Y, b.Y), Math.Max(a.Y, b.Y));
        }
    }

    static bool IsSeen(SceneObject? o) => o == null || o.Visible && o.Alpha > 0 && IsSeen(o.Parent);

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
            if (found != null)
                continue;
            var texts = button.Tree().OfType<Label>().Select(l => l.Text);
            yield return $"out of reach: {button} {string.Join(' ', texts)} at {button.WorldPosition}";
        }

        static GenericMenuViewComponent? ScreenOf(SceneObject? o) =>
            o == null ? null : o.Get<GenericMenuViewComponent>() ?? ScreenOf(o.Parent);

        static Widget? Cover(SceneObject? o) =>
            (Widget?)o?.FindUp<DialogPanel>()
            ?? (Widget?)o?.FindUp<SheetPanel>()
            ?? (Widget?)o?.FindUp<EyesClosed>()
            ?? (Widget?)o?.FindUp<Curtain>()
            ?? (Widget?)o?.FindUp<WolfPlayingComponent_Marker>()
            ?? (Widget?)o?.FindUp<RulePopup>()
            ?? o?.FindUp<VoicePanel>();
    }
}
