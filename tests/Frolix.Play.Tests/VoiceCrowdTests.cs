using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>A voice room with more friends than its list can show without scrolling.</summary>
public sealed class VoiceCrowdTests() : OnlinePlay(8)
{
    [Fact]
    public void Players_in_a_full_voice_room_can_follow_a_friend_to_the_next_game()
    {
        players.Do(0, () => user.remote.Host().Forget());
        players.WaitUntil(() => players.Ask(0, () => !user.remote.HasLeft()));
        var voice = players.Ask(0, () => user.remote.ID);
        for (var player = 1; player < players.Count; player++)
        {
            players.Do(player, () => user.remote.Join(voice).Forget());
            players.Run();
        }

        players.Do(0, () => user.remote_menu.Open());
        players.WaitUntil(() => Sees(0, "P7"));
        var code = HostRoom(7);
        Tap(0, "Remote_Lobby_btn_follow");
        players.WaitUntil(() => Ask(0, room => room.ID) == code);
    }
}
