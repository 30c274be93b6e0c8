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

    static List<FireCard> Lying => [.. Table.l_cards.Where(c => c.Active)];

    bool Offers(string text) => stage.Texts().Contains(text);

    /// <summary>Drags a card by a spot that no other covers, and says what it asks for.</summary>
    string Pull(FireCard card)
    {
        var spot = Spot(card) ?? throw new InvalidOperationException("The card is covered.");
        stage.Drag(spot, spot + card.Place.Outwards * 60, .1);
        Assert.True(stage.RunUntil(() => stage.Find("Tap anywhere to go on") is { IsActive: true }), "no rule");
        stage.Run(.6);
        return stage.Texts().First(t => Game.rules.Exists(r => r.name == t));
    }

    /// <summary>Where a card can be touched; null when others cover it.</summary>
    Vector2? Spot(FireCard card)
    {
        foreach (var x in new[] { 0, -50, 50, -30, 30 })
            foreach (var y in new[] { 75, -75, 0, 40, -40 })
            {
                var at = card.ToWorld(new Vector2(x, y));
                if (InputState.Find(stage.Scene, at) == card)
                    return at;
            }
        return null;
    }

    bool IsOnTop(FireCard card) => Spot(card) != null;

    void GoOn()
    {
        stage.Tap("Tap anywhere to go on");
        stage.Run(1.6);
    }

    [Fact]
    public void First_rings_are_closed_and_a_gap_is_where_the_eye_sees_it()
    {
        JUtils.Random.Seed(3);
        var open = 0;
        for (var i = 0; i < 1000; i++)
            open += RingTest.IsOpen(FireComponent_Playing.Lay()) ? 1 : 0;
        Assert.Equal(0, open);

        // The same card size and places without chance.
        List<CardPlace> even = [.. Enumerable.Range(0, 52).Select(s => At(s * 360f / 52))];
        Assert.False(RingTest.IsOpen(even));
        Assert.False(RingTest.IsOpen([.. even.Where((_, s) => s % 2 == 0)]));

        List<CardPlace> gap = [.. even.Where((_, s) => s is < 10 or > 13)];
        Assert.True(RingTest.IsOpen(gap));
        Assert.True(RingTest.IsOpen(gap, even[11].Middle, 90));
        Assert.True(RingTest.IsOpen(gap, even[16].Middle, 90));
        Assert.False(RingTest.IsOpen(gap, even[30].Middle, 90));
        Assert.False(RingTest.IsOpen(even, even[51].Middle, 90));
        Assert.True(RingTest.IsOpen([], even[0].Middle, 90));

        static CardPlace At(float angle) =>
            new(Vector2.Transform(new(0, CardPlace.RingRadius), Matrix3x2.CreateRotation(angle * MathF.PI / 180)), angle);
    }

    [Fact]
    public void The_card_that_breaks_the_ring_is_told_so_and_no_other()
    {
        JUtils.Random.Seed(5);
        for (var round = 0; round < 300; round++)
        {
            var cards = FireComponent_Playing.Lay();
            while (!RingTest.IsOpen(cards))
            {
                var taken = cards[JUtils.Random.Next(0, cards.Count)];
                cards.Remove(taken);
                Assert.Equal(RingTest.IsOpen(cards), RingTest.IsOpen(cards, taken.Middle, 90));
            }
        }
    }

    [Fact]
    public void Cards_touch_as_they_are_seen()
    {
        const float w = CardPlace.Width, h = CardPlace.Height;
        var card = new CardPlace(Vector2.Zero, 0);
        Assert.True(card.Touches(new(new(w - 1, 0), 0)));
        Assert.False(card.Touches(new(new(w + 1, 0), 0)));
        Assert.True(card.Touches(new(new(0, h - 1), 180)));
        // Round corners pass each other where square ones would meet.
        Assert.False(card.Touches(new(new(w - 3, h - 3), 0)));
        Assert.True(card.Touches(new(new(20, 10), 90)));
        Assert.False(card.Touches(new(new((w + h) / 2 + 1, 0), 90)));
    }

    [Fact]
    public void A_round_runs_from_the_first_card_over_the_gap_to_the_last_king()
    {
        stage.Run(3);
        var plays = user.data.playTimes;
        var kings = 0;
        var breaks = 0;
        while (!Game.b_fourKings || breaks == 0)
        {
            // Kings as soon as they can be reached, else always from the same side.
            var reachable = Lying.FindAll(IsOnTop);
            var card = reachable.Find(c => c.data.number == 13) ?? reachable.MaxBy(c => c.Place.Middle.X)!;
            var rule = Pull(card);
            var isKing = card.data.number == 13;
            kings += isKing ? 1 : 0;
            Assert.Equal(Game.GetName(isKing && kings == 4 ? 14 : card.data.number), rule);
            GoOn();
            if (!Offers("The ring is broken!"))
                continue;

            breaks++;
            // The cup stands below what has to be done.
            var desc = stage.Scene.Root.Tree().OfType<Label>().Last(l => l.Text == Game.GetDesc(FireRule.BrokenRing));
            var cup = stage.Scene.Root.Tree().OfType<KingsCup>().Last(c => c.IsActive);
            Assert.True(desc.ToWorld(new Vector2(0, -desc.Size.Y / 2)).Y > cup.ToWorld(new Vector2(0, cup.Size.Y / 2)).Y);
            GoOn();
        }
        Assert.Equal(1, breaks);
        Assert.Equal(plays, user.data.playTimes);

        // An empty ring invites nobody to pull a card.
        while (Lying.Count > 0)
        {
            Assert.Contains("Pull any card out of the ring", stage.Texts());
            Pull(Lying.Find(IsOnTop)!);
            GoOn();
        }
        Assert.Contains("That was the last card", stage.Texts());

        stage.Tap("New ring");
        stage.Run(4);
        Assert.Equal(plays + 1, user.data.playTimes);
        Assert.Equal(52, Lying.Count);

        // One more card of the new ring; leaving now counts nothing.
        Pull(Lying.Find(IsOnTop)!);
        GoOn();
        stage.Press(Key.Escape);
        stage.Run(.6);
        stage.Tap("Leave");
        stage.Run(1.5);
        Assert.Equal(UIView.ChooseGame, user.menu.currentViewEnum);
        Assert.Equal(plays + 1, user.data.playTimes);
    }

    [Fact]
    public void A_new_ring_forgets_the_card_that_was_turning_over()
    {
        stage.Run(3);
        var card = Table.l_cards[^1];
        card.OnSelected(card);
        card.LetGo();
        stage.Run(.3);

        stage.Tap("New ring");
        stage.Run(.5);
        // A touch deals the rest.
        stage.Tap(new Vector2(0, 0));
        stage.Run(2);

        Assert.False(Offers("Tap anywhere to go on"));
        Assert.Equal(52, Lying.Count(c => c.Visible));
        Assert.NotEmpty(Pull(Lying.Find(IsOnTop)!));
    }

    [Fact]
    public void A_card_in_the_hand_is_drawn_when_the_table_shows_again()
    {
        stage.Run(3);
        var card = Lying.Find(IsOnTop)!;
        card.OnSelected(card);

        user.menu.AddViewOnTop(UIView.Fire_Tutorial, true, false);
        stage.Run(1.5);
        user.menu.RemoveViewOnTop();
        stage.Run(1.5);

        GoOn();
        Assert.Equal(51, Lying.Count);
        Assert.NotEmpty(Pull(Lying.Find(IsOnTop)!));
    }

    [Fact]
    public void Rule_sets_are_kept_and_completed()
    {
        string Sets(params string[] names) =>
            Json.Write(names.Select(n => new List<FireRule> { new() { number = 1, name = n } }).ToList());

        (string Stored, int Index, string[] Names, int Selected)[] cases =
        [
            ("", 0, ["Waterfall", "Statues", "Ask me"], 0),
            (Sets("x", "mine"), 1, ["Waterfall", "mine", "Ask me"], 1),
            (Sets("x", "mine", "yours", "ours"), 3, ["Waterfall", "mine", "yours", "ours"], 3),
            (Sets("x", "mine", "yours"), 7, ["Waterfall", "mine", "yours", "Ace"], 3),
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
    public void What_is_written_into_a_rule_is_read_at_the_table()
    {
        stage.Run(1);
        user.menu.RemoveViewOnTop();
        stage.Run(1);
        Assert.Null(stage.Find("Waterfall") as TextField);
        stage.Tap("No alcohol");
        stage.Run(.5);

        stage.Tap(stage.Scene.Root.Tree().OfType<TextField>().First(f => f.IsActive && f.Text == "Statues"));
        ((TextField)stage.Platform.Input.Focused!).SelectAll();
        stage.Type("Sing");
        stage.Tap("Talkers");
        stage.Tap("No alcohol");
        Assert.Equal("Sing", Game.GetName(1));

        stage.Tap("Start");
        stage.Run(1.5);
        Assert.Contains("\"Sing\"", Preferences.GetString("fire_rules"));
    }
}
