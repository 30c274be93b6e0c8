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
        var under = new Ground(opaque: true) { Anchor = Anchor.Fill };
        var over = new Ground(opaque: true) { Anchor = Anchor.Fill };
        var above = new Ground(opaque: false) { Anchor = Anchor.Fill };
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

    /// <summary>Such as one that fades while it shrinks to nothing.</summary>
    [Fact]
    public void What_fades_as_one_picture_may_have_no_size()
    {
        using var stage = EmptyApp.Open();
        using var _ = stage.Platform.Enter();
        using var surface = SKSurface.Create(new SKImageInfo(1280, 720));
        Ground after = new(opaque: false) { Anchor = Anchor.Fill };
        stage.Scene.Root.Add(new Ground(opaque: false) { Width = 100, Height = 100, FadesAsOne = true, Alpha = .5f, Zoom = 0 });
        stage.Scene.Root.Add(after);

        stage.Scene.DamageAll();
        new SceneRenderer().Draw(stage.Scene, surface.Canvas, 1280, 720);
        Assert.Equal(1, after.Drawn);
    }
}
