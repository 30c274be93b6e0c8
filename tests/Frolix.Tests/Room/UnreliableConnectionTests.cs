using Frolix.Devtools;
using Frolix.Framework;
using Frolix.Games.Mastermind;
using Frolix.Room;
using Frolix.Server;

namespace Frolix.Tests.Room;

/// <summary>
/// Four players play one game after another, while their connections are slow, get lost and return at any time.
/// </summary>
public class UnreliableConnectionTests
{
    const int RunCount = 60, RoundsPerRun = 25;

    [Fact]
    public void After_any_disconnections_all_players_agree_and_finish_a_game()
    {
        for (var seed = 0; seed < RunCount; seed++)
            RunRounds(seed);
    }

    static void RunRounds(int seed)
    {
        var random = new Random(seed);
        using var room = new UnreliableRoom(random);
        for (var round = 0; round < RoundsPerRun; round++)
        {
            for (var i = random.Next(200); i >= 0; i--)
                room.RunRandomStep();
            room.ReconnectAll();
            AssertAgreed(seed, room.Seats);
        }
        Assert.True(room.PlayOneMore(), $"seed {seed}: no game is finished any more");
        AssertAgreed(seed, room.Seats);
        Assert.All(room.Seats, seat => Assert.True(seat.Room.selfPlayerInfo.won));
    }

    static void AssertAgreed(int seed, Seat[] seats)
    {
        // A player who was absent when a game began can't return before it has ended.
        seats = [.. seats.Where(UnreliableRoom.IsInRoom)];
        (string What, Func<WolfRoom, object> Read)[] records =
        [
            ("status", room => room.roomStatus),
            ("settings", room => room.settings),
            ("players", room => room.d_players.Values),
            ("seats", room => room.d_playerInfos.Values),
            ("moves", room => room.d_playerActions.Values
                .Where(action => action.id != Wolf.PlayerActionID.none)
                .OrderBy(action => action.uid)
                .ToArray()),
        ];

        foreach (var (what, read) in records)
        {
            var versions = seats.Select(seat => Json.Write(read(seat.Room))).Distinct().ToArray();
            if (versions.Length > 1)
                Assert.Fail($"seed {seed}: different {what}\n{string.Join('\n', versions)}");
        }

        var hosts = seats.Where(seat => seat.Room.isHost).Select(seat => seat.UID).ToArray();
        Assert.True(seats.Length == 0 || hosts.Length == 1, $"seed {seed}: {string.Join(", ", hosts)} are hosts");
    }

    sealed class UnreliableRoom : IDisposable
    {
        readonly Random random;
        readonly Table table = new();
        readonly string id;
        readonly Dictionary<Seat, Task<Wolf.Response>> joining = [];

        public UnreliableRoom(Random random)
        {
            this.random = random;
            Seats = table.OpenRoom(Wolf.GameID.mastermind, "b", "c", "d");
            Array.ForEach(Seats, seat => seat.IsSlow = true);
            id = Seats[0].Room.ID;
        }

        public Seat[] Seats { get; }

        public void Dispose() => table.Dispose();

        public void RunRandomStep()
        {
            Step(random.Next(12), () => random.Next(4), _ => random.Next(4) > 0);
            foreach (var seat in Seats)
            {
                if (random.Next(30) == 0)
                    Play(seat, minPlayers: 2);
                if (random.Next(400) == 0 && seat.Connection!.IsConnected)
                    MemoryNetwork.Break(seat.Connection);
                if (random.Next(800) == 0)
                    seat.Do(room => room.Leave());
                if (random.Next(120) == 0)
                    ComeBack(seat);
                if (random.Next(200) == 0 && seat.Room.isHost)
                    seat.Do(room => room.TransferHost(Seats[random.Next(4)].UID));
                if (random.Next(60) == 0 && IsInRoom(seat) && seat.Room.roomStatus.status == Wolf.StatusID.waiting)
                    _ = seat.Do(room => room.DisconnectionCheck(new()));
                if (random.Next(60) == 0 && seat.Room.isHost && seat.Room.roomStatus.state == Wolf.StateID.mastermind_playing)
                    seat.Do(room => new GameDirector(room).Enter(Wolf.StateID.mastermind_playing));
            }
        }

        /// <summary>Restores all connections, and brings all players back into the room. No player acts meanwhile.</summary>
        public void ReconnectAll()
        {
            Array.ForEach(Seats, ComeBack);
            for (var left = 60; left > 0; left = joining.Values.All(join => join.IsCompleted) ? left - 1 : 60)
                Step();
        }

        /// <summary>Restores all connections, and plays a game with all players.</summary>
        public bool PlayOneMore()
        {
            var lastGame = int.MaxValue;
            for (var i = 0; i < 200; i++)
            {
                for (var frame = 0; frame < 30; frame++)
                    Step();
                Array.ForEach(Seats, ComeBack);

                if (lastGame == int.MaxValue && Seats.All(IsInRoom))
                    lastGame = Seats[0].Room.roomStatus.round;
                if (Seats.All(HasPlayed))
                    return true;

                foreach (var seat in Seats)
                    Play(seat, minPlayers: 4);
            }
            return false;

            bool HasPlayed(Seat seat) =>
                IsInRoom(seat)
                && seat.Room.roomStatus.status == Wolf.StatusID.mastermind_end
                && seat.Room.roomStatus.round > lastGame;
        }

        void Step() => Step(int.MaxValue, () => int.MaxValue, _ => true);

        /// <param name="deliveries">How many messages pass through the server.</param>
        /// <param name="arrivals">Returns how many of these messages reach a player. Called for each player.</param>
        void Step(int deliveries, Func<int> arrivals, Func<Seat, bool> steps)
        {
            table.Time.Advance(1 / 60.0);
            while (deliveries-- > 0 && table.Network.DeliverNext())
            {
            }
            Array.ForEach(Seats, seat => seat.Receive(arrivals()));
            foreach (var seat in Seats.Where(steps))
                seat.Platform.RunFrame();
        }

        public static bool IsInRoom(Seat seat) => seat.Room.connected && !seat.Room.HasLeft();

        void ComeBack(Seat seat)
        {
            if (!IsInRoom(seat) && joining.GetValueOrDefault(seat) is null or { IsCompleted: true })
                joining[seat] = seat.Do(room => room.JoinGame(Wolf.GameID.mastermind, id));
        }

        /// <summary>
        /// Does the next thing that a player would do on the screens.
        /// In the game, that is one wrong guess and then the code.
        /// </summary>
        static void Play(Seat seat, int minPlayers)
        {
            if (!IsInRoom(seat))
                return;
            seat.Do(room =>
            {
                var status = room.roomStatus.status;
                if (status == Wolf.StatusID.waiting && !room.selfPlayer.ready)
                {
                    room.selfPlayer.ready = true;
                    room.UploadPlayer(room.selfPlayer);
                }

                if (status == Wolf.StatusID.playing && !new MMRules(room).Mastermind_HasFinished(seat.UID))
                {
                    room.SetSelfPlayerAction(new Wolf.PlayerAction
                    {
                        id = Wolf.PlayerActionID.mastermind_submit,
                        target = room.selfPlayerInfo.deck.Count == 0 ? "0,1,2,3" : new MMRules(room).CurrentTopic(),
                        param_int = room.selfPlayerInfo.deck.Count,
                    });
                }

                if (!room.isHost)
                    return;
                if (status == Wolf.StatusID.mastermind_end)
                    room.RestartGame();
                else if (status == Wolf.StatusID.waiting && AreReady(room, minPlayers))
                    room.ToSettings();
                else if (status == Wolf.StatusID.setting)
                    room.StartGame();
            });
        }

        static bool AreReady(WolfRoom room, int minPlayers) =>
            room.d_players.Count >= minPlayers && room.d_players.Values.All(player => player.ready);
    }
}
