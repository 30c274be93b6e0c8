using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>
/// The hub of the app, through which all screens open and close views.
/// It also leads through the local games step by step, and shows the screens that online rooms require.
/// </summary>
public sealed partial class MenuController : GenericMenuViewControllerEnum<UIView, UIBtn>
{
    /// <summary>Seconds without music and sound after the start.</summary>
    const double SilentTime = 2;

    public static MenuController Instance => FindService<MenuController>();

    /// <summary>Whether a game is about to start. In this time, <see cref="Back"/> does nothing.</summary>
    public bool _blocking;

    /// <summary>The number of finished games when the app started.</summary>
    public int i_playTimes_thisSession;

    readonly HashSet<UIView> preparedViews = [];
    readonly ResourcesLoader resources = new();

    /// <summary>Whether the title was shown and the start is finished.</summary>
    bool b_init;

    /// <summary>Adds the hub, its view stack and the panel for the screens to the scene.</summary>
    internal static MenuController Create(Scene scene)
    {
        var stack = new GenericMenuViewController
        {
            l_menuViewClasses = Views.ViewClasses,
            ComponentFactory = Views.CreateScreen,
            b_alwaysSimultaneousTween = true,
        };
        var hub = new MenuController { viewController = stack };

        // Visible until the first screen is painted, and wherever there is no screen.
        scene.Root.Add(new Box { Anchor = Anchor.Fill, Colour = Theme.Hub.Field });
        scene.Root.Add(new Panel
        {
            Name = "Screens",
            Tag = GenericMenuViewController.Tag,
            Components = [new BGController(), new ScreenSizeWidget(), stack, hub],
        });
        return hub;
    }

    protected override void OnStart()
    {
        base.OnStart();
        JUtils.InitRandom();
        i_playTimes_thisSession = user.data.playTimes;

        user.audio.IsMuted = true;
        new Sequence(this, unscaled: true).Wait(SilentTime).Call(() =>
        {
            user.audio.IsMuted = false;
            // A player who is already in a game hears that game's music.
            if (user.audio.bgm == null)
                AudioSet.playBGM("bgm");
        });
    }

    /// <summary>
    /// Creates a screen that players will probably open next, while they look at the current one.
    /// Null if all of these screens exist.
    /// </summary>
    Widget? CreateNextScreen() => viewController.IsTweening
        ? null
        : Views.LikelyViewsAfter(currentBaseViewEnum)
            .Where(preparedViews.Add)
            .Select(view => getComp(view)?.go_root)
            .FirstOrDefault(content => content is { IsActive: false });

    /// <summary>Does the work that would have delayed the first frame.</summary>
    void FinishStart()
    {
        b_init = true;
        Platform.Current.Prerenderer.FindNextWidget = CreateNextScreen;
        if (user.links.pendingDynamicLink is { Length: > 0 } link)
            _onDynamicLink(link);
        CheckRejoin().Forget();
        user.envars.Init();
    }

    protected override void addListeners()
    {
        base.addListeners();
        user.envars.OnUpdatedEnvars += _updatedEnvars;
        user.links.OnDynamicLink += _onDynamicLink;
        user.guests.Changed += UpdateKeepsScreenOn;
        OnUpdatedView += HandleViewChange;
        OnClick += HandleButton;
        OnBeginShowView += _onBeginShowView;
        OnFinishedShowView += _onFinishedShowView;
        SubscribeToCharades(true);
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.envars.OnUpdatedEnvars -= _updatedEnvars;
        user.links.OnDynamicLink -= _onDynamicLink;
        user.guests.Changed -= UpdateKeepsScreenOn;
        OnUpdatedView -= HandleViewChange;
        OnClick -= HandleButton;
        OnBeginShowView -= _onBeginShowView;
        OnFinishedShowView -= _onFinishedShowView;
        SubscribeToCharades(false);
    }

    /// <summary>Subscribes to the events of a round of charades, or unsubscribes.</summary>
    partial void SubscribeToCharades(bool on);

    void _onBeginShowView(UIView view)
    {
        var open = viewController.l_menuStack.Select(entry => Enum.Parse<UIView>(entry.view));
        resources.LoadNodes(view, open.Concat(Views.LikelyViewsAfter(view)));
        if (view == UIView.ChooseGame)
            StopAllGames();
    }

    /// <summary>Closing the window counts as leaving on purpose.</summary>
    public static void LeaveAllRooms()
    {
        QuitRoom(forGood: false);
        user.remote.Leave();
    }

    /// <summary>Pauses the current game before a question covers it.</summary>
    void PauseGame()
    {
        // The first call may only close a question of the game.
        for (var times = 0; times < 2; times++)
            (getComp(currentViewEnum) as IPausedByBack)?.Pause();
    }

    /// <summary>Ends the local games and leaves the online room for good.</summary>
    public static void StopAllGames()
    {
        StopLocalGames();
        QuitRoom();
    }

    static IEnumerable<ILocalGame> LocalGames => user.data.Object.Components.OfType<ILocalGame>();

    static bool IsLocalGameRunning => LocalGames.Any(game => game.IsRunning);

    static void StopLocalGames()
    {
        foreach (var game in LocalGames)
            game.InitGame();
    }
}
