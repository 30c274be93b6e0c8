/*
 * Checks the positions and sizes that the layout gives to widgets in boxes, rows and columns. Each
 * test builds a small tree, and Show adds it to the scene and lays it out once. After a later
 * change a test calls Layout itself, since positions and sizes are read directly without a frame
 * being run. AreaOf turns the result into a short text that can be compared with the expected one.
 */
using System.Numerics;

namespace Frolix.Engine.Tests;

public sealed class LayoutTests : IDisposable
{
    readonly Stage stage = EmptyApp.Open();
    readonly Platform.Scope scope;

    /// <summary>
    /// xUnit creates a new instance for each test, so each gets its own stage, and its platform
    /// stays entered until Dispose.
    /// </summary>
    public LayoutTests() => scope = stage.Platform.Enter();

    public void Dispose()
    {
        // The scope belongs to the stage's platform, so it is left before the stage is disposed.
        scope.Dispose();
        stage.Dispose();
    }

    /// <summary>
    /// Returns the widget with its size already calculated, so a test can build, show and keep it
    /// in one expression.
    /// </summary>
    T Show<T>(T widget) where T : Widget
    {
        stage.Scene.Root.Add(widget);
        stage.Scene.Layout();
        return widget;
    }

    /// <summary>Left, top, width and height within the parent, which has the given size.</summary>
    static string AreaOf(Widget w, float width, float height) =>
        $"{w.Position.X - w.Size.X / 2 + width / 2:0} {height / 2 - w.Position.Y - w.Size.Y / 2:0} {w.Size.X:0} {w.Size.Y:0}";

    /// <summary>
    /// Margins count only in a direction that the anchor stretches. Fill gets 400 - 10 - 30 = 360
    /// by 200 - 20 - 40 = 140, while Right ends exactly at the parent's edge, at 320 + 80 = 400.
    /// </summary>
    [Theory]
    [InlineData(Anchor.Centre, "160 80 80 40")]
    [InlineData(Anchor.TopLeft, "0 0 80 40")]
    [InlineData(Anchor.Right, "320 80 80 40")]
    [InlineData(Anchor.Bottom, "160 160 80 40")]
    [InlineData(Anchor.Fill, "10 20 360 140")]
    [InlineData(Anchor.FillTop, "10 0 360 40")]
    [InlineData(Anchor.FillRight, "320 20 80 140")]
    public void Widgets_are_placed_by_their_anchors(Anchor anchor, string area)
    {
        var child = new Box { Anchor = anchor, Margin = new(10, 20, 30, 40) };
        // A width is set only where the anchor doesn't take it from the parent; the height below
        // follows the same rule.
        if (anchor is not (Anchor.Fill or Anchor.FillTop))
            child.Width = 80;
        if (anchor is not (Anchor.Fill or Anchor.FillRight))
            child.Height = 40;
        var parent = Show(new Box { Width = 400, Height = 200, Children = [child] });
        Assert.Equal(area, AreaOf(child, 400, 200));

        // If other code moves a widget, the layout keeps the new distance from the anchor.
        child.Position += new Vector2(7, 0);
        parent.Width = 500;
        stage.Scene.Layout();
        // Takes the shift back while the parent is still 500 wide. The old area returns at 400
        // only if the layout kept the shift apart from the anchor.
        child.X -= 7;
        parent.Width = 400;
        stage.Scene.Layout();
        Assert.Equal(area, AreaOf(child, 400, 200));
    }

    [Fact]
    public void A_row_distributes_its_width()
    {
        var a = new Box { Width = 50, Height = 20 };
        var b = new Box { Width = 30, Grow = 1, Height = 40, Margin = new(5, 0) };
        var c = new Box { Width = 60, Anchor = Anchor.FillCentre };
        var row = Show(new Row { Gap = 10, Width = 300, Height = 100, Align = 0, Children = [a, b, c] });
        // b gets what is left: 300 - 50 - 60, less two gaps of 10 and its own margins of 5 on both
        // sides, is 160. It begins at 50 + 10 + 5 = 65, and c is stretched to the row's height.
        Assert.Equal("0 0 50 20|65 0 160 40|240 0 60 100", Areas());

        b.Grow = 0;
        row.Justify = 1;
        stage.Scene.Layout();
        // Without growth the content is 170 wide. Justify 1 puts the spare 130 in front of it.
        Assert.Equal("130 0 50 20|195 0 30 40|240 0 60 100", Areas());

        b.Active = false;
        // NaN lets the row take its size from its content. The inactive b counts for neither width
        // nor height, which leaves 50 + 10 + 60 = 120 by the 20 of a.
        row.Width = row.Height = float.NaN;
        stage.Scene.Layout();
        Assert.Equal(new Vector2(120, 20), row.Size);

        string Areas() => string.Join("|", new[] { a, b, c }.Select(w => AreaOf(w, 300, 100)));
    }

    [Fact]
    public void Columns_and_boxes_grow_with_their_text()
    {
        const string text = "A sentence that is much too long for one line of this box and so takes several of them.";
        var inColumn = new Label { Text = text, FontSize = 30, MaxLines = 0, Anchor = Anchor.FillTop };
        var inBox = new Label { Text = text, FontSize = 30, MaxLines = 0, Anchor = Anchor.FillTop };
        var column = Show(new Column { Width = 400, Children = [inColumn, new Box { Width = 10, Height = 10 }] });
        var box = Show(new Box { Width = 400, Children = [inBox] });
        Assert.Equal(inColumn.Size.Y + 10, column.Size.Y);
        Assert.Equal(inBox.Size.Y, box.Size.Y);
        // The exact number of lines depends on the font, so three to five are accepted.
        Assert.InRange(box.Size.Y, 3 * 30 * TextLayout.LineHeight - 1, 5 * 30 * TextLayout.LineHeight);

        inBox.Text = "short";
        stage.Scene.Layout();
        Assert.Equal(30 * TextLayout.LineHeight, box.Size.Y, .1f);

        // 13 characters fit into a line, so 26 need two lines.
        // With a comma as the 14th they need three, because no line can begin with a comma.
        inBox.Text = new string('一', 26);
        stage.Scene.Layout();
        Assert.Equal(2 * 30 * TextLayout.LineHeight, box.Size.Y, .1f);
        // This text has 26 characters too, so only the place of the comma can cause the third
        // line.
        inBox.Text = new string('一', 13) + "，" + new string('一', 12);
        stage.Scene.Layout();
        Assert.Equal(3 * 30 * TextLayout.LineHeight, box.Size.Y, .1f);
    }
}
