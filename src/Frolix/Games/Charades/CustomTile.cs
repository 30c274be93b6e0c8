using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>A list that the players have written, with its name, its first words and a pencil button.</summary>
sealed class CustomTile : Pressable
{
    const int MaxWords = 40;

    /// <summary>Wider tiles have larger text.</summary>
    const float MinWidthForLargeText = 800;

    readonly Label name, words;
    readonly IconButton btn_edit = new("pencil", ButtonKind.Soft, 84) { Name = "btn_edit" };

    public CustomTile(GuessCustom list)
    {
        Anchor = Anchor.Fill;
        Add(name = new Label
        {
            Text = list.s_name,
            Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
            MaxLines = 2, LineHeight = 1.15f,
        });
        Add(words = new Label
        {
            Text = string.Join(" · ", list.l_list.Take(MaxWords)),
            Colour = Theme.Ink2, Align = TextAlign.Left,
            AllowsTruncation = true,
        });
        Add(btn_edit);
    }

    /// <summary>Called when the pencil button is tapped.</summary>
    public Action? EditTapped
    {
        init => btn_edit.Tapped = value;
    }

    float PressDepth => PressProgress * (Theme.LedgeHeight - 2);

    protected override void OnAppearanceChanged() => name.Shift = words.Shift = btn_edit.Shift = new Vector2(0, -PressDepth);

    protected override void ArrangeChildren()
    {
        const float padding = 32;
        var width = Size.X - 2 * padding;
        var top = Size.Y / 2;
        name.FontSize = Size.X > MinWidthForLargeText ? Theme.H1 : Theme.H3;
        words.FontSize = Size.X > MinWidthForLargeText ? Theme.H3
            : Size.Y > 400 ? Theme.Body
            : Theme.Small;

        var nameHeight = HeightOf(name, width);
        PlaceChild(name, new Vector2(0, top - padding - nameHeight / 2), new Vector2(width, nameHeight));

        var remainingHeight = Size.Y - nameHeight - 2 * padding - Theme.Gap3;
        words.MaxLines = Math.Max(1, (int)(remainingHeight / words.FontSize / words.LineHeight));
        var wordsHeight = HeightOf(words, width - 100);
        PlaceChild(
            words,
            new Vector2(-50, top - padding - nameHeight - Theme.Gap3 - wordsHeight / 2),
            new Vector2(width - 100, wordsHeight));

        PlaceChild(btn_edit, new Vector2(Size.X / 2 - padding - 36, 72 - top), new Vector2(84));
    }

    static float HeightOf(Label label, float width) =>
        TextLayout.Fit(label.Text, label.FontSize, label.Heavy, width, label.MaxLines).Height(label.LineHeight);

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.LedgeHeight, Theme.PaperLedge);
        p.Box(0, PressDepth, Size.X, Size.Y, Theme.PanelRadius, Colours.Mix(Theme.Paper, Theme.HueOf(this).Tint, HoverProgress));
        DrawFocus(p, Theme.PanelRadius, Theme.LedgeHeight);
    }
}
