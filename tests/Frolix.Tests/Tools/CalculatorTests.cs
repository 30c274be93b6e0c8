using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using Frolix.Tests.Games;
using Frolix.Tools.Calculators;
using SkiaSharp;

namespace Frolix.Tests;

/// <summary>The points and payments of the score sheets.</summary>
public sealed class ScoreTests
{
    static CalcData_Big2_Entry CreateBig2Sheet(int players, int mode) =>
        new() { players = players, mode = mode, ratio = .1f, mul_2x = 8, mul_3x = 10, mul_4x = 13 };

    [Theory]
    [InlineData(4, 0, new[] { 0, 5, 9, 13 }, new[] { 75, 55, 3, -133 })]
    [InlineData(4, 1, new[] { 0, 5, 9, 13 }, new[] { 75, -5, -18, -52 })]
    [InlineData(4, 1, new[] { 5, 9, 13, 0 }, new[] { -5, -18, -52, 75 })]
    [InlineData(3, 0, new[] { 7, 0, 10 }, new[] { 16, 37, -53, 0 })]
    [InlineData(3, 1, new[] { 7, 0, 10 }, new[] { -7, 37, -30, 0 })]
    [InlineData(2, 1, new[] { 0, 12 }, new[] { 36, -36, 0, 0 })]
    public void A_round_of_Big_Two_gives_these_points(int players, int mode, int[] cards, int[] points) =>
        Assert.Equal(points, CreateBig2Sheet(players, mode).GetPoints(CalcData_Big2_Entry_Round.Of(cards)));

    [Fact]
    public void The_highest_applicable_multiplier_is_used()
    {
        var sheet = CreateBig2Sheet(4, 0);
        Assert.Equal([7, 16, 18, 30, 36, 52], new[] { 7, 8, 9, 10, 12, 13 }.Select(n => sheet.GetMul(n).Count));
        sheet.mul_3x = -1;
        sheet.mul_4x = 6;
        Assert.Equal((36, 4), sheet.GetMul(9));
        sheet.mul_4x = -1;
        Assert.Equal((26, 2), sheet.GetMul(13));
    }

    static CalcData_MJ_Entry CreateMahjongSheet(int mode = 0, int mul = 1, int max_p = 2, int min_f = 3) =>
        new() { min_f = min_f, max_f = 10, mode = mode, mul = mul, max_p = max_p };

    static decimal[] PointsOfHand(CalcData_MJ_Entry sheet, int f, bool tm = false, bool btm = false) =>
        sheet.GetPoints(new CalcData_MJ_Entry_Round { f = f, tm = tm, btm = btm, i_to = 1 });

    [Fact]
    public void A_hand_of_mahjong_gives_these_points()
    {
        Assert.Equal([24, -24, 0, 0], PointsOfHand(CreateMahjongSheet(), 5));
        Assert.Equal([24, -12, -6, -6], PointsOfHand(CreateMahjongSheet(1), 5));
        Assert.Equal([24, -24, 0, 0], PointsOfHand(CreateMahjongSheet(1), 5, btm: true));
        Assert.Equal([36, -12, -12, -12], PointsOfHand(CreateMahjongSheet(1), 5, tm: true));
        Assert.Equal([36, -36, 0, 0], PointsOfHand(CreateMahjongSheet(), 5, tm: true, btm: true));
        Assert.Equal([128, -128, 0, 0], PointsOfHand(CreateMahjongSheet(), 12));
        Assert.Equal([0, 0, 0, 0], PointsOfHand(CreateMahjongSheet(), 2));
        // 0.25 is rounded to the even digit, 0.2.
        Assert.Equal([.6m, -.2m, -.2m, -.2m], PointsOfHand(CreateMahjongSheet(mul: 0, max_p: 0, min_f: 1), 1, tm: true));

        var own = CreateMahjongSheet();
        own.custom = true;
        own.custom_p = [0, 0, 0, 0, 7.5f, 0, 0, 0, 0, 0, 0, 0, 0];
        Assert.Equal([7.5m, -7.5m, 0, 0], PointsOfHand(own, 5));
        Assert.Equal([32, -32, 0, 0], PointsOfHand(own, 6));
    }

    [Fact]
    public void The_sum_of_a_hundred_rounds_is_exact()
    {
        var big2 = CreateBig2Sheet(2, 1);
        var mahjong = CreateMahjongSheet(mul: 0, max_p: 0, min_f: 1);
        for (var i = 0; i < 100; i++)
        {
            big2.rounds.Add(CalcData_Big2_Entry_Round.Of([0, 7]));
            mahjong.AddRound(1, true, false, 0, 1);
        }
        Assert.Equal("+70", Amounts.FormatSigned(big2.Cash(big2.GetPoints()[0])));
        Assert.Equal([60, -20, -20, -20], mahjong.GetPoints());
        Assert.Equal("−0.1", Amounts.FormatSigned(big2.Cash(-1)));
    }

    [Theory]
    [InlineData("30 -12 -6 -12", "1>0 12, 3>0 12, 2>0 6")]
    [InlineData("40 10 -30 -20", "2>0 30, 3>0 10, 3>1 10")]
    [InlineData("0 0 0 0", "")]
    [InlineData("0.125 -0.125", "1>0 0.12")]
    [InlineData("0.375 -0.375", "1>0 0.38")]
    [InlineData("0.004 -0.004 0 0", "")]
    public void Debts_are_settled_with_these_payments(string amounts, string payments)
    {
        var won = amounts.Split(' ').Select(a => decimal.Parse(a, CultureInfo.InvariantCulture));
        var paid = Settlement.Of([.. won]).Select(t => $"{t.From}>{t.To} {Amounts.Format(t.Cost)}");
        Assert.Equal(payments, string.Join(", ", paid));
    }

    [Fact]
    public void Multipliers_keep_their_order()
    {
        // The stored multipliers, the player's changes, and the result.
        (int[] Stored, Action<Big2Multipliers> Done, int[] Result)[] cases =
        [
            ([8, 10, 11], m => m.SetThreshold(0, 10), [10, 11, 12]),
            ([8, 10, 13], m => m.SetThreshold(0, 13), [13, -1, 13]),
            ([8, 10, 13], m => { m.SetThreshold(0, 13); m.Toggle(1); }, [13, -1, 13]),
            ([8, 10, 13], m => m.SetThreshold(1, 8), [8, 9, 13]),
            ([8, -1, 11], m => m.SetThreshold(0, 12), [12, -1, 11]),
            ([8, 10, 12], m => m.SetThreshold(0, 12), [12, 13, -1]),
            // There are no cards above 13.
            ([13, -1, 13], m => m.SetThreshold(2, 12), [13, -1, -1]),
            // A multiplier that is switched on again has its last value, or else its default value.
            ([8, 11, 13], m => { m.Toggle(1); m.Toggle(1); }, [8, 11, 13]),
            ([-1, -1, -1], m => { m.Toggle(0); m.Toggle(1); m.Toggle(2); }, [8, 10, 13]),
        ];
        foreach (var (stored, action, result) in cases)
        {
            var multipliers = new Big2Multipliers();
            multipliers.Init(stored);
            action(multipliers);
            Assert.Equal(result, Enumerable.Range(0, 3).Select(i => multipliers[i]));
        }

        var ranges = new Big2Multipliers();
        ranges.Init(8, -1, 6);
        Assert.Null(ranges.RangeOf(0));
        Assert.Equal((6, 13), ranges.RangeOf(2));
    }
}

/// <summary>Using the score sheets in the app.</summary>
public sealed class CalculatorTests : AppTestBase
{
    void TapSegment(string row, int index)
    {
        var segments = stage.Scene.Root.Tree().OfType<Segments>()
            .Last(s => s.IsActive && (s.Name == row || s.Children.OfType<Label>().Any(l => l.Text == row)));
        stage.Tap(segments.Children[index].WorldPosition);
        stage.Run(.3);
    }

    void EnterName(string button, string name)
    {
        Tap(button);
        stage.Type(name);
    }

    void OpenCalculator(string game, string button)
    {
        Tap("Title_btn_start");
        foreach (var buttonName in new[] { "btn_tools", "btn_tools_calc", $"btn_tools_calc_{game}", $"btn_tools_calc_{game}_{button}" })
            Tap(buttonName);
    }

    [Theory]
    [InlineData("Calc_Big2_Result/four")]
    [InlineData("Calc_MJ_Playing/hands")]
    public void A_shared_score_shows_all_players_even_in_a_narrow_window(string sample)
    {
        using var narrow = new Stage(new App(), new StartOptions { Language = "english", Sample = sample });
        narrow.Resize(1024, 768);
        narrow.Run(3);
        narrow.Tap("common_btn_share");
        narrow.Run(.5);

        using var picture = SKBitmap.Decode(Assert.Single(Directory.GetFiles(narrow.Platform.Albums.Pictures)));
        var cards = narrow.Scene.Root.Tree().OfType<ScoreCard>().Where(card => card.IsActive).ToArray();
        Assert.Equal(4, cards.Length);
        foreach (var card in cards)
        {
            Assert.Equal(Theme.Paper, ColourBesideCard(card, -10));
            Assert.NotEqual(Theme.Paper, ColourBesideCard(card, 10));
        }

        SKColor ColourBesideCard(ScoreCard card, float distance)
        {
            var position = card.ToWorld(new(card.Size.X / 2 + distance, 0)) * picture.Height / Scene.Height;
            return picture.GetPixel(picture.Width / 2 + (int)position.X, picture.Height / 2 - (int)position.Y);
        }
    }

    [Fact]
    public void A_Big_Two_sheet_works_from_the_settings_to_the_payments()
    {
        OpenCalculator("big2", "add");
        Tap("btn_next");
        EnterName("btn_enter_1", "Amy");
        Assert.False(((Button)stage.Find("btn_next")!).Enabled);
        EnterName("btn_enter_3", "Ben");
        var faces = Faces();
        Tap("btn_next");
        Assert.Equal(UIView.Calc_Big2_List, View);
        Assert.Equal(faces, Faces());

        // Before the first hand, the rows have nothing to switch.
        Assert.False(((Button)stage.Find("Calc_Big2_List_btn_show")!).Enabled);

        // Three taps add a round.
        Tap("Calc_Big2_List_btn_add");
        TapSegment("Ben", 9);
        Tap("btn_ok");
        Assert.Contains("(9 × 2)", stage.Texts());
        Assert.Contains("+54", stage.Texts());

        Tap("Calc_Big2_List_btn_add");
        Tap("btn_ok");
        Assert.Contains("There can only be one winner: enter 0 cards for them and nobody else.", stage.Texts());
        Tap(stage.Scene.Root.Tree().OfType<Button>().Last(b => b.IsActive));
        TapSegment("Amy", 4);
        Tap("btn_ok");

        Tap("Calc_Big2_List_btn_show");
        Assert.Contains("+4", stage.Texts());

        Tap("Calc_Big2_List_btn_result");
        Assert.Contains("(+14)", stage.Texts());
        Tap("btn_divide");
        Assert.Contains("42", stage.Texts());
        Tap("common_btn_share");
        Assert.Single(Directory.GetFiles(stage.Platform.Albums.Pictures));
        stage.Press(Key.Escape);
        stage.Run(.6);
        stage.Press(Key.Escape);
        stage.Run(.6);

        // Changed settings apply to all rounds.
        Tap("btn_setting");
        Assert.Contains(user.loc("Calc_Setting_recount"), stage.Texts());
        Tap("Calc_Big2_Setting_2x");
        Tap("btn_next");
        Assert.Contains("+5", stage.Texts());
        Tap("btn_remove_1");
        Tap("common_btn_delete");
        Assert.Contains("−4", stage.Texts());
        stage.Press(Key.Escape);
        stage.Run(.6);
        Assert.Equal(UIView.ChooseGame, View);

        // A saved sheet can be continued later.
        var sheet = user.data.GetCalcBig2Entry(user.data.GetCalcHistory()[0].id!)!;
        sheet.rounds.AddRange(Enumerable.Repeat(sheet.rounds[0], 9));
        user.data.SaveCalcBig2Entry(sheet);
        user.menu.ChooseGame_Calc_History(Calc_Type.Big2);
        Settle();
        Assert.Equal(faces, Faces());

        Tap("Amy · Ben");
        Assert.Equal(UIView.Calc_Big2_List, View);
        Tap("btn_remove_10");
        Assert.Contains("Delete hand 10?", stage.Texts());
    }

    /// <summary>The visible avatars.</summary>
    AvatarLook[] Faces() => [.. stage.Scene.Root.Tree().OfType<Avatar>().Where(face => face.IsActive).Select(face => face.Look)];

    [Fact]
    public void A_mahjong_sheet_works_from_the_settings_to_the_payments()
    {
        OpenCalculator("mj", "add");
        Tap("btn_next");
        foreach (var (seat, name) in new[] { (1, "Amy"), (2, "Ben"), (3, "Cat"), (4, "") })
            EnterName($"btn_enter_{seat}", name);
        Tap("btn_next");
        Assert.Contains("Player four", stage.Texts());

        Tap("seat_2");
        TapSegment("10", 2);
        Assert.Contains("Who discarded the tile?", stage.Texts());
        Tap("btn_tm");
        // All three others pay, so none of them can be chosen.
        Assert.Empty(stage.Texts().Intersect(["Who discarded the tile?", "Who pays for all?", "Cat"]));
        Tap("btn_confirm");
        Assert.Equal(3, stage.Texts().Count(t => t == "−12"));
        Assert.Contains("+36", stage.Texts());

        // Switching "self-drawn" off also clears the choice that one player pays for all.
        Tap("seat_1");
        Tap("btn_tm");
        Tap("btn_btm");
        Assert.Contains("Who pays for all?", stage.Texts());
        Tap("btn_tm");
        TapSegment("Cat", 1);
        stage.Press(Key.Enter);
        stage.Run(.6);
        var hand = user.data.GetCalcMJEntry(user.data.GetCalcHistory()[^1].id!)!.rounds[1];
        Assert.Equal((3, false, false, 0, 2), (hand.f, hand.tm, hand.btm, hand.i_from, hand.i_to));

        Tap("Calc_MJ_Playing_btn_history");
        Tap("Calc_MJ_List_btn_show");
        Assert.Contains("Self-drawn, 5 faan", stage.Texts());
        Assert.Contains("Discarded", stage.Texts());
        Tap("btn_remove_2");
        Tap("common_btn_delete");
        stage.Press(Key.Escape);
        stage.Run(.6);
        Tap("btn_divide");
        Assert.Equal(3, stage.Texts().Count(t => t == "12"));
    }

    [Fact]
    public void A_game_for_honour_shows_points_instead_of_money()
    {
        var sheet = user.data.GetCalcBig2Entry(user.data.CreateCalcBig2Entry("Friday", 0, ["A", "B"], 0, -1, -1, -1))!;
        sheet.rounds.Add(CalcData_Big2_Entry_Round.Of([0, 7]));
        user.data.SaveCalcBig2Entry(sheet);
        user.menu.CalcHistory_Big2(sheet.id!);
        Settle();
        Assert.DoesNotContain("Money", stage.Texts());
        Tap("Calc_Big2_List_btn_result");
        Assert.Equal(["+7", "−7"], stage.Texts().Where(text => text.Contains('7')));
    }

    [Fact]
    public void Long_names_do_not_cover_the_payments()
    {
        var name = new string('樂', 12);
        var sheet = user.data.GetCalcBig2Entry(user.data.CreateCalcBig2Entry("Friday", 0, [name, name], 1234.5f, -1, -1, -1))!;
        sheet.rounds.Add(CalcData_Big2_Entry_Round.Of([0, 7]));
        user.data.SaveCalcBig2Entry(sheet);
        user.menu.Calc_Divide_Big2(sheet.id!);
        Settle();
        var payee = stage.Scene.Root.ActiveTree().OfType<PlayerTag>().Last();
        var amount = stage.Scene.Root.ActiveTree().OfType<Label>().Single(label => label.Text == "8641.5");
        Assert.True(payee.ToWorld(payee.Size / 2).X < amount.ToWorld(-amount.Size / 2).X);
    }

    [Fact]
    public void Only_edited_points_are_saved_as_the_players_own()
    {
        OpenCalculator("mj", "add");
        Tap("Calc_MJ_Setting_custom");
        Tap("points_5");
        stage.Type("7,5");
        stage.Press(Key.Enter);
        var settings = user.menu.Screen<CalcMJSettingComponent>(UIView.Calc_MJ_Setting).Settings;
        Assert.Equal([5], Enumerable.Range(1, 13).Where(f => settings.custom_p[f - 1] != 0));
        Assert.Equal(7.5f, settings.BasePoints(5));
        // The winner of a self-drawn hand gets 3.8 points from each of the others.
        Assert.Contains("11.4", stage.Texts());

        Tap("Calc_MJ_Setting_custom");
        Assert.Equal(24, settings.BasePoints(5));
    }

    [Fact]
    public void A_damaged_score_sheet_is_kept_until_it_is_deleted()
    {
        var id = user.data.CreateCalcBig2Entry("Friday", 0, ["A", "B"], 1, -1, -1, -1);
        user.data.CreateCalcMJEntry("Sunday", ["A", "B", "C", "D"], 0, 0, 1, 5, 0, false, []);
        user.data.SavePersistant("calc_big2_" + id, "{\"id\":");

        OpenCalculator("big2", "record");
        Assert.DoesNotContain("Sunday", stage.Texts());
        Tap("Friday");
        Assert.Contains("This game can't be opened. Its file is missing or damaged.", stage.Texts());
        Assert.Equal("{\"id\":", user.data.GetPersistant("calc_big2_" + id, ""));

        Tap(stage.Scene.Root.Tree().OfType<Button>().Last(b => b.IsActive));
        Tap("btn_remove");
        Tap("btn_remove_yes");
        Assert.Contains("No games yet. Somebody shuffle.", stage.Texts());
        Assert.Single(user.data.GetCalcHistory());
    }
}
