using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Tests;

/// <summary>A view stack with simple screens. It records all their events.</summary>
sealed class ViewsWorld : IApp, IDisposable
{
    public readonly List<string> Log = [];
    public readonly GenericMenuViewController Stack = new();
    readonly Func<string, GenericMenuViewComponent?> createScreen;

    public ViewsWorld(Func<string, GenericMenuViewComponent?>? createScreen = null, bool simultaneous = true)
    {
        this.createScreen = createScreen ?? (_ => new PlainScreen());
        Stack.b_alwaysSimultaneousTween = simultaneous;
        Stage = new Stage(this);
    }

    public Stage Stage { get; }

    public void Start(StartOptions options)
    {
        Stack.l_menuViewClasses =
        [
            new("Title"), new("Choose"), new("Game", "Game", "Header"),
            new("Dialog"), new("Album", "Album", "Header"),
        ];
        Stack.ComponentFactory = name =>
        {
            if (createScreen(name) is PlainScreen screen)
            {
                screen.Log = Log;
                return screen;
            }
            return null;
        };
        Stack.OnBeginShowView += v => Log.Add("begin show " + v);
        Stack.OnFinishedShowView += v => Log.Add("shown " + v);
        Stack.OnBeginHideView += v => Log.Add("begin hide " + v);
        Stack.OnFinishedHideView += v => Log.Add("hidden " + v);
        Stack.OnEnterView += v => Log.Add("enter " + v);
        Stack.OnFinishedTweening += () => Log.Add("rest");
        Platform.Current.Scene.Root.Add(new Panel { Tag = GenericMenuViewController.Tag, Components = [Stack] });
    }

    /// <summary>Runs an action of the app, waits until all transitions have ended, and returns the recorded events.</summary>
    public string[] Do(Action action)
    {
        Log.Clear();
        using (Stage.Platform.Enter())
            action();
        Settle();
        return [.. Log];
    }

    public void Settle() =>
        Assert.True(Stage.RunUntil(() => !Stack.b_updatedViews && !Stack.IsTweening), "The transitions never end.");

    public void Push(string view, bool hidePrevious = true, bool hideAll = false) =>
        Do(() => Stack.AddViewOnTop(view, hidePrevious, hideAll));

    /// <summary>The names of all screens with active content, from bottom to top.</summary>
    public string VisibleScreens =>
        string.Join(" ", Stack.Object.Children.Where(c => c.Get<PlainScreen>()!.go_root!.IsActive).Select(c => c.Name));

    public PlainScreen Screen(string name) => (PlainScreen)Stack.d_allMenuViewComponent[name];

    public void Dispose() => Stage.Dispose();
}

class PlainScreen : GenericMenuViewComponent
{
    public List<string> Log = [];
    public Action? Tapped;
    public bool Moves = true;

    protected override bool HasDefaultMotion => Moves;

    protected override Widget Layout() => new Panel
    {
        Children = [new PlainButton { Name = menuViewComponentType + " button", Tapped = () => Tapped?.Invoke() }],
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        Log.Add(menuViewComponentType + " begins to show");
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        Log.Add(menuViewComponentType + " shows");
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        Log.Add(menuViewComponentType + " is hidden");
    }
}

sealed class PlainButton : ScreenButton
{
    public PlainButton() => Width = Height = 100;
}
