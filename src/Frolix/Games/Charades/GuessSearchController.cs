using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Charades;

/// <summary>Finds words for any topic on the web. One search runs at a time.</summary>
public sealed class GuessSearchController : Service
{
    WordSearch? search;

    public static GuessSearchController Instance => FindService<GuessSearchController>();

    /// <summary>The search engine's host; without one nothing can be looked up.</summary>
    public string Host { get; set; } = Servers.Search;

    /// <summary>What the last search has found so far.</summary>
    public IReadOnlyList<string> s_keywords => search?.Words ?? [];

    /// <summary>The search engine didn't answer, so nothing is said about the topic.</summary>
    public bool HasFailed => search?.HasFailed == true;

    protected override void OnDestroy()
    {
        search?.Stop();
        base.OnDestroy();
    }

    /// <param name="done">Gets the words, unless another search was begun meanwhile.</param>
    public async void Search(string keyword, Action<IReadOnlyList<string>> done)
    {
        search?.Stop();
        var newSearch = search = new WordSearch(Host);
        if (await newSearch.Run(keyword))
            done(newSearch.Words);
    }

    public void Stop() => search?.Stop();
}
