using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Guessing;

/// <summary>A list that the players have written: its name and its first words on a sheet, and a pencil to change it.</summary>
sealed class CustomTile : Pressable
{
    const int Words = 12;

    readonly Label name, words;
    readonly IconButton btn_edit = new("pencil", ButtonKind.Soft, 84) { Name = "btn_edit" };

    public CustomTile(GuessCustom list)
    {
        Anchor = Anchor.Fill;
        Add(name = new Label { Text = list.s_name, FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, Lines = 2, LineHeight = 1.15f });
        Add(words = new Label { Text = string.Join(" · ", list.l_list.Take(Words)), FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left, Lines = 2, MayBeCut = true });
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
        float width = Size.X - 2 * side, top = Size.Y / 2;
        PlaceChild(name, new Vector2(0, top - 82), new Vector2(width, 108));
        PlaceChild(words, new Vector2(-50, 72 - top), new Vector2(width - 100, 90));
        PlaceChild(btn_edit, new Vector2(Size.X / 2 - side - 36, 72 - top), new Vector2(84));
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.Ledge, Theme.PaperLedge);
        p.Box(0, Sunk, Size.X, Size.Y, Theme.PanelRadius, Colours.Mix(Theme.Paper, Theme.HueOf(this).Tint, Pointing));
        DrawFocus(p, Theme.PanelRadius, Theme.Ledge);
    }
}
