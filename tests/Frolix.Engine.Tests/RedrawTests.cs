/*
 * Tests SceneRenderer in two ways: by the look of its pictures and by the amount it draws. The
 * random test keeps one renderer and one surface over many steps and compares them each time with
 * a new renderer on a new surface. RandomWidget builds the scene and ChangeRandomly alters it,
 * both from one seeded Random, so a failing seed repeats the same steps. The other test counts the
 * Draw calls of the boxes in a long list while it scrolls, changes colours and lets a caret blink.
 */
using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine.Tests;

/// <summary>Only changed areas are drawn again. The result must look like a complete redraw.</summary>
public sealed class RedrawTests
{
    const int Width = 640, Height = 360;

    /// <summary>
    /// Makes random changes to a random scene.
    /// After each step, compares the partly redrawn picture with a completely new one.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(6)]
    public void A_partial_redraw_looks_like_a_full_one(int seed)
    {
        using var stage = EmptyApp.Open(Width, Height);
        using var scope = stage.Platform.Enter();
        var random = new Random(seed);
        // Covers the whole scene, so that a widget which moves away uncovers something that must
        // be drawn again.
        stage.Scene.Root.Add(new Box { Anchor = Anchor.Fill, Colour = SKColors.DarkGreen });
        for (var i = 0; i < 12; i++)
            stage.Scene.Root.Add(RandomWidget(random, 3));

        using var partial = SKSurface.Create(new SKImageInfo(Width, Height));
        // This renderer stays with its surface through the whole test, because a partial redraw
        // relies on what was drawn there before.
        var renderer = new SceneRenderer();
        List<string> changes = [];
        for (var step = 0; step < 40; step++)
        {
            // Makes one to three changes, since the upper limit of Next is exclusive. Several at
            // once also test damaged areas that overlap.
            for (var i = random.Next(1, 4); i > 0; i--)
                changes.Add($"{step}: {ChangeRandomly(random, stage.Scene)}");
            stage.Run(1 / 60.0);
            renderer.Draw(stage.Scene, partial.Canvas, Width, Height);

            using var complete = SKSurface.Create(new SKImageInfo(Width, Height));
            // Comes after the partial drawing, which it would otherwise turn into a full one and
            // so make the comparison pointless.
            stage.Scene.DamageAll();
            new SceneRenderer().Draw(stage.Scene, complete.Canvas, Width, Height);
            using SKPixmap first = partial.PeekPixels(), second = complete.PeekPixels();
            if (PictureComparison.FindDifference(first, second) is { } position)
                Assert.Fail($"Different at {position} after {string.Join("; ", changes.TakeLast(6))}");
        }
    }

    sealed class CountingBox : Box
    {
        /// <summary>
        /// Shared by the 2000 boxes of the list. CountDraws sets it to 0 before each frame.
        /// </summary>
        public static int Draws;

        protected internal override void Draw(Painter painter)
        {
            Draws++;
            base.Draw(painter);
        }
    }

    [Fact]
    public void Only_the_visible_part_of_a_long_list_is_drawn()
    {
        using var stage = EmptyApp.Open(Width, Height);
        using var scope = stage.Platform.Enter();
        ScrollView view;
        UIGrid list;
        TextField field;
        stage.Scene.Root.Add(view = new ScrollView
        {
            Margin = new(0, 100),
            Children =
            [
                list = new UIGrid
                {
                    Anchor = Anchor.Top, Columns = 10, CellSize = new(200, 100),
                    Children = [.. Enumerable.Range(0, 2000).Select(_ => new CountingBox { Anchor = Anchor.Fill })],
                },
            ],
        });
        stage.Scene.Root.Add(field = new TextField { Anchor = Anchor.TopLeft, Width = 500 });

        var renderer = new SceneRenderer();
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));

        // Runs and draws one frame, and returns how many boxes of the list were drawn in it.
        int CountDraws()
        {
            CountingBox.Draws = 0;
            stage.Run(1 / 60.0);
            renderer.Draw(stage.Scene, surface.Canvas, Width, Height);
            return CountingBox.Draws;
        }

        // The first frame draws everything visible, so its count is ignored. The second has no
        // changes and must draw no box.
        CountDraws();
        Assert.Equal(0, CountDraws());
        // Stops in the middle of a row. A height of 10.8 rows touches 11 or 12 rows of ten boxes,
        // which makes 110 or 120 draws; the limit leaves one row to spare.
        view.Scroll(new Vector2(0, 5050));
        // The window is 10.8 rows high.
        Assert.InRange(CountDraws(), 110, 130);

        ((Box)list.Children[600]).Colour = SKColors.Red;
        // Box 600 is in row 60, which is in view. Its neighbours may be drawn with it, at most a
        // block of three by three.
        Assert.InRange(CountDraws(), 1, 9);
        ((Box)list.Children[1900]).Colour = SKColors.Red;
        // Box 1900 is in row 190, far below the visible part, so its change costs nothing.
        Assert.Equal(0, CountDraws());

        // A blinking caret above the list doesn't redraw the list.
        field.Focus();
        // The frame in which the focus changes may draw more, so it isn't counted. The 60 after it
        // make up one second.
        CountDraws();
        for (var i = 0; i < 60; i++)
            Assert.Equal(0, CountDraws());
        // Without focus the caret no longer blinks, so the frames measured below have nothing to
        // change.
        stage.Platform.Input.Focus(null);
        CountDraws();

        // Counts only this thread's memory, so tests that run at the same time don't disturb it.
        // The limit is an average of 100 bytes for each idle frame.
        var bytesBefore = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 100; i++)
            CountDraws();
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - bytesBefore, 0, 100 * 100);
    }

    /// <summary>
    /// Builds a widget with random properties and, while depth is above 0, up to three children of
    /// the kinds that can hold them. Depth falls by one at each level, which ends the recursion.
    /// </summary>
    static Widget RandomWidget(Random random, int depth)
    {
        // Sets the highest byte, the alpha, to 255, so that the colour is opaque.
        SKColor Colour() => new((uint)random.Next() | 0xFF000000);
        // At depth 0 only the kinds 0 to 4 are drawn, none of which gets children.
        Widget widget = random.Next(depth > 0 ? 10 : 5) switch
        {
            0 => new Label
            {
                Text = random.Next(2) == 0 ? "Quick jug 你好" : "long text that wraps over lines, jigsaw",
                FontSize = random.Next(30, 90), Colour = Colour(), MaxLines = random.Next(1, 3),
            },
            1 => new Icon("star", random.Next(40, 200)) { Colour = Colour() },
            2 => new Sprite("game/dice") { Width = random.Next(100, 400) },
            3 => new TextField { Text = "typed", Width = 200, Colour = Colour() },
            4 or 5 => new Box { Colour = Colour(), Radius = random.Next(40), Ledge = random.Next(2) * 10, LedgeColour = SKColors.Black },
            6 => new Panel { Anchor = Anchor.Centre, Clips = true, CornerRadius = random.Next(2) * 40 },
            7 => new ScrollView { Anchor = Anchor.Centre, CornerRadius = random.Next(2) * 30 },
            8 => new Row { Gap = 10 },
            _ => new UIGrid { Columns = 2, CellSize = new(150, 100), Gap = 10 },
        };

        if (widget is Box or Panel)
        {
            widget.Width = random.Next(50, 700);
            widget.Height = random.Next(50, 500);
        }
        widget.X = random.Next(-900, 900);
        widget.Y = random.Next(-500, 500);
        widget.Name = random.Next().ToString();
        widget.FadesAsOne = random.Next(4) == 0;
        widget.Rotation = random.Next(4) == 0 ? random.Next(360) : 0;

        if (depth > 0 && widget is Box or Panel or Row or UIGrid)
            for (var i = random.Next(4); i > 0; i--)
            {
                var child = RandomWidget(random, depth - 1);
                // Children lie within 225 and 125 of the parent's centre instead of 900 and 500,
                // so that many of them overlap it.
                child.X /= 4;
                child.Y /= 4;
                widget.Add(child);
            }
        return widget;
    }

    /// <summary>
    /// Changes one random widget and returns the kind of change and the widget, for the message of
    /// a failed comparison.
    /// </summary>
    static string ChangeRandomly(Random random, Scene scene)
    {
        // Skips the root, which has no parent to be moved within, and the widget after it, at
        // first the green background. What is inside a text field belongs to the field and is left
        // alone.
        var all = scene.Root.Tree().OfType<Widget>().Where(w => w.Parent is not TextField).Skip(2).ToList();
        var widget = all[random.Next(all.Count)];
        // The kinds 12 to 14 have no case of their own and reach default, as does 10 when no more
        // than ten widgets are left. That makes changes to a widget's content more frequent.
        var kind = random.Next(15);
        switch (kind)
        {
            case 0: widget.Shift = new Vector2(random.Next(-200, 200), random.Next(-200, 200)); break;
            case 1: widget.X += random.Next(-100, 100); break;
            case 2: widget.Alpha = random.Next(4) / 3f; break;
            case 3: widget.Zoom = random.Next(1, 30) / 10f; break;
            case 4: widget.Rotation += random.Next(90); break;
            case 5: widget.Active = !widget.Active; break;
            case 6: widget.Visible = !widget.Visible; break;
            // Changes the order among the siblings, and so which of them covers the others. The
            // index stays below the count, which includes the widget itself.
            case 7: widget.Parent!.Insert(random.Next(widget.Parent.Children.Count), widget); break;
            // Moves the widget out of its parent, so both its old and its new area must be drawn
            // again.
            case 8: scene.Root.Add(widget); break;
            case 9: scene.Root.Add(RandomWidget(random, 2)); break;
            case 10 when all.Count > 10: widget.Destroy(); break;
            case 11: widget.BlendColor = new SKColor(255, 0, 0, 100); break;
            default:
                if (widget is Label label)
                {
                    // These letters reach below the baseline, and the longer text may also change
                    // the label's size or its lines.
                    label.Text += "gj";
                }
                else if (widget is Panel panel)
                {
                    panel.Scroll(new Vector2(random.Next(-60, 60), random.Next(-60, 60)));
                }
                else if (widget is Box box)
                {
                    box.Colour = SKColors.Orange;
                    box.Width = random.Next(50, 500);
                }
                else if (widget is TextField field)
                {
                    field.Focus();
                }
                break;
        }
        return $"{kind} {widget}";
    }
}
