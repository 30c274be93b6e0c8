using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>Friends who sit apart and hear each other in a voice room.</summary>
public sealed class WerewolfApartTests() : WerewolfFriends(5)
{
    [Fact]
    public void Every_device_tells_the_story_and_nobody_closes_their_eyes()
    {
        Gather();
        Tap(0, "Open voice");
        players.Until(() => Sees(0, "Voice room"));
        players[0].Press(Key.Escape);
        Begin(0);
        var heard = new HashSet<int>();
        ListenUntil(() => heard.Count == Count);

        // Who comes back while others have their turn knows which night it is.
        const string Turn = "The wolves are choosing a victim";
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
}
