using System.Text.RegularExpressions;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>One search for words about a topic.</summary>
sealed class WordSearch
{
    const int MaxPages = 20, EnoughWords = 50;

    /// <summary>Seconds for pages that are still on their way at the end.</summary>
    const double LastPagesTimeout = 20;

    /// <summary>Nothing for a charades word: digits and punctuation.</summary>
    const string Unwanted = "0123456789!@#$%^&*(),.?\":{}|<>！＠＃＄％＾＆＊（），。⋯．・？“”：｛｝＼＜＞·";

    static readonly Regex LatinWord = new("[a-zA-Z]+", RegexOptions.NonBacktracking | RegexOptions.CultureInvariant);

    readonly CancellationTokenSource stop = new();
    readonly SearchPages site;
    readonly List<string> links = [];
    int pageCount, runningCount;

    /// <param name="host">The search engine's.</param>
    public WordSearch(string host) => site = new SearchPages(host, stop.Token);

    /// <summary>In the order in which they were found.</summary>
    public List<string> Words { get; } = [];

    /// <summary>The search engine didn't answer.</summary>
    public bool HasFailed { get; private set; }

    bool HasEnough => pageCount >= MaxPages || Words.Count > EnoughWords;

    public void Stop() => stop.Cancel();

    /// <summary>Looks for words. False when it was stopped.</summary>
    public async Task<bool> Run(string topic)
    {
        var page = await site.Fetch(SearchPages.LinkToResults(topic));
        HasFailed = site.HasFailed;
        if ((await SearchPages.FindTopicPages(page)).LastOrDefault() is { } own)
            await ReadPage(own, isFirst: true);

        links.AddRange(await SearchPages.FindSimilarTopics(page));
        for (var i = 0; i < links.Count && i < MaxPages; i++)
        {
            if (HasEnough || stop.IsCancellationRequested)
                break;
            // As a person would.
            await Clocks.Delay(JUtils.Random.Next(.1f, 1f));
            ReadSimilarTopic(links[i]).Forget();
        }

        var waitUntil = Clocks.RealTime + LastPagesTimeout;
        while (runningCount > 0 && Clocks.RealTime < waitUntil && !stop.IsCancellationRequested)
            await Clocks.Delay(.05);
        return !stop.IsCancellationRequested;
    }

    async Task ReadSimilarTopic(string link)
    {
        if (HasEnough)
            return;
        pageCount++;
        runningCount++;
        if ((await SearchPages.FindTopicPages(await site.Fetch(link))).LastOrDefault() is { } own)
            await ReadPage(own, isFirst: false);
        runningCount--;
    }

    /// <summary>Takes the words of a page that names many.</summary>
    /// <param name="isFirst">Their own pages are followed too.</param>
    async Task ReadPage(string link, bool isFirst)
    {
        if (HasEnough)
            return;
        pageCount++;
        foreach (var (word, nextLink) in await SearchPages.FindNames(await site.Fetch(link)))
            AddWord(word, nextLink, isFirst);
    }

    void AddWord(string word, string link, bool isFirst)
    {
        if (stop.IsCancellationRequested)
            return;
        if (!IsValid(word))
        {
            Log.Info("reject: " + word);
            return;
        }
        JUtils.AddIfNotContained(Words, word);
        if (isFirst)
            links.Add(link);
    }

    /// <summary>Short enough to be read at a glance: up to ten characters besides Latin words, of which there are five at most.</summary>
    public static bool IsValid(string word) =>
        word.Trim().Length > 0
        && word.IndexOfAny(Unwanted.ToCharArray()) < 0
        && LatinWord.Count(word) <= 5
        && word.Count(c => !char.IsAsciiLetter(c)) <= 10;
}
