using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools;

/// <summary>Lists the widgets of a screen, and unused pictures, for the command line.</summary>
static class WidgetTree
{
    /// <summary>
    /// Writes all widgets of a scene, one in each line, with size, position, and text or picture.
    /// Hidden widgets are in brackets, and their contents are left out.
    /// </summary>
    /// <param name="all">
    /// Also writes the contents of hidden widgets, the keys of texts, the kinds of buttons,
    /// and the paths of widgets that can be touched.
    /// </param>
    public static void Write(SceneObject root, TextWriter output, bool all = false, int depth = 0)
    {
        var line = $"{root}{SizeAndPositionOf(root)}{ContentOf(root)}{(all ? DetailsOf(root) : "")}";
        output.WriteLine(new string(' ', 2 * depth) + (root.Active ? line : $"[{line}]"));
        if (!root.Active && !all)
            return;
        foreach (var child in root.Children)
            Write(child, output, all, depth + 1);
    }

    static string DetailsOf(SceneObject o)
    {
        var kind = o switch
        {
            Label { Key.Length: > 0 } label => $" key {label.Key}",
            Button button => $" kind {button.Kind} type {button.Type}",
            ScreenButton button => $" type {button.Type}",
            _ => "",
        };
        return o is Widget { Touchable: true } ? $"{kind} {o.Path}" : kind;
    }

    static string SizeAndPositionOf(SceneObject o) => o is Widget widget
        ? string.Create(
            CultureInfo.InvariantCulture,
            $" {widget.Size.X:0}x{widget.Size.Y:0} at {widget.WorldPosition.X:0},{widget.WorldPosition.Y:0}")
        : "";

    static string ContentOf(SceneObject o) => o switch
    {
        Label { Text.Length: > 0 } label =>
            string.Create(CultureInfo.InvariantCulture, $" \"{label.Text}\" {label.FontSize:0.#}{(label.IsTruncated ? " CUT" : "")}"),
        Sprite sprite => $" {sprite.Image}",
        Icon icon => $" icon/{icon.Image}",
        _ => "",
    };

    /// <summary>Opens all samples, and lists the pictures that none of them has loaded.</summary>
    public static void WriteUnused(TextWriter output)
    {
        HashSet<string> used = [];
        Assets.Found += name =>
        {
            lock (used)
                used.Add(name);
        };

        foreach (var sample in Sample.All.Where(sample => !sample.Name.StartsWith("Engine/", StringComparison.Ordinal)))
            using (var stage = new Stage(new Shell.App(), new StartOptions { Sample = sample.Name }))
            {
                stage.Run(3);
                stage.Picture().Dispose();
            }

        var pictures = Directory.EnumerateFiles(Assets.Folder, "*.svg", SearchOption.AllDirectories);
        foreach (var file in pictures.Order(StringComparer.Ordinal))
        {
            var name = Path.GetRelativePath(Assets.Folder, file).Replace('\\', '/');
            if (!used.Contains(name))
                output.WriteLine(name);
        }
    }
}
