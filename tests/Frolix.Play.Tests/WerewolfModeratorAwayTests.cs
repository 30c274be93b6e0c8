using Frolix.Engine;
using Frolix.Games.Werewolf;

namespace Frolix.Play.Tests;

/// <summary>The moderated game while its moderator is away: for a blink of the line, and for good.</summary>
public sealed class WerewolfModeratorAwayTests() : OnlinePlay(4, "Wolf_Main/moderated")
{
    const string Moderator = "You are the moderator", NewHost = "You're the host now";
    const string Question = "You will see all roles. You moderate from then on.";

    [Fact]
    public void A_line_that_blinks_leaves_the_moderator_at_the_table()
    {
        var code = Gather();
        Blink();

        foreach (var player in All)
            Tap(player, Ready);
        Tap(2, Next);
        players.Until(() => Sees(2, "Roles chosen: 3 of 3") && All.All(player => Sees(player, "Who lives in the village?")));
        Blink();
        players.Until(() => Sees(2, "Roles chosen: 3 of 3"));

        TakeCards();
        Blink();
        Assert.True(Sees(2, "Who speaks?"));

        void Blink()
        {
            var wasPlaying = Sees(2, "Who speaks?");
            Cut(2, code);
            players.Until(() => !IsModerator(2));
            players.Until(() =>
            {
                // Who has a card has nothing to do meanwhile.
                Assert.DoesNotContain(All, player =>
                    player != 2 && (Sees(player, Moderator) || wasPlaying && Sees(player, NewHost)));
                return IsModerator(2);
            });
            players.Run(1);
            Assert.True(IsModerator(2));
        }
    }

    [Fact]
    public void The_table_of_a_moderator_who_is_gone_is_offered_to_one_after_the_other()
    {
        var code = Gather();
        foreach (var player in All)
            Tap(player, Ready);
        Tap(2, Next);
        players.Until(() => Sees(2, "Roles chosen: 3 of 3"));
        TakeCards();

        // Away for less than half a minute, nobody is asked; after that the question ends with the moderator's return.
        players.Stop(2);
        players.Run(25, frame: .1);
        Assert.Empty(Asked);
        players.Run(6, frame: .1);
        Assert.Equal([0], Asked);
        players.Start(2);
        Tap(2, "Join");
        players.Until(() => Sees(2, "Who speaks?"));
        players.Run(1);
        Assert.Empty(Asked);

        // A "no" passes the question on, for good.
        players.Stop(2);
        players.Run(31, frame: .1);
        Tap(0, "Stay a player");
        players.Until(() => Asked is [1]);

        // The line of the one who is asked breaks: the next one is, and nobody twice.
        Cut(1, code);
        players.Until(() => Asked is [3]);
        players.Run(2);
        Assert.Equal([3], Asked);
        Tap(3, "Take over");
        players.Until(() => Sees(3, "Who speaks?"));
        players.Run(1);
        Assert.Empty(Asked);
        Assert.Equal("P3", Assert.Single(players[3].Scene.Root.ActiveTree().OfType<WolfMCIcon>(), seat => seat.IsDead).PlayerName);

        // The table stays with whoever has it now, also when their line blinks and the former moderator is back.
        players.Start(2);
        Tap(2, "Join");
        players.Until(() => Sees(2, "You sit this game out. You play in the next one."));
        Cut(3, code);
        players.Until(() => !IsModerator(3));
        players.Until(() => IsModerator(3));
        players.Run(1);
        Assert.True(Sees(3, "Who speaks?"));

        // Nobody waits for who has left, and who has no card is asked first.
        players[3].Press(Key.Escape);
        Tap(3, "Leave");
        players.Until(() => Asked is [2]);
        Tap(2, "Take over");
        Tap(2, "Who speaks?");
        players[2].Press(Key.Escape);
        Tap(2, "End game");
        players.Until(() => new[] { 0, 1, 2 }.All(player => Sees(player, Ready)));
    }

    [Fact]
    public void Where_nobody_takes_over_whoever_has_the_room_may_end_the_game()
    {
        const string Nobody = "Nobody moderates now. You can end the game when you leave.";
        Gather();
        foreach (var player in All)
            Tap(player, Ready);
        Tap(2, Next);
        players.Until(() => Sees(2, "Roles chosen: 3 of 3"));
        TakeCards();

        players[2].Press(Key.Escape);
        Tap(2, "Leave");
        foreach (var player in new[] { 0, 1, 3 })
        {
            players.Until(() => Asked is [var asked] && asked == player);
            Tap(player, "Stay a player");
        }

        players.Until(() => Sees(3, Nobody));
        players[3].Press(Key.Escape);
        Tap(3, "Leave");
        players.Until(() => Sees(0, Nobody));
        players[0].Press(Key.Escape);
        Tap(0, "End game");
        players.Until(() => Sees(0, Ready) && Sees(1, Ready));
    }

    [Fact]
    public void The_settings_wait_for_the_moderator_and_then_ask_who_takes_over()
    {
        Gather();
        foreach (var player in All)
            Tap(player, Ready);
        Tap(2, Next);
        players.Until(() => Sees(2, "Roles chosen: 3 of 3"));

        // Whoever has the room meanwhile chooses for the same players, and gets no table unasked.
        players.Stop(2);
        players.Until(() => Sees(0, "Roles chosen: 3 of 3"));
        Tap(0, "Start");
        players.Until(() => Sees(0, "Waiting for P2, the moderator"));
        players.Run(20, frame: .1);
        Assert.Empty(Asked);
        players.Start(2);
        Tap(2, "Join");
        players.Until(() => Sees(2, "Roles chosen: 3 of 3") && IsModerator(2));

        // Half a minute begins anew with the next time.
        players.Stop(2);
        players.Run(25, frame: .1);
        Assert.Empty(Asked);
        players.Run(7, frame: .1);
        Assert.Equal([0], Asked);
        Tap(0, "Stay a player");
        players.Until(() => Asked is [1]);
        Tap(1, "Take over");
        players.Until(() => Sees(1, "Roles chosen: 3 of 2"));

        // Who was the moderator plays with the others when back in time.
        players.Start(2);
        Tap(2, "Join");
        players.Until(() => Sees(1, "Roles chosen: 3 of 3"));
        Assert.Empty(Asked);

        // Where nobody wants to, somebody is chosen in the lobby.
        players.Stop(1);
        players.Run(31, frame: .1);
        foreach (var player in new[] { 2, 3 })
        {
            players.Until(() => Asked is [var asked] && asked == player);
            Tap(player, "Stay a player");
        }
        players.Until(() =>
            Sees(3, "Tap the player who will moderate. They get no card and run the game.")
            && Sees(0, "The host chooses the moderator"));
        Tap(3, "P0");
        players.Until(() => Sees(0, Moderator));
    }

    [Fact]
    public void The_settings_wait_for_no_moderator_who_has_left()
    {
        Gather();
        foreach (var player in All)
            Tap(player, Ready);
        Tap(2, Next);
        players.Until(() => Sees(2, "Roles chosen: 3 of 3"));

        players.Close(2);
        players.Until(() => Asked is [0], most: 2);
    }

    IEnumerable<int> All => Enumerable.Range(0, players.Count).Where(players.IsOn);

    int[] Asked => [.. All.Where(player => Sees(player, Question))];

    bool IsModerator(int player) => Ask(player, room => room.connected && room.isHost);

    /// <summary>From the door to the lobby, with the third of them as the moderator.</summary>
    string Gather()
    {
        var code = Host(0);
        for (var player = 1; player < players.Count; player++)
            Join(player, code);
        Tap(0, "P2");
        players.Until(() => Sees(2, Moderator));
        players.Run(5);
        return code;
    }

    void TakeCards()
    {
        Tap(2, "Start");
        foreach (var (player, card) in new[] { (0, "card 1"), (1, "card 2"), (3, "card 3") })
            Tap(player, card);
        players.Until(() => Sees(2, "Tap a player to mark them dead."));
        players.Run(3);
    }
}
