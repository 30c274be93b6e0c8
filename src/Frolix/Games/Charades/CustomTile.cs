using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>A list that the players have written: its name and its first words on a sheet, and a pencil to change it.</summary>
sealed class CustomTile : Pressable
{
    const int Words = 40;

    /// <summary>From this width on everything is larger.</summary>
    const float Wide = 800;

    readonly Label name, words;
    readonly IconButton btn_edit = new("pencil", ButtonKind.Soft, 84) { Name = "btn_edit" };

    public CustomTile(GuessCustom list)
    {
        Anchor = Anchor.Fill;
        Add(name = new Label
        {
            Text = list.s_name,
            Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
            Lines = 2, LineHeight = 1.15f,
        });
        Add(words = new Label
        {
            Text = string.Join(" · ", list.l_list.Take(Words)),
            Colour = Theme.Ink2, Align = TextAlign.Left,
            MayBeCut = true,
        });
        Add(btn_edit);
    }

    /// <summary>What the pencil does.</summary>
    public Action? Edit
    {
        init => btn_edit.Tapped = value;
    }

    float Sunk => Pressing * (Theme.Ledge - 2);

    protected override void FaceMoved() => name.Shift = words.Shift = btn_edit.Shift = new Vector2(0, -Sunk);

    protected override void ArrangeChildren()
    {
        const float side = 32;
        var width = Size.X - 2 * side;
        var top = Size.Y / 2;
        name.FontSize = Size.X > Wide ? Theme.H1 : Theme.H3;
        words.FontSize = Size.X > Wide ? Theme.H3
            : Size.Y > 400 ? Theme.Body
            : Theme.Small;

        var title = HeightOf(name, width);
        PlaceChild(name, new Vector2(0, top - side - title / 2), new Vector2(width, title));

        var left = Size.Y - title - 2 * side - Theme.Gap3;
        words.Lines = Math.Max(1, (int)(left / words.FontSize / words.LineHeight));
        var list = HeightOf(words, width - 100);
        PlaceChild(words, new Vector2(-50, top - side - title - Theme.Gap3 - list / 2), new Vector2(width - 100, list));

        PlaceChild(btn_edit, new Vector2(Size.X / 2 - side - 36, 72 - top), new Vector2(84));
    }

    static float HeightOf(Label label, float width) =>
        TextLayout.Fit(label.Text, label.FontSize, label.Heavy, width, label.Lines).Height(label.LineHeight);

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.Ledge, Theme.PaperLedge);
        p.Box(0, Sunk, Size.X, Size.Y, Theme.PanelRadius, Colours.Mix(Theme.Paper, Theme.HueOf(this).Tint, Pointing));
        DrawFocus(p, Theme.PanelRadius, Theme.Ledge);
    }
}
