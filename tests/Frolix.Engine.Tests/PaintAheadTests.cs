/*
 * Tests how widgets are painted into kept images before they are shown, on a stage without a
 * window. Each test enters the platform and sets the Scale of its Ahead, because without a scale
 * Need and Hold have nothing to wait for. No frame loop runs here, so the tests call Step
 * themselves, some until IsReady or Remains reports the end of the work. Poster counts its real
 * paintings, which shows whether a picture came from a kept image.
 */
using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class PaintAheadTests : IApp
{
    /// <summary>
    /// The test class is itself the app that the stage needs; each test builds its own scene
    /// instead.
    /// </summary>
    void IApp.Start(StartOptions options) { }

    /// <summary>A picture with everything in it that is itself kept as an image.</summary>
    sealed class Poster(string name) : Widget
    {
        public int Painted { get; private set; }

        protected internal override void Draw(Painter painter) => painter.Still(name, Size.X, Size.Y, p =>
        {
            // Runs only when the image is really painted, not when a kept one is drawn, so the
            // count tells the two apart.
            Painted++;
            p.Box(0, 0, Size.X, Size.Y, 30, SKColors.DarkGreen);
            p.Glow(200, 150, 120, SKColors.Gold, .8f);
            p.Art("game/dice", SKRect.Create(20, 20, 200, 200));
            p.Icon("star", 300, 100, 90, SKColors.Orange);
            p.Still(name + " inner", 100, 60, q => q.Text("Ready 好", 0, 30, 40, SKColors.White));
        });
    }

    [Fact]
    public void What_is_painted_ahead_looks_the_same_and_is_not_painted_again()
    {
        using var stage = new Stage(this, width: 640, height: 360);
        using var _ = stage.Platform.Enter();
        var ahead = stage.Platform.Ahead;
        var screen = new Panel { Active = false, Children = [new Poster("poster ahead") { Width = 400, Height = 300 }] };
        stage.Scene.Root.Add(screen);
        var poster = (Poster)screen.Children[0];

        ahead.Need(screen);
        Assert.True(ahead.IsReady); // Nobody looks.
        // Pixels for each unit of the scene, matching the stage's height of 360. The kept image
        // fits the later picture only at the same scale.
        ahead.Scale = 360 / Scene.Height;
        ahead.Need(screen);
        Assert.False(ahead.IsReady);
        // The work may take several steps. It must get done although isStill is false, because
        // this screen was explicitly asked for.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            ahead.Step(isStill: false);
            return ahead.IsReady;
        }, 120_000));
        Assert.False(screen.Active);
        Assert.Equal(1, poster.Painted);

        // The screen appears for the first time here, and the count of 1 shows that its kept image
        // was used.
        screen.Active = true;
        using var early = SKBitmap.FromImage(stage.Picture());
        Assert.Equal(1, poster.Painted);

        poster.Destroy();
        // The other name keeps this poster from using the first one's image, so it is painted
        // while the picture is taken. Both ways must give identical bytes.
        screen.Add(new Poster("poster on time") { Width = 400, Height = 300 });
        using var onTime = SKBitmap.FromImage(stage.Picture());
        Assert.True(early.Bytes.AsSpan().SequenceEqual(onTime.Bytes));
        // Two empty pictures would be equal as well, so some green must be visible.
        Assert.Contains(early.Pixels, p => p.Green > 0);
    }

    [Fact]
    public void What_comes_up_is_unseen_until_it_is_painted()
    {
        using var stage = new Stage(this, width: 640, height: 360);
        using var _ = stage.Platform.Enter();
        var ahead = stage.Platform.Ahead;
        Widget page = new Panel
        {
            Width = 500, Height = 400,
            Children = [new Poster("poster held") { Width = 400, Height = 300 }],
        };
        Widget closed = new Panel(), next = new Panel();
        stage.Scene.Root.Add(page);
        stage.Scene.Root.Add(next);
        stage.Scene.Root.Add(closed);

        var shown = 0;
        // No scale is set yet, so the callback runs within Hold and the page stays visible.
        ahead.Hold(page, () => shown++);
        Assert.Equal((1, 1f), (shown, page.Remains)); // Without a window there is nothing to wait for.

        ahead.Scale = 360 / Scene.Height;
        ahead.Hold(page, () =>
        {
            shown++;
            // A callback may hold a further widget. The wait below ends only when this one has
            // come up too.
            ahead.Hold(next);
        });
        ahead.Hold(closed, () => Assert.Fail("It is gone."));
        // Destroyed while it is held, so its callback must not run.
        closed.Destroy();

        stage.Picture().Dispose();
        // Taking a picture doesn't paint a held page: its poster has a count of 0, and shown still
        // has the 1 from the first Hold.
        Assert.Equal((1, 0, 0f), (shown, ((Poster)page.Children[0]).Painted, page.Remains));

        Assert.True(SpinWait.SpinUntil(() =>
        {
            ahead.Step(isStill: false);
            return page.Remains == 1 && next.Remains == 1;
        }, 120_000));
        stage.Picture().Dispose();
        // One call came from each Hold of the page. The single painting was done ahead, since
        // taking this picture added none.
        Assert.Equal((2, 1), (shown, ((Poster)page.Children[0]).Painted));
    }

    /// <summary>Without a size, whatever divides by it would stay out of place for good.</summary>
    [Fact]
    public void A_screen_that_was_never_seen_is_laid_out_as_large_as_it_will_be()
    {
        using var stage = new Stage(this, width: 640, height: 360);
        using var _ = stage.Platform.Enter();
        var ahead = stage.Platform.Ahead;
        ahead.Scale = 360 / Scene.Height;
        var screen = new Panel { Active = false };
        // The parent is inactive too, so no earlier layout has given the screen a size.
        stage.Scene.Root.Add(new Panel { Active = false, Children = [screen] });

        ahead.Need(screen);
        ahead.Step(isStill: false);
        Assert.Equal(new(stage.Scene.Width, Scene.Height), screen.Size);
    }

    [Fact]
    public void The_next_screens_are_asked_for_only_while_nothing_moves_and_a_faulty_one_holds_up_nobody()
    {
        using var stage = new Stage(this, width: 640, height: 360);
        using var _ = stage.Platform.Enter();
        var ahead = stage.Platform.Ahead;
        ahead.Scale = 360 / Scene.Height;
        var asked = 0;
        // Returns null at the first request and throws at the second.
        ahead.Next = () => ++asked == 2 ? throw new InvalidOperationException() : null;

        ahead.Step(isStill: false);
        Assert.Equal(0, asked);
        ahead.Step(isStill: true);
        // The exception from Next must not leave Step, nor may it leave Ahead busy or unready.
        ahead.Step(isStill: true);
        Assert.Equal(2, asked);
        Assert.True(ahead.IsReady);
        Assert.False(ahead.IsBusy);
    }
}
