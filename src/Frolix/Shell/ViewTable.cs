using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>The views of the app, their screens, and the services that games add.</summary>
sealed class ViewTable
{
    /// <summary>The music of the menus.</summary>
    public const string DefaultMusic = "bgm";

    readonly Dictionary<string, Func<GenericMenuViewComponent>> screenFactories = [];
    readonly List<UIView> views = [];
    readonly HashSet<UIView> viewsKeepingScreenOn = [];
    readonly Dictionary<UIView, string?> musics = [];
    readonly List<(string Screen, UIView[] Under)> layers = [];
    readonly List<Func<Component>> serviceFactories = [];

    /// <summary>Adds a view with a separate screen, which is created when it is first needed.</summary>
    /// <param name="music">A file in assets/sound. Null if the current music continues.</param>
    /// <param name="keepsScreenOn">
    /// Whether the screen must not go dark, because people look at it for long without touching anything.
    /// </param>
    public void Add(UIView view, Func<GenericMenuViewComponent> createScreen, string? music = DefaultMusic, bool keepsScreenOn = false)
    {
        screenFactories.Add($"{view}", createScreen);
        views.Add(view);
        musics[view] = music;
        if (keepsScreenOn)
            viewsKeepingScreenOn.Add(view);
    }

    /// <summary>
    /// Adds a view that is the next step of a task, for example the settings after the lobby. It enters from the right.
    /// </summary>
    public void AddStep(UIView view, Func<GenericMenuViewComponent> createScreen, string? music = DefaultMusic, bool keepsScreenOn = false)
    {
        Add(view, Make, music, keepsScreenOn);

        GenericMenuViewComponent Make()
        {
            var screen = createScreen();
            screen.ForwardOffset = GenericMenuViewComponent.FromRight;
            return screen;
        }
    }

    /// <summary>
    /// Adds a screen without a view. It lies above all of these views, and stays in place
    /// when one of them follows another. It is found by its type, see <see cref="MenuController.Layer{T}"/>.
    /// </summary>
    public void AddLayer<T>(Func<T> createScreen, params UIView[] viewsBelow) where T : GenericMenuViewComponent
    {
        screenFactories.Add(typeof(T).Name, createScreen);
        layers.Add((typeof(T).Name, viewsBelow));
    }

    /// <summary>Adds a service of a game, such as its word lists. It is created before the first screen.</summary>
    public void AddService(Func<Component> createService) => serviceFactories.Add(createService);

    public bool HasScreen(UIView view) => views.Contains(view);

    /// <summary>Whether people look at a view for long without touching anything.</summary>
    public bool KeepsScreenOn(UIView view) => viewsKeepingScreenOn.Contains(view);

    /// <summary>The music of a view. Null if the current music continues.</summary>
    public string? MusicOf(UIView view) => musics.GetValueOrDefault(view);

    /// <summary>
    /// The views that players will probably open next, most likely first.
    /// From the chooser, these are the games. Within a game, these are the next views in the table.
    /// </summary>
    public IEnumerable<UIView> LikelyViewsAfter(UIView view) => view switch
    {
        UIView.Title => [UIView.ChooseGame],
        UIView.ChooseGame => views
            .GroupBy(GamePrefixOf)
            .SelectMany(g => g.Where(v => v == g.First() || $"{v}".EndsWith("_Main", StringComparison.Ordinal)))
            .OrderBy(v => GamePrefixOf(v) == $"{v}"),
        _ => views.SkipWhile(v => v != view).Skip(1).Where(v => GamePrefixOf(v) == GamePrefixOf(view)).Take(3),
    };

    /// <summary>The beginning of the names of all views of a game.</summary>
    public static string GamePrefixOf(UIView view) => $"{view}".Split('_')[0];

    /// <summary>The views for a view stack, each with its screens from the bottom to the top.</summary>
    public List<GenericMenuViewClass> ViewClasses =>
    [
        .. views.Select(view => new GenericMenuViewClass(
            $"{view}",
            [$"{view}", .. layers.Where(l => l.Under.Contains(view)).Select(l => l.Screen)])),
    ];

    /// <summary>Creates the screen of this name. Null if there is none.</summary>
    public GenericMenuViewComponent? CreateScreen(string name) => screenFactories.GetValueOrDefault(name)?.Invoke();

    public IEnumerable<Func<Component>> ServiceFactories => serviceFactories;
}
