using System.Globalization;
using Frolix.Engine;

namespace Frolix.Devtools;

/// <summary>Lists the pictures that each game uses, and the font sizes. For this, it opens all samples.</summary>
static class PictureUse
{
    /// <summary>Groups of samples that aren't part of the app.</summary>
    static readonly string[] ToolGroups = ["Engine", "Gallery", "Widgets", "Dev", "Drawing"];

    /// <summary>
    /// Writes the pictures that several games use, then those of each game,
    /// the largest first, with the kilobytes that they take up in memory.
    /// Then writes the missing pictures, and how many labels use each font size.
    /// </summary>
    public static void Write(TextWriter output)
    {
        Dictionary<string, long> memoryByPicture = [];
        Dictionary<string, SortedSet<string>> gamesByPicture = [];
        var fontSizes = new SortedDictionary<float, int>();
        var missing = new SortedSet<string>(StringComparer.Ordinal);
        Assets.Missing += (kind, name) =>
        {
            lock (missing)
                missing.Add($"{kind} {name}");
        };

        foreach (var game in Sample.All
            .GroupBy(sample => sample.Name.Split('_', '/')[0])
            .Where(game => !ToolGroups.Contains(game.Key)))
        {
            Pictures.Release("");
            foreach (var sample in game)
                RunSample(sample, fontSizes);
            foreach (var (name, bytes) in Pictures.MemoryByName.Where(picture => IsFile(picture.Key)))
            {
                memoryByPicture[name] = Math.Max(memoryByPicture.GetValueOrDefault(name), bytes);
                if (!gamesByPicture.TryGetValue(name, out var pictureGames))
                    gamesByPicture[name] = pictureGames = new(StringComparer.Ordinal);
                pictureGames.Add(game.Key);
            }
        }

        Write("Shown by several", memoryByPicture.Where(picture => gamesByPicture[picture.Key].Count > 1));
        var byOnlyUser = memoryByPicture
            .Where(picture => gamesByPicture[picture.Key].Count == 1)
            .GroupBy(picture => gamesByPicture[picture.Key].First())
            .OrderBy(game => game.Key, StringComparer.Ordinal);
        foreach (var game in byOnlyUser)
            Write($"Only {game.Key}", game);

        output.WriteLine("Missing");
        foreach (var name in missing)
            output.WriteLine($"  {name}");

        output.WriteLine("Font sizes, and how many labels use each");
        foreach (var (size, count) in fontSizes)
            output.WriteLine(string.Create(CultureInfo.InvariantCulture, $"  {size,6:0.#} {count,6}"));

        void Write(string title, IEnumerable<KeyValuePair<string, long>> pictures)
        {
            output.WriteLine(title);
            var largestFirst = pictures
                .OrderByDescending(picture => picture.Value)
                .ThenBy(picture => picture.Key, StringComparer.Ordinal);
            foreach (var (name, bytes) in largestFirst)
            {
                var gameNames = gamesByPicture[name].Count > 1 ? $": {string.Join(", ", gamesByPicture[name])}" : "";
                output.WriteLine($"  {bytes / 1024,6} {name}{gameNames}");
            }
        }
    }

    static void RunSample(Sample sample, SortedDictionary<float, int> fontSizes)
    {
        using var stage = new Stage(new Shell.App(), new StartOptions { Sample = sample.Name }, 1920, 1080);
        stage.Run(3);
        stage.Picture().Dispose();
        foreach (var label in stage.Scene.Root.ActiveTree().OfType<Label>().Where(label => label.Text.Length > 0))
            fontSizes[label.FontSize] = fontSizes.GetValueOrDefault(label.FontSize) + 1;
    }

    /// <summary>All other pictures are drawn by code.</summary>
    static bool IsFile(string name) => File.Exists(Path.Combine(Assets.Folder, name + ".svg"));
}
