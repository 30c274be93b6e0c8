namespace Frolix.Room;

partial class Wolf
{
    /// <summary>
    /// The record of a player in the room.
    /// The player's device writes it, except for the marks that the server and the host set.
    /// </summary>
    public sealed class Player : OwnedEntity
    {
        public string name = "";

        /// <summary>Whether the connection is lost. The server sets this mark.</summary>
        public bool disconnected;

        /// <summary>0 for the built-in icon in <see cref="profile_icon"/>, 1 for the player's photo.</summary>
        public int profile_type;

        public string? profile_icon;

        /// <summary>Identifies the photo that others can download. Changes with every new photo.</summary>
        public string? photo;

        public bool ready;

        /// <summary>Whether the player takes no part in the current game.</summary>
        public bool left;

        /// <summary>In a voice room: the member's game room, and its <see cref="ServerAddress"/>.</summary>
        public string? game_room, game_room_at;
        public GameID game;
        public string? room;

        /// <summary>
        /// In a voice room: identifies the member in the call, so that no other member can pretend to be them.
        /// </summary>
        public string? certificate;

        /// <summary>Whether the player is in the voice room that belongs to the game room.</summary>
        public bool remote;

        /// <summary>
        /// The player's pause, in milliseconds on the game clock.
        /// It counts only in the day and round in which it was made.
        /// </summary>
        public bool paused;
        public double pause_start;
        public long pause_time;
        public int pause_day, pause_round;

        /// <summary>
        /// Werewolf: the last turn in which the player's device began to tell people to open their eyes,
        /// as a <see cref="RoomStatus.state_start_str"/>.
        /// </summary>
        public string? called;

        /// <summary>Werewolf: the last turn in which the player's device finished telling people to open their eyes.</summary>
        public string? told;

        internal override void CorrectValues()
        {
            name = ToSingleLine(name, MaxNameLength);
            profile_icon = Truncate(profile_icon, MaxNameLength);
            game_room = Truncate(game_room, MaxCodeLength);
            room = Truncate(room, MaxCodeLength);
            game_room_at = Truncate(game_room_at, MaxAddressLength);
            certificate = Truncate(certificate, MaxNameLength);
            photo = Truncate(photo, MaxNameLength);
            called = Truncate(called, MaxNameLength);
            told = Truncate(told, MaxNameLength);

            pause_start = Math.Clamp(pause_start, 0, MaxTimestamp);
            pause_time = Math.Clamp(pause_time, 0, MaxTimestamp);
        }
    }

    /// <summary>A player's seat and role in a running game. Written by the host.</summary>
    public sealed class PlayerInfo : OwnedEntity
    {
        /// <summary>The seat in a temporary record for a player without a seat. Never sent.</summary>
        public const int Placeholder = -99;

        public bool is_dead;
        public JobID job;

        /// <summary>
        /// Whether powers that work only once have been used: the first one and, for the witch, the second one.
        /// </summary>
        public bool used_1, used_2;

        /// <summary>The player whom the role has chosen, for example the guardian's last choice.</summary>
        public string? other;

        /// <summary>The role that everybody can see.</summary>
        public JobID reveal = JobID.none;

        /// <summary>The event that caused the player's death.</summary>
        public RoomEvent? trigger;

        /// <summary>The seat, counted from 1.</summary>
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

    /// <summary>A player's current action. Written by the player's device.</summary>
    public sealed class PlayerAction : OwnedEntity
    {
        public PlayerActionID id;

        /// <summary>The target, for example a player's uid. Empty for no target.</summary>
        public string? target;

        public int param_int;
        public bool confirmed;
        public int day, turn;

        /// <summary>The <see cref="RoomStatus.call"/> to which the action belongs.</summary>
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

    /// <summary>A message to everybody in the room. It isn't stored.</summary>
    public sealed class PlayerEvent : OwnedEntity
    {
        public string msg = "";

        /// <summary>The text style that the sender has chosen.</summary>
        public int font;

        internal override void CorrectValues() => msg = Truncate(msg, MaxMessageLength);
    }
}
