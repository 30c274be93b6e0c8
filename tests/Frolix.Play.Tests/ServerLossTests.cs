using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>The room server dies in the middle of a game, and comes back.</summary>
public sealed class ServerLossTests() : WerewolfFriends(4)
{
    [Fact]
    public void A_game_of_four_goes_on_through_three_kills()
    {
        players.KeepRooms();
        var code = Gather();
        Begin(0);
        PlayUntil(() => isLoud);
        Kill(code, away: 2);
        PlayUntil(() => State == Wolf.StateID.night_wolf);
        Kill(code, away: 4);
        PlayUntil(() => State != Wolf.StateID.night_wolf);
        Kill(code, away: 1);
        PlayUntil(() => Present.All(player => Sees(player, "Play again")));
    }

    Wolf.StateID State => Ask(0, room => room.roomStatus.state);

    /// <summary>All come back within 10 seconds, and nobody touches anything.</summary>
    void Kill(string code, double away)
    {
        // What is older than a second has been written down; who plays on meanwhile may lose that second.
        var events = Present.Select(Events).ToArray();
        string[] before;
        do
        {
            before = [.. Present.Select(Game)];
            players.Run(1);
        }
        while (!before.SequenceEqual(Present.Select(Game)));

        players.KillServer(away);
        players.Until(
            () => Present.All(player => Ask(player, room => room.connected && !room.HasLeft() && !room.roomStatus.suspended)),
            10 - away);
        players.Run(.5);

        Assert.Equal(before, Present.Select(Game));
        // Who comes back hears the whole log, also what was said before they came.
        Assert.All(Present, player => Assert.InRange(Events(player), events[player], int.MaxValue));
        Assert.Equal([code], Present.Select(player => Ask(player, room => room.ID)).Distinct());
        Assert.True(Ask(0, room => room.isHost));
        Assert.DoesNotContain(Present, player => Sees(player, "Taking you back to your room"));
    }

    int Events(int player) => Ask(player, room => room.roomEvents.Count);

    /// <summary>The day, and everybody's seat, role and fate, as this player's app knows them.</summary>
    string Game(int player) => Ask(player, room => string.Join(' ', room.d_playerInfos.Values
        .Select(info => $"{info.uid} {info.pid} {info.job} {info.is_dead}")
        .Prepend($"{room.roomStatus.day}")));
}
