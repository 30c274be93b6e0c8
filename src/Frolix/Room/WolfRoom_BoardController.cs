using System.Runtime.InteropServices;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Lets everybody in the room see one canvas: sends what is drawn on it, or draws what another player sends, at the same pace and
/// a little later. The screen calls <see cref="OnUpdate"/> every frame while it shows the board.
/// </summary>
public sealed partial class WolfRoom_BoardController(WolfRoom room, IBoardCanvas canvas) : SharedBoard(canvas)
{
    /// <summary>The longest pause, in milliseconds, in the replay of a whole drawing.</summary>
    const double MaxPause = 3333;

    /// <summary>What was sent and received since the board is shown. A line may lose some of it before anybody notices.</summary>
    readonly List<(byte[] Bucket, bool IsOwn)> sharedBuckets = [];

    /// <summary>The buckets that this canvas has seen, as texts.</summary>
    readonly HashSet<string> seenBuckets = [];

    /// <summary>What came over this one is on the canvas. Over a newer one, what was drawn before must be fetched.</summary>
    RoomConnection? connection;

    string roomID = "";
    double lastStepTime;
    int currentRequest;
    bool drawing, noSync, isCatchingUp;

    /// <summary>The key of the board that is shown; empty when there is none.</summary>
    public string boardID { get; private set; } = "";

    /// <summary>What was drawn before is on its way; until then nobody draws.</summary>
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

    /// <summary>Shows a board, blank at first; see <see cref="RequestBucket"/>.</summary>
    /// <param name="drawing">This player draws on it; otherwise it follows who does.</param>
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

    /// <summary>Shows a finished drawing. From now on this controller follows nobody.</summary>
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
    /// Fetches what has been drawn on the board so far; meanwhile nobody draws. Without an answer the canvas stays as it is.
    /// After a lost connection the board does this by itself.
    /// </summary>
    /// <param name="replayAll">Draws all of it at once; otherwise the board goes on live from there.</param>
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

    /// <summary>Leaves the board that was shown for a blank one.</summary>
    void Open(string id)
    {
        SendBucket();
        List<byte[]> ownBuckets = [.. sharedBuckets.Where(sent => sent.IsOwn).Select(sent => sent.Bucket), .. Pack(currentBucket)];
        if (ownBuckets.Count > 0)
            UploadMissingBuckets(roomID, boardID, ownBuckets, currentBucket.Count == 0 ? connection : null).Forget();

        boardID = id;
        roomID = room.ID;
        // A newer one brought nothing of what was drawn here before it.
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

    /// <summary>The stored drawing, then what the server doesn't have or didn't have yet, then what was drawn in the meantime.</summary>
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

        // The canvas counted these strokes without those that it hadn't seen.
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
        // The room's clock may be set back a little; a packed step can't be earlier than the one before it.
        lastStepTime = Math.Max(lastStepTime, room.ServerNow);
        step.time = lastStepTime;
        currentBucket.Add(step);
    }

    void OnReceiveBucket(string id, byte[] bytes)
    {
        if (drawing || noSync || id != boardID || bytes.Length < 4)
            return;
        // What arrived during a download may be in it already.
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
