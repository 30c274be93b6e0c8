using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>The back of a stall: its name, and the ways into the game.</summary>
sealed class StallBack : Widget, IHued
{
    readonly GameStall.Roof roof;
    readonly Label title;
    readonly Column doors;

    /// <param name="group">The group of tweeners that turns the stall to this side.</param>
    /// <param name="key">Key of the title.</param>
    public StallBack(string group, Hue hue, string key, params IEnumerable<Button> ways)
    {
        Name = group;
        Hue = hue;
        Bleed = new Edges(12);
        // A tap that misses the buttons does not turn the stall back.
        Touchable = true;

        Add(roof = new GameStall.Roof(hue));
        Add(title = new Label(key) { FontSize = Theme.H3, Heavy = true });
        Add(doors = new Column { Gap = 22 });

        foreach (var way in ways)
        {
            way.Anchor = Anchor.FillMiddle;
            way.Height = 88;
            way.FontSize = Theme.Body + 2;
            doors.Add(way);
        }
    }

    public Hue Hue { get; }

    protected override void ArrangeChildren()
    {
        const float side = 26, below = 30;
        var top = Size.Y / 2;
        PlaceChild(roof, new Vector2(0, top - roof.Height / 2), new Vector2(Size.X, roof.Height));
        PlaceChild(title, new Vector2(0, top - roof.Height - 50), new Vector2(Size.X - 2 * side, title.FontSize * TextLayout.LineHeight));

        var room = Size.Y - roof.Height - 88 - below;
        var width = Math.Min(Size.X - 2 * side, 480);
        // Four ways stand closer together than three.
        doors.Gap = doors.Children.Count > 3 ? 14 : 22;
        foreach (var door in doors.Children.OfType<Button>())
            door.Height = Math.Min(88, (room + doors.Gap) / doors.Children.Count - doors.Gap);
        Button.ShrinkTogether([.. doors.Children.OfType<Button>().Select(door => (door, width))]);
        PlaceChild(doors, new Vector2(0, below - top + room / 2), new Vector2(width, room));
    }

    protected override void Draw(Painter p)
    {
        p.Box(-10, -10, Size.X + 20, Size.Y + 20, Theme.PanelRadius + 10, Theme.Yolk);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Hue.Field);
    }
}
