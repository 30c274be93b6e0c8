using Frolix.Room;

namespace Frolix.Play.Tests;

/// <summary>The room server fails during a game and restarts.</summary>
public sealed class ServerLossTests() : WerewolfFriends(4)
{
    [Fact]
    public void A_game_of_four_survives_three_server_failures()
    {
        players.KeepRooms();
        var code = Gather();
        Begin(0);
        PlayUntil(() => hasHeardNarrator);
        RestartServer(code, downTime: 2);
        PlayUntil(() => State == Wolf.StateID.night_wolf);
        RestartServer(code, downTime: 4);
        PlayUntil(() => State != Wolf.StateID.night_wolf);
        RestartServer(code, downTime: 1);
        PlayUntil(() => ActivePlayers.All(player => Sees(player, "Play again")));
    }

    Wolf.StateID State => Ask(0, room => room.roomStatus.state);

    /// <summary>Restarts the server, and checks that all players return within 10 seconds without any tap.</summary>
    void RestartServer(string code, double downTime)
    {
        // Changes of the last second may not be saved yet, so this waits until nothing has changed for a second.
        var eventCounts = ActivePlayers.Select(EventCount).ToArray();
        string[] statesBefore;
        do
        {
            statesBefore = [.. ActivePlayers.Select(GameState)];
            players.Run(1);
        }
        while (!statesBefore.SequenceEqual(ActivePlayers.Select(GameState)));

        players.RestartServer(downTime);
        players.WaitUntil(
            () => ActivePlayers.All(player => Ask(player, room => room.connected && !room.HasLeft() && !room.roomStatus.suspended)),
            10 - downTime);
        players.Run(.5);

        Assert.Equal(statesBefore, ActivePlayers.Select(GameState));
        // Players who return receive all earlier events.
        Assert.All(ActivePlayers, player => Assert.InRange(EventCount(player), eventCounts[player], int.MaxValue));
        Assert.Equal([code], ActivePlayers.Select(player => Ask(player, room => room.ID)).Distinct());
        Assert.True(Ask(0, room => room.isHost));
        Assert.DoesNotContain(ActivePlayers, player => Sees(player, "Taking you back to your room"));
    }

    int EventCount(int player) => Ask(player, room => room.roomEvents.Count);

    /// <summary>The current day, and the seat, role and fate of each player, as this player's app has them.</summary>
    string GameState(int player) => Ask(player, room => string.Join(' ', room.d_playerInfos.Values
        .Select(info => $"{info.uid} {info.pid} {info.job} {info.is_dead}")
        .Prepend($"{room.roomStatus.day}")));
}
