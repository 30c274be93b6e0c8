using System.Text.RegularExpressions;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>One search for words about a topic.</summary>
sealed class WordSearch
{
    const int MostPages = 20, MostWords = 50;

    /// <summary>Seconds for pages that are still on their way at the end.</summary>
    const double Patience = 20;

    /// <summary>Nothing for a charades word: digits and punctuation.</summary>
    const string Unwanted = "0123456789!@#$%^&*(),.?\":{}|<>！＠＃＄％＾＆＊（），。⋯．・？“”：｛｝＼＜＞·";

    static readonly Regex LatinWord = new("[a-zA-Z]+", RegexOptions.NonBacktracking | RegexOptions.CultureInvariant);

    readonly CancellationTokenSource stop = new();
    readonly SearchPages site;
    readonly List<string> links = [];
    int pages, running;

    /// <param name="host">The search engine's.</param>
    public WordSearch(string host) => site = new SearchPages(host, stop.Token);

    /// <summary>In the order in which they were found.</summary>
    public List<string> Words { get; } = [];

    /// <summary>The search engine didn't answer.</summary>
    public bool HasFailed { get; private set; }

    bool IsEnough => pages >= MostPages || Words.Count > MostWords;

    public void Stop() => stop.Cancel();

    /// <summary>Looks for words. False when it was stopped.</summary>
    public async Task<bool> Run(string topic)
    {
        var page = await site.Fetch(SearchPages.Search(topic));
        HasFailed = site.HasFailed;
        if ((await SearchPages.OwnPages(page)).LastOrDefault() is { } own)
            await ReadPage(own, isFirst: true);

        links.AddRange(await SearchPages.OtherPages(page));
        for (var i = 0; i < links.Count && i < MostPages; i++)
        {
            if (IsEnough || stop.IsCancellationRequested)
                break;
            // As a person would.
            await Clocks.Delay(JUtils.Random.Next(.1f, 1f));
            ReadOther(links[i]).Forget();
        }

        var end = Clocks.RealTime + Patience;
        while (running > 0 && Clocks.RealTime < end && !stop.IsCancellationRequested)
            await Clocks.Delay(.05);
        return !stop.IsCancellationRequested;
    }

    async Task ReadOther(string link)
    {
        if (IsEnough)
            return;
        pages++;
        running++;
        if ((await SearchPages.OwnPages(await site.Fetch(link))).LastOrDefault() is { } own)
            await ReadPage(own, isFirst: false);
        running--;
    }

    /// <summary>Takes the words of a page that names many.</summary>
    /// <param name="isFirst">Their own pages are followed too.</param>
    async Task ReadPage(string link, bool isFirst)
    {
        if (IsEnough)
            return;
        pages++;
        foreach (var (word, to) in await SearchPages.Names(await site.Fetch(link)))
            Take(word, to, isFirst);
    }

    void Take(string word, string link, bool isFirst)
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
