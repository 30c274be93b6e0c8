using System.Text.Json.Serialization;
using SkiaSharp;

namespace Frolix.Room;

public static partial class Wolf
{
    /// <summary>An entry in the list of stored games.</summary>
    public sealed class WolfHistoryEntry
    {
        public string id = "";
        public string name = "";
        public GameID game = GameID.none;

        /// <summary>The time at which the game was stored, as a file time.</summary>
        public long time;
    }

    /// <summary>A complete finished game, which can be viewed without a network.</summary>
    public sealed class WolfHistoryEntry_Data
    {
        public string id = "";
        public string name = "";
        public GameID game = GameID.none;
        public long time;

        // By uid.
        public Dictionary<string, WolfHistoryEntry_PlayerProfile> d_profilePics = [];
        public Dictionary<string, Player> d_players = [];

        public RoomStatus? roomStatus;
        public List<RoomEvent> roomEvents = [];
        public Dictionary<string, PlayerInfo> d_playerInfos = [];
        public Settings? settings;

        /// <summary>A player's name and picture; empty for an unknown player.</summary>
        public WolfHistoryEntry_PlayerProfile PlayerProfile(string uid) => d_profilePics.GetValueOrDefault(uid) ?? new();

        /// <summary>The player in this seat; empty if there is none.</summary>
        public string UID(int pid) => d_playerInfos.FirstOrDefault(info => info.Value.pid == pid).Key ?? "";
    }

    /// <summary>A player's name and picture at the end of a game.</summary>
    public sealed class WolfHistoryEntry_PlayerProfile
    {
        public string? uid, name;

        /// <summary>1 if <see cref="texture"/> contains a photo.</summary>
        public int profile_type;

        public string? profile_icon;

        /// <summary>The photo as WebP.</summary>
        public byte[]? texture;

        /// <summary>The decoded photo; null until the game is opened.</summary>
        [JsonIgnore]
        public SKImage? texture2D;
    }
}
