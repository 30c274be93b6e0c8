using Frolix.Room;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Room;

/// <summary>
/// A werewolf game without screens.
/// Player "a" is the host, and has seat 1 and the first role. The others follow in this order.
/// </summary>
sealed class WolfTable : IDisposable
{
    const double Frame = 0.1;

    readonly Table table = new();
    readonly Seat[] seats;

    public WolfTable(string roles, Action<Settings>? choose = null)
    {
        var jobs = roles.Split(' ').Select(Enum.Parse<JobID>).ToArray();
        var names = PlayerNames(jobs.Length);
        seats = table.OpenRoom(GameID.wolf, names[1..]);
        seats[0].Do(room =>
        {
            ChooseRoles(room.settings, jobs);
            room.settings.action_time = 20_000;
            room.settings.speak_time = 10_000;
            choose?.Invoke(room.settings);
            room.UploadSettings(room.settings);
            room.StartGame(names.Index().ToDictionary(player => player.Item, player => player.Index + 1));
        });
        Run();

        Do("a", PlayerActionID.assign_seat_done);
        Run();

        var cards = Room.roomStatus.jobs!.ToList();
        foreach (var (name, job) in names.Zip(jobs))
        {
            Do(name, PlayerActionID.choose_card, number: cards.IndexOf(job));
            cards[cards.IndexOf(job)] = JobID.none;
        }
        Run();

        Do("a", PlayerActionID.assign_card_done);
        Run();
        Assert.Equal(jobs, Room.d_playerInfos.Values.OrderBy(info => info.pid).Select(info => info.job));
    }

    /// <summary>The host's room.</summary>
    public WolfRoom Room => seats.First(seat => seat.Room.isHost && !seat.Room.HasLeft()).Room;

    public StateID State => Room.roomStatus.state;

    public string Dead => string.Concat(Room.roomStatus.dead_sequence);

    public static string[] PlayerNames(int count) => [.. "abcdefghijklmnopqr"[..count].Select(name => $"{name}")];

    public static void ChooseRoles(Settings settings, JobID[] roles)
    {
        settings.wolves = roles.Count(Helper.IsWolf);
        settings.peasants = roles.Count(role => role == JobID.peasant);
        settings.selected_wolfs = [.. roles.Where(role => Helper.IsWolf(role) && role != JobID.wolf)];
        settings.selected_gods = [.. roles.Where(role => role != JobID.peasant && !Helper.IsWolf(role))];
    }

    public void Dispose() => table.Dispose();

    public Seat Seat(string name) => seats.Single(seat => seat.UID == name);

    public PlayerInfo Info(string name) => Room.PlayerInfo(name);

    public string[] TargetsOf(EventID id) =>
        [.. Room.roomEvents.Where(roomEvent => roomEvent.id == id).Select(roomEvent => roomEvent.target ?? "")];

    public void Run(double seconds = 5 * Frame) => table.Run(seconds, Frame);

    public void Do(string player, PlayerActionID id, string? target = null, bool confirmed = true, int number = 0) =>
        Seat(player).Do(room => room.SetSelfPlayerAction(new PlayerAction
        {
            id = id,
            target = target,
            confirmed = confirmed,
            param_int = number,
        }));

    /// <summary>All of these players do the same. For example, players "ab" with target "c" both choose c.</summary>
    public void DoAll(string players, PlayerActionID id, string? target = null)
    {
        foreach (var player in players)
            Do($"{player}", id, target);
        Run();
    }

    /// <summary>Runs the game until this state begins. Players who don't act in the meantime miss their turns.</summary>
    public void RunUntil(StateID state, int pid = -2)
    {
        for (var i = 0; i < 20_000; i++)
        {
            if (State == state && !Room.roomStatus.state_ended && (pid == -2 || Room.roomStatus.pid == pid))
            {
                // Actions count only after the players have received the new state.
                Run();
                return;
            }
            if (State == StateID.day_end && i > 0 && state != StateID.day_end)
                Do(Room.self_uid, PlayerActionID.next_night);
            Run(Frame);
        }
        Assert.Fail($"{state} never comes; it is {State}");
    }

    /// <summary>Runs the game until the current state ends.</summary>
    public void RunToStateEnd()
    {
        for (var i = 0; i < 20_000 && !Room.roomStatus.state_ended; i++)
            Run(Frame);
        Assert.True(Room.roomStatus.state_ended);
    }
}
