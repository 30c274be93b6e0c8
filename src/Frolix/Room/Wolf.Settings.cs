namespace Frolix.Room;

partial class Wolf
{
    /// <summary>A record that is shared through the room's server.</summary>
    public abstract class Entity
    {
        /// <summary>
        /// Called after the record was read from another device. Its texts are shown and its times reckoned with, so neither may
        /// be of any length; and lists that hold nothing don't travel, even where their absence has another meaning.
        /// </summary>
        internal virtual void PutRight() { }
    }

    /// <summary>A record that belongs to one player.</summary>
    public abstract class OwnedEntity : Entity
    {
        public string uid = "";
    }

    /// <summary>What the host chose. Times are in milliseconds, -1 is unlimited.</summary>
    public sealed class Settings : Entity
    {
        public GameID game;

        /// <summary>The voice room beside this room; empty when there is none.</summary>
        public string remote = "";

        /// <summary>Where that is: a <see cref="RoomPlace"/>.</summary>
        public string remote_at = "";

        /// <summary>The most players; 0 for any number.</summary>
        public int limit;

        /// <summary>The content region whose words and timings the room uses.</summary>
        public string locale = "hk";

        public int wolves, peasants, gods;
        public List<JobID> selected_gods = [], selected_wolfs = [];
        public int speak_time = -1, action_time = -1;

        /// <summary>The wolves must kill everyone; otherwise one side is enough.</summary>
        public bool b_killAll;

        /// <summary>The app deals the cards and a player moderates.</summary>
        public bool b_simple;

        public bool b_sheriff;

        /// <summary>The players don't sit at one table.</summary>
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

        /// <summary>Fewer guesses rank first; otherwise the shorter time does.</summary>
        public bool mastermind_win_con_steps;

        public int rummi_turn_time = 60000;

        public bool b_killSide
        {
            get => !b_killAll;
            set => b_killAll = !value;
        }

        internal override void PutRight()
        {
            remote = Cut(remote, MostOfCode);
            remote_at = Cut(remote_at, MostOfPlace);
            word_spy = Line(word_spy, MostOfName);
            word_civ = Line(word_civ, MostOfName);

            speak_time = Limit(speak_time);
            action_time = Limit(action_time);
            rummi_turn_time = Limit(rummi_turn_time);
            draw_phone_topic_time = Limit(draw_phone_topic_time);
            draw_phone_draw_time = Limit(draw_phone_draw_time);
            draw_phone_start_time = Limit(draw_phone_start_time);

            limit = Count(limit);
            rounds = Count(rounds);
            rules = Count(rules);
            wolves = Count(wolves);
            gods = Count(gods);
            peasants = Count(peasants);
            civs = Count(civs);
            spies = Count(spies);
            whites = Count(whites);

            selected_gods = [.. selected_gods.Take(MostPlayers)];
            selected_wolfs = [.. selected_wolfs.Take(MostPlayers)];
            // A code has four places, and there are ten kinds of pegs.
            mastermind_total_colors = Math.Clamp(mastermind_total_colors, 4, 10);

            static int Count(int number) => Math.Clamp(number, 0, MostPlayers);

            static int Limit(int time) => Math.Clamp(time, -1, LongestTime);
        }
    }
}
