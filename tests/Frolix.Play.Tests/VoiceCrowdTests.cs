using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>More friends talk than the list of the voice room shows at once.</summary>
public sealed class VoiceCrowdTests() : OnlinePlay(8)
{
    [Fact]
    public void Who_waits_in_a_full_voice_room_can_follow_whoever_opens_the_next_game()
    {
        players.Do(0, () => user.remote.Host().Forget());
        players.Until(() => players.Ask(0, () => !user.remote.HasLeft()));
        var voice = players.Ask(0, () => user.remote.ID);
        for (var player = 1; player < players.Count; player++)
        {
            players.Do(player, () => user.remote.Join(voice).Forget());
            players.Run();
        }

        players.Do(0, () => user.remote_menu.Open());
        players.Until(() => Sees(0, "P7"));
        var code = Host(7);
        Tap(0, "Follow");
        players.Until(() => Ask(0, room => room.ID) == code);
    }
}
