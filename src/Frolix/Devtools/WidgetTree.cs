using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Devtools;

/// <summary>Looks into screens from the command line.</summary>
static class WidgetTree
{
    /// <summary>
    /// Writes all widgets of a scene, a line each: size and place, text or picture.
    /// Hidden ones are in brackets, without what they hold.
    /// </summary>
    /// <param name="all">
    /// Goes into hidden ones too, and adds the keys of texts, the kinds of buttons, and the path of what can be touched.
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

    /// <summary>Opens every sample and writes which pictures none of them has asked for.</summary>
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
