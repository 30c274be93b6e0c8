using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Charades;

/// <summary>Finds words for any topic on the web. Only one search runs at a time.</summary>
public sealed class GuessSearchController : Service
{
    WordSearch? search;

    public static GuessSearchController Instance => FindService<GuessSearchController>();

    /// <summary>The search engine's host. If it is empty, the search isn't offered.</summary>
    public string Host { get; set; } = Servers.Search;

    /// <summary>The words that the last search has found so far.</summary>
    public IReadOnlyList<string> s_keywords => search?.Words ?? [];

    /// <summary>Whether the search failed because the search engine didn't respond.</summary>
    public bool HasFailed => search?.HasFailed == true;

    protected override void OnDestroy()
    {
        search?.Stop();
        base.OnDestroy();
    }

    /// <param name="done">Called with the words, unless the search was stopped.</param>
    public async void Search(string keyword, Action<IReadOnlyList<string>> done)
    {
        search?.Stop();
        var newSearch = search = new WordSearch(Host);
        if (await newSearch.Run(keyword))
            done(newSearch.Words);
    }

    public void Stop() => search?.Stop();
}
