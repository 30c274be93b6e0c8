using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.CardRing;
using Frolix.Shell;

namespace Frolix.Tests;

public sealed class CardRingTests : IDisposable
{
    readonly Stage stage = new(new App(), new StartOptions { Sample = "Fire_Playing/ring", Language = "english" });
    readonly Platform.Scope scope;

    public CardRingTests() => scope = stage.Platform.Enter();

    public void Dispose()
    {
        scope.Dispose();
        stage.Dispose();
    }

    static FireComponent_Playing Table => user.menu.Screen<FireComponent_Playing>(UIView.Fire_Playing);

    static FireGame Game => FireGame.Instance;

    static List<FireCard> CardsOnTable => [.. Table.l_cards.Where(c => c.Active)];

    bool Shows(string text) => stage.Texts().Contains(text);

    /// <summary>Drags a card out of the ring and returns the title of the rule that appears.</summary>
    string Pull(FireCard card)
    {
        var point = FindTouchablePoint(card) ?? throw new InvalidOperationException("The card is covered.");
        stage.Drag(point, point + card.Place.Outwards * 60, .1);
        Assert.True(stage.RunUntil(() => stage.Find("Fire_Playing_next") is { IsActive: true }), "no rule");
        // A tap that was meant for the table doesn't close the rule.
        stage.Tap(Vector2.Zero);
        stage.Run(1.1);
        return stage.Texts().First(t => Game.rules.Exists(r => r.name == t));
    }

    /// <summary>A point of the card that no other card covers. Null if the card is covered completely.</summary>
    Vector2? FindTouchablePoint(FireCard card)
    {
        foreach (var x in new[] { 0, -50, 50, -30, 30 })
            foreach (var y in new[] { 75, -75, 0, 40, -40 })
            {
                var position = card.ToWorld(new Vector2(x, y));
                if (InputState.Find(stage.Scene, position) == card)
                    return position;
            }
        return null;
    }

    bool IsOnTop(FireCard card) => FindTouchablePoint(card) != null;

    void CloseRule()
    {
        stage.Tap("Fire_Playing_next");
        stage.Run(2);
    }

    [Fact]
    public void A_new_ring_is_closed_and_visible_gaps_are_found()
    {
        JUtils.Random.Seed(3);
        var openCount = 0;
        for (var i = 0; i < 1000; i++)
            openCount += RingGapFinder.HasGap(FireComponent_Playing.CreatePlaces()) ? 1 : 0;
        Assert.Equal(0, openCount);

        // 52 cards at equal distances.
        List<CardPlace> closedRing = [.. Enumerable.Range(0, 52).Select(s => PlaceAt(s * 360f / 52))];
        Assert.False(RingGapFinder.HasGap(closedRing));
        Assert.False(RingGapFinder.HasGap([.. closedRing.Where((_, s) => s % 2 == 0)]));

        List<CardPlace> ringWithGap = [.. closedRing.Where((_, s) => s is < 10 or > 13)];
        Assert.True(RingGapFinder.HasGap(ringWithGap));
        Assert.True(RingGapFinder.HasGap(ringWithGap, closedRing[11].Middle, 90));
        Assert.True(RingGapFinder.HasGap(ringWithGap, closedRing[16].Middle, 90));
        Assert.False(RingGapFinder.HasGap(ringWithGap, closedRing[30].Middle, 90));
        Assert.False(RingGapFinder.HasGap(closedRing, closedRing[51].Middle, 90));
        Assert.True(RingGapFinder.HasGap([], closedRing[0].Middle, 90));

        static CardPlace PlaceAt(float angle) =>
            new(Vector2.Transform(new(0, CardPlace.RingRadius), Matrix3x2.CreateRotation(angle * MathF.PI / 180)), angle);
    }

    [Fact]
    public void A_broken_ring_is_open_at_the_card_that_was_taken_last()
    {
        JUtils.Random.Seed(5);
        for (var round = 0; round < 300; round++)
        {
            var cards = FireComponent_Playing.CreatePlaces();
            while (!RingGapFinder.HasGap(cards))
            {
                var taken = cards[JUtils.Random.Next(0, cards.Count)];
                cards.Remove(taken);
                Assert.Equal(RingGapFinder.HasGap(cards), RingGapFinder.HasGap(cards, taken.Middle, 90));
            }
        }
    }

    [Fact]
    public void Cards_touch_if_their_visible_shapes_overlap()
    {
        const float w = CardPlace.Width, h = CardPlace.Height;
        var card = new CardPlace(Vector2.Zero, 0);
        Assert.True(card.Touches(new(new(w - 1, 0), 0)));
        Assert.False(card.Touches(new(new(w + 1, 0), 0)));
        Assert.True(card.Touches(new(new(0, h - 1), 180)));
        // Only the empty corners of the rectangles overlap.
        Assert.False(card.Touches(new(new(w - 3, h - 3), 0)));
        Assert.True(card.Touches(new(new(20, 10), 90)));
        Assert.False(card.Touches(new(new((w + h) / 2 + 1, 0), 90)));
    }

    [Fact]
    public void The_ring_can_be_played_to_its_last_card()
    {
        stage.Run(3);
        var playCount = user.data.playTimes;
        var kingCount = 0;
        var breakCount = 0;
        while (!Game.b_fourKings || breakCount == 0)
        {
            // Takes kings as soon as they can be reached, and otherwise always the rightmost card.
            var reachable = CardsOnTable.FindAll(IsOnTop);
            var card = reachable.Find(c => c.data.number == 13) ?? reachable.MaxBy(c => c.Place.Middle.X)!;
            var rule = Pull(card);
            var isKing = card.data.number == 13;
            kingCount += isKing ? 1 : 0;
            Assert.Equal(Game.GetName(isKing && kingCount == 4 ? 14 : card.data.number), rule);
            CloseRule();
            if (!Shows("The ring is broken!"))
                continue;

            breakCount++;
            // The cup is shown below the description of the rule.
            var desc = stage.Scene.Root.Tree().OfType<Label>().Last(l => l.Text == Game.GetDesc(FireRule.BrokenRing));
            var cup = stage.Scene.Root.Tree().OfType<KingsCup>().Last(c => c.IsActive);
            Assert.True(desc.ToWorld(new Vector2(0, -desc.Size.Y / 2)).Y > cup.ToWorld(new Vector2(0, cup.Size.Y / 2)).Y);
            CloseRule();
        }
        Assert.Equal(1, breakCount);
        Assert.Equal(playCount, user.data.playTimes);

        // The hint to pull a card is shown only while cards are left.
        while (CardsOnTable.Count > 0)
        {
            Assert.Contains("Pull any card out of the ring", stage.Texts());
            Pull(CardsOnTable.Find(IsOnTop)!);
            CloseRule();
        }
        Assert.Contains("That was the last card", stage.Texts());

        stage.Tap("Fire_Playing_btn_reset");
        stage.Run(4);
        Assert.Equal(playCount + 1, user.data.playTimes);
        Assert.Equal(52, CardsOnTable.Count);

        // Leaving after one card of the new ring doesn't count as another game.
        Pull(CardsOnTable.Find(IsOnTop)!);
        CloseRule();
        stage.Press(Key.Escape);
        stage.Run(.6);
        stage.Tap("common_btn_leave");
        stage.Run(1.5);
        Assert.Equal(UIView.ChooseGame, user.menu.currentViewEnum);
        Assert.Equal(playCount + 1, user.data.playTimes);
    }

    [Fact]
    public void A_second_tap_on_a_rule_does_not_reach_the_table()
    {
        stage.Run(3);
        var cards = CardsOnTable.FindAll(IsOnTop);
        var newRing = stage.Find("Fire_Playing_btn_reset")!.WorldPosition;
        var card = FindTouchablePoint(cards[^1])!.Value;
        // The last pair are the taps of two players.
        foreach (var (i, (first, second)) in new[] { (newRing, newRing), (card, card), (Vector2.Zero, newRing) }.Index())
        {
            Pull(cards[i]);
            stage.Tap(first);
            stage.Run(.6);
            stage.Tap(second);
            stage.Run(4);
            Assert.Equal(51 - i, CardsOnTable.Count);
            Assert.Contains("Pull any card out of the ring", stage.Texts());
        }

        stage.Tap("Fire_Playing_btn_reset");
        stage.Run(4);
        Assert.Equal(52, CardsOnTable.Count);
    }

    [Theory]
    [InlineData(0, true), InlineData(1, false), InlineData(2, true)]
    public void A_game_without_alcohol_has_no_cup(int rules, bool hasCup)
    {
        stage.Run(3);
        Game.SetRule(rules);
        Table.Restart();
        stage.Run(4);
        Assert.Equal(hasCup, stage.Scene.Root.ActiveTree().OfType<KingsCup>().Any());
    }

    [Fact]
    public void A_new_ring_cancels_the_card_that_is_being_flipped()
    {
        stage.Run(3);
        var card = Table.l_cards[^1];
        card.OnSelected(card);
        card.LetGo();
        stage.Run(.3);

        stage.Tap("Fire_Playing_btn_reset");
        stage.Run(.5);
        // A tap finishes dealing immediately.
        stage.Tap(new Vector2(0, 0));
        stage.Run(2);

        Assert.False(Shows("Tap anywhere to continue"));
        Assert.Equal(52, CardsOnTable.Count(c => c.Visible));
        Assert.NotEmpty(Pull(CardsOnTable.Find(IsOnTop)!));
    }

    [Fact]
    public void A_held_card_counts_as_drawn_after_another_screen_has_covered_the_table()
    {
        stage.Run(3);
        var card = CardsOnTable.Find(IsOnTop)!;
        card.OnSelected(card);

        user.menu.AddViewOnTop(UIView.Fire_Tutorial, true, false);
        stage.Run(1.5);
        user.menu.RemoveViewOnTop();
        stage.Run(1.5);

        CloseRule();
        Assert.Equal(51, CardsOnTable.Count);
        Assert.NotEmpty(Pull(CardsOnTable.Find(IsOnTop)!));
    }

    [Fact]
    public void Stored_rule_sets_are_loaded_and_missing_ones_are_added()
    {
        string StoredSets(params string[] names) =>
            Json.Write(names.Select(n => new List<FireRule> { new() { number = 1, name = n } }).ToList());

        (string Stored, int Index, string[] Names, int Selected)[] cases =
        [
            ("", 0, ["Waterfall", "Statues", "Ask me"], 0),
            (StoredSets("x", "mine"), 1, ["Waterfall", "mine", "Ask me"], 1),
            (StoredSets("x", "mine", "yours", "ours"), 3, ["Waterfall", "mine", "yours", "ours"], 3),
            (StoredSets("x", "mine", "yours"), 7, ["Waterfall", "mine", "yours", "Ace"], 3),
            ("[[{", 0, ["Waterfall", "Statues", "Ask me"], 0),
        ];
        foreach (var (stored, index, names, selected) in cases)
        {
            Preferences.SetString("fire_rules", stored);
            Preferences.SetInt("fire_rules_index", index);
            Game.InitGame();
            Assert.Equal(names, Game.data.Select(set => set.First(r => r.number == 1).name));
            Assert.Equal((selected, selected), (Game.index, Preferences.GetInt("fire_rules_index")));
        }
        Assert.Equal("[[{", Preferences.GetString("fire_rules_damaged"));
        Assert.Equal("", Game.GetName(16));
    }

    [Fact]
    public void Rules_that_were_not_edited_follow_the_language()
    {
        using var other = new Stage(new App());
        using var otherScope = other.Platform.Enter();
        user.regions.SaveLocale("intl");
        Game.InitGame();
        Game.SetRule(2);
        Game.UpdateName(1, "Sing");
        Game.SaveRules();
        foreach (var (region, name) in new[] { ("hk", "一二三紅綠燈"), ("tw", "木頭人"), ("intl", "Statues") })
        {
            user.regions.SaveLocale(region);
            Game.InitGame();
            Game.SaveRules();
            Assert.Equal([name, "Sing"], Game.data.Skip(1).Select(set => set[0].name));
        }
    }

    [Fact]
    public void An_edited_rule_is_saved_and_used()
    {
        stage.Run(1);
        user.menu.RemoveViewOnTop();
        stage.Run(1);
        Assert.Null(stage.Find("Waterfall") as TextField);
        stage.Tap("Fire_Settings_btn_rule_2");
        stage.Run(.5);

        stage.Tap(stage.Scene.Root.Tree().OfType<TextField>().First(f => f.IsActive && f.Text == "Statues"));
        ((TextField)stage.Platform.Input.Focused!).SelectAll();
        stage.Type("Sing");
        stage.Tap("Fire_Settings_btn_rule_3");
        stage.Tap("Fire_Settings_btn_rule_2");
        Assert.Equal("Sing", Game.GetName(1));

        stage.Tap("common_btn_start");
        stage.Run(1.5);
        Assert.Contains("\"Sing\"", Preferences.GetString("fire_rules"));
    }
}
