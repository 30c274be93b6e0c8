using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class CoverTests
{
    sealed class CountingWidget(bool opaque) : Widget
    {
        public int Drawn;

        protected internal override bool IsOpaque => opaque;

        protected internal override void Draw(Painter painter) => Drawn++;
    }

    [Fact]
    public void Widgets_behind_an_opaque_widget_are_not_drawn()
    {
        using var stage = EmptyApp.Open();
        using var _ = stage.Platform.Enter();
        using var surface = SKSurface.Create(new SKImageInfo(1280, 720));
        var back = new CountingWidget(opaque: true) { Anchor = Anchor.Fill };
        var middle = new CountingWidget(opaque: true) { Anchor = Anchor.Fill };
        var front = new CountingWidget(opaque: false) { Anchor = Anchor.Fill };
        var screen = new Panel { Children = [middle, front] };
        stage.Scene.Root.Add(back);
        stage.Scene.Root.Add(screen);
        var renderer = new SceneRenderer();

        Assert.Equal((0, 1, 1), CountDraws());

        screen.Alpha = .5f;
        Assert.Equal((1, 1, 1), CountDraws());

        screen.Alpha = 1;
        middle.Margin = new Edges(100, 0, 0, 0);
        Assert.Equal((1, 1, 1), CountDraws());

        middle.Margin = 0;
        screen.Visible = false;
        Assert.Equal((1, 0, 0), CountDraws());

        (int, int, int) CountDraws()
        {
            back.Drawn = middle.Drawn = front.Drawn = 0;
            stage.Scene.DamageAll();
            renderer.Draw(stage.Scene, surface.Canvas, 1280, 720);
            return (back.Drawn, middle.Drawn, front.Drawn);
        }
    }

    /// <summary>For example, a widget that fades while it shrinks to nothing.</summary>
    [Fact]
    public void A_widget_that_fades_as_one_can_have_no_size()
    {
        using var stage = EmptyApp.Open();
        using var _ = stage.Platform.Enter();
        using var surface = SKSurface.Create(new SKImageInfo(1280, 720));
        CountingWidget after = new(opaque: false) { Anchor = Anchor.Fill };
        stage.Scene.Root.Add(new CountingWidget(opaque: false) { Width = 100, Height = 100, FadesAsOne = true, Alpha = .5f, Zoom = 0 });
        stage.Scene.Root.Add(after);

        stage.Scene.DamageAll();
        new SceneRenderer().Draw(stage.Scene, surface.Canvas, 1280, 720);
        Assert.Equal(1, after.Drawn);
    }
}
