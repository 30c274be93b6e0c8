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
/// Opens every sample in both languages, in a wide and a narrow window,
/// and searches for mistakes that users would notice. Saves pictures to the folder in the variable FROLIX_PICTURES.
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
    public void Every_sample_fits_the_window_and_has_reachable_buttons(string name, string language)
    {
        var problems = new List<string>();
        void HandleMissing(string kind, string asset) => problems.Add($"missing {kind}: {asset}");
        Assets.Missing += HandleMissing;

        try
        {
            // Each language uses another narrow window. Only one of them starts in it,
            // because some mistakes appear only in a window that was opened with this size.
            var (first, second) = language == "english" ? (Wide, Narrow) : (Tall, Wide);
            using var stage = new Stage(new App(), new StartOptions { Sample = name, Language = language }, first.Width, first.Height);
            stage.Run(3);
            CheckWindow(stage, first);

            stage.Resize(second.Width, second.Height);
            stage.Run(.5);
            CheckWindow(stage, second);
            problems.AddRange(stage.Errors);
        }
        finally
        {
            Assets.Missing -= HandleMissing;
        }
        Assert.True(problems.Count == 0, string.Join("\n", problems.Distinct()));

        void CheckWindow(Stage stage, (int Width, int Height) shape)
        {
            if (Environment.GetEnvironmentVariable("FROLIX_PICTURES") is { Length: > 0 } folder)
            {
                var file = $"{name.Replace('/', '-')}-{language}{(shape == Wide ? "" : "-narrow")}.png";
                stage.SavePicture(Path.Combine(Directory.CreateDirectory(folder).FullName, file));
            }

            using var _ = stage.Platform.Enter();
            stage.Scene.Layout();
            // A layout that changes itself would be drawn in every frame.
            if (stage.Scene.Root.LayoutDirty)
                problems.Add($"its layout changes itself: {stage.Scene.Root.ActiveTree().Last(o => o.LayoutDirty).Path}");
            if (MenuController.Instance?.viewController.IsTweening == true)
                problems.Add("the transition has not ended");

            problems.AddRange(stage.Scene.All<ButtonTapper>().Select(hand => $"there is no button {hand.ButtonName}"));
            var found = stage.Scene.Root.Tree().OfType<Label>()
                .Where(l => l.IsActive && l.IsTruncated && !l.AllowsTruncation)
                .Select(l => $"cut: {l.Text}");
            problems.AddRange(found
                .Concat(FindUnreachableButtons(stage.Scene))
                .Concat(FindOutside(stage.Scene))
                .Select(fault => $"{shape.Width} x {shape.Height}: {fault}"));
        }
    }

    /// <summary>
    /// Texts, buttons and waiting indicators outside of the window, and waiting indicators outside of their panel.
    /// </summary>
    static IEnumerable<string> FindOutside(Scene scene)
    {
        foreach (var widget in scene.Root.ActiveTree().OfType<Widget>()
            .Where(w => w is Label { Text.Length: > 0 } or ScreenButton or WaitingIndicator && IsSeen(w)))
        {
            // A list may extend beyond its edge.
            if (widget.FindUp<ScrollView>() != null)
                continue;

            var (left, right, bottom, top) = Edges(widget);
            if (left < -scene.Width / 2 - 1 || right > scene.Width / 2 + 1
                || bottom < -Scene.Height / 2 - 1 || top > Scene.Height / 2 + 1)
            {
                yield return $"outside of the window: {widget} {(widget as Label)?.Text}";
            }
            if (widget is WaitingIndicator && widget.FindUp<PaperPanel>() is { } paper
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

    /// <summary>Buttons of the top screen that can't be tapped, because they are covered or outside of the window.</summary>
    static IEnumerable<string> FindUnreachableButtons(Scene scene)
    {
        var topScreens = MenuController.Instance?.viewController.getExistingShowingComponentsOfCurrentView() ?? [];
        foreach (var button in scene.Root.Tree().OfType<ScreenButton>().Where(b => b.IsActive && b.Touchable && IsSeen(b)))
        {
            if (button.Btn.comp_belong is { } screen && !topScreens.Contains(screen.menuViewComponentType))
                continue;
            // Buttons in a list can be scrolled into view.
            if (button.Parent?.FindUp<ScrollView>() != null)
                continue;

            SceneObject? found = InputState.Find(scene, button.WorldPosition);
            // A dialog or a sheet may cover other buttons.
            if (CoverOf(found) is { } cover && CoverOf(button) != cover)
                continue;
            // A layer above several screens may cover them too.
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

        static Widget? CoverOf(SceneObject? o) =>
            (Widget?)o?.FindUp<DialogPanel>()
            ?? (Widget?)o?.FindUp<SheetPanel>()
            ?? (Widget?)o?.FindUp<EyesClosed>()
            ?? (Widget?)o?.FindUp<Curtain>()
            ?? (Widget?)o?.FindUp<WolfPlayingComponent_Marker>()
            ?? (Widget?)o?.FindUp<RulePopup>()
            ?? o?.FindUp<VoicePanel>();
    }
}
