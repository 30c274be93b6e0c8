using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

public class WolfAbsenceTests
{
    /// <summary>
    /// Two days with a wolf, a witch and an oracle who go home in the first night, while the others do at once what there is to do. Each turn
    /// at night lasts as long as any other, or everybody at the table would hear who they were: also where only the line is away.
    /// </summary>
    [Theory]
    [InlineData(30_000, true)]
    [InlineData(-1, true)]
    [InlineData(-1, false)]
    public void Nobody_waits_for_who_has_gone_home(int time, bool onPurpose)
    {
        using var game = new WolfTable("wolf wolf witch oracle guardian peasant peasant", settings => settings.action_time = settings.speak_time = time);
        game.Until(StateID.night_wolf);
        foreach (var player in "bcd")
            game.Seat($"{player}").Do(room =>
            {
                room.TakePart(!onPurpose && player != 'b');
                room.Leave();
            });
        while (game.Room.roomStatus.day < 3 || game.State != StateID.night_guardian)
        {
            var (status, from) = (game.Room.roomStatus, game.Room.roomStatus.state_start);
            var (least, most) = status.state switch
            {
                StateID.night_wolf => (22, 25),
                StateID.night_witch => (17, 20),
                StateID.night_oracle => (15, 18),
                // The first speaker is drawn.
                StateID.day => (0, status.pid == -1 ? 12 : status.extra_round_time > 0 ? 10 : 5),
                _ => (0, 60),
            };
            while (status.state_start == from)
            {
                foreach (var player in "aefg")
                    game.Do($"{player}", Choice(status), status.state == StateID.night_wolf ? "empty" : "");
                game.Run(.5);
            }
            Assert.InRange((status.state_start - from) / 1000.0, least - .3, most + .3);
        }
    }

    [Fact]
    public void A_witch_whose_line_blinks_keeps_her_night()
    {
        using var game = new WolfTable("wolf witch peasant peasant", settings => settings.action_time = settings.speak_time = -1);
        var id = game.Room.ID;
        game.Until(StateID.night_wolf);
        game.Seat("b").Do(room => room.Leave());
        game.Do("a", PlayerActionID.wolf_vote, "c");
        game.Until(StateID.night_witch);
        game.Run(10);
        game.Seat("b").Do(room => room.JoinGame(GameID.wolf, id));
        game.Run(40);
        Assert.False(game.Room.roomStatus.state_ended);
        game.All("b", PlayerActionID.witch_heal, "c");
        Assert.Equal("c", game.Room.RoomEventTarget(EventID.witch_heal, -1));
    }

    static PlayerActionID Choice(RoomStatus status) => status.state switch
    {
        StateID.night_wolf => PlayerActionID.wolf_vote,
        StateID.night_guardian => PlayerActionID.guardian_skip,
        StateID.day => status.pid == -1 ? PlayerActionID.day_vote : PlayerActionID.day_speak_confirm,
        StateID.day_end => PlayerActionID.next_night,
        _ => PlayerActionID.none,
    };
}
