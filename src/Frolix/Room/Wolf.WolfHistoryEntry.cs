using System.Text.Json.Serialization;
using SkiaSharp;

namespace Frolix.Room;

public static partial class Wolf
{
    /// <summary>A finished game in the list of stored ones.</summary>
    public sealed class WolfHistoryEntry
    {
        public string id = "";
        public string name = "";
        public GameID game = GameID.none;

        /// <summary>When it was stored, as a file time.</summary>
        public long time;
    }

    /// <summary>All of a finished game, to be looked at again without a network.</summary>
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

        /// <summary>How a player looked; an empty one for a stranger.</summary>
        public WolfHistoryEntry_PlayerProfile PlayerProfile(string uid) => d_profilePics.GetValueOrDefault(uid) ?? new();

        /// <summary>Who had the seat; empty when nobody had.</summary>
        public string UID(int pid) => d_playerInfos.FirstOrDefault(info => info.Value.pid == pid).Key ?? "";
    }

    /// <summary>A player's name and picture at the end of a game.</summary>
    public sealed class WolfHistoryEntry_PlayerProfile
    {
        public string? uid, name;

        /// <summary>1 when <see cref="texture"/> holds a photo.</summary>
        public int profile_type;

        public string? profile_icon;

        /// <summary>The photo as WebP.</summary>
        public byte[]? texture;

        /// <summary>The photo, once it was opened.</summary>
        [JsonIgnore]
        public SKImage? texture2D;
    }
}
