using Frolix.Engine;
using Frolix.Games.Charades;

namespace Frolix.Devtools.Lists;

/// <summary>
/// Collects words about a topic, like the search in Charades.
/// But it accepts all names on the pages, and continues until it has many words.
/// </summary>
sealed class KeywordTest(SearchPages pages, Action<string> log)
{
    const int MinKeywords = 50, MaxPages = 100;

    int pendingRequests;

    /// <summary>The links of the first page. <see cref="s_urls_extra"/> has those that were found later.</summary>
    public List<string> s_urls { get; } = [];
    public List<string> s_urls_extra { get; } = [];

    /// <summary>The words that were found, without duplicates.</summary>
    public List<string> s_keywords { get; } = [];

    public async Task Run(string s_keyword)
    {
        s_urls.Clear();
        s_urls_extra.Clear();
        s_keywords.Clear();

        var first = await FetchPage(SearchPages.LinkToResults(s_keyword));
        foreach (var link in await SearchPages.FindTopicPages(first))
        {
            s_urls.Add(link);
            await _Request_Keyword(link);
        }

        s_urls_extra.AddRange(await SearchPages.FindSimilarTopics(first));
        for (var i = 0; i < s_urls_extra.Count && i < MaxPages && s_keywords.Count < MinKeywords; i++)
            foreach (var link in await SearchPages.FindTopicPages(await FetchPage(s_urls_extra[i])))
                _Request_Keyword(link).Forget();

        while (pendingRequests > 0)
            await Clocks.Delay(.05);
        log($"{s_keywords.Count} words: {string.Join(", ", s_keywords)}");
    }

    async Task _Request_Keyword(string url)
    {
        pendingRequests++;
        foreach (var (word, link) in await SearchPages.FindNames(await FetchPage(url)))
        {
            if (!s_keywords.Contains(word))
                s_keywords.Add(word);
            s_urls_extra.Add(link);
        }
        pendingRequests--;
    }

    Task<string> FetchPage(string link)
    {
        log(link);
        return pages.Fetch(link);
    }
}
