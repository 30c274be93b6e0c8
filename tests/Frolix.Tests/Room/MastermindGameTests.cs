using Frolix.Games.Mastermind;
using Frolix.Room;
using Frolix.Server;

namespace Frolix.Tests.Room;

public class MastermindGameTests
{
    /// <summary>One player leaves and comes back, the host's connection breaks in the middle, and the game goes on to its ranking.</summary>
    [Fact]
    public void A_game_survives_its_host()
    {
        using var table = new Table();
        var (a, b, c) = table.Open(Wolf.GameID.mastermind, "b", "c") is [var one, var two, var three] ? (one, two, three) : default;
        foreach (var seat in (Seat[])[a, b, c])
            seat.Do(room => { room.selfPlayer.ready = true; room.UploadPlayer(room.selfPlayer); });
        table.Run();
        a.Do(room => room.StartGame());
        table.Run();
        Assert.All([a, b, c], seat => Assert.Equal(Wolf.StateID.mastermind_playing, seat.Room.roomStatus.state));
        var code = new MMRules(a.Room).CurrentTopic();
        Assert.Equal(code, new MMRules(c.Room).CurrentTopic());
        var wrong = string.Join(',', code.Split(',').Reverse());

        Guess(b, wrong, 0);
        var id = c.Room.ID;
        c.Do(room => room.Leave());
        table.Run(5);
        Assert.True(b.Room.Player("c").disconnected);
        var back = table.Wait(c.Do(room => room.JoinGame(Wolf.GameID.mastermind, id)));
        Assert.False(back.failed);
        Assert.False(b.Room.Player("c").disconnected);
        Assert.Equal([wrong], c.Room.PlayerInfo("b").deck);

        // Nobody judges this guess: it is made while the host is gone.
        MemoryNetwork.Break(a.Line!);
        Guess(c, wrong, 0);
        table.Run(1);
        Assert.True(b.Room.isHost);
        Assert.Equal([wrong], b.Room.PlayerInfo("c").deck);

        Guess(c, code, 1);
        table.Run(2);
        Guess(b, code, 1);
        table.Run(2);
        Assert.Equal(Wolf.StatusID.playing, b.Room.roomStatus.status);
        Assert.False(table.Wait(a.Do(room => room.JoinGame(Wolf.GameID.mastermind, id))).failed);
        Assert.False(a.Room.isHost);
        Guess(a, code, 0);
        table.Run(1);

        Assert.All([a, b, c], seat =>
        {
            Assert.Equal(Wolf.StatusID.mastermind_end, seat.Room.roomStatus.status);
            new MMRules(seat.Room).RankingList(out var uids, out var ranks);
            Assert.Equal(["c", "b", "a"], uids);
            Assert.Equal([1, 2, 3], ranks);
        });
    }

    static void Guess(Seat seat, string colours, int number) =>
        seat.Do(room => room.SetSelfPlayerAction(new Wolf.PlayerAction { id = Wolf.PlayerActionID.mastermind_submit, target = colours, param_int = number }));
}
