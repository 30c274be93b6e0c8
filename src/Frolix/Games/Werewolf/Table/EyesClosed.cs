using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Two eyelids that close over the whole screen while a player must not look.
/// They show a sentence and three sleeping animals.
/// The lids close automatically when the widget becomes active, and <see cref="Open"/> opens them.
/// </summary>
public sealed class EyesClosed : Widget, ICaptioned
{
    const float OpenDelay = .3f;
    const float HeadSize = 270;

    static readonly string[] Sleepers = ["cat", "rabbit", "bear"];

    readonly Panel content;
    AnimatedValue closeProgress = new(0) { Target = 1 };
    float waitElapsed;
    Action? onOpened;

    public EyesClosed(string key = "Wolf_Playing_eyes")
    {
        Anchor = Anchor.Fill;
        // The widgets below can't be touched.
        Touchable = true;

        Add(content = new Panel());
        content.Add(new Column
        {
            Y = 130, Gap = Theme.PanelGap,
            Children =
            [
                new SleepingHeads(),
                Label = new Label(key) { FontSize = Theme.H1, Heavy = true, MaxLines = 2, MaxWidth = 1700 },
            ],
        });

        Add(new ToastBlocker());
        // Only starts the animation and doesn't call Close, because Open may have been called already.
        Add(new WhenShown(StartAnimating));
    }

    /// <summary>The sentence below the animals.</summary>
    public Label Label { get; }

    /// <summary>Closes the lids, even while they are opening.</summary>
    public void Close()
    {
        if (!Active)
        {
            closeProgress.SnapTo(0);
            content.Alpha = 0;
        }
        Active = true;
        closeProgress.Target = 1;
        StartAnimating();
    }

    /// <summary>Closes the lids without an animation, for a device that is late.</summary>
    public void CloseAtOnce()
    {
        Active = true;
        closeProgress.SnapTo(1);
        content.Alpha = 1;
        Redraw();
    }

    /// <summary>Opens the lids after a short delay, and then deactivates the widget.</summary>
    public void Open(Action? onOpened = null)
    {
        this.onOpened = onOpened;
        waitElapsed = 0;
        closeProgress.Target = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        if (closeProgress.Target == 0 && waitElapsed < OpenDelay)
        {
            waitElapsed += seconds;
            return true;
        }

        var moving = closeProgress.Step(seconds, Motion.Scene, Motion.Scene);
        Redraw();
        // The sentence appears when the lids are closed, and disappears before they open.
        content.Alpha = Math.Clamp(closeProgress.Value * 4 - 3, 0, 1);
        if (moving || closeProgress.Target > 0)
            return moving;

        Active = false;
        onOpened?.Invoke();
        return false;
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        float width = Size.X, height = Size.Y;
        var t = closeProgress.Target > 0 ? Ease.Out(closeProgress.Value) : 1 - Ease.Out(1 - closeProgress.Value);
        // The lids meet in a curve that is lower in the middle.
        var side = height * .60f;
        var low = height * 1.06f;
        PaintLid(1 - low * (1 - t), 0);
        PaintLid((height - side) * 1.5f * (1 - t), height * 2);

        if (t < 1)
            return;
        var line = Colours.Mix(hue.Deep, Theme.White, .2f);
        using var seam = new SKPathBuilder();
        seam.MoveTo(0, side);
        seam.QuadTo(width / 2, low, width, side);
        for (var i = -2; i <= 2; i++)
        {
            var x = .5f + i * .15f;
            var left = width * x;
            var top = side + (low - side) * 2 * x * (1 - x);
            seam.MoveTo(left, top);
            seam.QuadTo(left + i * 14, top + 60, left + i * 44, top + 96 - 4 * i * i);
        }
        using var path = seam.Detach();
        p.Canvas.DrawPath(path, p.StrokePaint(line, 12));

        // Fills the area from an edge of the screen to the curve where the lids meet. The curve is moved down by a distance.
        void PaintLid(float down, float edge)
        {
            using var builder = new SKPathBuilder();
            builder.MoveTo(0, edge);
            builder.LineTo(0, side + down);
            builder.QuadTo(width / 2, low + down, width, side + down);
            builder.LineTo(width, edge);
            builder.Close();
            using var lid = builder.Detach();
            p.Path(lid, hue.Deep);
        }
    }

    sealed class SleepingHeads : Widget
    {
        public SleepingHeads()
        {
            Width = HeadSize * 3;
            Height = HeadSize;
            Bleed = 10;
        }

        protected override void Draw(Painter p)
        {
            for (var i = 0; i < Sleepers.Length; i++)
            {
                var place = SKRect.Create(i * HeadSize + 10, 0, HeadSize - 20, HeadSize - 20);
                p.Rim("ui/asleep-" + Sleepers[i], place, Figure.RimWidth, Theme.Paper, AvatarLook.HeadPart);
                p.Art("ui/asleep-" + Sleepers[i], place, AvatarLook.HeadPart);
            }
        }
    }
}
