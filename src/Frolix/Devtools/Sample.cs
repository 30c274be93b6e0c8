using System.Reflection;
using Frolix.Devtools.Samples;
using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Devtools;

/// <summary>A named situation of a screen: fills what it needs and opens the view.</summary>
/// <param name="Name">The view and the situation, such as "Title/first-start".</param>
sealed record Sample(string Name, Action Open)
{
    /// <summary>All of them: every list of samples in <c>Devtools/Samples</c>.</summary>
    public static IReadOnlyList<Sample> All { get; } =
    [
        .. typeof(Sample).Assembly.GetTypes()
            .Where(t => t.Namespace == typeof(SampleNetwork).Namespace)
            .SelectMany(t => t.GetProperties(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
            .Where(p => typeof(IEnumerable<Sample>).IsAssignableFrom(p.PropertyType))
            .SelectMany(p => (IEnumerable<Sample>)p.GetValue(null)!)
            .OrderBy(s => s.Name, StringComparer.Ordinal),
    ];

    /// <summary>The screen that it shows, or the part of the toolbox.</summary>
    public string Screen => Name[..Name.IndexOf('/')];

    /// <summary>Whether it opens a view of the app, rather than showing tools and widgets by themselves.</summary>
    public bool IsView => Enum.IsDefined(typeof(UIView), Screen);

    /// <summary>Goes from any screen to the choice of games, as the first one there is. Made-up players do nothing more.</summary>
    public static void ReturnToChooser()
    {
        var helpers = Platform.Current.Scene.Root.Children.Where(o => o.Components.Count > 0 && o.Components.All(IsHelper));
        foreach (var helper in helpers.ToArray())
            helper.Destroy();

        user.menu.RemoveAllViews();
        user.menu.AddViewOnTop(UIView.ChooseGame, true, true);
    }

    static bool IsHelper(Component component) =>
        component.GetType().Namespace == typeof(SampleNetwork).Namespace && component is not SampleNetwork;

    /// <summary>The sample with this name, or the first of this screen.</summary>
    public static Sample? Find(string name) =>
        All.FirstOrDefault(s => s.Name == name)
        ?? All.FirstOrDefault(s => s.Name.StartsWith(name + "/", StringComparison.OrdinalIgnoreCase));
}
