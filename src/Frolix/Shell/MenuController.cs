using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Shell;

/// <summary>
/// The one router of the app: every screen asks it to push, pop and switch views. It also drives the games at one machine
/// step by step, and sends the players of an online room to the screen that the room calls for.
/// </summary>
public sealed partial class MenuController : GenericMenuViewControllerEnum<UIView, UIBtn>
{
    /// <summary>Seconds without music and sound after the start.</summary>
    const double SilentTime = 2;

    public static MenuController Instance => FindService<MenuController>();

    /// <summary>A game is about to start; <see cref="Back"/> does nothing until it has.</summary>
    public bool _blocking;

    /// <summary>Finished plays when this run began.</summary>
    public int i_playTimes_thisSession;

    /// <summary>The name under which the game last entered is counted.</summary>
    public string s_iapGameKey = "title";

    readonly HashSet<UIView> preparedViews = [];
    readonly ResourcesLoader resources = new();

    /// <summary>The title has been there, and everything that could wait for it is done.</summary>
    bool b_init;

    /// <summary>Puts the hub, its view stack and the place for the screens into the scene.</summary>
    internal static MenuController Create(Scene scene)
    {
        var stack = new GenericMenuViewController
        {
            l_menuViewClasses = Views.ViewClasses,
            ComponentFactory = Views.CreateScreen,
            b_alwaysSimultaneousTween = true,
        };
        var hub = new MenuController { viewController = stack };

        // Until the first screen has been painted, and wherever there is none.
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
            // Who is back in a game by now hears its own.
            if (user.audio.bgm == null)
                AudioSet.playBGM("bgm");
        });
    }

    /// <summary>Makes a screen that people may go to from here, while they look at this one; null when all are there.</summary>
    Widget? CreateNextScreen() => viewController.IsTweening
        ? null
        : Views.LikelyViewsAfter(currentBaseViewEnum)
            .Where(preparedViews.Add)
            .Select(view => getComp(view)?.go_root)
            .FirstOrDefault(content => content is { IsActive: false });

    /// <summary>What would only have held up the first picture.</summary>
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

    /// <summary>Subscribes to what a round of charades tells, or ends that.</summary>
    partial void SubscribeToCharades(bool on);

    void _onBeginShowView(UIView view)
    {
        var open = viewController.l_menuStack.Select(entry => Enum.Parse<UIView>(entry.view));
        resources.LoadNodes(view, open.Concat(Views.LikelyViewsAfter(view)));
        if (view == UIView.ChooseGame)
            StopAllGames();
    }

    /// <summary>
    /// Whether the window may close at once. It asks first in the middle of a game at this machine, and while friends are in
    /// a room here; to close it again is an answer, too.
    /// </summary>
    /// <param name="closeWindow">What the players may answer.</param>
    public bool ConfirmClosing(Action closeWindow)
    {
        var question = WhatWouldEnd();
        if (b_require_update || question.Length == 0)
            return true;
        if (currentViewEnum == UIView.Dialog && user.dialog.Message == question)
            return true;

        PauseGame();
        // Friends who turn out to be gone within 5 s had left before. Later on their lines may just be away.
        var latest = user.guests.Count > 0 ? Clocks.RealTime + 5 : 0;
        user.dialog.AskToStay(question, "common_btn_close", closeWindow, isOver: () =>
        {
            var isOver = WhatWouldEnd().Length == 0;
            if (isOver && Clocks.RealTime < latest)
                closeWindow();
            return isOver;
        });
        return false;

        static string WhatWouldEnd()
        {
            var round = user.data.Object.Components.OfType<ILocalGame>().Any(game => game.IsRunning)
                ? user.loc("Dialog_close_ask")
                : "";
            var guests = user.guests.Count > 0 ? user.loc("Room_guests") : "";
            return $"{round}\n{guests}".Trim();
        }
    }

    /// <summary>Whoever closes the window goes on purpose, too.</summary>
    public static void LeaveAllRooms()
    {
        QuitRoom(forGood: false);
        user.remote.Leave();
    }

    /// <summary>Nobody plays on behind a question that has nothing to do with the round.</summary>
    void PauseGame()
    {
        // The first time may only close a question of the round's own.
        for (var times = 0; times < 2; times++)
            (getComp(currentViewEnum) as IPausedByBack)?.Pause();
    }

    /// <summary>Ends the games at this machine and leaves the online room for good.</summary>
    public static void StopAllGames()
    {
        StopLocalGames();
        QuitRoom();
    }

    static void StopLocalGames()
    {
        foreach (var game in user.data.Object.Components.OfType<ILocalGame>())
            game.InitGame();
    }
}
