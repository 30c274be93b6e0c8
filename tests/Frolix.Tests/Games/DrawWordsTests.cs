using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Tests.Services;

namespace Frolix.Tests.Games;

/// <summary>The settings of draw and guess, and how the words for the drawers are chosen.</summary>
public sealed class DrawWordsTests : ServiceStage
{
    static Wolf.Settings Settings => user.room.settings;

    [Fact]
    public void Played_words_return_only_if_too_few_others_are_left()
    {
        LoadCategories("a", 30);
        StartGame(8);
        foreach (var word in user.draw.map["a"].Take(19))
            user.draw.AddPlayed(word);
        Assert.Empty(StartGame(8).Intersect(user.draw.l_played));
        // All drawers need new words. 11 unplayed words aren't enough for 12 drawers, so all words are available again.
        Assert.Equal(12, StartGame(12).Distinct().Count());
        Assert.Empty(user.draw.l_played);
    }

    [Fact]
    public void A_small_category_uses_all_its_words_before_it_repeats_one()
    {
        LoadCategories("a", 4);
        Settings.b_timeAttack = true;
        Settings.action_time = 90_000;
        var words = StartGame(2);
        Assert.Equal((30, 4), (words.Count, words.Distinct().Count()));
        Assert.All(words.Chunk(4).SkipLast(1), chunk => Assert.Equal(4, chunk.Distinct().Count()));
    }

    [Fact]
    public void Categories_that_do_not_exist_here_are_replaced_by_the_available_ones()
    {
        LoadCategories("a,b", 30);
        Settings.categories = ["own"];
        Settings.b_timeAttack = true;
        Settings.action_time = 30_000;
        Assert.All(StartGame(2), word => Assert.Contains(word[0], "ab"));
    }

    [Fact]
    public void Several_categories_supply_equally_many_words()
    {
        LoadCategories("a,b,c", 60);
        Settings.b_timeAttack = true;
        Settings.action_time = 300_000;
        var words = StartGame(2);
        Assert.All("abc", category => Assert.InRange(words.Count(word => word[0] == category), 33, 34));
    }

    [Fact]
    public void The_host_starts_with_the_last_settings_and_with_categories_of_the_region()
    {
        Settings.locale = "intl";
        Settings.categories = ["animals", "food"];
        Settings.action_time = 45_000;
        Settings.b_customTime = true;
        Settings.b_sayAnswer = true;
        user.data.SaveSettings_Draw();

        Settings.categories = [];
        Settings.action_time = -1;
        Settings.b_customTime = false;
        Settings.b_sayAnswer = false;
        user.data.LoadSettings_Draw();
        Assert.Equal(["animals", "food"], Settings.categories);
        Assert.Equal(
            (45_000, true, false, true),
            (Settings.action_time, Settings.b_customTime, Settings.b_timeAttack, Settings.b_sayAnswer));
        Assert.Contains("Cat", user.draw.map["animals"], StringComparer.OrdinalIgnoreCase);

        Settings.locale = "hk";
        user.data.LoadSettings_Draw();
        Assert.Contains("idioms", Settings.categories);
        Assert.Contains("貓", user.draw.map["animals"]);
    }

    [Fact]
    public void A_wheel_that_is_still_turning_sets_the_time_even_if_the_host_changes_another_setting()
    {
        using Stage stage = new(new App(), new StartOptions { Language = "english", Sample = "Draw_Setting/custom-time" });
        stage.Run(1);
        var tens = stage.Scene.Root.ActiveTree().OfType<ScrollSteps>().ElementAt(1);
        stage.Drag(tens.WorldPosition, tens.WorldPosition + new Vector2(0, tens.per_item));
        stage.Tap("Draw_Setting_btn_ans_a");
        stage.Run(1);
        using var _ = stage.Platform.Enter();
        Assert.Equal(35_000, user.room.settings.action_time);
    }

    [Fact]
    public void A_long_list_of_categories_can_be_scrolled()
    {
        var folder = Directory.CreateTempSubdirectory("frolix-").FullName;
        new FileStore(folder).WriteText("drawing_intl.txt", CreateCsv([.. Enumerable.Range(1, 24).Select(i => $"number {i}")], 3));
        using (Stage stage = new(new App(), new StartOptions { Language = "english", Sample = "Draw_Setting/host" }, folder: folder))
        {
            Assert.True(stage.RunUntil(() => stage.Shows("number 1")));
            stage.Run(1);
            Assert.Throws<InvalidOperationException>(() => stage.Tap("category number 24"));

            stage.Platform.Input.Wheel(stage.Find("category number 10")!.WorldPosition, new(0, -10));
            stage.Run(1);
            stage.Tap("category number 24");
            stage.Run(1);
            using var _ = stage.Platform.Enter();
            Assert.Equal(23, user.room.settings.categories.Count);
        }
        Directory.Delete(folder, recursive: true);
    }

    static void LoadCategories(string categories, int wordCount)
    {
        Settings.categories = [.. categories.Split(',')];
        user.draw.ProcessCSV(CreateCsv(Settings.categories, wordCount));
    }

    static string CreateCsv(IReadOnlyCollection<string> names, int wordCount)
    {
        var heading = string.Join(',', names);
        var rows = Enumerable.Range(0, wordCount).Select(i => string.Join(',', names.Select(name => $"{name}{i}")) + "\n");
        return $"{heading}\n-\n1\n{heading}\n" + string.Concat(rows);
    }

    /// <summary>Starts a game and returns its words.</summary>
    List<string> StartGame(int playerCount)
    {
        var room = user.room;
        room.settings.game = Wolf.GameID.draw;
        room.roomStatus.state = Wolf.StateID.none;
        for (var i = 0; i < playerCount; i++)
            room.d_players[$"p{i}"] = new() { uid = $"p{i}", ready = true };
        using (Stage.Platform.Enter())
            room.StartGame();
        return room.roomStatus.topics!;
    }
}
