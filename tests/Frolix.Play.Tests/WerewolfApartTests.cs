using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Friends who sit apart and hear each other in a voice room.</summary>
public sealed class WerewolfApartTests() : WerewolfFriends(5)
{
    const string Turn = "The wolves are choosing a victim";

    [Fact]
    public void Every_device_tells_the_story_and_nobody_closes_their_eyes()
    {
        BeginApart();
        var heard = new HashSet<int>();
        ListenUntil(() => heard.Count == Count);

        // Who comes back while others have their turn knows which night it is.
        var absent = Present.First(player => Sees(player, Turn));
        // Nobody else hears what is touched.
        players[absent].Tap("Notes");
        Assert.Contains("sfx_genericBtn", players[absent].Sounds());
        players.Stop(absent);
        players.Start(absent);
        Tap(absent, "Join");
        players.Until(() => Sees(absent, Turn));
        Assert.True(Sees(absent, "Night one"));

        ListenUntil(() => Present.All(player => Sees(player, "Play again")));

        void ListenUntil(Func<bool> condition) => PlayUntil(() =>
        {
            Assert.DoesNotContain(Present, player => Sees(player, "Eyes closed. No peeking"));
            heard.UnionWith(Present.Where(player => players[player].Sounds().Contains("night_wolf_open")));
            return condition();
        });
    }

    /// <summary>Who is quick lives, so the screens of the others wait for the voice that ends the turn.</summary>
    [Fact]
    public void Nobody_reads_that_a_role_has_acted()
    {
        var code = BeginApart();
        (string, string)[] lines = [("wolf", Turn), ("witch", "The witch is looking"), ("oracle", "The oracle is gazing")];
        foreach (var (turn, line) in lines)
        {
            PlayUntil(() => Present.Any(player => Sees(player, line)));
            int[] asleep = [.. Present.Where(player => Sees(player, line))];
            PlayUntil(() => Ask(asleep[0], room => $"{room.roomStatus.state}" == $"night_{turn}" && room.roomStatus.state_ended));

            // Nor does who comes back meanwhile.
            Cut(asleep[^1], code);
            players.Until(() => Sees(asleep[^1], line));
            players.Until(() =>
            {
                var isClosed = asleep.Any(player => players[player].Sounds().Contains($"night_{turn}_close"));
                Assert.All(asleep, player => Assert.True(isClosed || Sees(player, line), string.Join(" | ", players[player].Texts())));
                return isClosed;
            }, 30);
            players.Run(.5);
            Assert.DoesNotContain(asleep, player => Sees(player, line));
        }
    }

    string BeginApart()
    {
        var code = Gather();
        Tap(0, "Open voice");
        players.Until(() => Sees(0, "Voice room"));
        players[0].Press(Key.Escape);
        Begin(0);
        return code;
    }
}
