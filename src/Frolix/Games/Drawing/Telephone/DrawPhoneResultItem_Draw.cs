using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A drawing of a chain. Playing it repeats the strokes, faster than they were drawn if that took long.</summary>
sealed class DrawPhoneResultItem_Draw : DrawPhoneResultItem
{
    /// <summary>How many seconds a replay gets in the album, at most and at least.</summary>
    const double playDuration = 4, MinPlayDuration = 1;

    readonly RemoteDrawable drawable = new();
    readonly Wolf.StepBucket bucket;

    /// <param name="bucket">Null if nothing was drawn.</param>
    public DrawPhoneResultItem_Draw(Wolf.Player player, Wolf.StepBucket? bucket) : base(player, "Draw_Phone_Result_drew")
    {
        this.bucket = bucket ?? new();
        Height = PaperWidth / 2;
        Add(drawable);
        if (Drawable.LastStroke(this.bucket.steps) < 1)
        {
            drawable.Add(new Label("Draw_Phone_Result_nothing") { FontSize = Theme.H3, Colour = Theme.Ink2 });
        }
        else
        {
            drawable.Active = false;
            Add(new DrawWhenInView());
        }
    }

    protected override bool IsAuthorOnRight => true;

    double DrawingTime => bucket.ReplayDurationMS() / 1000;

    public override double duration => StartDelay + Math.Clamp(DrawingTime, MinPlayDuration, playDuration) + NextItemDelay;

    public override void Play()
    {
        base.Play();
        AudioSet.playSFX("card_push");
        if (DrawingTime <= 0)
        {
            Finish();
            return;
        }

        ShowSheet();
        drawable.ResetCanvas();
        var replay = new DrawingReplay(bucket, playDuration);
        var seconds = Math.Min(DrawingTime, playDuration);
        new Sequence(this, unscaled: true)
            .Wait(StartDelay)
            .Run(seconds, t => drawable.ReplaySteps(replay.TakeUntil(t * seconds), skipUndo: false))
            .Call(Finish);
    }

    public override void Finish()
    {
        base.Finish();
        ShowSheet();
        if (drawable.Drawing.steps.Count == bucket.steps.Count)
            return;
        drawable.ResetCanvas();
        drawable.ReplaySteps(bucket.steps, skipUndo: true);
    }

    void ShowSheet()
    {
        Get<DrawWhenInView>()?.Destroy();
        drawable.Active = true;
    }

    /// <summary>
    /// Draws a sheet when it comes into view.
    /// Only one sheet is drawn per frame, because all at once would block the app.
    /// </summary>
    sealed class DrawWhenInView : Component
    {
        protected override void OnStep()
        {
            var page = (PhonePageView)Object.Parent!;
            if (Object.Alpha == 0 || page.LastDrawnFrame == Clocks.Frame || MathF.Abs(Object.WorldPosition.Y) > Scene.Height)
                return;
            page.LastDrawnFrame = Clocks.Frame;
            var item = (DrawPhoneResultItem_Draw)Object;
            if (item.drawable.Active)
                item.Finish();
            else
                item.drawable.Active = true; // allocates its memory in the background
        }
    }

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        PlacePaper(drawable);
    }
}
