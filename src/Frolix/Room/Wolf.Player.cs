namespace Frolix.Room;

partial class Wolf
{
    /// <summary>One for each device in the room; written by that device, but for what the server and the host mark.</summary>
    public sealed class Player : OwnedEntity
    {
        public string name = "";

        /// <summary>The connection dropped; the server marks it.</summary>
        public bool disconnected;

        /// <summary>0 is the built-in icon of <see cref="profile_icon"/>, 1 the player's own picture.</summary>
        public int profile_type;

        public string? profile_icon;

        /// <summary>Which of the own pictures the others can fetch; it changes with every new one.</summary>
        public string? photo;

        public bool ready;

        /// <summary>Takes no part in the current game.</summary>
        public bool left;

        /// <summary>In a voice room: the game room the member is in, where that is (a <see cref="ServerAddress"/>), and its game.</summary>
        public string? game_room, game_room_at;
        public GameID game;
        public string? room;

        /// <summary>In a voice room: what the member proves in its call, so that nobody else there can pass for them.</summary>
        public string? certificate;

        /// <summary>Is in the voice room that the game room names.</summary>
        public bool remote;

        /// <summary>The voice room that the player is in, and where that is.</summary>
        public string? remote_room, remote_room_at;

        /// <summary>The player's own pause. It counts only in the day and round in which it was made; times on the game clock.</summary>
        public bool paused;
        public double pause_start;
        public long pause_time;
        public int pause_day, pause_round;

        /// <summary>
        /// Werewolf: when the last turn began in which this device has told people
        /// to open their eyes; a <see cref="RoomStatus.state_start_str"/>.
        /// </summary>
        public string? called;

        /// <summary>The same for when it has said the last word of that.</summary>
        public string? told;

        internal override void CorrectValues()
        {
            name = ToSingleLine(name, MaxNameLength);
            profile_icon = Truncate(profile_icon, MaxNameLength);
            game_room = Truncate(game_room, MaxCodeLength);
            room = Truncate(room, MaxCodeLength);
            game_room_at = Truncate(game_room_at, MaxAddressLength);
            remote_room = Truncate(remote_room, MaxCodeLength);
            remote_room_at = Truncate(remote_room_at, MaxAddressLength);
            certificate = Truncate(certificate, MaxNameLength);
            photo = Truncate(photo, MaxNameLength);
            called = Truncate(called, MaxNameLength);
            told = Truncate(told, MaxNameLength);

            pause_start = Math.Clamp(pause_start, 0, MaxTimestamp);
            pause_time = Math.Clamp(pause_time, 0, MaxTimestamp);
        }
    }

    /// <summary>One for each seat of a running game; written by the host.</summary>
    public sealed class PlayerInfo : OwnedEntity
    {
        /// <summary>The seat of a record that stands for a player without one; never sent.</summary>
        public const int Placeholder = -99;

        public bool is_dead;
        public JobID job;

        /// <summary>Powers that work once: the first and, for the witch, the second.</summary>
        public bool used_1, used_2;

        /// <summary>Whom the role acts on from night to night.</summary>
        public string? other;

        /// <summary>The role everybody may see.</summary>
        public JobID reveal = JobID.none;

        /// <summary>What the player died of.</summary>
        public RoomEvent? trigger;

        /// <summary>The seat, from 1.</summary>
        public int pid;

        public bool last_word;
        public int score, score2;
        public List<string> deck = [];
        public List<int> score_delta = [];
        public long finish_time;
        public int steps;
        public bool won;
        public bool rummi_iceBroke;

        internal override void CorrectValues() => finish_time = Math.Clamp(finish_time, 0, MaxTimestamp);
    }

    /// <summary>What a player does now; written by that player's device.</summary>
    public sealed class PlayerAction : OwnedEntity
    {
        public PlayerActionID id;

        /// <summary>Whom or what it aims at; empty for nobody.</summary>
        public string? target;

        public int param_int;
        public bool confirmed;
        public int day, turn;

        /// <summary>The <see cref="RoomStatus.call"/> that it answers.</summary>
        public int call;

        public List<PlayerActionSub>? next;
        public string? str;
        public bool rummiPass;
        public RummiBoardData? rummi_board;
        public List<int>? rummi_hand;

        public void Clear()
        {
            id = PlayerActionID.none;
            target = "";
            param_int = 0;
            confirmed = false;
            day = 0;
            turn = 0;
            call = 0;
            next = null;
            str = null;
            rummi_board = null;
            rummi_hand = null;
        }

        internal override void CorrectValues()
        {
            target = Truncate(target, MaxMessageLength);
            str = Truncate(str, MaxMessageLength);
            if (rummi_board != null)
                rummi_hand ??= [];
        }
    }

    public sealed class PlayerActionSub : OwnedEntity
    {
        public PlayerActionID id;
        public string? target;
        public int param_int;
        public bool confirmed;
        public int day;
    }

    /// <summary>A message to everybody in the room; nobody keeps it.</summary>
    public sealed class PlayerEvent : OwnedEntity
    {
        public string msg = "";

        /// <summary>The style the sender chose.</summary>
        public int font;

        internal override void CorrectValues() => msg = Truncate(msg, MaxMessageLength);
    }
}
