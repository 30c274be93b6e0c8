using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A room's code in large letters, to be read aloud. Each letter has a tile.</summary>
public sealed class CodeTiles : Widget
{
    const float Gap = 12, LedgeHeight = 8;
    string code = "";

    public CodeTiles()
    {
        Height = 138;
        Bleed = new Edges(0, 0, 0, LedgeHeight);
    }

    public string Code
    {
        get => code;
        set
        {
            if (code == value)
                return;
            code = value;
            Clear();
            foreach (var letter in value)
                Add(new Label { Text = letter.ToString(), Heavy = true });
            Relayout();
        }
    }

    float TileWidth => Math.Min(119, (Size.X - Gap * (code.Length - 1)) / Math.Max(1, code.Length));

    float FirstTileLeft => (Size.X - code.Length * (TileWidth + Gap) + Gap) / 2;

    protected override Vector2 MeasureContent() => new(code.Length * (119 + Gap) - Gap, 138);

    protected override void ArrangeChildren()
    {
        for (var i = 0; i < Children.Count; i++)
        {
            var letter = (Label)Children[i];
            letter.FontSize = Math.Min(112, TileWidth * .94f);
            letter.Colour = Theme.HueOf(this).Deep;
            PlaceChild(
                letter,
                new Vector2(FirstTileLeft + i * (TileWidth + Gap) + TileWidth / 2 - Size.X / 2, 0),
                new Vector2(TileWidth, Size.Y));
        }
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        for (var i = 0; i < code.Length; i++)
        {
            var x = FirstTileLeft + i * (TileWidth + Gap);
            p.Box(x, 0, TileWidth, Size.Y + LedgeHeight, Theme.FieldRadius, hue.Field);
            p.Box(x, 0, TileWidth, Size.Y, Theme.FieldRadius, hue.Tint);
        }
    }
}
