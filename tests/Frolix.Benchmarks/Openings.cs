using System.Globalization;
using System.Numerics;
using Frolix.Devtools;
using Frolix.Engine;
using Frolix.Room;
using Frolix.Server;
using Frolix.Server.Rooms;
using Frolix.Shell;

namespace Frolix.Benchmarks;

/// <summary>
/// Opens one screen after another in a real window, like a new user, and prints the longest frame of each opening.
/// Each tour needs its own process, because the app keeps screens that were already open.
/// </summary>
static class Openings
{
    public const string Argument = "--openings", AllArgument = "--all-openings", MemoryArgument = "--memory";

    /// <summary>Seconds for which the user looks at a screen.</summary>
    const double ViewTime = 1.5;

    /// <param name="tour">Uses the app in the window. The window closes afterwards.</param>
    public static int Run(int width, int height, bool openGl, Func<AppWindow, Task> tour)
    {
        var folder = Directory.CreateTempSubdirectory("frolix-openings-").FullName;
        var network = new MemoryNetwork(new RoomStore(TimeProvider.System, new Random(1)), folder);
        using var platform = new Platform(TimeProvider.System, folder);
        using var running = platform.Enter();
        using (var window = new AppWindow(platform, new WindowOptions("Frolix", width, height, OpenGl: openGl)))
        {
            new App().Start(new StartOptions { Language = "english", Network = network });
            platform.Scene.Root.Add(new SceneObject { Components = [new Delivery(network)] });
            user.regions.SaveLocale("hk");
            user.data.enteredProfile = true;
            user.data.profileName = "Karen";

            var runningTour = tour(window);
            _ = runningTour.ContinueWith(_ => window.Close(), TaskScheduler.FromCurrentSynchronizationContext());
            window.Run();
            runningTour.GetAwaiter().GetResult();
        }
        Directory.Delete(folder, recursive: true);
        return 0;
    }

    public static async Task MeasureFirstVisit(AppWindow window)
    {
        var longestFrame = 0.0;
        window.FrameFinished = frameTime => longestFrame = Math.Max(longestFrame, frameTime);
        await Clocks.Delay(3);

        // A new region updates all texts.
        await Open("region", () => user.regions.SaveLocale("intl"), UIView.Title);
        await Open("chooser", user.menu.Title_Tap, UIView.ChooseGame);
        await Open("undercover", user.menu.ChooseGame_Cover, UIView.Cover_Settings);
        await Back();
        await Open("wheel", () => user.menu.AddViewOnTop(UIView.Wheel, false, false), UIView.Wheel);
        await Back();
        await Open("dice", () => user.menu.AddViewOnTop(UIView.Dice, false, false), UIView.Dice);
        await Back();

        await Open("greeting", () => user.menu.ChooseGame(Wolf.GameID.mastermind), UIView.Dialog);
        await Open("entry", () => Tap("OK"), UIView.MM_Main);
        await Open("lobby", () => Tap("Main_btn_host"), UIView.MM_Lobby);
        Tap("I'm ready");
        await Clocks.Delay(ViewTime);
        await Open("options", () => Tap("common_btn_next"), UIView.MM_Setting);
        await Open("game", () => Tap("RoomSetting_btn_start"), UIView.MM_Playing);

        async Task Open(string name, Action openView, UIView view)
        {
            longestFrame = 0;
            var startedAt = Clocks.RealTime;
            openView();
            while (user.menu.currentViewEnum != view
                || user.menu.viewController.IsTweening
                || user.menu.viewController.b_updatedViews)
            {
                if (Clocks.RealTime - startedAt > 20)
                {
                    var texts = Platform.Current.Scene.Root.Tree().OfType<Label>().Where(l => l.IsActive).Select(l => l.Text);
                    throw new TimeoutException($"{view} does not open; there is: {string.Join(" | ", texts)}");
                }
                await Clocks.Delay(.005);
            }
            // Animations that start immediately are a part of the opening.
            await Clocks.Delay(.3);
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name} {longestFrame * 1000:0.#} ms"));
            await Clocks.Delay(ViewTime);
        }

        async Task Back()
        {
            user.menu.Back();
            await Clocks.Delay(ViewTime);
        }
    }

    static IEnumerable<Sample> FirstSamples =>
        Sample.All.DistinctBy(s => s.Screen).Where(s => s.IsView && s.Screen != nameof(UIView.ChooseGame));

    /// <summary>
    /// Opens all views several times, and prints the memory after each round.
    /// From the second round on, it should stay the same.
    /// </summary>
    public static async Task MeasureMemory(int rounds)
    {
        for (var round = 1; round <= rounds; round++)
        {
            Sample.Find("RM_Lobby")!.Open();
            await Clocks.Delay(.6);
            foreach (var sample in FirstSamples)
            {
                Sample.ReturnToChooser();
                await Clocks.Delay(.2);
                sample.Open();
                await Clocks.Delay(.8);
            }
            Sample.ReturnToChooser();
            await Clocks.Delay(3);
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"round_{round} {Environment.WorkingSet / 1e6:0} MB"));
        }
    }

    /// <summary>Opens the first sample of each view, or only the samples with the given names.</summary>
    public static async Task MeasureViews(AppWindow window, string[] sampleNames)
    {
        var longestFrame = 0.0;
        window.FrameFinished = frameTime => longestFrame = Math.Max(longestFrame, frameTime);
        await Clocks.Delay(3);
        // Opens a room first, because online screens keep listening to it.
        Sample.Find("RM_Lobby")!.Open();
        await WaitUntilOpen();

        foreach (var sample in sampleNames.Length == 0 ? FirstSamples : sampleNames.Select(name => Sample.Find(name)!))
        {
            Sample.ReturnToChooser();
            await WaitUntilOpen();
            // The hub also does this while players look at the previous screen.
            if (sample.IsView && user.menu.GetViewComponent(sample.Screen)?.go_root is { } content)
                Platform.Current.Prerenderer.Prepare(content);
            await Clocks.Delay(.5);

            longestFrame = 0;
            sample.Open();
            await WaitUntilOpen();
            var name = sampleNames.Length == 0 ? sample.Screen : sample.Name;
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name} {longestFrame * 1000:0.#} ms"));
        }

        static async Task WaitUntilOpen()
        {
            // Samples fill their rooms before they show anything,
            // and animations that start immediately are a part of the opening.
            await Clocks.Delay(.4);
            while (user.menu.viewController is { IsTweening: true } or { b_updatedViews: true })
                await Clocks.Delay(.02);
            await Clocks.Delay(.3);
        }
    }

    /// <summary>Taps the last widget with this name, text key or text.</summary>
    static void Tap(string name)
    {
        var target = Platform.Current.Scene.Root.Tree().OfType<Widget>()
            .Last(w => w.IsActive && (w.Name == name || w is Label label && (label.Key == name || label.Text == name)));
        var position = target.ToWorld(Vector2.Zero);
        Platform.Current.Input.PointerMoved(position);
        Platform.Current.Input.PointerDown(position);
        Platform.Current.Input.PointerUp(position);
    }

    sealed class Delivery(MemoryNetwork network) : Component
    {
        protected override void OnStep() => network.DeliverAll();
    }
}
