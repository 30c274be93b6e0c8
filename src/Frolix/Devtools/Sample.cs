using System.Reflection;

namespace Frolix.Devtools;

/// <summary>A named situation of a screen: fills what it needs and opens the view.</summary>
/// <param name="Name">The view and the situation, such as "Title/first-start".</param>
sealed record Sample(string Name, Action Open)
{
    /// <summary>All of them: every list of samples in <c>Devtools/Samples</c>.</summary>
    public static IReadOnlyList<Sample> All { get; } = [.. typeof(Sample).Assembly.GetTypes()
        .Where(t => t.Namespace == "Frolix.Devtools.Samples")
        .SelectMany(t => t.GetProperties(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
        .Where(p => typeof(IEnumerable<Sample>).IsAssignableFrom(p.PropertyType))
        .SelectMany(p => (IEnumerable<Sample>)p.GetValue(null)!)
        .OrderBy(s => s.Name, StringComparer.Ordinal)];

    /// <summary>The sample with this name, or the first of this screen.</summary>
    public static Sample? Find(string name) =>
        All.FirstOrDefault(s => s.Name == name) ?? All.FirstOrDefault(s => s.Name.StartsWith(name + "/", StringComparison.OrdinalIgnoreCase));
}
