using Frolix.Engine;
using Frolix.Games.Drawing;

namespace Frolix.Room;

/// <summary>
/// Lets everybody in the room see one canvas: sends what is drawn on it, or draws what another player sends, at the same pace and
/// a little later. The screen calls <see cref="OnUpdate"/> every frame while it shows the board.
/// </summary>
public sealed class WolfRoom_BoardController(WolfRoom room, IBoardCanvas remoteDrawable) : Component
{
    /// <summary>Seconds from one sent bucket of steps to the next, and by which those who watch are behind.</summary>
    const double bucketInterval = 0.2, replayInterval = 0.4;

    /// <summary>The longest pause, in milliseconds, in the replay of a whole drawing.</summary>
    const double MaxPause = 3333;

    Wolf.StepBucket currentBucket = new();
    readonly List<Drawable.Step> replayBucket = [];
    List<byte[]> downloaded = [];
    double bucketTimestamp, lastStepTime;
    bool drawing, noSync;

    /// <summary>The key of the board that is shown; empty when there is none.</summary>
    public string boardID { get; private set; } = "";

    protected override void OnCreate()
    {
        remoteDrawable.OnStep += OnStep;
        room.OnPlayerBucket += OnReceiveBucket;
    }

    protected override void OnDestroy()
    {
        remoteDrawable.OnStep -= OnStep;
        room.OnPlayerBucket -= OnReceiveBucket;
    }

    /// <summary>Shows a board, blank at first; see <see cref="RequestBucket"/>.</summary>
    /// <param name="drawing">This player draws on it; otherwise it follows who does.</param>
    public void SyncBoard(string id, bool drawing)
    {
        if (id != boardID)
            SendBucket();
        this.drawing = drawing;
        (remoteDrawable.Enabled, remoteDrawable.locked) = (drawing, !drawing);
        if (id == boardID)
            return;
        boardID = id;
        Clear();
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
        SendBucket();
        (drawing, boardID) = (false, "");
        (remoteDrawable.Enabled, remoteDrawable.locked) = (false, true);
        Clear();
    }

    /// <summary>Fetches what has been drawn on the board so far. Without an answer the canvas stays as it is.</summary>
    /// <param name="replayAll">Draws all of it at once; otherwise the board goes on live from there.</param>
    public async Task RequestBucket(bool replayAll)
    {
        var id = boardID;
        // A stroke drawn now would be wiped out when the earlier ones arrive.
        if (drawing)
            remoteDrawable.locked = true;
        var response = (await room.GetAvailableBuckets())?.Contains(id) == true && id == boardID
            ? await room.DownloadPlayerBucket(id, true, true)
            : null;
        if (id != boardID)
            return;
        if (response is { failed: false, dynamic: List<byte[]> blocks, dynamic2: List<int> counts })
            Show(blocks, counts, replayAll);
        remoteDrawable.locked = !drawing;
    }

    public void OnUpdate()
    {
        if (drawing)
        {
            if (Clocks.RealTime - bucketTimestamp <= bucketInterval)
                return;
            bucketTimestamp = Clocks.RealTime;
            SendBucket();
            return;
        }
        var due = replayBucket.TakeWhile(step => step.time < room.ServerNow - replayInterval * 1000).ToArray();
        if (due.Length == 0)
            return;
        replayBucket.RemoveRange(0, due.Length);
        remoteDrawable.ReplaySteps(due, false);
    }

    public void SetColor(float r, float g, float b, float a)
    {
        if (remoteDrawable.Enabled)
            remoteDrawable.SetPenColour(r, g, b, a);
    }

    public void SetWidth(int i)
    {
        if (remoteDrawable.Enabled)
            remoteDrawable.SetPenWidth(i);
    }

    public void Undo()
    {
        if (remoteDrawable.Enabled)
            remoteDrawable.UndoLastStroke();
    }

    void Clear()
    {
        remoteDrawable.ResetCanvas();
        currentBucket = new();
        replayBucket.Clear();
        downloaded = [];
    }

    void Show(List<byte[]> blocks, List<int> counts, bool replayAll)
    {
        Clear();
        if (replayAll)
        {
            if (Unpack(() => Wolf.StepBucket.Merge(counts, blocks, MaxPause)) is { } whole)
                remoteDrawable.ReplaySteps(whole.steps, false);
        }
        else
        {
            for (var i = 0; i < blocks.Count; i++)
                if (Unpack(() => Wolf.StepBucket.unmarshal(counts[i], blocks[i])) is { } bucket)
                    if (drawing)
                        remoteDrawable.ReplaySteps(bucket.steps, false);
                    else
                        replayBucket.AddRange(bucket.steps);
            downloaded = blocks;
        }
        remoteDrawable.NewStroke();
    }

    void OnStep(Drawable.Step step)
    {
        if (!drawing)
            return;
        // The room's clock may be set back a little; a packed step can't be earlier than the one before it.
        step.time = lastStepTime = Math.Max(lastStepTime, room.ServerNow);
        currentBucket.steps.Add(step);
    }

    void SendBucket()
    {
        if (currentBucket.steps.Count == 0)
            return;
        room.UploadPlayerBucket(boardID, currentBucket.marshal());
        currentBucket = new();
    }

    void OnReceiveBucket(string id, byte[] bytes)
    {
        // What arrived during a download is in it already.
        if (drawing || noSync || id != boardID || bytes.Length < 4 || downloaded.Exists(block => bytes.AsSpan(4).SequenceEqual(block)))
            return;
        if (Unpack(() => Wolf.StepBucket.unmarshal(bytes)) is { } bucket)
            replayBucket.AddRange(bucket.steps);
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
