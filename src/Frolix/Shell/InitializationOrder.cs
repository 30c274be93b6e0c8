using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>
/// Makes the services in their order, mostly in one go. Where that takes long, the rest of them is made a few a frame, under
/// the title's ground and a bar instead of an empty window.
/// </summary>
sealed class InitializationOrder : Component
{
    /// <summary>Seconds of a frame that it takes, so that the bar moves and the title is hardly later.</summary>
    const double MaxTimePerFrame = .05;

    readonly SceneObject parent = new() { Name = "Services", Active = false };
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

    /// <param name="loadingScreenDelay">Seconds that it may take unseen.</param>
    /// <param name="onFinished">Called when all are there, and before any of them has taken a step.</param>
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

    /// <summary>Goes on for as long as nobody has waited too long. True when all are there.</summary>
    bool CreateServices()
    {
        while (createdCount < activateOrder.Count)
        {
            parent.Add(activateOrder[createdCount++]());
            // Whoever starts the app may hand it a link at once.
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
        // It stays over the title until that is painted.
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
