using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A drawing of a chain, with the drawer below it. It is drawn again, as fast as it needs to be not to bore anybody.</summary>
sealed class DrawPhoneResultItem_Draw : DrawPhoneResultItem
{
    /// <summary>Seconds that a replay lasts at most, and at least.</summary>
    const double playDuration = 4, Least = 1;

    const float Strip = 84, FaceSize = 60;

    readonly RemoteDrawable drawable = new() { Anchor = Anchor.Top, Width = Wide, Height = Wide / 2 };
    readonly Wolf.StepBucket bucket;

    /// <param name="bucket">Null when nobody drew.</param>
    public DrawPhoneResultItem_Draw(Wolf.Player player, Wolf.StepBucket? bucket) : base(player, "Draw_Phone_Result_drew")
    {
        this.bucket = bucket ?? new();
        Height = Wide / 2 + Strip;
        Add(drawable);
        Add(new Row { Anchor = Anchor.BottomLeft, X = 28, Y = (Strip - FaceSize) / 2, Gap = Theme.Gap3, Children = [Face(FaceSize), Caption()] });
        drawable.ReplaySteps(this.bucket.steps, skipUndo: true);
        if (drawable.Drawing.LastStroke() < 1)
            Add(new Label("Draw_Phone_Result_nothing") { Anchor = Anchor.Top, Y = 60 - Wide / 4, FontSize = Theme.H3, Colour = Theme.Ink2 });
    }

    double Span => bucket.ReplayDurationMS() / 1000;

    double Shown => Math.Clamp(Span, Least, playDuration);

    public override double duration => Delay + Shown + AfterDelay;

    public override void Play()
    {
        base.Play();
        AudioSet.playSFX("card_push");
        if (Span <= 0)
            return;
        drawable.ResetCanvas();
        var replay = new DrawingReplay(bucket, playDuration);
        var seconds = Math.Min(Span, playDuration);
        new Sequence(this, unscaled: true).Wait(Delay).Run(seconds, t => drawable.ReplaySteps(replay.TakeUntil(t * seconds), skipUndo: false)).Call(Finish);
    }

    public override void Finish()
    {
        base.Finish();
        if (drawable.Drawing.steps.Count == bucket.steps.Count)
            return;
        drawable.ResetCanvas();
        drawable.ReplaySteps(bucket.steps, skipUndo: true);
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Theme.PanelLedge);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Theme.Paper);
    }
}
