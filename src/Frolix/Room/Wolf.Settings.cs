namespace Frolix.Room;

partial class Wolf
{
    /// <summary>A record that is shared through the room's server.</summary>
    public abstract class Entity
    {
        /// <summary>
        /// Called after the record was read from another device. Limits its texts and times,
        /// which could otherwise freeze the app. Creates lists that are missing only because empty lists aren't sent.
        /// </summary>
        internal virtual void CorrectValues() { }
    }

    /// <summary>A record that belongs to one player.</summary>
    public abstract class OwnedEntity : Entity
    {
        public string uid = "";
    }

    /// <summary>The host's choices for a game. Times are in milliseconds; -1 means no limit.</summary>
    public sealed class Settings : Entity
    {
        public GameID game;

        /// <summary>The voice room that belongs to this room; empty if there is none.</summary>
        public string remote = "";

        /// <summary>The <see cref="ServerAddress"/> of the voice room.</summary>
        public string remote_at = "";

        /// <summary>The maximum number of players; 0 for no limit.</summary>
        public int limit;

        /// <summary>The content region that determines the words and timings.</summary>
        public string locale = "hk";

        public int wolves, peasants, gods;
        public List<JobID> selected_gods = [], selected_wolfs = [];
        public int speak_time = -1, action_time = -1;

        /// <summary>
        /// Whether the wolves must kill everybody. Otherwise it is enough to kill all peasants or all special roles.
        /// </summary>
        public bool b_killAll;

        /// <summary>Whether the app only deals the cards, and a player moderates.</summary>
        public bool b_simple;

        public bool b_sheriff;

        /// <summary>Whether the players are in different places.</summary>
        public bool b_wolfRemote;

        public bool b_wolfSuicide, b_preventSameNightKill, b_guardianCanSameNight, b_preventSameGuardSamePotionKill;
        public bool b_allowWitchSelfSafeAfter1st, b_hideGargoyleSeeWolf;

        public int civs, spies, whites;
        public string word_spy = "", word_civ = "";
        public bool b_white_no_first;

        public List<string> categories = [];
        public bool b_timeAttack, b_sayAnswer, b_customTime;
        public int draw_phone_topic_time = 30000, draw_phone_draw_time = 60000, draw_phone_start_time = -1;

        public int rounds = 1, rules = 1;

        public int mastermind_total_colors = 8;
        public bool mastermind_allow_repeat;

        /// <summary>Whether the player with the fewest guesses wins. Otherwise the fastest player wins.</summary>
        public bool mastermind_win_con_steps;

        public int rummi_turn_time = 60000;

        public bool b_killSide
        {
            get => !b_killAll;
            set => b_killAll = !value;
        }

        internal override void CorrectValues()
        {
            remote = Truncate(remote, MaxCodeLength);
            remote_at = Truncate(remote_at, MaxAddressLength);
            word_spy = ToSingleLine(word_spy, MaxNameLength);
            word_civ = ToSingleLine(word_civ, MaxNameLength);

            speak_time = ClampTime(speak_time);
            action_time = ClampTime(action_time);
            rummi_turn_time = ClampTime(rummi_turn_time);
            draw_phone_topic_time = ClampTime(draw_phone_topic_time);
            draw_phone_draw_time = ClampTime(draw_phone_draw_time);
            draw_phone_start_time = ClampTime(draw_phone_start_time);

            limit = ClampCount(limit);
            rounds = ClampCount(rounds);
            rules = ClampCount(rules);
            wolves = ClampCount(wolves);
            gods = ClampCount(gods);
            peasants = ClampCount(peasants);
            civs = ClampCount(civs);
            spies = ClampCount(spies);
            whites = ClampCount(whites);

            selected_gods = [.. selected_gods.Take(MaxPlayers)];
            selected_wolfs = [.. selected_wolfs.Take(MaxPlayers)];
            // A code has four positions, and there are ten kinds of pegs.
            mastermind_total_colors = Math.Clamp(mastermind_total_colors, 4, 10);

            static int ClampCount(int number) => Math.Clamp(number, 0, MaxPlayers);

            static int ClampTime(int time) => Math.Clamp(time, -1, MaxTime);
        }
    }
}
