using Frolix.Engine;
using Frolix.Games.Werewolf;
using Frolix.Room;
using Frolix.Tests.Services;

namespace Frolix.Tests.Games;

public sealed class WerewolfCardTests : ServiceStage
{
    readonly CardAnimation hand, table;
    readonly List<string> completed = [];

    public WerewolfCardTests()
    {
        Stage.Scene.Root.Add(hand = new() { Width = 400, Height = 560 });
        Stage.Scene.Root.Add(table = new() { Width = 100, Height = 140, X = 600, Rotation = 250 });
        Stage.RunFrame();
    }

    [Fact]
    public void A_card_flips_while_it_flies_and_is_never_visible_twice()
    {
        table.Init(Wolf.JobID.none, false);
        hand.TranslateShow(table, Wolf.JobID.witch, () => completed.Add("shown"));
        Stage.RunFrame();
        Assert.False(table.Card.Visible);
        Assert.True(hand.Card.IsFaceDown);
        Assert.InRange(hand.Card.WorldPosition.X, 550, 600);
        Assert.True(CardAnimation.IsAnyMoving);

        Stage.Run(CardAnimation.FlightTime + .1);
        Assert.False(hand.Card.IsFaceDown);
        Assert.Equal(
            (hand, hand.WorldPosition, 1f, 0f),
            (hand.Card.Parent, hand.Card.WorldPosition, hand.Card.Zoom, hand.Card.Rotation));
        Assert.Equal(["shown"], completed);
        Assert.False(CardAnimation.IsAnyMoving);

        table.TranslateHide(hand, Wolf.JobID.witch);
        Stage.Run(CardAnimation.FlightTime + .1);
        Assert.Equal((false, true, true), (hand.Card.Visible, table.Card.Visible, table.Card.IsFaceDown));
    }

    [Fact]
    public void An_interrupted_card_flight_is_completed_immediately()
    {
        table.Init(Wolf.JobID.none, false);
        hand.TranslateShow(table, Wolf.JobID.witch, () => completed.Add("shown"));
        Stage.Run(.2);
        hand.Hide(Wolf.JobID.witch, () => completed.Add("hidden"));
        Assert.Equal(["shown"], completed);

        Stage.Run(.2);
        // The screen of the card closes. The card must not stay visible on the next screen.
        hand.Active = false;
        Assert.Equal(["shown", "hidden"], completed);
        Assert.Equal(hand, hand.Card.Parent);
        Assert.True(hand.Card.IsFaceDown);
        Stage.Run(1);
        Assert.Equal(2, completed.Count);
        Assert.False(CardAnimation.IsAnyMoving);
    }

    [Fact]
    public void Every_region_has_a_narrator_with_all_sentences()
    {
        var voice = WolfAudioSet.Instance;
        user.regions.SetEntry("tw");
        voice.SetLocale("mars");
        Assert.Equal("tw", voice.current);
        voice.Play("night_dragon_open");
        Assert.Contains("clip missing: night_dragon_open, tw", Logged);

        string[] roles = ["wolf", "wolf_lady", "gargoyle", "witch", "oracle", "guardian", "gravekeeper", "elder", "cupid", "cupid_confirm"];
        string[] lines =
        [
            "night_start", "night_wolf_howl", "night_5", "day_start_safe", "day_start_kill",
            "day_speak_next", "day_draw", "day_vote_start", "wolf_win", "peasant_win",
            .. roles.SelectMany(role => (string[])[$"night_{role}_open", $"night_{role}_close"]),
        ];
        foreach (var region in user.regions.l_entries)
            foreach (var line in lines)
                Assert.True(Assets.Find($"sound/narration/{region.wolfaudio}/{line}.ogg") != null, $"{region.name} {line}");
    }
}
