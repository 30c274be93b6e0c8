using Frolix.Engine;
using Frolix.Games.Charades;
using Frolix.Tests.Services;

namespace Frolix.Tests.Games;

/// <summary>Finding words for charades with a search engine.</summary>
public sealed class WordSearchTests : AppTestBase
{
    readonly TestServer server = new();

    public WordSearchTests()
    {
        stage.Platform.Web.Handler = server;
        GuessSearchController.Instance.Host = "search.example";
    }

    [Fact]
    public void A_search_collects_words_from_several_result_pages()
    {
        server.Answer = (request, _) => (200, request.RequestUri!.PathAndQuery switch
        {
            "/search?hl=zh-TW&q=super%20heroes" => """
                <div class="Ss2Faf zbA8Me qLYAZd" x><a href="/old"></a>< div class="Ss2Faf zbA8Me qLYAZd"><a href="/topic?a=1&amp;b=2">
                <a class="M3LVze" href="/more"> <a class="M3LVze" href="http://elsewhere.example/more">
                """,
            "/topic?a=1&b=2" => """
                <div class="uais2d z"><a aria-label="Batman" href="/batman"> <div class="uais2d"><a aria-label="Iron Man 2" href="/iron">
                <a class="rl_item rl_item_base" x href="/thor" y><div class="IAznY"><div class="title" z>Thor</ div>
                <a class="klitem" aria-label="蜘蛛俠" x href="/spider"><a class="klitem" aria-label="Batman" x href="/batman">
                """,
            "/batman" or "/more" => """<div class="Ss2Faf zbA8Me qLYAZd"><a href="/friends">""",
            "/friends" => """<a class="klitem" aria-label="Robin" href="/robin"><a class="klitem" aria-label="Alfred" href="/alfred">""",
            _ => "",
        });

        user.menu.Guess_ChooseMode_Custom();
        Settle();
        Tap("btn_search");
        stage.Type("super heroes");
        stage.Press(Key.Enter);
        Assert.True(stage.RunUntil(() => stage.Shows("5 words")));
        Assert.Equal(["Batman", "Thor", "蜘蛛俠", "Robin", "Alfred"], GuessSearchController.Instance.s_keywords);
        Assert.All(server.Requests, request => Assert.StartsWith("GET http://search.example/", request));
        Assert.InRange(server.Requests.Count, 8, 21);

        Tap("btn_next");
        Tap("btn_next");
        Tap("btn_next");
        Assert.Equal(["Alfred", "Batman", "Robin", "Thor", "蜘蛛俠"], GuessGame.Instance.l_currentList.Order(StringComparer.Ordinal));
    }

    [Fact]
    public void Only_the_last_search_reports_its_words_even_if_there_are_none()
    {
        var answers = new List<string>();
        // In this scope, the test runner doesn't wait for the unfinished search.
        using (stage.Platform.Enter())
        {
            GuessSearchController.Instance.Search("first", _ => answers.Add("first"));
            GuessSearchController.Instance.Search("second", words => answers.Add($"second {words.Count}"));
        }
        stage.Run(1);
        Assert.Equal(["second 0"], answers);
    }

    [Theory]
    [InlineData(200, "We didn't find enough words. Try a more famous topic.")]
    [InlineData(503, "Something went wrong. Please try again.")]
    public void A_failed_search_and_a_search_with_few_words_have_different_messages(int status, string text)
    {
        server.Answer = (_, _) => (status, "");
        user.menu.Guess_ChooseMode_Custom();
        Settle();
        Tap("btn_search");
        stage.Type("cats");
        stage.Press(Key.Enter);
        Assert.True(stage.RunUntil(() => stage.Shows(text)));
    }

    [Theory]
    [InlineData("text/html; charset=Big5", "")]
    [InlineData("text/html", "<head><meta charset=\"big5\">")]
    public void Pages_are_decoded_in_the_encoding_that_they_name(string contentType, string head)
    {
        var page = System.Text.CodePagesEncodingProvider.Instance.GetEncoding("big5")!.GetBytes($"{head}貓狗");
        stage.Platform.Web.Handler = new PageHandler(page, contentType);
        var text = "";
        using (stage.Platform.Enter())
            FetchPage().Forget();
        Assert.True(stage.RunUntil(() => text.Length > 0));
        Assert.EndsWith("貓狗", text);

        async Task FetchPage() => text = await new SearchPages("search.example").Fetch("/");
    }

    sealed class PageHandler(byte[] page, string contentType) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            var content = new ByteArrayContent(page) { Headers = { { "Content-Type", contentType } } };
            return Task.FromResult(new HttpResponseMessage { Content = content });
        }
    }

    [Theory]
    [InlineData("十個字的詞語應該可以", true)]
    [InlineData("十一個字的詞語就不可以", false)]
    [InlineData("The Fantastic Four", true)]
    [InlineData("one two three four five six", false)]
    [InlineData("Ocean's 11", false)]
    [InlineData("誰？", false)]
    [InlineData(" ", false)]
    public void Only_short_and_simple_words_are_accepted(string word, bool isValid) =>
        Assert.Equal(isValid, WordSearch.IsValid(word));
}
