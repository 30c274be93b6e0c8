namespace Frolix.Framework;

/// <summary>A view is a name and the screens that are shown under it. Most views have one screen, with the same name.</summary>
public sealed class GenericMenuViewClass(string menuView, params string[] components)
{
    /// <summary>True from the moment when the view has finished showing until it has finished hiding.</summary>
    public bool showing;
    public readonly string menuView = menuView;
    public readonly List<string> l_components = components.Length > 0 ? [.. components] : [menuView];
}

/// <summary>An entry of the view stack.</summary>
public sealed class GenericMenuViewStack
{
    public required string view;
    /// <summary>Whether the view should be visible. Views get events for showing and hiding only when this changes.</summary>
    public bool showing;
    /// <summary>Whether the entry directly below is hidden.</summary>
    public bool b_hidePrevious;
    /// <summary>Whether all entries below are hidden.</summary>
    public bool b_hideAll;
}
