/*
 * Tests the Prerenderer, which paints cached pictures before their widgets are shown and can keep
 * a widget invisible until then. The tests drive it by hand: they set Scale, hand over a widget
 * with Prepare or HideUntilReady, and call Step as a frame loop would. Progress is read from
 * IsReady, IsBusy and the widget's TemporaryAlpha. The PaintCount of a Poster reveals whether
 * stage.Picture used the cache or had to paint.
 */
using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class PrerendererTests : IApp
{
    /// <summary>
    /// The stage needs an app to start, but the scenes are built by the tests, so there is nothing
    /// to do.
    /// </summary>
    void IApp.Start(StartOptions options) { }

    /// <summary>A cached picture that contains all other kinds of cached pictures, such as a glow and an icon.</summary>
    sealed class Poster(string name) : Widget
    {
        public int PaintCount { get; private set; }

        /// <summary>
        /// DrawCached calls the function only if it has no picture to draw from. The inner call has
        /// a name of its own because its picture is cached separately.
        /// </summary>
        protected internal override void Draw(Painter painter) => painter.DrawCached(name, Size.X, Size.Y, p =>
        {
            PaintCount++;
            p.Box(0, 0, Size.X, Size.Y, 30, SKColors.DarkGreen);
            p.Glow(200, 150, 120, SKColors.Gold, .8f);
            p.Art("game/dice", SKRect.Create(20, 20, 200, 200));
            p.Icon("star", 300, 100, 90, SKColors.Orange);
            p.DrawCached(name + " inner", 100, 60, q => q.Text("Ready 好", 0, 30, 40, SKColors.White));
        });
    }

    [Fact]
    public void A_prerendered_widget_looks_the_same_and_is_not_painted_again()
    {
        using var stage = new Stage(this, width: 640, height: 360);
        using var _ = stage.Platform.Enter();
        var prerenderer = stage.Platform.Prerenderer;
        var screen = new Panel { Active = false, Children = [new Poster("poster ahead") { Width = 400, Height = 300 }] };
        stage.Scene.Root.Add(screen);
        var poster = (Poster)screen.Children[0];

        prerenderer.Prepare(screen);
        Assert.True(prerenderer.IsReady); // Without a window, there is nothing to prepare.
        // From here on there is something to prepare. The value is the number of pixels for one
        // unit of the scene on a stage 360 pixels high.
        prerenderer.Scale = 360 / Scene.Height;
        prerenderer.Prepare(screen);
        Assert.False(prerenderer.IsReady);
        // One step need not finish the work, so this repeats it for up to two minutes. It passes
        // isStill as false, because a widget given to Prepare must not wait for a pause in the
        // movement.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            prerenderer.Step(isStill: false);
            return prerenderer.IsReady;
        }, 120_000));
        // The screen is prepared while hidden, and must still be hidden afterwards.
        Assert.False(screen.Active);
        Assert.Equal(1, poster.PaintCount);

        screen.Active = true;
        using var prerendered = SKBitmap.FromImage(stage.Picture());
        Assert.Equal(1, poster.PaintCount);

        poster.Destroy();
        // This poster's name is new to the cache, so Picture has to paint it on the spot. That
        // gives the image with which the prerendered one is compared byte by byte.
        screen.Add(new Poster("poster on time") { Width = 400, Height = 300 });
        using var paintedLate = SKBitmap.FromImage(stage.Picture());
        Assert.True(prerendered.Bytes.AsSpan().SequenceEqual(paintedLate.Bytes));
        // Rules out that the two pictures are equal only because both are empty.
        Assert.Contains(prerendered.Pixels, p => p.Green > 0);
    }

    [Fact]
    public void A_new_page_stays_invisible_until_it_is_painted()
    {
        using var stage = new Stage(this, width: 640, height: 360);
        using var _ = stage.Platform.Enter();
        var prerenderer = stage.Platform.Prerenderer;
        Widget page = new Panel
        {
            Width = 500, Height = 400,
            Children = [new Poster("poster held") { Width = 400, Height = 300 }],
        };
        Widget closed = new Panel(), next = new Panel();
        stage.Scene.Root.Add(page);
        stage.Scene.Root.Add(next);
        stage.Scene.Root.Add(closed);

        var shownCount = 0;
        // With no scale set, the callback runs before HideUntilReady returns.
        prerenderer.HideUntilReady(page, () => shownCount++);
        Assert.Equal((1, 1f), (shownCount, page.TemporaryAlpha)); // Without a window, there is nothing to wait for.

        prerenderer.Scale = 360 / Scene.Height;
        prerenderer.HideUntilReady(page, () =>
        {
            shownCount++;
            // Called from within a callback, this must still be taken up: the loop below waits
            // until next is visible as well.
            prerenderer.HideUntilReady(next);
        });
        prerenderer.HideUntilReady(closed, () => Assert.Fail("It is gone."));
        // The widget goes away while it is still waiting, so nobody may be told that it is ready.
        closed.Destroy();

        stage.Picture().Dispose();
        // The page is in the scene but has an alpha of 0, so the picture leaves its poster
        // unpainted, and the second callback hasn't run yet.
        Assert.Equal((1, 0, 0f), (shownCount, ((Poster)page.Children[0]).PaintCount, page.TemporaryAlpha));

        Assert.True(SpinWait.SpinUntil(() =>
        {
            prerenderer.Step(isStill: false);
            return page.TemporaryAlpha == 1 && next.TemporaryAlpha == 1;
        }, 120_000));
        stage.Picture().Dispose();
        // The callbacks of both calls for the page have run once. PaintCount stays at 1 although
        // the page has now been drawn visibly, so its cached picture was used.
        Assert.Equal((2, 1), (shownCount, ((Poster)page.Children[0]).PaintCount));
    }

    /// <summary>If a screen had no size yet, its widgets would calculate wrong positions from it and keep them.</summary>
    [Fact]
    public void A_screen_has_its_full_size_before_it_is_first_shown()
    {
        using var stage = new Stage(this, width: 640, height: 360);
        using var _ = stage.Platform.Enter();
        var prerenderer = stage.Platform.Prerenderer;
        prerenderer.Scale = 360 / Scene.Height;
        var screen = new Panel { Active = false };
        // With an inactive parent as well, the screen has not been part of a layout before
        // Prepare.
        stage.Scene.Root.Add(new Panel { Active = false, Children = [screen] });

        prerenderer.Prepare(screen);
        // A single step must be enough to give the screen its size, even if painting took longer.
        prerenderer.Step(isStill: false);
        Assert.Equal(new(stage.Scene.Width, Scene.Height), screen.Size);
    }

    [Fact]
    public void Further_widgets_are_prerendered_only_while_nothing_moves_and_an_error_stops_nothing()
    {
        using var stage = new Stage(this, width: 640, height: 360);
        using var _ = stage.Platform.Enter();
        var prerenderer = stage.Platform.Prerenderer;
        prerenderer.Scale = 360 / Scene.Height;
        var requests = 0;
        // The first request finds no widget, and the second fails with an exception.
        prerenderer.FindNextWidget = () => ++requests == 2 ? throw new InvalidOperationException() : null;

        // Something moves, so no further widget may be requested yet.
        prerenderer.Step(isStill: false);
        Assert.Equal(0, requests);
        prerenderer.Step(isStill: true);
        prerenderer.Step(isStill: true);
        Assert.Equal(2, requests);
        // The failed request must leave nothing waiting behind, or a screen would wait for it in
        // vain.
        Assert.True(prerenderer.IsReady);
        Assert.False(prerenderer.IsBusy);
    }
}
