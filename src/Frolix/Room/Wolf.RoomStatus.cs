using System.Globalization;

namespace Frolix.Room;

partial class Wolf
{
    /// <summary>An entry in the room's log. Written by the host.</summary>
    public sealed class RoomEvent : Entity
    {
        public EventID id;
        public string? target;
        public int param_int;

        /// <summary>An event that followed from this one.</summary>
        public RoomEvent? next;

        public int day, round, turn;
        public string? str;
    }

    /// <summary>The result of one word in draw-and-guess.</summary>
    public sealed class DrawResult_Data
    {
        public DrawResult_Type type;
        public int round, day, turn;

        /// <summary>The player who drew, and the player who guessed the word, if any.</summary>
        public string? uid, target;

        public string? answer;

        /// <summary>The key of the board with the drawing.</summary>
        public string? id;
    }

    /// <summary>
    /// The part of a <see cref="RoomStatus"/> that every version can read, even if a later version has written it.
    /// </summary>
    public sealed class RoomVersion : Entity
    {
        public int version;
    }

    /// <summary>
    /// The room's phase and the complete state of a running game, so that another device can continue as the host.
    /// Times are milliseconds on the game clock.
    /// Long times are sent as text, because some readers lose digits of large numbers.
    /// </summary>
    public sealed class RoomStatus : Entity
    {
        public StatusID status;
        public bool suspendable;

        /// <summary>Counters. Their meaning depends on the game.</summary>
        public int day, round, turn;

        /// <summary>
        /// Counts how often the host has requested new actions. Actions that belong to an earlier request are ignored.
        /// </summary>
        public int call;

        public StateID state;

        /// <summary>The version of the rules with which the room was created.</summary>
        public int version;

        /// <summary>Whether the state has ended. The next one begins at <see cref="next_state_start"/>.</summary>
        public bool state_ended;

        public int extra_round_time;
        public string state_start_str = "0", state_end_str = "-1", state_step_str = "0";

        /// <summary>The event that led to the state.</summary>
        public RoomEvent? trigger;

        /// <summary>
        /// The player whose device runs the rules, and the player whose device started the game.
        /// In werewolf, the second device tells the story.
        /// In moderated werewolf, its player is the moderator, who is already chosen in the lobby.
        /// </summary>
        public string? host, main_host;

        /// <summary>The volumes of music and voice that were chosen for telling the story, from 0 to 1.</summary>
        public float telling_bgm = 1, telling_se = 1;

        /// <summary>The seat, and the player or other target, that the state is about.</summary>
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

        /// <summary>
        /// Whether the room's clock is stopped because no device can be the host,
        /// for how many milliseconds it was stopped before, and since when.
        /// The server stops the clock, and the host starts it again.
        /// </summary>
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

        /// <summary>The deadline of the state; 0 or less if it has none.</summary>
        public long state_end
        {
            get => ParseTime(state_end_str);
            set => state_end_str = FormatTime(value);
        }

        /// <summary>
        /// The time at which all screens continue within the state, for example to close or open eyes,
        /// or to announce the result of a vote.
        /// </summary>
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
