using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Room;

/// <summary>
/// A canvas that others see: what is drawn on it leaves in buckets, and what they draw is drawn on it at the same pace and a
/// little later. How the buckets travel is up to the classes that derive from it.
/// </summary>
public abstract class SharedBoard(IBoardCanvas canvas) : Component
{
    /// <summary>Seconds from one sent bucket of steps to the next, and by which those who watch are behind.</summary>
    private protected const double bucketInterval = .2, replayInterval = .4;

    /// <summary>
    /// The most that a packed step can be later than the first of its bucket, in milliseconds,
    /// and the most steps that are sent at once.
    /// </summary>
    const double MaxBucketTime = 60_000;
    const int MaxBucketSteps = 10_000;

    /// <summary>What was drawn here and isn't sent yet, and what others have drawn and isn't seen yet.</summary>
    private protected readonly List<Drawable.Step> currentBucket = [], replayBucket = [];

    double bucketTimestamp;

    private protected IBoardCanvas remoteDrawable => canvas;

    /// <summary>The clock that all share, in Unix milliseconds.</summary>
    public abstract double ServerNow { get; }

    /// <summary>Sends at once what is new.</summary>
    public abstract void SendBucket();

    /// <summary>Something was drawn here.</summary>
    protected abstract void OnStep(Drawable.Step step);

    protected override void OnCreate() => canvas.OnStep += OnStep;

    protected override void OnDestroy() => canvas.OnStep -= OnStep;

    /// <summary>Called every frame: sends and draws what is due.</summary>
    private protected void SendAndReplay()
    {
        if (Clocks.RealTime - bucketTimestamp > bucketInterval)
        {
            bucketTimestamp = Clocks.RealTime;
            SendBucket();
        }

        var due = replayBucket.TakeWhile(step => step.time < ServerNow - replayInterval * 1000).ToArray();
        if (due.Length == 0)
            return;
        replayBucket.RemoveRange(0, due.Length);
        canvas.ReplaySteps(due, false);
    }

    public void SetColor(float r, float g, float b, float a)
    {
        if (canvas.Enabled)
            canvas.SetPenColour(r, g, b, a);
    }

    public void SetWidth(int i)
    {
        if (canvas.Enabled)
            canvas.SetPenWidth(i);
    }

    public void Undo()
    {
        if (canvas.Enabled)
            canvas.UndoLastStroke();
    }

    /// <summary>As many buckets as it takes: a packed step can be only so much later than the first.</summary>
    private protected static List<byte[]> Pack(List<Drawable.Step> steps)
    {
        List<byte[]> buckets = [];
        for (var from = 0; from < steps.Count;)
        {
            var part = steps
                .Skip(from)
                .Take(MaxBucketSteps)
                .TakeWhile(step => step.time - steps[from].time <= MaxBucketTime)
                .ToList();
            buckets.Add(new Wolf.StepBucket { steps = part }.marshal());
            from += part.Count;
        }
        return buckets;
    }
}
