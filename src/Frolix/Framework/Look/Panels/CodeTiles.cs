using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A room's code, a tile a character, to be read out across the table.</summary>
public sealed class CodeTiles : Widget
{
    const float Gap = 12, Ledge = 8;
    string code = "";

    public CodeTiles()
    {
        Height = 138;
        Bleed = new Edges(0, 0, 0, Ledge);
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

    float Tile => Math.Min(119, (Size.X - Gap * (code.Length - 1)) / Math.Max(1, code.Length));

    float Left => (Size.X - code.Length * (Tile + Gap) + Gap) / 2;

    protected override Vector2 MeasureContent() => new(code.Length * (119 + Gap) - Gap, 138);

    protected override void ArrangeChildren()
    {
        for (var i = 0; i < Children.Count; i++)
        {
            var letter = (Label)Children[i];
            letter.FontSize = Math.Min(112, Tile * .94f);
            letter.Colour = Theme.HueOf(this).Deep;
            PlaceChild(letter, new Vector2(Left + i * (Tile + Gap) + Tile / 2 - Size.X / 2, 0), new Vector2(Tile, Size.Y));
        }
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        for (var i = 0; i < code.Length; i++)
        {
            var x = Left + i * (Tile + Gap);
            p.Box(x, 0, Tile, Size.Y + Ledge, Theme.FieldRadius, hue.Field);
            p.Box(x, 0, Tile, Size.Y, Theme.FieldRadius, hue.Tint);
        }
    }
}
