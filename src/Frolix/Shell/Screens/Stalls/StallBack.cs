using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>The back of a stall: its name, and the buttons that lead into the game.</summary>
sealed class StallBack : Widget, IHued
{
    readonly GameStall.Roof roof;
    readonly Label title;
    readonly Column buttonColumn;

    /// <param name="name">The name of the tweeners that flip the stall to this side.</param>
    /// <param name="key">The text key of the title.</param>
    public StallBack(string name, Hue hue, string key, params IEnumerable<Button> buttons)
    {
        Name = name;
        Hue = hue;
        Bleed = new Edges(12);
        // A tap that misses the buttons must not close the stall.
        Touchable = true;

        Add(roof = new GameStall.Roof(hue));
        Add(title = new Label(key) { FontSize = Theme.H3, Heavy = true });
        Add(buttonColumn = new Column { Gap = 22 });

        foreach (var button in buttons)
        {
            button.Anchor = Anchor.FillMiddle;
            button.Height = 88;
            button.FontSize = Theme.Body + 2;
            buttonColumn.Add(button);
        }
    }

    public Hue Hue { get; }

    protected override void ArrangeChildren()
    {
        const float sidePadding = 26, bottomPadding = 30;
        var top = Size.Y / 2;
        PlaceChild(roof, new Vector2(0, top - roof.Height / 2), new Vector2(Size.X, roof.Height));
        PlaceChild(
            title, new Vector2(0, top - roof.Height - 50),
            new Vector2(Size.X - 2 * sidePadding, title.FontSize * TextLayout.LineHeight));

        var availableHeight = Size.Y - roof.Height - 88 - bottomPadding;
        var width = Math.Min(Size.X - 2 * sidePadding, 480);
        Button.ShrinkTogether([.. buttonColumn.Children.OfType<Button>().Select(button => (button, width))]);
        PlaceChild(buttonColumn, new Vector2(0, bottomPadding - top + availableHeight / 2), new Vector2(width, availableHeight));
    }

    protected override void Draw(Painter p)
    {
        p.Box(-10, -10, Size.X + 20, Size.Y + 20, Theme.PanelRadius + 10, Theme.Yolk);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Hue.Field);
    }
}
