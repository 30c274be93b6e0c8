using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Room;

/// <summary>
/// A canvas that others can see. Sends the player's steps in buckets, and draws the steps of others at the same pace,
/// a little later. Derived classes transport the buckets.
/// </summary>
public abstract class SharedBoard(IBoardCanvas canvas) : Component
{
    /// <summary>Seconds between two sent buckets, and the delay with which others see the steps.</summary>
    private protected const double bucketInterval = .2, replayInterval = .4;

    /// <summary>The limits of a bucket: milliseconds between its first and last step, and the number of steps.</summary>
    const double MaxBucketTime = 60_000;
    const int MaxBucketSteps = 10_000;

    /// <summary>Steps that were drawn here and not sent yet, and steps of others that are not shown yet.</summary>
    private protected readonly List<Drawable.Step> currentBucket = [], replayBucket = [];

    double bucketTimestamp;

    private protected IBoardCanvas remoteDrawable => canvas;

    /// <summary>The shared clock, in Unix milliseconds.</summary>
    public abstract double ServerNow { get; }

    /// <summary>Sends new steps immediately.</summary>
    public abstract void SendBucket();

    /// <summary>Called when the player has drawn a step on this canvas.</summary>
    protected abstract void OnStep(Drawable.Step step);

    protected override void OnCreate() => canvas.OnStep += OnStep;

    protected override void OnDestroy() => canvas.OnStep -= OnStep;

    /// <summary>Called every frame. Sends new steps and draws those of others when they are due.</summary>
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

    /// <summary>Packs the steps into as many buckets as necessary, because a bucket covers a limited time.</summary>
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
