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
}
