using System.Reflection;
using Frolix.Devtools.Samples;
using Frolix.Engine;
using Frolix.Shell;

namespace Frolix.Devtools;

/// <summary>A screen in a named situation, for pictures and tests.</summary>
/// <param name="Name">The screen and the situation, such as "Title/first-start".</param>
sealed record Sample(string Name, Action Open)
{
    /// <summary>All samples from the lists in <c>Devtools/Samples</c>.</summary>
    public static IReadOnlyList<Sample> All { get; } =
    [
        .. typeof(Sample).Assembly.GetTypes()
            .Where(t => t.Namespace == typeof(SampleNetwork).Namespace)
            .SelectMany(t => t.GetProperties(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
            .Where(p => typeof(IEnumerable<Sample>).IsAssignableFrom(p.PropertyType))
            .SelectMany(p => (IEnumerable<Sample>)p.GetValue(null)!)
            .OrderBy(s => s.Name, StringComparer.Ordinal),
    ];

    /// <summary>The name's first part: a screen, or a group of tools.</summary>
    public string Screen => Name[..Name.IndexOf('/')];

    /// <summary>Whether the sample shows a screen of the app, and not only tools or widgets.</summary>
    public bool IsView => Enum.IsDefined(typeof(UIView), Screen);

    /// <summary>Returns to the game chooser, and removes the sample's helpers such as invented players.</summary>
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

    /// <summary>The sample with this name, or the first sample of this screen. Null if there is none.</summary>
    public static Sample? Find(string name) =>
        All.FirstOrDefault(s => s.Name == name)
        ?? All.FirstOrDefault(s => s.Name.StartsWith(name + "/", StringComparison.OrdinalIgnoreCase));
}
