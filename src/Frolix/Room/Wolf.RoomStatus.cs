using System.Globalization;

namespace Frolix.Room;

partial class Wolf
{
    /// <summary>An entry of the room's log; written by the host.</summary>
    public sealed class RoomEvent : Entity
    {
        public EventID id;
        public string? target;
        public int param_int;

        /// <summary>What followed from it.</summary>
        public RoomEvent? next;

        public int day, round, turn;
        public string? str;
    }

    /// <summary>How one word of draw-and-guess ended.</summary>
    public sealed class DrawResult_Data
    {
        public DrawResult_Type type;
        public int round, day, turn;

        /// <summary>Who drew and who guessed it, when somebody did.</summary>
        public string? uid, target;

        public string? answer;

        /// <summary>The key of the drawing.</summary>
        public string? id;
    }

    /// <summary>What every version can read of a <see cref="RoomStatus"/>, whatever values a later one writes there.</summary>
    public sealed class RoomVersion : Entity
    {
        public int version;
    }

    /// <summary>
    /// The room's phase and everything that a running game is at, so that another device can go on as host. Times are on the
    /// game clock, in milliseconds; the long ones travel as text because not every reader keeps all digits of a number.
    /// </summary>
    public sealed class RoomStatus : Entity
    {
        public StatusID status;
        public bool suspendable;

        /// <summary>Counters; each game gives them its meaning.</summary>
        public int day, round, turn;

        /// <summary>Counts how often the players were asked for new actions. What answers an earlier call is void.</summary>
        public int call;

        public StateID state;

        /// <summary>The version of the rules that the room was made with.</summary>
        public int version;

        /// <summary>The state has done its work, and the next one is due at <see cref="next_state_start"/>.</summary>
        public bool state_ended;

        public int extra_round_time;
        public string state_start_str = "0", state_end_str = "-1", state_step_str = "0";

        /// <summary>What led to the state.</summary>
        public RoomEvent? trigger;

        /// <summary>
        /// Whose device runs the rules, and whose started the game. In werewolf that is the one on which the story was tried
        /// out; where somebody moderates, it is that player, from the lobby on.
        /// </summary>
        public string? host, main_host;

        /// <summary>The volumes of music and voice at which it was tried out, from 0 to 1.</summary>
        public float telling_bgm = 1, telling_se = 1;

        /// <summary>What the state is about.</summary>
        public int pid;
        public string? target;

        public bool selectedMC;
        public List<StateID> gameLoop = [];
        public int i_gameLoop;
        public bool next_state_loop;
        public StateID next_state;
        public string? next_target;
        public int next_pid;
        public bool next_state_clear_actions, next_state_check_win;
        public string next_state_start_str = "0";
        public int next_state_extra_delay;

        /// <summary>Nobody could take over as host, so the room's clock stands still; the server writes it, on its own clock.</summary>
        public bool suspended;
        public int suspend_time;
        public double suspend_start;

        public StateID last_state;
        public string? elder_muted, cupid_link_1, cupid_link_2, sheriff;
        public List<string> dead_sequence = [];
        public List<int>? pids;
        public List<string>? topics;
        public List<JobID>? jobs;
        public string? answering;
        public List<DrawResult_Data> answers = [];
        public Dictionary<int, List<string>> draw_phone_topics = [];
        public Dictionary<string, int> draw_phone_group_from_pid_turn = [];
        public bool watching;

        /// <summary>Who has knocked since the host last left the lobby, by uid, with the names they gave.</summary>
        public Dictionary<string, string> latecomers = [];

        public int totalTurns;
        public Big2CardType cardType;
        public List<List<string>>? cardField;
        public int cardDealer = -1;
        public int totalPlayers;
        public RummiBoardData? rummiBoard_prev, rummiBoard_current;
        public List<int>? rummiPile;
        public Dictionary<int, List<int>>? rummiHands_prev, rummiHands_current;
        public bool paused;
        public double pause_start;
        public long pause_time;
        public int pause_day, pause_round;

        public long state_start
        {
            get => ParseTime(state_start_str);
            set => state_start_str = FormatTime(value);
        }

        /// <summary>The deadline of the state; 0 or less when none is set.</summary>
        public long state_end
        {
            get => ParseTime(state_end_str);
            set => state_end_str = FormatTime(value);
        }

        /// <summary>When all screens go on within the state: eyes close or open, a draw begins, the outcome of a vote is told.</summary>
        public long state_step
        {
            get => ParseTime(state_step_str);
            set => state_step_str = FormatTime(value);
        }

        public long next_state_start
        {
            get => ParseTime(next_state_start_str);
            set => next_state_start_str = FormatTime(value);
        }

        internal override void CorrectValues()
        {
            extra_round_time = Math.Clamp(extra_round_time, 0, MaxTime);
            next_state_extra_delay = Math.Clamp(next_state_extra_delay, 0, MaxTime);

            day = ClampCount(day);
            round = ClampCount(round);
            turn = ClampCount(turn);
            call = ClampCount(call);
            suspend_time = Math.Max(0, suspend_time);
            totalTurns = Math.Clamp(totalTurns, 0, MaxPlayers);
            totalPlayers = Math.Clamp(totalPlayers, 0, MaxPlayers);

            pause_start = Math.Clamp(pause_start, 0, MaxTimestamp);
            pause_time = Math.Clamp(pause_time, 0, MaxTimestamp);
            suspend_start = Math.Clamp(suspend_start, 0, MaxTimestamp);

            latecomers = latecomers.ToDictionary(latecomer => latecomer.Key, latecomer => ToSingleLine(latecomer.Value, MaxNameLength));
            telling_bgm = Math.Clamp(telling_bgm, 0, 1);
            telling_se = Math.Clamp(telling_se, 0, 1);

            if (rummiBoard_current is { HasValidSize: false } || rummiBoard_prev is { HasValidSize: false })
            {
                rummiBoard_prev = new();
                rummiBoard_current = new();
            }
            if (rummiBoard_current != null)
                rummiPile ??= [];

            static int ClampCount(int number) => Math.Clamp(number, -1, MaxCount);
        }

        static long ParseTime(string text) =>
            long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var time)
                ? Math.Clamp(time, -1, MaxTimestamp)
                : 0;

        static string FormatTime(long time) => time.ToString(CultureInfo.InvariantCulture);
    }
}
