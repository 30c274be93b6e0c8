using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// Gives back the memory of pictures that only some games show, when people have gone on to another game.
/// `--pictures` tells which pictures belong to which game.
/// </summary>
sealed class ResourcesLoader
{
    /// <param name="PicturePrefix">How the names of the pictures begin.</param>
    /// <param name="Games">How the names of the views begin that show them.</param>
    sealed record Node(string PicturePrefix, params string[] Games)
    {
        /// <summary>The pictures are kept as soon as they have been painted; false while they were given back.</summary>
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
    public bool RequiresLoading(UIView view) => nodes.Any(node => !node.IsLoaded && node.Games.Contains(ViewTable.GamePrefixOf(view)));

    /// <summary>Keeps the pictures of a view that is about to show, and gives back those of games that are far away.</summary>
    /// <param name="nearbyViews">The views below it, and those that probably follow.</param>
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
