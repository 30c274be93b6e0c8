using Frolix.Engine;

namespace Frolix.Framework;

public sealed partial class GenericMenuViewController
{
    public event Action<string>? OnBeginShowComponent, OnFinishedShowComponent, OnBeginHideComponent, OnFinishedHideComponent;

    readonly OrderedDictionary<string, GenericMenuViewComponent> m_d_allMenuViewComponent = [];

    /// <summary>The screens that exist, by name.</summary>
    public IReadOnlyDictionary<string, GenericMenuViewComponent> d_allMenuViewComponent => m_d_allMenuViewComponent;

    /// <summary>The screen of a name, made now when this is the first need of it; null when nobody can make it.</summary>
    public GenericMenuViewComponent? GetComponent(string name)
    {
        if (m_d_allMenuViewComponent.TryGetValue(name, out var screen))
            return screen;
        if (ComponentFactory?.Invoke(name) is not { } created)
            return null;

        created.menuViewComponentType = name;
        created.menuViewController = this;
        var holder = new Panel { Name = name, Components = [created] };
        try
        {
            Object.Add(holder);
        }
        catch
        {
            // Half a screen must not stay behind; the next request tries again.
            holder.Destroy();
            throw;
        }
        return created;
    }

    /// <summary>Takes a screen in under its name, in the place of another one, and shows or hides its content as the stack says.</summary>
    /// <param name="_finishTweens">Also bring it to the end of that transition at once.</param>
    public void SetMenuViewActive(GenericMenuViewComponent component, bool _finishTweens)
    {
        component.menuViewController = this;
        var name = component.menuViewComponentType;
        if (m_d_allMenuViewComponent.TryGetValue(name, out var old))
        {
            if (old == component)
                return;
            Unsubscribe(old);
        }
        m_d_allMenuViewComponent[name] = component;

        component.OnBeginShowing_internal += OnBeginShowing;
        component.OnBeginHiding_internal += OnBeginHiding;
        component.OnFinishedShowing_internal += OnFinishedShowing;
        component.OnFinishedHiding_internal += OnFinishedHiding;

        var visible = getExistingShowingComponents().Contains(name);
        component.b_blockCallbacks = b_blockCallbacks;
        if (!Object.IsActive)
            return;
        component.EnableView(visible);
        if (_finishTweens)
            component.FinishTweens(visible);
    }

    void Unsubscribe(GenericMenuViewComponent component)
    {
        component.OnBeginShowing_internal -= OnBeginShowing;
        component.OnBeginHiding_internal -= OnBeginHiding;
        component.OnFinishedShowing_internal -= OnFinishedShowing;
        component.OnFinishedHiding_internal -= OnFinishedHiding;
    }

    /// <summary>Called for a screen that is destroyed.</summary>
    internal void RemoveScreen(GenericMenuViewComponent component)
    {
        Unsubscribe(component);
        if (m_d_allMenuViewComponent.TryGetValue(component.menuViewComponentType, out var known) && known == component)
            m_d_allMenuViewComponent.Remove(component.menuViewComponentType);
    }

    /// <summary>
    /// Lays the screens that are seen over one another as their views lie on the stack;
    /// a view that is there twice lies where its upper entry is. Those that are leaving keep their places among them.
    /// </summary>
    void ArrangeScreens(List<string> views)
    {
        List<SceneObject> sorted = [];
        for (var i = views.Count - 1; i >= 0; i--)
            foreach (var name in m_d_menuViewToComponents.GetValueOrDefault(views[i], []))
                if (m_d_allMenuViewComponent.TryGetValue(name, out var screen) && screen.Object.Parent == Object)
                {
                    sorted.Remove(screen.Object);
                    sorted.Add(screen.Object);
                }

        var next = 0;
        var order = Object.Children.Select(o => sorted.Contains(o) ? sorted[next++] : o).ToArray();
        for (var i = 0; i < order.Length; i++)
            if (Object.Children[i] != order[i])
                Object.Insert(i, order[i]);
    }

    /// <summary>Brings every screen's content in line with the stack.</summary>
    public void RefreshComponents()
    {
        var screens = m_d_allMenuViewComponent.Values.ToArray();
        foreach (var screen in screens)
            Unsubscribe(screen);
        m_d_allMenuViewComponent.Clear();
        foreach (var screen in screens)
            if (screen.Object.IsActive)
                SetMenuViewActive(screen, false);
    }

    /// <summary>Switches every screen's content off.</summary>
    public void disableAllView()
    {
        foreach (var screen in m_d_allMenuViewComponent.Values)
            screen.EnableView(false);
    }

    void OnBeginShowing(string name) => Raise(OnBeginShowComponent, name);

    void OnBeginHiding(string name) => Raise(OnBeginHideComponent, name);

    void OnFinishedShowing(string name)
    {
        foreach (var step in StartedSteps)
            step.ComponentShownCheck(name);
        Raise(OnFinishedShowComponent, name);
    }

    void OnFinishedHiding(string name)
    {
        foreach (var step in StartedSteps)
            step.ComponentHiddenCheck(name);
        Raise(OnFinishedHideComponent, name);
    }
}
