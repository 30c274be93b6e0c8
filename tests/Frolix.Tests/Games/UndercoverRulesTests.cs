using System.Text;
using Frolix.Games.Undercover;
using Frolix.Tests.Services;
using Frolix.Wire;
using static Frolix.Games.Undercover.CoverGame.Role;

namespace Frolix.Tests.Games;

/// <summary>Reading and downloading word pairs, dealing the roles, and the winners.</summary>
public sealed class UndercoverRulesTests : ServiceStage
{
    static CoverController Words => CoverController.Instance;

    static CoverGame Game => CoverGame.Instance;

    [Fact]
    public void CSV_files_from_spreadsheets_are_read_correctly()
    {
        const string text = "\n a,b,\r\n\n\t\"one, two\",\"say \"\"hi\"\"\",,x\\ny\n\"first\r\nthird\",\"\"\n,,\nlast,\"open";
        Assert.Equal(
            ["a|b", "one, two|say \"hi\"||x\ny", "first\n\nthird|", "|", "last|open"],
            CsvReader.Rows(text).Select(row => string.Join('|', row).TrimStart(' ')));
    }

    /// <summary>The reader removes plain spaces, so "Soy Sauce" needs a non-breaking one.</summary>
    [Theory]
    [InlineData("intl")]
    [InlineData("hk")]
    [InlineData("tw")]
    public void The_included_word_lists_contain_only_nonbreaking_spaces(string region)
    {
        var path = Path.Combine(AppContext.BaseDirectory, "assets", "lists", region, "undercover.csv");
        var rows = CsvReader.Rows(File.ReadAllText(path)).Skip(1).ToArray();
        Assert.NotEmpty(rows);
        Assert.DoesNotContain(rows.SelectMany(row => row), word => word.Trim().Contains(' '));
    }

    [Fact]
    public void Every_row_of_words_is_used_before_one_repeats()
    {
        Words.ProcessCSV("header,header\n\u3000,\" \",al pha,\"beta, b\",\u00A0,gamma\nalone\nsoy\u00A0sauce,delta,epsilon\n");
        Assert.Equal(["alpha|beta,b|gamma", "alone", "soy sauce|delta|epsilon"], Words.map.Select(row => string.Join('|', row)));

        for (var round = 0; round < 3; round++)
        {
            var rows = new HashSet<int>();
            for (var i = 0; i < 3; i++)
            {
                var row = Words.GetNewIndex();
                Words.CompleteIndex(row);
                rows.Add(row);
                // A row with a single word is replaced by another row.
                Words.GetPhrases(row, out var civilian, out var undercover);
                Assert.True(civilian.Length > 0 && undercover.Length > 0 && civilian != undercover);
            }
            Assert.Equal(3, rows.Count);
        }
    }

    [Fact]
    public void Only_a_valid_list_for_the_current_region_replaces_the_old_one()
    {
        var updateCount = 0;
        Words.OnUpdated += () => updateCount++;
        Words.Server = "http://lists";
        Words.InitCSV("test_hk", "document", "0", "lists/hk/undercover.csv");
        var oldWords = Words.map;
        Download("<html>Please sign in</html>");
        Download("header,header\nalone\n");
        Assert.Same(oldWords, Words.map);

        Server.Answer = (request, _) =>
            request.RequestUri!.AbsolutePath.Contains("document") ? (200, "header\nold,region\n") : (404, "");
        RunTask(() =>
        {
            var download = Words.UpdateCSV();
            Words.InitCSV("test_tw", "other", "0", "lists/tw/undercover.csv");
            return download;
        });
        Assert.DoesNotContain(Words.map, row => row.Contains("region"));
        Assert.Equal(0, updateCount);

        Download("header\nnew,words\n");
        Download("header\nnew,words\n");
        Assert.Equal(1, updateCount);
        Words.InitCSV("test_hk", "document", "0", "lists/hk/undercover.csv");
        Assert.Equal(oldWords.Count, Words.map.Count);
        Words.InitCSV("test_tw", "other", "0", "lists/tw/undercover.csv");
        Assert.Equal(["new", "words"], Words.map.Single());

        void Download(string text)
        {
            Server.Answer = (_, _) => (200, text);
            RunTask(Words.UpdateCSV);
        }
    }

    /// <summary>An invalid list is neither downloaded nor read from the files of an earlier version.</summary>
    [Theory]
    [InlineData("utf-8", "header,header\n貓,狗\n", true)]
    [InlineData("utf-8", "\uFEFFheader,header\n貓,狗\n", true)]
    [InlineData("utf-8", "<!DOCTYPE html>\n<meta name=\"viewport\" content=\"width=device-width, initial-scale=1\">\n", false)]
    [InlineData("utf-8", "", false)]
    [InlineData("utf-16", "header,header\n貓,狗\n", false)]
    [InlineData("utf-16BE", "header,header\n貓,狗\n", false)]
    [InlineData("latin1", "header,header\n\u00BF\u00DF,\u00AA\u00AF\n", false)] // Big5
    [InlineData("latin1", "header,header\n\u00E8\u00B2\u0093,\u00E7\u008B", false)] // cut in the middle of a character
    public void A_download_is_accepted_only_if_it_is_a_readable_list(string encoding, string text, bool isList)
    {
        Words.Server = "http://lists";
        Words.InitCSV("test_hk", "document", "0", "lists/hk/undercover.csv");
        Server.Answer = (_, _) => (200, "");
        Server.Bytes = Encoding.GetEncoding(encoding).GetBytes(text);
        RunTask(Words.UpdateCSV);
        Assert.Equal((isList, isList), (Words.map.Count == 1 && Words.map[0] is ["貓", "狗"], Words.last_update_csv_time >= 0));

        Stage.Platform.Files.WriteText("test_hk.txt", Encoding.UTF8.GetString(Server.Bytes));
        Words.InitCSV("test_hk", "document", "0", "lists/hk/undercover.csv");
        Assert.Equal(isList, Words.map.Count == 1);
    }

    [Fact]
    public void A_failed_download_is_repeated_when_the_network_is_available()
    {
        var isOnline = false;
        Server.Answer = (_, _) => isOnline ? (200, "header\nnew,words\n") : throw new HttpRequestException("unreachable");
        Stage.Run(5); // connected to the room server on this computer
        Words.Server = "http://lists";
        Words.InitCSV("test_hk", "document", "0", "lists/hk/undercover.csv");
        Stage.Run(5);
        Assert.Single(Server.Requests, request => request.Contains("lists"));
        isOnline = true;
        Assert.True(Stage.RunUntil(() => Words.map.Count == 1, 70));
    }

    [Theory]
    [InlineData(4, 1, 0, new[] { Cover }, Normal)]
    [InlineData(4, 1, 0, new[] { Normal, Normal }, Cover)]
    [InlineData(4, 0, 1, new[] { Normal, White }, Normal)]
    [InlineData(8, 1, 1, new[] { White, Normal, Normal, Normal, Normal }, Cover)]
    [InlineData(8, 1, 1, new[] { Normal, Normal, Normal, White, Cover }, Normal)]
    public void The_last_of_these_votes_ends_the_game(
        int total, int cover, int white, CoverGame.Role[] votes, CoverGame.Role winner)
    {
        Game.StartGame(total, cover, white, false, 0);
        Assert.Equal((cover, white), (Game.l_players.Count(p => p.role == Cover), Game.l_players.Count(p => p.role == White)));
        Game.SetPlaying();
        foreach (var role in votes)
        {
            Assert.Equal(CoverGame.State.PLAYING, Game.state);
            Game.VotePlayer(Game.l_players.FindIndex(p => p.role == role && !p.isVoted));
        }
        Assert.Equal((CoverGame.State.RESULT, winner), (Game.state, Game.winner));
    }
}
