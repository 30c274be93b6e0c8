using Frolix.Engine;

namespace Frolix.Framework;

public sealed partial class GenericMenuViewController
{
    public event Action<string>? OnBeginShowComponent, OnFinishedShowComponent, OnBeginHideComponent, OnFinishedHideComponent;

    readonly OrderedDictionary<string, GenericMenuViewComponent> m_d_allMenuViewComponent = [];

    /// <summary>The screens that have been created, by name.</summary>
    public IReadOnlyDictionary<string, GenericMenuViewComponent> d_allMenuViewComponent => m_d_allMenuViewComponent;

    /// <summary>The screen with this name. Creates it when it is first needed. Null if there is no such screen.</summary>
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
            // Removes the incomplete screen. The next request tries again.
            holder.Destroy();
            throw;
        }
        return created;
    }

    /// <summary>
    /// Registers a screen under its name, instead of an older one.
    /// Then shows or hides its content, depending on the stack.
    /// </summary>
    /// <param name="_finishTweens">Whether to finish the transition immediately too.</param>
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

    /// <summary>Called when a screen is destroyed.</summary>
    internal void RemoveScreen(GenericMenuViewComponent component)
    {
        Unsubscribe(component);
        if (m_d_allMenuViewComponent.TryGetValue(component.menuViewComponentType, out var known) && known == component)
            m_d_allMenuViewComponent.Remove(component.menuViewComponentType);
    }

    /// <summary>
    /// Sorts the visible screens in the order of their views on the stack.
    /// If a view is on the stack twice, its upper entry counts. Screens that are being hidden keep their positions.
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

    /// <summary>Shows or hides every screen's content, depending on the stack.</summary>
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

    /// <summary>Hides every screen's content.</summary>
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
