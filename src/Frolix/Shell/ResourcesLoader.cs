using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// Releases the memory of pictures that only some games show, when the players open another game.
/// `--pictures` lists the pictures of each game.
/// </summary>
sealed class ResourcesLoader
{
    /// <param name="PicturePrefix">The beginning of the pictures' names.</param>
    /// <param name="Games">The beginnings of the names of the views that show these pictures.</param>
    sealed record Node(string PicturePrefix, params string[] Games)
    {
        /// <summary>Whether painted pictures are kept. False after they were released.</summary>
        public bool IsLoaded { get; set; } = true;
    }

    readonly Node[] nodes =
    [
        new("marker/", "Wolf"), new("guide/werewolf", "Wolf"), new("guide/charades", "Guess"), new("guide/song", "GuessSong"),
        new("guide/relay", "Draw"), new("guide/draw", "Draw"), new("guide/tiles", "RM"), new("guide/cheers", "Fire"),
        new("category/tunes", "GuessSong"), new("category/", "Guess", "GuessSong", "Draw"),
        new("setting/relay", "Draw"), new("setting/turn", "RM"), new("setting/win", "Wolf"),
    ];

    /// <summary>Whether pictures of a view have to be painted again.</summary>
    public bool RequiresLoading(UIView view) =>
        nodes.Any(node => !node.IsLoaded && node.Games.Contains(ViewTable.GamePrefixOf(view)));

    /// <summary>
    /// Keeps the pictures of a view that is about to open, and releases the pictures of games that aren't nearby.
    /// </summary>
    /// <param name="nearbyViews">The open views, and the views that will probably follow.</param>
    public void LoadNodes(UIView view, IEnumerable<UIView> nearbyViews)
    {
        var games = nearbyViews.Append(view).Select(ViewTable.GamePrefixOf).ToHashSet();
        foreach (var node in nodes)
        {
            var isNear = games.Overlaps(node.Games);
            if (node.IsLoaded && !isNear)
                Pictures.Release(node.PicturePrefix);
            node.IsLoaded = isNear;
        }
    }
}
