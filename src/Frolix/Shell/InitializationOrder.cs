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
    const double Share = .05;

    readonly SceneObject parent = new() { Name = "Services", Active = false };
    readonly IReadOnlyList<Func<Component>> activateOrder;
    readonly Action finished;
    readonly Bar bar = new();
    double due;
    int made;

    InitializationOrder(IReadOnlyList<Func<Component>> order, double patience, Action finished)
    {
        activateOrder = order;
        due = Clocks.RealTime + patience;
        this.finished = finished;
    }

    /// <param name="patience">Seconds that it may take unseen.</param>
    /// <param name="finished">Called when all are there, and before any of them has taken a step.</param>
    public static void Begin(IReadOnlyList<Func<Component>> order, double patience, Action finished)
    {
        var loader = new InitializationOrder(order, patience, finished);
        Platform.Current.Scene.Root.Add(loader.parent);
        if (loader.Make())
        {
            loader.Finish();
        }
        else
        {
            Platform.Current.Scene.Root.Add(new StagePanel
            {
                Name = "Loader",
                Glow = TitleStage.Light,
                Content = [loader.bar],
                Components = [loader],
            });
        }
    }

    /// <summary>Goes on for as long as nobody has waited too long. True when all are there.</summary>
    bool Make()
    {
        while (made < activateOrder.Count)
        {
            parent.Add(activateOrder[made++]());
            // Whoever starts the app may hand it a link at once.
            if (Clocks.RealTime > due && Links.Instance != null)
                break;
        }
        bar.Progress = (float)made / activateOrder.Count;
        return made == activateOrder.Count;
    }

    void Finish()
    {
        parent.Active = true;
        finished();
    }

    protected override void OnStep()
    {
        due = Clocks.RealTime + Share;
        if (!Make())
            return;
        Enabled = false;
        Finish();
        // It stays over the title until that is painted.
        Object.Parent!.Add(Object);
        user.menu.getComp(UIView.Title)!.OnBeginShowingStartTweens += _ => Object.Destroy();
    }

    sealed class Bar : Widget
    {
        float progress;

        public Bar()
        {
            Width = 700;
            Height = 28;
        }

        public float Progress
        {
            set => Show(ref progress, value);
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, Theme.Veil);
            p.Box(0, 0, Math.Max(Size.Y, Size.X * progress), Size.Y, Size.Y / 2, Theme.Yolk);
        }
    }
}
