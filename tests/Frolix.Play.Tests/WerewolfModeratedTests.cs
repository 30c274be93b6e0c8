using Frolix.Engine;
using Frolix.Games.Werewolf;

namespace Frolix.Play.Tests;

/// <summary>Moderated werewolf from the lobby to the end of the game.</summary>
public sealed class WerewolfModeratedTests() : OnlinePlay(4, "Wolf_Main/moderated")
{
    const string CardPrompt = "Take a card. Keep it to yourself", ModeratorText = "You're the moderator";

    static readonly string[] Roles = ["Werewolf", "Oracle", "Witch", "Villager"];

    [Fact]
    public void A_moderated_game_can_be_played_to_the_end()
    {
        var code = HostRoom(0);
        for (var player = 1; player < 4; player++)
            Join(player, code);

        // The host chooses another player as the moderator, who then hosts the room.
        Tap(0, "P2");
        players.WaitUntil(() => Sees(2, ModeratorText));
        for (var player = 0; player < 4; player++)
            Tap(player, Ready);
        Tap(2, Next);
        players.WaitUntil(() => Sees(2, "Roles chosen: 3 of 3") && Sees(0, "Who lives in the village?"));

        // A power failure. The host returns first, and the roles must still be for all players.
        int[] returnOrder = [2, 0, 1, 3];
        foreach (var player in returnOrder)
            players.Stop(player);
        players.Run(1);
        foreach (var player in returnOrder)
        {
            players.Start(player);
            Tap(player, "Wolf_Join_Dlink_btn_yes");
            players.WaitUntil(() => Sees(player, "Who lives in the village?"));
        }
        players.WaitUntil(() => Sees(2, "Roles chosen: 3 of 3"));
        Assert.True(Sees(2, "Wolves: 1") && Sees(2, "Villagers: 1"));

        // With too many roles, the game can't start.
        Tap(2, "knight");
        players.WaitUntil(() => Sees(0, "Heroes: 2"));
        Tap(2, "wolf_start");
        Assert.True(Sees(2, "Roles chosen: 4 of 3"));
        Tap(2, "knight");
        Tap(2, "wolf_start");

        players.WaitUntil(() => Sees(2, ModeratorText) && Sees(0, CardPrompt) && Sees(1, CardPrompt) && Sees(3, CardPrompt));
        players.Run(2);
        // Two players tap the same card. One gets it, and the other chooses again.
        players[0].Tap("card 1");
        players[1].Tap("card 1");
        // The flying card may cover the text.
        players.WaitUntil(() => Role(0) != null && Sees(1, CardPrompt));
        Assert.Null(Role(1));
        Tap(1, "card 2");
        Tap(3, "card 3");
        players.WaitUntil(() => Role(1) != null && Role(3) != null);
        players.WaitUntil(() => Sees(2, "Tap a player to mark them dead. To end the game, tap the arrow at the top."));

        // While the button is held, the moderator sees the roles next to the names.
        string[] names = ["P0", "P1", "P3"];
        string[] dealt = [Role(0)!, Role(1)!, Role(3)!];
        var button = players[2].Find("Wolf_MC_btn_job")!;
        players[2].Platform.Input.PointerMoved(button.WorldPosition);
        players[2].Platform.Input.PointerDown(button.WorldPosition);
        players.Run(.2);
        Assert.Equal(names.Concat(dealt).Order(), ShownNames(2).Order());
        players[2].Platform.Input.PointerUp(button.WorldPosition);
        players.Run(.2);
        Assert.Equal(names, ShownNames(2).Order());

        players.Do(2, () => Platform.Current.Input.Focus(button, byKeyboard: true));
        players[2].Platform.Input.KeyDown(new KeyPress(Key.Space));
        players.Run(.2);
        Assert.Equal(names.Concat(dealt).Order(), ShownNames(2).Order());
        players[2].Platform.Input.KeyUp(Key.Space);
        players.Run(.2);
        Assert.Equal(names, ShownNames(2).Order());

        // A tap on the card turns it over too. The card stays face down, even after the connection was lost.
        players[0].Tap(players[0].Scene.Root.ActiveTree().OfType<RoleCard>().Single());
        players.WaitUntil(() => Role(0) == null);
        Disconnect(0, code);
        players.WaitUntil(() => Sees(0, "Taking you back to your room"));
        players.WaitUntil(() => !Sees(0, "Taking you back to your room") && Sees(0, "Flip card"));
        Assert.Null(Role(0));
        Tap(0, "wolf_playing_flip_card");
        players.WaitUntil(() => Role(0) == dealt[0]);

        // At night, nobody may hear that the moderator marks a victim.
        Tap(2, "P1");
        Assert.DoesNotContain("sfx_genericBtn", players[2].PlayingSounds());
        players.Run(1);

        // The question whether to leave is shown above the card. The temporary host can end the game for all players.
        // This button appears while the player is about to tap another one.
        foreach (var player in (int[])[0, 1, 3])
            players[player].Press(Key.Escape);
        players.Run(1);
        players.Stop(2);
        players.WaitUntil(() => Sees(0, "End game") || Sees(1, "End game") || Sees(3, "End game"));
        var host = Assert.Single([0, 1, 3], player => Sees(player, "End game"));
        players[host].Tap("End game");
        players.Run(1);
        Assert.True(Sees(host, "The others will play on without you. If you end the game, everyone goes back to the lobby."));
        foreach (var player in (int[])[0, 1, 3])
            Tap(player, "common_btn_stay");
        players.Run(1);

        // Without the moderator, the players keep their cards, and no other player sees all roles.
        foreach (var player in (int[])[0, 1, 3])
            Assert.True(Sees(player, "Flip card") && !Sees(player, ModeratorText));

        players.Start(2);
        Tap(2, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(2, ModeratorText) && Ask(2, room => room.isHost));
        players.Run(.5);
        Assert.False(Sees(2, "You're the host now"));
        Assert.Single(players[2].Scene.Root.ActiveTree().OfType<WolfMCIcon>(), seat => seat.IsDead);

        Tap(2, "P1");
        Tap(2, "Wolf_MC_btn_random");
        players.Run(3);
        players[2].Press(Key.Escape);
        Tap(2, "RoomSetting_btn_lobby");
        players.WaitUntil(() => Enumerable.Range(0, 4).All(player => Sees(player, Ready)));
    }

    /// <summary>The role on the player's own card.</summary>
    string? Role(int player) => players[player].Texts().FirstOrDefault(Roles.Contains);

    /// <summary>The texts below the pictures around the moderator's table.</summary>
    string[] ShownNames(int player) =>
    [
        .. players[player].Scene.Root.ActiveTree().OfType<WolfMCIcon>()
            .SelectMany(seat => seat.ActiveTree().OfType<Label>())
            .Select(label => label.Text)
            .Where(text => Roles.Contains(text) || text.StartsWith('P')),
    ];
}
