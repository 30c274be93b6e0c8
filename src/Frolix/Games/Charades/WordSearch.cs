using System.Text.RegularExpressions;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>A single search for words about a topic.</summary>
sealed class WordSearch
{
    const int MaxPages = 20, EnoughWords = 50;

    /// <summary>How long the search waits at the end for pages that are still loading. Seconds.</summary>
    const double LastPagesTimeout = 20;

    /// <summary>Words with these characters are left out.</summary>
    const string Unwanted = "0123456789!@#$%^&*(),.?\":{}|<>！＠＃＄％＾＆＊（），。⋯．・？“”：｛｝＼＜＞·";

    static readonly Regex LatinWord = new("[a-zA-Z]+", RegexOptions.NonBacktracking | RegexOptions.CultureInvariant);

    readonly CancellationTokenSource stop = new();
    readonly SearchPages site;
    readonly List<string> links = [];
    int pageCount, runningCount;

    /// <param name="host">The search engine's host.</param>
    public WordSearch(string host) => site = new SearchPages(host, stop.Token);

    /// <summary>The words, in the order in which they were found.</summary>
    public List<string> Words { get; } = [];

    /// <summary>Whether the search engine didn't respond.</summary>
    public bool HasFailed { get; private set; }

    bool HasEnough => pageCount >= MaxPages || Words.Count > EnoughWords;

    public void Stop() => stop.Cancel();

    /// <summary>Searches for words. False if the search was stopped.</summary>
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
            // Pauses like a person who opens one page after another.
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

    /// <summary>Adds the words that a topic's page names.</summary>
    /// <param name="isFirst">Whether the pages of these words are searched too.</param>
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

    /// <summary>Whether a word can be read at a glance. It may have five Latin words and ten other characters.</summary>
    public static bool IsValid(string word) =>
        word.Trim().Length > 0
        && word.IndexOfAny(Unwanted.ToCharArray()) < 0
        && LatinWord.Count(word) <= 5
        && word.Count(c => !char.IsAsciiLetter(c)) <= 10;
}
