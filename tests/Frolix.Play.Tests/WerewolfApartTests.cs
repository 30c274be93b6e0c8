using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Werewolf with players in different places, who talk in a voice room.</summary>
public sealed class WerewolfApartTests() : WerewolfFriends(5)
{
    const string WolfTurnText = "The wolves are choosing a victim";

    [Fact]
    public void Every_device_plays_the_narrator_and_all_eyes_stay_open()
    {
        BeginApart();
        var playersWithSound = new HashSet<int>();
        ListenUntil(() => playersWithSound.Count == Count);

        // A player who returns during another role's turn sees the current night.
        var absent = ActivePlayers.First(player => Sees(player, WolfTurnText));
        // The players are apart, so buttons may click at night.
        players[absent].Tap("Wolf_Playing_btn_note");
        Assert.Contains("sfx_genericBtn", players[absent].PlayingSounds());
        players.Stop(absent);
        players.Start(absent);
        Tap(absent, "Wolf_Join_Dlink_btn_yes");
        players.WaitUntil(() => Sees(absent, WolfTurnText));
        Assert.True(Sees(absent, "Night one"));

        ListenUntil(() => ActivePlayers.All(player => Sees(player, "Play again")));

        void ListenUntil(Func<bool> condition) => PlayUntil(() =>
        {
            Assert.DoesNotContain(ActivePlayers, player => Sees(player, "Eyes closed. No peeking"));
            playersWithSound.UnionWith(ActivePlayers.Where(player => players[player].PlayingSounds().Contains("night_wolf_open")));
            return condition();
        });
    }

    /// <summary>
    /// The screens of the other players change only when the narrator ends the turn.
    /// Otherwise a quick action would reveal that the role is still alive.
    /// </summary>
    [Fact]
    public void Sleeping_players_cannot_read_that_a_role_has_acted()
    {
        var code = BeginApart();
        (string, string)[] lines = [("wolf", WolfTurnText), ("witch", "The witch is looking"), ("oracle", "The oracle is gazing")];
        foreach (var (turn, line) in lines)
        {
            PlayUntil(() => ActivePlayers.Any(player => Sees(player, line)));
            int[] asleep = [.. ActivePlayers.Where(player => Sees(player, line))];
            PlayUntil(() => Ask(asleep[0], room => $"{room.roomStatus.state}" == $"night_{turn}" && room.roomStatus.state_ended));

            // A player who reconnects doesn't see that the role has acted either.
            Disconnect(asleep[^1], code);
            players.WaitUntil(() => Sees(asleep[^1], line));
            players.WaitUntil(() =>
            {
                var isClosed = asleep.Any(player => players[player].PlayingSounds().Contains($"night_{turn}_close"));
                Assert.All(asleep, player =>
                    Assert.True(isClosed || Sees(player, line), string.Join(" | ", players[player].Texts())));
                return isClosed;
            }, 30);
            players.Run(.5);
            Assert.DoesNotContain(asleep, player => Sees(player, line));
        }
    }

    string BeginApart()
    {
        var code = Gather();
        Tap(0, "Lobby_voice_open");
        players.WaitUntil(() => Sees(0, "Voice room"));
        players[0].Press(Key.Escape);
        Begin(0);
        return code;
    }
}
