using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.CardRing;
using Frolix.Services;

namespace Frolix.Devtools.Benches;

/// <summary>Tests small functions that screens need, each in its own tile. The buttons on the left control them.</summary>
sealed class Probes : Component
{
    const float TileHeight = 330;
    const string Sentence = "輪到你了，say one word";

    readonly ToolPage page = new(
        "Probes",
        "How the device is held, ways out of a ring of cards, a point that is turned, a text letter by letter, "
        + "a table's size, and the cell of a grid that is tapped.");

    readonly Label tilt = new() { FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink };
    readonly Label reveal = new() { FontSize = Theme.Body, Colour = Theme.Ink, Text = Sentence };
    readonly RayRing ring = new();
    readonly Badge centre = new(28);
    readonly Badge point = new(44) { X = 100, Icon = "star" };
    readonly UITable table = new() { Columns = 2, Gap = Theme.Gap4, LineGap = Theme.Gap1 };
    readonly UIGrid grid = new() { Columns = 4, CellSize = new(90), Anchor = Anchor.Top, Touchable = true };
    readonly ScrollView scroll;
    Vector2 pressedPosition;
    double pressedAt;
    int shownCell;

    Probes()
    {
        for (var i = 1; i <= 3; i++)
        {
            table.Add(new Badge(64 + 8 * i));
            table.Add(new Label { Name = "label", Text = new string('m', i), FontSize = Theme.Body, Colour = Theme.Ink });
        }
        for (var i = 0; i < 40; i++)
            grid.Add(new Label { Text = $"{i}", FontSize = Theme.Body, Colour = Theme.Ink });
        grid.Pressed = HandlePress;
        scroll = new ScrollView { Children = [grid] };

        page.AddButton("Take a card from the ring", () => page.Log($"{ring.RemoveCard()} of 360 ways lead out"));
        page.AddButton("Turn the point", RotatePoint);
        page.Add(new SliderBar { Anchor = Anchor.FillMiddle, Value = 1, Changed = Reveal });
        page.AddButton("Measure the table without its texts", Measure);
        page.AddButton("Scroll to another cell", () =>
        {
            shownCell = (shownCell + 17) % grid.Children.Count;
            scroll.ScrollTo(grid.Children[shownCell]);
        });
    }

    public static StagePanel CreateScreen()
    {
        Platform.Current.Motion.Open();
        var bench = new Probes();
        var page = bench.page;
        page.LogPanel.Margin = new(0, 2 * (TileHeight + Theme.PanelGap), 0, 0);

        Widget[] toys =
        [
            bench.tilt,
            bench.ring,
            new Panel { Children = [bench.centre, bench.point] },
            bench.reveal,
            bench.table,
            bench.scroll,
        ];
        page.LogPanel.Parent!.Add(new UIGrid
        {
            Anchor = Anchor.FillTop,
            Columns = 3, CellSize = new(0, TileHeight),
            Gap = Theme.PanelGap, LineGap = Theme.PanelGap,
            Children = [.. toys.Select(toy => new PaperPanel { Anchor = Anchor.Fill, Children = [toy] })],
        });
        page.Screen.Add(bench);
        return page.Screen;
    }

    /// <summary>
    /// Shows how the device is held: its angle in degrees, if there is a sensor, and the position that the games see.
    /// 0 is face up, 90 upright and 180 face down.
    /// </summary>
    protected override void OnStep()
    {
        var angle = Platform.Current.Motion.Gravity is { } pull
            ? $"{CardPlace.AngleBetween(new(pull.Y, pull.Z), -Vector2.UnitY):N0}°  "
            : "";
        tilt.Text = $"{angle}{TiltSensor.Instance.current}";
    }

    void RotatePoint()
    {
        point.Position = JUtils.RotatePoint(centre.Position, point.Position, 15);
        var worldPosition = point.ToWorld(Vector2.Zero);
        var localPosition = point.Parent!.FromWorld(worldPosition);
        page.Log($"The point is at {point.Position:0.0}, on the screen at {worldPosition:0.0}, and from there at {localPosition:0.0}");
    }

    void Reveal(float fraction) => reveal.Text = Sentence[..(int)MathF.Ceiling(Sentence.Length * fraction)];

    void Measure()
    {
        var texts = table.Children.Where(child => child.Name == "label").ToList();
        var fullSize = table.Measure();
        texts.ForEach(text => text.Active = false);
        page.Log($"{table.Measure():0}, with texts {fullSize:0}");
        texts.ForEach(text => text.Active = true);
    }

    void HandlePress(bool down)
    {
        var pointer = Platform.Current.Input.Pointer;
        if (down)
        {
            pressedPosition = pointer;
            pressedAt = Clocks.UnscaledTime;
            return;
        }

        var position = grid.FromWorld(pointer);
        var cell = (position - grid.Children[0].Position) / grid.CellSize * new Vector2(1, -1);
        var held = Clocks.UnscaledTime - pressedAt;
        var moved = Vector2.Distance(pointer, pressedPosition);
        page.Log(
            $"{position:0} is in column {MathF.Round(cell.X)}, line {MathF.Round(cell.Y)}; "
            + $"held for {held:0.00} s, moved by {moved:0}");
    }

    /// <summary>A ring of cards as in the game. Rays show the directions in which no card is in the way.</summary>
    sealed class RayRing : Widget
    {
        readonly List<CardPlace> cards = FireComponent_Playing.CreatePlaces();

        public RayRing() => Width = Height = 260;

        IEnumerable<int> OpenAngles =>
            Enumerable.Range(0, 360).Where(degrees => RingGapFinder.HasGap(cards, JUtils.Rotate(Vector2.UnitY, degrees), searchAngle: 0));

        /// <summary>Removes a card, and returns the number of open directions.</summary>
        public int RemoveCard()
        {
            // Removes neighbouring cards, so that a gap appears soon.
            if (cards.Count > 0)
                cards.Remove(cards.MinBy(card => MathF.Abs(CardPlace.AngleBetween(Vector2.UnitY, card.Middle))));
            Redraw();
            return OpenAngles.Count();
        }

        protected override void Draw(Painter p)
        {
            p.Canvas.Translate(Size.X / 2, Size.Y / 2);
            p.Canvas.Scale(Size.X / 1000);
            foreach (var card in cards)
            {
                p.Canvas.Save();
                p.Canvas.Translate(card.Middle.X, -card.Middle.Y);
                p.Canvas.RotateDegrees(-card.Rotation);
                p.Box(-CardPlace.Width / 2, -CardPlace.Height / 2, CardPlace.Width, CardPlace.Height, CardPlace.CornerRadius, Colours.Fade(Theme.Sky, .5f));
                p.Canvas.Restore();
            }

            foreach (var degrees in OpenAngles)
            {
                var end = 500 * JUtils.Rotate(Vector2.UnitY, degrees);
                p.Canvas.DrawLine(0, 0, end.X, -end.Y, p.StrokePaint(Theme.Jade, 6));
            }
        }
    }
}
