using Frolix.Framework;
using Frolix.Room;
using Frolix.Wire;

namespace Frolix.Tests.Room;

public class RecordTests
{
    /// <summary>Stored games and the apps of other players use these numbers.</summary>
    [Theory]
    [InlineData(Wolf.StateID.rummi_end, 64)]
    [InlineData(Wolf.StateID.choose_seat, 36)]
    [InlineData(Wolf.StateID.mastermind_playing, 60)]
    [InlineData(Wolf.EventID.cupid_kill, 73)]
    [InlineData(Wolf.EventID.sheriff_enter_start, 75)]
    [InlineData(Wolf.EventID.rummi_out_of_cards, 111)]
    [InlineData(Wolf.PlayerActionID.spy_choose_card, 53)]
    [InlineData(Wolf.PlayerActionID.rummi_submit, 74)]
    [InlineData(Wolf.JobID.spy_white, 20)]
    [InlineData(Wolf.StatusID.rummi_end, 11)]
    public void Enumerations_keep_their_numbers(object value, int number) => Assert.Equal(number, (int)value);

    [Fact]
    public void Only_values_that_differ_from_a_new_record_are_sent()
    {
        object[] records =
        [
            new Wolf.Settings(), new Wolf.RoomStatus(), new Wolf.Player(),
            new Wolf.PlayerInfo(), new Wolf.PlayerAction(), new RummiBoardData(),
        ];
        Assert.All(records, record => Assert.Empty(Assert.IsType<WireMap>(Json.ToWire(record))));

        Assert.Equal(
            """{"id":"day_vote","target":"","next":[{"id":"cupid_link"}]}""",
            Compact(new Wolf.PlayerAction
            {
                id = Wolf.PlayerActionID.day_vote,
                target = "",
                next = [new() { id = Wolf.PlayerActionID.cupid_link }],
            }));

        Assert.Equal(
            """{"status":"playing","state_end_str":"1700000000000","answers":[{"type":2}],"draw_phone_topics":{"3":["a"]}}""",
            Compact(new Wolf.RoomStatus
            {
                status = Wolf.StatusID.playing,
                state_end = 1_700_000_000_000,
                answers = [new() { type = Wolf.DrawResult_Type.TIMEOUT }],
                draw_phone_topics = { [3] = ["a"] },
            }));
    }

    /// <summary>Empty lists usually aren't sent, but an empty hand means that the player has won.</summary>
    [Fact]
    public void An_empty_hand_and_an_empty_pile_are_sent()
    {
        using var table = new Table();
        var (a, b) = table.OpenRoom(Wolf.GameID.rummi, "b") is [var one, var two] ? (one, two) : default;
        a.Do(room =>
        {
            room.roomStatus.rummiBoard_current = new();
            room.roomStatus.rummiPile = [];
            room.UploadRoomStatus(room.roomStatus);
        });
        b.Do(room => room.SetSelfPlayerAction(new Wolf.PlayerAction
        {
            id = Wolf.PlayerActionID.rummi_update,
            rummi_board = new(), rummi_hand = [],
        }));
        table.Run();

        Assert.Empty(b.Room.roomStatus.rummiPile!);
        Assert.Empty(a.Room.PlayerAction("b")!.rummi_hand!);
        Assert.Null(a.Room.PlayerAction("a")?.rummi_hand);
    }

    /// <summary>The next host must be able to start a game with any settings of the former host.</summary>
    [Theory]
    [InlineData(int.MinValue)]
    [InlineData(int.MaxValue)]
    [InlineData(1_000_000)]
    public void No_number_from_a_host_freezes_others(int number)
    {
        Wolf.GameID[] games =
        [
            Wolf.GameID.wolf, Wolf.GameID.wolf_simple, Wolf.GameID.spy,
            Wolf.GameID.draw, Wolf.GameID.draw_phone, Wolf.GameID.mastermind, Wolf.GameID.rummi,
        ];
        foreach (var game in games)
        {
            using var table = new Table();
            var seats = table.OpenRoom(game, "b", "c");
            seats[0].Do(room =>
            {
                foreach (var record in new Wolf.Entity[] { room.settings, room.roomStatus })
                    foreach (var field in record.GetType().GetFields().Where(field => field.FieldType == typeof(int)))
                        field.SetValue(record, number);
                room.UploadSettings(room.settings);

                room.roomStatus.status = Wolf.StatusID.setting;
                room.UploadRoomStatus(room.roomStatus);
                room.TransferHost("b");
            });
            table.Run(1);

            seats[1].Do(room =>
            {
                Assert.True(room.isHost);
                var s = room.settings;
                var status = room.roomStatus;
                int[] counts = [s.wolves, s.gods, s.peasants, s.civs, s.spies, s.whites, s.rounds, status.totalPlayers, status.totalTurns];
                Assert.All(counts, count => Assert.InRange(count, 0, 100));
                room.StartGame();
                Assert.InRange(status.turn, -1, int.MaxValue - 1);
            });
            table.Run(1);
        }
    }

    static string Compact(object record) => Json.Write(record, ContractResolver.Compact);
}
