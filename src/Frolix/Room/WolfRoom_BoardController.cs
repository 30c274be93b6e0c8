using System.Runtime.InteropServices;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Shares one canvas with everybody in the room.
/// Sends the steps that are drawn on it, or draws the steps of another player at the same pace, a little later.
/// The screen calls <see cref="OnUpdate"/> every frame while it shows the board.
/// </summary>
public sealed partial class WolfRoom_BoardController(WolfRoom room, IBoardCanvas canvas) : SharedBoard(canvas)
{
    /// <summary>Milliseconds. Longer pauses are shortened when a whole drawing is replayed.</summary>
    const double MaxPause = 3333;

    /// <summary>
    /// The buckets that were sent and received since the board was opened. Some may have been lost with a connection.
    /// </summary>
    readonly List<(byte[] Bucket, bool IsOwn)> sharedBuckets = [];

    /// <summary>The contents of all buckets that this canvas has received or sent, as texts.</summary>
    readonly HashSet<string> seenBuckets = [];

    /// <summary>
    /// The connection that delivered the steps on the canvas. After a reconnection, earlier steps must be downloaded.
    /// </summary>
    RoomConnection? connection;

    string roomID = "";
    double lastStepTime;
    int currentRequest;
    bool drawing, noSync, isCatchingUp;

    /// <summary>The key of the current board; empty if there is none.</summary>
    public string boardID { get; private set; } = "";

    /// <summary>Whether the earlier steps are being downloaded. The player can't draw until they have arrived.</summary>
    public bool IsCatchingUp => isCatchingUp;

    public override double ServerNow => room.ServerNow;

    protected override void OnCreate()
    {
        base.OnCreate();
        room.OnPlayerBucket += OnReceiveBucket;
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        room.OnPlayerBucket -= OnReceiveBucket;
    }

    /// <summary>
    /// Shows a board. If it isn't the current board, it stays blank until <see cref="RequestBucket"/> is called.
    /// </summary>
    /// <param name="drawing">Whether this player draws. Otherwise the canvas shows the steps of the player who does.</param>
    public void SyncBoard(string id, bool drawing)
    {
        if (id != boardID || room.ID.Length > 0 && room.ID != roomID)
            Open(id);
        else if (!drawing)
            SendBucket();
        this.drawing = drawing;
        remoteDrawable.Enabled = drawing;
        remoteDrawable.locked = !drawing || isCatchingUp;
    }

    /// <summary>Shows a finished drawing, and ignores later steps.</summary>
    public Task InitAsStatic(string id)
    {
        Close();
        noSync = true;
        SyncBoard(id, false);
        return RequestBucket(true);
    }

    public void Close()
    {
        Open("");
        drawing = false;
        remoteDrawable.Enabled = false;
        remoteDrawable.locked = true;
    }

    /// <summary>
    /// Downloads all earlier steps of the board. Also called automatically after a reconnection.
    /// The player can't draw in the meantime. If the server doesn't respond, the canvas stays unchanged.
    /// </summary>
    /// <param name="replayAll">Whether to show the whole drawing at once. Otherwise the board continues live.</param>
    public async Task RequestBucket(bool replayAll)
    {
        var id = boardID;
        var request = ++currentRequest;
        connection = room.socket.Manager;
        remoteDrawable.locked = true;
        isCatchingUp = true;

        var stored = await room.GetAvailableBuckets();
        var response = request == currentRequest && stored?.Contains(id) == true
            ? await room.DownloadPlayerBucket(id, true, true)
            : null;
        if (request != currentRequest)
            return;

        isCatchingUp = false;
        if (response is { failed: false, dynamic: List<byte[]> blocks, dynamic2: List<int> counts })
            Show(blocks, counts, replayAll);
        else if (stored?.Contains(id) == false)
            UploadAgain(sharedBuckets);
        remoteDrawable.locked = !drawing;
    }

    public void OnUpdate()
    {
        if (boardID.Length > 0 && IsInRoom(roomID) && connection != room.socket.Manager)
            RequestBucket(noSync).Forget();
        if (isCatchingUp)
            remoteDrawable.locked = true;
        SendAndReplay();
    }

    /// <summary>Closes the current board and opens a blank one.</summary>
    void Open(string id)
    {
        SendBucket();
        List<byte[]> ownBuckets =
        [
            .. sharedBuckets.Where(sent => sent.IsOwn).Select(sent => sent.Bucket),
            .. Pack(currentBucket),
        ];
        if (ownBuckets.Count > 0)
            UploadMissingBuckets(roomID, boardID, ownBuckets, currentBucket.Count == 0 ? connection : null).Forget();

        boardID = id;
        roomID = room.ID;
        // Keeps an older connection, so that the steps before the reconnection are downloaded.
        connection ??= room.socket.Manager;
        currentRequest++;
        isCatchingUp = false;

        remoteDrawable.ResetCanvas();
        currentBucket.Clear();
        replayBucket.Clear();
        sharedBuckets.Clear();
        seenBuckets.Clear();
    }

    void Show(List<byte[]> blocks, List<int> counts, bool replayAll)
    {
        remoteDrawable.ResetCanvas();
        replayBucket.Clear();
        if (replayAll)
        {
            if (Unpack(() => Wolf.StepBucket.Merge(counts, blocks, MaxPause)) is { } whole)
                remoteDrawable.ReplaySteps(whole.steps, false);
        }
        else
        {
            ShowAndContinue(blocks, counts);
        }
        remoteDrawable.NewStroke();
    }

    /// <summary>
    /// Draws the stored steps, then the steps that are missing on the server,
    /// then those that were drawn during the download.
    /// </summary>
    void ShowAndContinue(List<byte[]> blocks, List<int> counts)
    {
        List<Drawable.Step> steps = [];
        var strokeOffset = 0;
        for (var i = 0; i < blocks.Count; i++)
        {
            if (Unpack(() => Wolf.StepBucket.unmarshal(counts[i], blocks[i])) is not { } bucket)
                continue;
            steps.AddRange(bucket.steps);
            if (seenBuckets.Add(TextOf(blocks[i])))
                strokeOffset = bucket.steps.Select(step => Math.Abs(step.stroke)).Append(strokeOffset).Max();
        }

        var stored = blocks.Select(block => TextOf(block)).ToHashSet();
        var missing = sharedBuckets.Where(sent => !stored.Contains(TextOf(sent.Bucket.AsSpan(4)))).ToArray();
        foreach (var (bucket, _) in missing)
            steps.AddRange(Wolf.StepBucket.unmarshal(bucket).steps);

        // These strokes were numbered without the strokes that have just been downloaded.
        foreach (ref var step in CollectionsMarshal.AsSpan(currentBucket))
            step.stroke += step.stroke > 0 ? strokeOffset : -strokeOffset;
        steps.AddRange(currentBucket);

        if (drawing)
            remoteDrawable.ReplaySteps(steps, false);
        else
            replayBucket.AddRange(steps);
        UploadAgain(missing);
    }

    protected override void OnStep(Drawable.Step step)
    {
        if (!drawing)
            return;
        // The room's clock may be set back a little, but a packed step can't be earlier than the step before it.
        lastStepTime = Math.Max(lastStepTime, room.ServerNow);
        step.time = lastStepTime;
        currentBucket.Add(step);
    }

    void OnReceiveBucket(string id, byte[] bytes)
    {
        if (drawing || noSync || id != boardID || bytes.Length < 4)
            return;
        // A bucket that arrived during a download may already be part of it.
        if (!seenBuckets.Add(TextOf(bytes.AsSpan(4))))
            return;
        if (Unpack(() => Wolf.StepBucket.unmarshal(bytes)) is not { } bucket)
            return;
        replayBucket.AddRange(bucket.steps);
        sharedBuckets.Add((bytes, false));
    }

    Wolf.StepBucket? Unpack(Func<Wolf.StepBucket?> unpack)
    {
        try
        {
            return unpack();
        }
        catch (InvalidDataException e)
        {
            room.LogError($"Drawing {boardID}: {e.Message}");
            return null;
        }
    }
}
