using Frolix.Engine;
using Frolix.Services;

namespace Frolix.Tests.Services;

/// <summary>Lists of words in categories, for charades, drawing and the song quiz.</summary>
public sealed class CategoryListTests : ServiceStage
{
    readonly Words words = new();

    public CategoryListTests()
    {
        Stage.Scene.Root.Add(new SceneObject { Components = [words] });
        Stage.RunFrame();
    }

    [Fact]
    public void A_category_has_an_order_a_name_and_words()
    {
        words.l_exclude.Add("secret");
        Assert.True(words.ProcessCSV("a,b,empty,secret\n-,-,-,-\n5,\"-1,x\",?,2\nAnimals,\"Food, drink\",None,Secret\ncat,tea,,x\n,skipped\n cat , \u3000\t\u00A0,,y\n"));
        Assert.Equal(["cat", " cat "], words.map["a"]);
        Assert.Equal(["tea"], words.map["b"]);
        Assert.Equal(
            (2, 5, -1, 0, 2),
            (words.map.Count, words.order["a"], words.order["b"], words.order["empty"], words.order["secret"]));
        Assert.Equal((false, true, false), (words.IsNew("a"), words.IsNew("b"), words.IsNew("none")));
        Assert.Equal(("Food, drink", "ERROR"), (words.GetName("b"), words.GetName("none")));
    }

    /// <summary>Notes next to the table aren't read. An empty column doesn't end the table.</summary>
    [Theory]
    [InlineData("a,b,,Words of 2026,,\n-,-\n5,x,,7\nA,B\ncat,dog,,\"new, ask Ann\"\n,,,old\n")]
    [InlineData("a,,b\n-\n5,,0\nA,,B\ncat,,dog\n")]
    [InlineData("a, ,,b,,Words of 2026\n-\n5,6,,0,,7\nA,old,,B\ncat,ask Ann,,dog,,new\n")]
    [InlineData("a,,b,,\n-\n5,,0\nA,,B,,Words of 2026\ncat,,dog,,new\n")]
    [InlineData("a,b,,notes\n-\n5,x,,\nA,B,,name that players see\ncat,dog,,new\n")]
    [InlineData("a,b,,a,old\n-\n5,x,,see,below\nA,B,,name that players see,x\ncat,dog,!,new,old,older\n")]
    [InlineData("a,b\n-\n5,x\nA,B\ncat,dog,\"new, ask Ann\"\n")]
    [InlineData("a,,notes,b,more\n-\n5,,,0,-\nA,,for Ann,B,for Ben\ncat,,new,dog,old\n")]
    public void The_table_ends_at_its_last_category(string text)
    {
        words.ProcessCSV(text);
        Assert.Equal(["cat", "dog"], words.map.Values.SelectMany(list => list));
        Assert.Equal([("a", 5), ("b", 0)], words.order.Select(category => (category.Key, category.Value)));
        Assert.Equal([("a", "A"), ("b", "B")], words.names.Select(category => (category.Key, category.Value)));
    }

    /// <summary>If each category has several columns, a single empty column shifts all categories behind it.</summary>
    [Theory]
    [InlineData("a,link,,b,link\n-\n1,-,,2,-\nA,-,,B,-\ncat,x,,dog,y\n", 1, "b")]
    [InlineData("a,link,,,b,link,,notes,7\n-\n1,-,,,2,-,,,7\nA,-,,,B,-\ncat,x,,,dog,y\n", 2, null)]
    public void A_category_that_an_empty_column_hides_is_logged(string text, int count, string? hidden)
    {
        words.Cells = 2;
        words.ProcessCSV(text);
        Assert.Equal(count, words.map.Count);
        Assert.Equal(hidden == null ? 0 : 1, Logged.Count(line => line.Contains($"{hidden} is left out")));
    }

    [Theory]
    [InlineData("")]
    [InlineData("<html>\nno list\n")]
    [InlineData("a,a\n-\n1\nA\nx,y\n")]
    [InlineData("a,b\n-\n1\nA\n,y\n")]
    public void An_invalid_list_does_not_replace_the_old_words(string text)
    {
        words.ProcessCSV("a\n-\n1\nA\nold\n");
        Assert.Throws<FormatException>(() => words.ProcessCSV(text));
        Assert.Equal(["old", "A"], [.. words.map["a"], words.names["a"]]);
    }

    [Fact]
    public void Each_category_gives_a_round_the_same_number_of_words_and_new_words_first()
    {
        words.ProcessCSV("a,b\n-\n1\nA\n" + string.Concat(Enumerable.Range(0, 20).Select(i => $"a{i},b{i}\n")));
        string[] played = ["a0", "a1", "b0"];
        foreach (var word in played)
            words.AddPlayed(word);
        var round = words.PickWords(["a", "missing", "b"], 10);
        Assert.Equal((10, 10, 20), (round.Count(w => w[0] == 'a'), round.Count(w => w[0] == 'b'), round.Distinct().Count()));
        Assert.Empty(round.Intersect(played));

        words.ClearPlayed(["a"]);
        words.l_played = [];
        words.GetPlayed();
        Assert.Equal(["b0"], words.l_played);
    }

    /// <summary>All word lists of the app can be played in their regions.</summary>
    [Theory]
    [InlineData("charades", 1)]
    [InlineData("drawing", 1)]
    [InlineData("songs", 3)]
    public void The_lists_of_all_regions_can_be_read(string file, int columns)
    {
        words.Cells = columns;
        words.List = file;
        foreach (var region in user.regions.l_entries)
        {
            words.ApplyRegion(region);
            Assert.True(words.map.Count > 3);
            Assert.All(words.map, category => Assert.True(category.Value.Count >= 10 && words.GetName(category.Key) != "ERROR"));
        }
        Assert.DoesNotContain(Logged, line => line.Contains(file));
    }

    sealed class Words : CategoryListController<string>
    {
        public int Cells = 1;

        public string List = "";

        protected override int Columns => Cells;

        protected override string LogName => "test";

        public override string FileName => List;

        protected override string PlayedKey => "test_played";

        protected override string ShuffleKey => "test";

        protected override bool TryRead(ReadOnlySpan<string> cells, out string item)
        {
            item = cells[0];
            return true;
        }

        protected override string TextOf(string item) => item;

        protected override void OnListUpdated() { }

        public List<string> PickWords(string[] keys, int share) => PickBalanced(keys, l_played, share);
    }
}
