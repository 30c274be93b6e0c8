using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>
/// Creates the services in their order, usually all in one frame.
/// If that takes too long, the remaining services are created in the next frames, and the window shows a progress bar.
/// </summary>
sealed class InitializationOrder : Component
{
    /// <summary>
    /// Seconds of each frame that are used for the services. Short enough for the progress bar to keep moving.
    /// </summary>
    const double MaxTimePerFrame = .05;

    public const string ServicesName = "Services";

    readonly SceneObject parent = new() { Name = ServicesName, Active = false };
    readonly IReadOnlyList<Func<Component>> activateOrder;
    readonly Action onFinished;
    readonly ProgressBar progressBar = new();
    double createUntil;
    int createdCount;

    InitializationOrder(IReadOnlyList<Func<Component>> order, double loadingScreenDelay, Action onFinished)
    {
        activateOrder = order;
        createUntil = Clocks.RealTime + loadingScreenDelay;
        this.onFinished = onFinished;
    }

    /// <param name="loadingScreenDelay">Seconds until the progress bar appears.</param>
    /// <param name="onFinished">Called when all services exist, before the first step of any of them.</param>
    public static void Begin(IReadOnlyList<Func<Component>> order, double loadingScreenDelay, Action onFinished)
    {
        var loader = new InitializationOrder(order, loadingScreenDelay, onFinished);
        Platform.Current.Scene.Root.Add(loader.parent);
        if (loader.CreateServices())
        {
            loader.Finish();
        }
        else
        {
            Platform.Current.Scene.Root.Add(new StagePanel
            {
                Name = "Loader",
                Glow = TitleStage.GlowPosition,
                Content = [loader.progressBar],
                Components = [loader],
            });
        }
    }

    /// <summary>Creates services until the time is up. True if all of them exist.</summary>
    bool CreateServices()
    {
        while (createdCount < activateOrder.Count)
        {
            parent.Add(activateOrder[createdCount++]());
            // The links service must exist first, because the app may receive a link right after the start.
            if (Clocks.RealTime > createUntil && Links.Instance != null)
                break;
        }
        progressBar.Progress = (float)createdCount / activateOrder.Count;
        return createdCount == activateOrder.Count;
    }

    void Finish()
    {
        parent.Active = true;
        onFinished();
    }

    protected override void OnStep()
    {
        createUntil = Clocks.RealTime + MaxTimePerFrame;
        if (!CreateServices())
            return;
        Enabled = false;
        Finish();
        // The loading screen covers the title until the title is painted.
        Object.Parent!.Add(Object);
        user.menu.getComp(UIView.Title)!.OnBeginShowingStartTweens += _ => Object.Destroy();
    }

    sealed class ProgressBar : Widget
    {
        float progress;

        public ProgressBar()
        {
            Width = 700;
            Height = 28;
        }

        public float Progress
        {
            set => SetAndRedraw(ref progress, value);
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, Theme.Veil);
            p.Box(0, 0, Math.Max(Size.Y, Size.X * progress), Size.Y, Size.Y / 2, Theme.Yolk);
        }
    }
}
