namespace Frolix.Framework;

/// <summary>A view: a name, and the screens that it shows together. Most views show one screen of the same name.</summary>
public sealed class GenericMenuViewClass(string menuView, params string[] components)
{
    /// <summary>The view has finished showing and has not finished hiding since.</summary>
    public bool showing;
    public readonly string menuView = menuView;
    public readonly List<string> l_components = components.Length > 0 ? [.. components] : [menuView];
}

/// <summary>An entry of the view stack.</summary>
public sealed class GenericMenuViewStack
{
    public required string view;
    /// <summary>The view is meant to be seen. Decides who hears of showing and hiding.</summary>
    public bool showing;
    /// <summary>Hides the entry directly below.</summary>
    public bool b_hidePrevious;
    /// <summary>Hides every entry below.</summary>
    public bool b_hideAll;
}
