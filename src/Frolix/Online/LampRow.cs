using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>A lamp for every player, hung from the counter's edge. Those who are ready shine.</summary>
sealed class LampRow : Widget
{
    const float Usual = 88, Apart = 74;
    const float InTwoLines = .62f;

    /// <summary>More hang in two lines.</summary>
    const int MostInOne = 10;

    protected override bool IsDrawn => false;

    /// <param name="ready">Whether each player is ready.</param>
    public void Show(IReadOnlyList<bool> ready)
    {
        while (Children.Count > ready.Count)
            Children[^1].Destroy();
        while (Children.Count < ready.Count)
            Add(new Lamp(Usual));
        for (var i = 0; i < ready.Count; i++)
            ((Lamp)Children[i]).On = ready[i];
    }

    int Lines => Children.Count > MostInOne ? 2 : 1;

    int Columns => Math.Max(1, (Children.Count + Lines - 1) / Lines);

    protected override Vector2 MeasureContent() => new(Apart * Columns * (Lines == 2 ? InTwoLines : 1), Usual);

    protected override void ArrangeChildren()
    {
        var lines = Lines;
        var columns = Columns;
        var apart = Math.Min(Apart, Size.X / columns);
        var zoom = Math.Min(apart / Apart, lines == 2 ? InTwoLines : 1);
        for (var i = 0; i < Children.Count; i++)
        {
            var lamp = (Lamp)Children[i];
            lamp.Zoom = zoom;
            var x = apart * (i % columns + .5f) - Size.X / 2;
            var y = Size.Y / 2 - lamp.Height * zoom * (i / columns + .5f);
            PlaceChild(lamp, new Vector2(x, y), new Vector2(lamp.Width, lamp.Height));
        }
    }
}
