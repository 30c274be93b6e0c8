using Frolix.Engine;
using Frolix.Games.Werewolf;

namespace Frolix.Play.Tests;

/// <summary>Moderated werewolf while the moderator is offline for a moment or for good.</summary>
public sealed class WerewolfModeratorAwayTests() : OnlinePlay(4, "Wolf_Main/moderated")
{
    const string ModeratorText = "You're the moderator", NewHostText = "You're the host now";
    const string Question = "You'll see all the roles, and you'll moderate from then on.";

    [Fact]
    public void The_moderator_returns_to_the_table_after_a_short_disconnect()
    {
        var code = Gather();
        DisconnectModerator();

        foreach (var player in ActivePlayers)
            Tap(player, Ready);
        Tap(2, Next);
        players.WaitUntil(() =>
            Sees(2, "Roles chosen: 3 of 3")
            && ActivePlayers.All(player => Sees(player, "Who lives in the village?")));
        DisconnectModerator();
        players.WaitUntil(() => Sees(2, "Roles chosen: 3 of 3"));

        TakeCards();
        DisconnectModerator();
        Assert.True(Sees(2, "Who speaks first?"));

        void DisconnectModerator()
        {
            var wasPlaying = Sees(2, "Who speaks first?");
            Disconnect(2, code);
            players.WaitUntil(() => !IsModerator(2));
            players.WaitUntil(() =>
            {
                // The other players keep their cards and aren't told that they are the host.
                Assert.DoesNotContain(ActivePlayers, player =>
                    player != 2 && (Sees(player, ModeratorText) || wasPlaying && Sees(player, NewHostText)));
                return IsModerator(2);
            });
            players.Run(1);
            Assert.True(IsModerator(2));
        }
    }

    [Fact]
    public void The_players_are_asked_one_by_one_to_replace_a_lost_moderator()
    {
        var code = Gather();
        foreach (var player in ActivePlayers)
            Tap(player, Ready);
        Tap(2, Next);
        players.WaitUntil(() => Sees(2, "Roles chosen: 3 of 3"));
        TakeCards();

        // No player is asked in the first half minute. The question closes when the moderator returns.
        players.Stop(2);
        players.Run(25, frameTime: .1);
        Assert.Empty(AskedPlayers);
        players.Run(6, frameTime: .1);
        Assert.Equal([0], AskedPlayers);
        Tap(0, "Wolf_MC_btn_stay_out");
        players.WaitUntil(() => AskedPlayers is [1]);
        players.Start(2);
        Tap(2, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(2, "Who speaks first?"));
        players.Run(1);
        Assert.Empty(AskedPlayers);

        // If the moderator is lost again, a player who declined before is asked again.
        players.Stop(2);
        players.WaitUntil(() => AskedPlayers is [0], maxSeconds: 31);
        // The player was just pressing a key for something else.
        players[0].Press(Key.Escape);
        players.Run(.5);
        Assert.Equal([0], AskedPlayers);
        Tap(0, "Wolf_MC_btn_stay_out");
        players.WaitUntil(() => AskedPlayers is [1]);

        // If the player who is asked loses the connection, the next one is asked.
        Disconnect(1, code);
        players.WaitUntil(() => AskedPlayers is [3]);
        players.Run(2);
        Assert.Equal([3], AskedPlayers);
        Tap(3, "Wolf_MC_btn_take_over");
        players.WaitUntil(() => Sees(3, "Who speaks first?"));
        players.Run(1);
        Assert.Empty(AskedPlayers);
        Assert.Equal("P3", Assert.Single(players[3].Scene.Root.ActiveTree().OfType<WolfMCIcon>(), seat => seat.IsDead).PlayerName);

        // The new moderator keeps the table after a short disconnect, even if the old one is back.
        players.Start(2);
        Tap(2, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(2, "You're sitting this one out. You'll play in the next game."));
        Disconnect(3, code);
        players.WaitUntil(() => !IsModerator(3));
        players.WaitUntil(() => IsModerator(3));
        players.Run(1);
        Assert.True(Sees(3, "Who speaks first?"));

        // If the moderator has left, the players are asked immediately. A player without a card is asked first.
        players.Close(3);
        players.WaitUntil(() => AskedPlayers is [2]);
        Tap(2, "Wolf_MC_btn_take_over");
        Tap(2, "Wolf_MC_btn_random");
        players[2].Press(Key.Escape);
        Tap(2, "RoomSetting_btn_lobby");
        players.WaitUntil(() => new[] { 0, 1, 2 }.All(player => Sees(player, Ready)));
    }

    [Fact]
    public void The_host_can_end_the_game_if_no_player_moderates()
    {
        const string message = "There's no moderator now. To end the game, tap the arrow.";
        Gather();
        foreach (var player in ActivePlayers)
            Tap(player, Ready);
        Tap(2, Next);
        players.WaitUntil(() => Sees(2, "Roles chosen: 3 of 3"));
        TakeCards();

        players.Close(2);
        foreach (var player in new[] { 0, 1, 3 })
        {
            players.WaitUntil(() => AskedPlayers is [var asked] && asked == player);
            Tap(player, "Wolf_MC_btn_stay_out");
        }

        players.WaitUntil(() => Sees(3, message));
        players[3].Press(Key.Escape);
        Tap(3, "common_btn_leave");
        players.WaitUntil(() => Sees(0, message));
        players[0].Press(Key.Escape);
        Tap(0, "Wolf_Playing_btn_end");
        players.WaitUntil(() => Sees(0, Ready) && Sees(1, Ready));
    }

    [Fact]
    public void The_settings_wait_for_the_moderator_before_another_player_is_asked()
    {
        Gather();
        foreach (var player in ActivePlayers)
            Tap(player, Ready);
        Tap(2, Next);
        players.WaitUntil(() => Sees(2, "Roles chosen: 3 of 3"));

        // The temporary host can choose roles for the same players, but doesn't become the moderator.
        players.Stop(2);
        players.WaitUntil(() => Sees(0, "Roles chosen: 3 of 3"));
        Tap(0, "wolf_start");
        players.WaitUntil(() => Sees(0, "Waiting for P2, the moderator"));
        players.Run(20, frameTime: .1);
        Assert.Empty(AskedPlayers);
        players.Start(2);
        Tap(2, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(2, "Roles chosen: 3 of 3") && IsModerator(2));

        // The half minute starts again with each disconnect.
        players.Stop(2);
        players.Run(25, frameTime: .1);
        Assert.Empty(AskedPlayers);
        players.Run(7, frameTime: .1);
        Assert.Equal([0], AskedPlayers);
        Tap(0, "Wolf_MC_btn_stay_out");
        players.WaitUntil(() => AskedPlayers is [1]);
        Tap(1, "Wolf_MC_btn_take_over");
        players.WaitUntil(() => Sees(1, "Roles chosen: 3 of 2"));

        // The old moderator becomes a normal player after returning in time.
        players.Start(2);
        Tap(2, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(1, "Roles chosen: 3 of 3"));
        Assert.Empty(AskedPlayers);

        // If all players decline, the host chooses a moderator in the lobby.
        players.Stop(1);
        players.Run(31, frameTime: .1);
        foreach (var player in new[] { 2, 3 })
        {
            players.WaitUntil(() => AskedPlayers is [var asked] && asked == player);
            Tap(player, "Wolf_MC_btn_stay_out");
        }
        players.WaitUntil(() =>
            Sees(3, "When everyone is here, tap the player who should moderate. They run the game and don't get a card.")
            && Sees(0, "P3 chooses the moderator"));
        Tap(3, "P0");
        players.WaitUntil(() => Sees(0, ModeratorText));
    }

    [Fact]
    public void The_settings_do_not_wait_for_a_moderator_who_has_left()
    {
        Gather();
        foreach (var player in ActivePlayers)
            Tap(player, Ready);
        Tap(2, Next);
        players.WaitUntil(() => Sees(2, "Roles chosen: 3 of 3"));

        players.Close(2);
        players.WaitUntil(() => AskedPlayers is [0], maxSeconds: 2);
        Assert.False(Sees(0, NewHostText));
    }

    IEnumerable<int> ActivePlayers => Enumerable.Range(0, players.Count).Where(players.IsOn);

    int[] AskedPlayers => [.. ActivePlayers.Where(player => Sees(player, Question))];

    bool IsModerator(int player) => Ask(player, room => room.connected && room.isHost);

    /// <summary>
    /// Brings all players into the lobby and makes the third one the moderator. Returns the code of the room.
    /// </summary>
    string Gather()
    {
        var code = HostRoom(0);
        for (var player = 1; player < players.Count; player++)
            Join(player, code);
        Tap(0, "P2");
        players.WaitUntil(() => Sees(2, ModeratorText));
        players.Run(5);
        return code;
    }

    void TakeCards()
    {
        Tap(2, "wolf_start");
        foreach (var (player, card) in new[] { (0, "card 1"), (1, "card 2"), (3, "card 3") })
            Tap(player, card);
        players.WaitUntil(() => Sees(2, "Tap a player to mark them dead. To end the game, tap the arrow at the top."));
        players.Run(3);
    }
}
