using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// The one router of the app: every screen asks it to push, pop and switch views. It also drives the games at one machine step by step, and
/// sends the players of an online room to the screen that the room calls for.
/// </summary>
public sealed partial class MenuController : GenericMenuViewControllerEnum<UIView, UIBtn>
{
    public static MenuController? Instance { get; private set; }

    /// <summary>A game is about to start; <see cref="Back"/> does nothing until it has.</summary>
    public bool _blocking;

    /// <summary>Finished plays when this run began.</summary>
    public int i_playTimes_thisSession;

    /// <summary>The servers ask for a newer version; no room may be entered any more.</summary>
    public bool b_require_update;

    /// <summary>The name under which the game last entered is counted.</summary>
    public string s_iapGameKey = "title";

    readonly List<Action> l_beginShowCallbacks = [];

    /// <summary>Puts the hub, its view stack and the place for the screens into the scene.</summary>
    internal static MenuController Create(Scene scene)
    {
        var stack = new GenericMenuViewController { l_menuViewClasses = Views.Classes, ComponentFactory = Views.Make };
        var hub = new MenuController { viewController = stack };
        scene.Root.Add(new Panel { Name = "Screens", Tag = GenericMenuViewController.Tag, Components = [stack, hub] });
        return hub;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Instance = this;
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Pushes a view over the current one.</summary>
    /// <param name="hidePrevious">Hides the current view; without it the new one is an overlay.</param>
    public new void AddViewOnTop(UIView view, bool hidePrevious, bool hideAll) => AddViewOnTopFrom(view, UIView.None, hidePrevious, hideAll);

    /// <summary>The same, moving as if coming from another view than the current one.</summary>
    public void AddViewOnTopFrom(UIView view, UIView last, bool hidePrevious, bool hideAll) => base.AddViewOnTop(view, hidePrevious, hideAll);

    /// <summary>Puts a view in the place of the current one.</summary>
    public void SwitchView(UIView view) => SwitchView(view, false, true, false);

    /// <summary>The screen of a view, made now when it does not exist yet; null when there is none.</summary>
    public GenericMenuViewComponent? getComp(UIView view) => viewController.GetComponent(view.ToString());

    /// <summary>The same for code that knows what it asks for.</summary>
    internal T Screen<T>(UIView view) where T : GenericMenuViewComponent => (T)getComp(view)!;

    /// <summary>Runs an action once, when the next view begins to show.</summary>
    public void AttachBeginShowCallback(Action a) => l_beginShowCallbacks.Add(a);

    /// <summary>Runs them now.</summary>
    public void BeginShowCallback()
    {
        var actions = l_beginShowCallbacks.ToArray();
        l_beginShowCallbacks.Clear();
        foreach (var action in actions)
            action();
    }

    /// <summary>What the back buttons do.</summary>
    public void Back()
    {
        if (!_blocking)
            RemoveViewOnTop();
    }
}
