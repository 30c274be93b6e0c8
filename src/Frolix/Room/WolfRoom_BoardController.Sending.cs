using System.Text;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>Makes sure that drawings reach the server even if the connection is lost in the meantime.</summary>
partial class WolfRoom_BoardController
{
    /// <summary>Seconds for which the steps of a closed board wait for a connection.</summary>
    const double UnsentTimeout = 300;

    bool IsInRoom(string id) => id.Length > 0 && room.ID == id && room.connected && !room.HasLeft();

    /// <summary>
    /// Sends new steps immediately.
    /// They wait while there is no connection, or while earlier steps are being downloaded.
    /// </summary>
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

    /// <summary>Uploads all steps of a closed board that the server doesn't have yet.</summary>
    /// <param name="usedConnection">
    /// The connection through which all steps were sent; null if some steps were never sent.
    /// </param>
    async Task UploadMissingBuckets(string boardRoom, string board, List<byte[]> ownBuckets, RoomConnection? usedConnection)
    {
        for (var start = Clocks.RealTime; Clocks.RealTime - start < UnsentTimeout; await Clocks.Delay(bucketInterval))
        {
            if (!IsInRoom(boardRoom) || await room.GetAvailableBuckets() is not { } boards)
                continue;
            var currentConnection = room.socket.Manager;
            if (usedConnection == currentConnection)
                return; // messages stay in order, so everything that was sent before this request has arrived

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
