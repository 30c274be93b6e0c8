using Frolix.Engine;
using Frolix.Games.Charades;

namespace Frolix.Devtools.Lists;

/// <summary>
/// Collects words about a topic as the charades search does,
/// but takes whatever the pages name, and reads on until there are many.
/// </summary>
sealed class KeywordTest(SearchPages pages, Action<string> log)
{
    const int Enough = 50, MostPages = 100;

    int running;

    /// <summary>The links of the first page, and those that were found on the way.</summary>
    public List<string> s_urls { get; } = [];
    public List<string> s_urls_extra { get; } = [];

    /// <summary>Each once, in the order in which they were found.</summary>
    public List<string> s_keywords { get; } = [];

    public async Task Run(string s_keyword)
    {
        s_urls.Clear();
        s_urls_extra.Clear();
        s_keywords.Clear();

        var first = await Read(SearchPages.Search(s_keyword));
        foreach (var link in await SearchPages.OwnPages(first))
        {
            s_urls.Add(link);
            await _Request_Keyword(link);
        }

        s_urls_extra.AddRange(await SearchPages.OtherPages(first));
        for (var i = 0; i < s_urls_extra.Count && i < MostPages && s_keywords.Count < Enough; i++)
            foreach (var link in await SearchPages.OwnPages(await Read(s_urls_extra[i])))
                _Request_Keyword(link).Forget();

        while (running > 0)
            await Clocks.Delay(.05);
        log($"{s_keywords.Count} words: {string.Join(", ", s_keywords)}");
    }

    async Task _Request_Keyword(string url)
    {
        running++;
        foreach (var (word, link) in await SearchPages.Names(await Read(url)))
        {
            if (!s_keywords.Contains(word))
                s_keywords.Add(word);
            s_urls_extra.Add(link);
        }
        running--;
    }

    Task<string> Read(string link)
    {
        log(link);
        return pages.Fetch(link);
    }
}
