using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>The views that exist, who makes their screens, and what else a part of the app brings along.</summary>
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

    /// <summary>Adds a view with a screen of its own, which is made when it is first needed.</summary>
    /// <param name="music">What plays there, a file in assets/sound; null when what plays goes on.</param>
    /// <param name="keepsScreenOn">People look at it for long without touching anything, so the screen must not go dark.</param>
    public void Add(UIView view, Func<GenericMenuViewComponent> createScreen, string? music = DefaultMusic, bool keepsScreenOn = false)
    {
        screenFactories.Add($"{view}", createScreen);
        views.Add(view);
        musics[view] = music;
        if (keepsScreenOn)
            viewsKeepingScreenOn.Add(view);
    }

    /// <summary>
    /// The same for a view that is the next step of what one is doing,
    /// such as the settings after the lobby: it comes in from the right.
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
    /// Adds a screen without a view of its own, which lies over all of these views and stays where it is when one follows
    /// another. It is found by its type, see <see cref="MenuController.Layer{T}"/>.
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

    /// <summary>The music of a view; null when what plays goes on.</summary>
    public string? MusicOf(UIView view) => musics.GetValueOrDefault(view);

    /// <summary>
    /// The views that people probably go to from one, likeliest first: from the chooser into the games, and in a game on to
    /// what the table lists next. The names say which belong together.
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

    /// <summary>How the names of all views of a game begin.</summary>
    public static string GamePrefixOf(UIView view) => $"{view}".Split('_')[0];

    /// <summary>The views for a stack of its own, each with its screens from the bottom up.</summary>
    public List<GenericMenuViewClass> ViewClasses =>
    [
        .. views.Select(view => new GenericMenuViewClass(
            $"{view}",
            [$"{view}", .. layers.Where(l => l.Under.Contains(view)).Select(l => l.Screen)])),
    ];

    /// <summary>Makes the screen of this name; null when there is none.</summary>
    public GenericMenuViewComponent? CreateScreen(string name) => screenFactories.GetValueOrDefault(name)?.Invoke();

    public IEnumerable<Func<Component>> ServiceFactories => serviceFactories;
}
