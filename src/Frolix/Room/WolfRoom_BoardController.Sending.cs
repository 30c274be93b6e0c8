using System.Text;
using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>What is drawn reaches the server even when the line breaks in between.</summary>
partial class WolfRoom_BoardController
{
    /// <summary>Seconds for which the strokes of a board that was left wait for the line.</summary>
    const double Patience = 300;

    bool IsIn(string id) => id.Length > 0 && room.ID == id && room.connected && !room.HasLeft();

    /// <summary>Sends at once what is new. Strokes wait while the line is dead, and until the board has caught up.</summary>
    public override void SendBucket()
    {
        if (currentBucket.Count == 0 || catchingUp)
            return;
        if (!IsIn(roomID) || line != room.socket.Manager)
            return;

        foreach (var bucket in Pack(currentBucket))
        {
            room.UploadPlayerBucket(boardID, bucket);
            live.Add((bucket, true));
            known.Add(Sign(bucket.AsSpan(4)));
        }
        currentBucket.Clear();
    }

    void SendAgain(IEnumerable<(byte[] Bucket, bool IsOwn)> lost)
    {
        foreach (var (bucket, isOwn) in lost)
            if (isOwn)
                room.UploadPlayerBucket(boardID, bucket);
    }

    /// <summary>Sees to it that the server has all of a board that is no longer shown.</summary>
    /// <param name="sentBy">The line that took all of it; null when some never left.</param>
    async Task Settle(string inRoom, string board, List<byte[]> own, RoomConnection? sentBy)
    {
        for (var start = Clocks.RealTime; Clocks.RealTime - start < Patience; await Clocks.Delay(bucketInterval))
        {
            if (!IsIn(inRoom) || await room.GetAvailableBuckets() is not { } boards)
                continue;
            var current = room.socket.Manager;
            if (sentBy == current)
                return; // a line keeps the order: what went before the question has arrived

            var response = boards.Contains(board)
                ? await room.DownloadPlayerBucket(board, true, true)
                : new() { dynamic = new List<byte[]>() };
            if (response is not { failed: false, dynamic: List<byte[]> blocks }
                || !IsIn(inRoom)
                || current != room.socket.Manager)
            {
                continue;
            }

            var stored = blocks.Select(block => Sign(block)).ToHashSet();
            foreach (var bucket in own.Where(bucket => !stored.Contains(Sign(bucket.AsSpan(4)))))
                room.UploadPlayerBucket(board, bucket);
            sentBy = current;
        }
    }

    static string Sign(ReadOnlySpan<byte> block) => Encoding.Latin1.GetString(block);
}
