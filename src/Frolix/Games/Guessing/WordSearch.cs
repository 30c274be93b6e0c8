using System.Text.RegularExpressions;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Guessing;

/// <summary>
/// One search for words about a topic: the result page names people, places and works that belong to it, and each of them has a page of
/// its own that names more. Links are followed only on the search engine's own host.
/// </summary>
sealed class WordSearch(string host)
{
    const int MostPages = 20, MostWords = 50;

    /// <summary>Seconds for pages that are still on their way at the end.</summary>
    const double Patience = 20;

    const int MostBytes = 4 << 20;

    /// <summary>Nothing for a charades word: digits and punctuation.</summary>
    const string Unwanted = "0123456789!@#$%^&*(),.?\":{}|<>！＠＃＄％＾＆＊（），。⋯．・？“”：｛｝＼＜＞·";

    static readonly Regex LatinWord = Pattern("[a-zA-Z]+");

    /// <summary>The link to a topic's own page, and those to pages of others like it.</summary>
    static readonly Regex OwnPage = Pattern(@"<\s*div class=""Ss2Faf zbA8Me qLYAZd""[^>]*><a href=""(.*?)"""), OtherPages = Pattern(@"<a class=""M3LVze"" href=""(.*?)""");

    /// <summary>The three ways in which a page names words, and the groups that hold the word and its link.</summary>
    static readonly (Regex Pattern, int Word, int Link)[] Names =
    [
        (Pattern(@"<\s*div class=""uais2d[^>]*><a aria-label=""(.*?)"" href=""(.*?)"""), 1, 2),
        (Pattern(@"<a class=""rl_item rl_item_base""(.*?)href=""(.*?)""(.*?)<div class=""IAznY""><\s*div class=""title""[^>]*>(.*?)<\s*/\s*div>"), 4, 2),
        (Pattern(@"<a class=""klitem"" aria-label=""(.*?)""(.*?)href=""(.*?)"""), 1, 3),
    ];

    static readonly (string, string)[] Browser =
    [
        ("upgrade-insecure-requests", "1"),
        ("user-agent", "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_13_2) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/72.0.3626.121 Safari/537.36"),
        ("accept", "text/html"),
        ("accept-language", "en-US,en;q=0.9,zh-TW;q=0.8,zh;q=0.7,zh-CN;q=0.6"),
    ];

    readonly CancellationTokenSource stop = new();
    readonly List<string> links = [];
    int pages, running;

    /// <summary>In the order in which they were found.</summary>
    public List<string> Words { get; } = [];

    bool IsEnough => pages >= MostPages || Words.Count > MostWords;

    public void Stop() => stop.Cancel();

    /// <summary>Looks for words. False when it was stopped.</summary>
    public async Task<bool> Run(string topic)
    {
        var page = await Fetch("/search?hl=zh-TW&q=" + Web.Escape(topic));
        if ((await Find(page, OwnPage)).LastOrDefault() is { } own)
            await ReadPage(own.Groups[1].Value, isFirst: true);
        links.AddRange((await Find(page, OtherPages)).Select(match => match.Groups[1].Value));
        for (var i = 0; i < links.Count && i < MostPages && !IsEnough && !stop.IsCancellationRequested; i++)
        {
            // As a person would.
            await Clocks.Delay(JUtils.Random.Next(.1f, 1f));
            _ = ReadOther(links[i]);
        }
        for (var end = Clocks.RealTime + Patience; running > 0 && Clocks.RealTime < end && !stop.IsCancellationRequested;)
            await Clocks.Delay(.05);
        return !stop.IsCancellationRequested;
    }

    async Task ReadOther(string link)
    {
        if (IsEnough)
            return;
        pages++;
        running++;
        if ((await Find(await Fetch(link), OwnPage)).LastOrDefault() is { } own)
            await ReadPage(own.Groups[1].Value, isFirst: false);
        running--;
    }

    /// <summary>Takes the words of a page that names many.</summary>
    /// <param name="isFirst">Their own pages are followed too.</param>
    async Task ReadPage(string link, bool isFirst)
    {
        if (IsEnough)
            return;
        pages++;
        var page = await Fetch(link);
        foreach (var (pattern, word, to) in Names)
            foreach (var match in await Find(page, pattern))
                Take(Plain(match.Groups[word].Value), match.Groups[to].Value, isFirst);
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
        if (!Words.Contains(word))
            Words.Add(word);
        if (isFirst)
            links.Add(link);
    }

    /// <summary>Short enough to be read at a glance: up to ten characters besides Latin words, of which there are five at most.</summary>
    public static bool IsValid(string word) =>
        word.Trim().Length > 0 && word.IndexOfAny(Unwanted.ToCharArray()) < 0 && LatinWord.Count(word) <= 5 && word.Count(c => !char.IsAsciiLetter(c)) <= 10;

    static string Plain(string text) => text.Replace("&amp;", "&");

    async Task<string> Fetch(string link)
    {
        var root = new Uri($"http://{host}/");
        if (!Uri.TryCreate(root, Plain(link), out var address) || address.Authority != root.Authority || address.Scheme != root.Scheme)
            return "";
        Log.Info(address.AbsoluteUri);
        var answer = await Web.Get(address.AbsoluteUri, maxBytes: MostBytes, cancel: stop.Token, headers: [.. Browser, ("authority", host), ("referer", $"https://{host}/"), ("x-client-data", Servers.SearchClient)]);
        if (!answer.IsOk)
            Log.Warning($"{address.AbsoluteUri}: {answer.Error}");
        return answer.Text;
    }

    /// <summary>Pages are long, and not ours: they are read on a worker, by patterns that never go back in a text.</summary>
    static Task<Match[]> Find(string page, Regex pattern) => Task.Run(() => pattern.Matches(page).ToArray());

    static Regex Pattern(string text) => new(text, RegexOptions.NonBacktracking | RegexOptions.CultureInvariant);
}
