using System.Text;
using System.Text.RegularExpressions;
using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Games.Charades;

/// <summary>
/// Reads the pages of a search engine. A result page links to the page of its topic, which lists names of people,
/// places or works. Each name links to another result page. Only links to the engine's own host are followed.
/// </summary>
sealed class SearchPages(string host, CancellationToken stop = default)
{
    const int MaxPageSize = 4 << 20;

    /// <summary>On a result page: the link to the topic's page, and the links to the result pages of similar topics.</summary>
    static readonly Regex TopicPagePattern = CreatePattern(@"<\s*div class=""Ss2Faf zbA8Me qLYAZd""[^>]*><a href=""(.*?)""");
    static readonly Regex SimilarTopicPattern = CreatePattern(@"<a class=""M3LVze"" href=""(.*?)""");

    /// <summary>The three forms in which a page lists names. <c>Word</c> and <c>Link</c> are group numbers.</summary>
    static readonly (Regex Pattern, int Word, int Link)[] NamePatterns =
    [
        (CreatePattern(@"<\s*div class=""uais2d[^>]*><a aria-label=""(.*?)"" href=""(.*?)"""), 1, 2),
        (CreatePattern(@"<a class=""rl_item rl_item_base""(.*?)href=""(.*?)""(.*?)<div class=""IAznY""><\s*div class=""title""[^>]*>(.*?)<\s*/\s*div>"), 4, 2),
        (CreatePattern(@"<a class=""klitem"" aria-label=""(.*?)""(.*?)href=""(.*?)"""), 1, 3),
    ];

    static readonly Regex EncodingPattern = CreatePattern(@"<meta[^>]*charset=[""']?([\w-]+)");

    static readonly (string, string)[] BrowserHeaders =
    [
        ("upgrade-insecure-requests", "1"),
        ("user-agent", "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_13_2) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/72.0.3626.121 Safari/537.36"),
        ("accept", "text/html"),
        ("accept-language", "en-US,en;q=0.9,zh-TW;q=0.8,zh;q=0.7,zh-CN;q=0.6"),
    ];

    /// <summary>The link to the result page for a topic.</summary>
    public static string LinkToResults(string topic) => "/search?hl=zh-TW&q=" + Web.Escape(topic);

    /// <summary>The links to the topic's page on a result page.</summary>
    public static async Task<string[]> FindTopicPages(string page) =>
        [.. (await FindMatches(page, TopicPagePattern)).Select(match => match.Groups[1].Value)];

    public static async Task<string[]> FindSimilarTopics(string page) =>
        [.. (await FindMatches(page, SimilarTopicPattern)).Select(match => match.Groups[1].Value)];

    /// <summary>The names on a topic's page, with the links to their result pages.</summary>
    public static async Task<List<(string Word, string Link)>> FindNames(string page)
    {
        List<(string, string)> names = [];
        foreach (var (pattern, word, link) in NamePatterns)
        {
            var found = await FindMatches(page, pattern);
            names.AddRange(found.Select(match => (DecodeAmpersands(match.Groups[word].Value), match.Groups[link].Value)));
        }
        return names;
    }

    /// <summary>The page's text; empty if it can't be loaded.</summary>
    public async Task<string> Fetch(string link)
    {
        var root = new Uri($"http://{host}/");
        if (!Uri.TryCreate(root, DecodeAmpersands(link), out var address)
            || address.Authority != root.Authority
            || address.Scheme != root.Scheme)
        {
            return "";
        }

        Log.Info(address.AbsoluteUri);
        (string, string)[] headers =
        [
            .. BrowserHeaders,
            ("authority", host),
            ("referer", $"https://{host}/"),
            ("x-client-data", Servers.SearchClient),
        ];
        var response = await Web.Get(address.AbsoluteUri, maxBytes: MaxPageSize, cancel: stop, headers: headers);
        if (!response.IsOk)
            Log.Warning($"{address.AbsoluteUri}: {response.Error}");
        HasFailed = !response.IsOk;
        return await Platform.Current.RunInBackground(() => DecodePage(response));
    }

    /// <summary>Whether the last page couldn't be loaded.</summary>
    public bool HasFailed { get; private set; }

    /// <summary>Decodes the page with the encoding that the server or the page names.</summary>
    static string DecodePage(WebResponse page)
    {
        var name = page.Encoding ?? EncodingPattern.Match(page.Text).Groups[1].Value;
        return CodePagesEncodingProvider.Instance.GetEncoding(name.Trim('"')) is { } other
            ? other.GetString(page.Bytes)
            : page.Text;
    }

    static string DecodeAmpersands(string text) => text.Replace("&amp;", "&");

    /// <summary>
    /// Pages are long and come from outside. So they are searched on a worker thread, by patterns that never backtrack.
    /// </summary>
    static Task<Match[]> FindMatches(string page, Regex pattern) =>
        Platform.Current.RunInBackground(() => pattern.Matches(page).ToArray());

    static Regex CreatePattern(string text) => new(text, RegexOptions.NonBacktracking | RegexOptions.CultureInvariant);
}
