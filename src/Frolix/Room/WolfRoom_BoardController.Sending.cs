using System.Text;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>What is drawn reaches the server even when the line breaks in between.</summary>
partial class WolfRoom_BoardController
{
    /// <summary>Seconds for which the strokes of a board that was left wait for the line.</summary>
    const double UnsentTimeout = 300;

    bool IsInRoom(string id) => id.Length > 0 && room.ID == id && room.connected && !room.HasLeft();

    /// <summary>Sends at once what is new. Strokes wait while the line is dead, and until the board has caught up.</summary>
    public override void SendBucket()
    {
        if (currentBucket.Count == 0 || isCatchingUp)
            return;
        if (!IsInRoom(roomID) || connection != room.socket.Manager)
            return;

        foreach (var bucket in Pack(currentBucket))
        {
            room.UploadPlayerBucket(boardID, bucket);
            sharedBuckets.Add((bucket, true));
            seenBuckets.Add(TextOf(bucket.AsSpan(4)));
        }
        currentBucket.Clear();
    }

    void UploadAgain(IEnumerable<(byte[] Bucket, bool IsOwn)> lost)
    {
        foreach (var (bucket, isOwn) in lost)
            if (isOwn)
                room.UploadPlayerBucket(boardID, bucket);
    }

    /// <summary>Sees to it that the server has all of a board that is no longer shown.</summary>
    /// <param name="usedConnection">The line that took all of it; null when some never left.</param>
    async Task UploadMissingBuckets(string boardRoom, string board, List<byte[]> ownBuckets, RoomConnection? usedConnection)
    {
        for (var start = Clocks.RealTime; Clocks.RealTime - start < UnsentTimeout; await Clocks.Delay(bucketInterval))
        {
            if (!IsInRoom(boardRoom) || await room.GetAvailableBuckets() is not { } boards)
                continue;
            var currentConnection = room.socket.Manager;
            if (usedConnection == currentConnection)
                return; // a line keeps the order: what went before the question has arrived

            var response = boards.Contains(board)
                ? await room.DownloadPlayerBucket(board, true, true)
                : new() { dynamic = new List<byte[]>() };
            if (response is not { failed: false, dynamic: List<byte[]> blocks }
                || !IsInRoom(boardRoom)
                || currentConnection != room.socket.Manager)
            {
                continue;
            }

            var stored = blocks.Select(block => TextOf(block)).ToHashSet();
            foreach (var bucket in ownBuckets.Where(bucket => !stored.Contains(TextOf(bucket.AsSpan(4)))))
                room.UploadPlayerBucket(board, bucket);
            usedConnection = currentConnection;
        }
    }

    static string TextOf(ReadOnlySpan<byte> block) => Encoding.Latin1.GetString(block);
}
