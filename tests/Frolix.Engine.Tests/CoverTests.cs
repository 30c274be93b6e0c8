using SkiaSharp;

namespace Frolix.Engine.Tests;

public sealed class CoverTests
{
    sealed class Ground(bool opaque) : Widget
    {
        public int Drawn;

        protected internal override bool IsOpaque => opaque;

        protected internal override void Draw(Painter painter) => Drawn++;
    }

    [Fact]
    public void What_an_opaque_widget_hides_is_not_drawn()
    {
        using var stage = EmptyApp.Open();
        using var _ = stage.Platform.Enter();
        using var surface = SKSurface.Create(new SKImageInfo(1280, 720));
        Ground under = new(opaque: true) { Anchor = Anchor.Fill }, over = new(opaque: true) { Anchor = Anchor.Fill }, above = new(opaque: false) { Anchor = Anchor.Fill };
        var screen = new Panel { Children = [over, above] };
        stage.Scene.Root.Add(under);
        stage.Scene.Root.Add(screen);
        var renderer = new SceneRenderer();

        Assert.Equal((0, 1, 1), Draws());
        screen.Alpha = .5f;
        Assert.Equal((1, 1, 1), Draws());
        screen.Alpha = 1;
        over.Margin = new Edges(100, 0, 0, 0);
        Assert.Equal((1, 1, 1), Draws());
        over.Margin = 0;
        screen.Visible = false;
        Assert.Equal((1, 0, 0), Draws());

        (int, int, int) Draws()
        {
            under.Drawn = over.Drawn = above.Drawn = 0;
            stage.Scene.DamageAll();
            renderer.Draw(stage.Scene, surface.Canvas, 1280, 720);
            return (under.Drawn, over.Drawn, above.Drawn);
        }
    }
}
