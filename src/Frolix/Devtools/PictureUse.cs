using System.Globalization;
using Frolix.Engine;

namespace Frolix.Devtools;

/// <summary>Which pictures belong to which game, and which sizes letters have, by opening every sample.</summary>
static class PictureUse
{
    /// <summary>Samples that show no part of the app.</summary>
    static readonly string[] Others = ["Engine", "Gallery", "Widgets", "Dev", "Drawing"];

    /// <summary>
    /// Writes what several games show, what only one shows, and what is missing, the largest first:
    /// kilobytes as images in all sizes that were shown. Then the sizes of letters with the number of labels.
    /// </summary>
    public static void Write(TextWriter output)
    {
        Dictionary<string, long> kept = [];
        Dictionary<string, SortedSet<string>> games = [];
        var letters = new SortedDictionary<float, int>();
        var missing = new SortedSet<string>(StringComparer.Ordinal);
        Assets.Missing += (kind, name) =>
        {
            lock (missing)
                missing.Add($"{kind} {name}");
        };

        foreach (var game in Sample.All.GroupBy(sample => sample.Name.Split('_', '/')[0]).Where(game => !Others.Contains(game.Key)))
        {
            Pictures.Release("");
            foreach (var sample in game)
                Open(sample, letters);
            foreach (var (name, bytes) in Pictures.Kept.Where(kept => IsFile(kept.Key)))
            {
                kept[name] = Math.Max(kept.GetValueOrDefault(name), bytes);
                if (!games.TryGetValue(name, out var users))
                    games[name] = users = new(StringComparer.Ordinal);
                users.Add(game.Key);
            }
        }

        Write("Shown by several", kept.Where(picture => games[picture.Key].Count > 1));
        var byOnlyUser = kept
            .Where(picture => games[picture.Key].Count == 1)
            .GroupBy(picture => games[picture.Key].First())
            .OrderBy(game => game.Key, StringComparer.Ordinal);
        foreach (var game in byOnlyUser)
            Write($"Only {game.Key}", game);

        output.WriteLine("Missing");
        foreach (var name in missing)
            output.WriteLine($"  {name}");

        output.WriteLine("Sizes of letters, and labels that have them");
        foreach (var (size, count) in letters)
            output.WriteLine(string.Create(CultureInfo.InvariantCulture, $"  {size,6:0.#} {count,6}"));

        void Write(string title, IEnumerable<KeyValuePair<string, long>> pictures)
        {
            output.WriteLine(title);
            var largestFirst = pictures
                .OrderByDescending(picture => picture.Value)
                .ThenBy(picture => picture.Key, StringComparer.Ordinal);
            foreach (var (name, bytes) in largestFirst)
            {
                var users = games[name].Count > 1 ? $": {string.Join(", ", games[name])}" : "";
                output.WriteLine($"  {bytes / 1024,6} {name}{users}");
            }
        }
    }

    static void Open(Sample sample, SortedDictionary<float, int> letters)
    {
        using var stage = new Stage(new Shell.App(), new StartOptions { Sample = sample.Name }, 1920, 1080);
        stage.Run(3);
        stage.Picture().Dispose();
        foreach (var label in stage.Scene.Root.ActiveTree().OfType<Label>().Where(label => label.Text.Length > 0))
            letters[label.FontSize] = letters.GetValueOrDefault(label.FontSize) + 1;
    }

    /// <summary>Others are painted by code, under names of their own.</summary>
    static bool IsFile(string name) => File.Exists(Path.Combine(Assets.Folder, name + ".svg"));
}
