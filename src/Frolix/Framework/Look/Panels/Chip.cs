using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>The meaning of a chip's colours. An icon or the text must express it too.</summary>
public enum ChipKind
{
    /// <summary>A simple label on paper, for example "not ready" or a category.</summary>
    Plain,

    /// <summary>For ready, correct or on.</summary>
    Good,

    /// <summary>For a role in the lobby, for example the host.</summary>
    Ink,

    /// <summary>For the remaining time, or whose turn it is.</summary>
    Now,

    /// <summary>For a lost connection or a mistake.</summary>
    Trouble,

    /// <summary>For votes and the last seconds.</summary>
    Alarm,

    /// <summary>A simple label on a coloured background.</summary>
    Veil,
}

/// <summary>A small rounded label with an icon and a text.</summary>
public class Chip : Widget, ICaptioned
{
    static readonly (SKColor Fill, SKColor Text)[] Kinds =
    [
        (Theme.Paper2, Theme.Ink2),
        (Theme.JadeTint, Theme.JadeDeep),
        (Theme.Ink, Theme.White),
        (Theme.Yolk, Theme.Ink),
        (Theme.RedTint, Theme.RedDeep),
        (Theme.Red, Theme.White),
        (Theme.Veil, Theme.White),
    ];

    ChipKind kind;
    string icon;

    public Chip(ChipKind kind = ChipKind.Plain, string key = "", string icon = "", float fontSize = Theme.Small)
    {
        this.icon = icon;
        Add(Label = new Label { FontSize = fontSize, Align = TextAlign.Left });
        if (key.Length > 0)
            Label.Key = key;
        Kind = kind;
    }

    public Label Label { get; }

    public ChipKind Kind
    {
        get => kind;
        set
        {
            SetAndRedraw(ref kind, value);
            Label.Colour = Kinds[(int)value].Text;
        }
    }

    public string Icon
    {
        get => icon;
        set => SetAndRelayout(ref icon, value);
    }

    float IconAreaWidth => icon.Length == 0
        ? 0
        : Label.FontSize * (Label.Text.Length == 0 ? 1.1f : 1.4f);

    protected override Vector2 MeasureContent() =>
        new(Label.TextWidth + IconAreaWidth + Label.FontSize * 1.2f, Label.FontSize * 1.62f);

    protected override void ArrangeChildren()
    {
        Redraw();
        var width = Math.Min(Label.TextWidth, Size.X - IconAreaWidth - Label.FontSize * .8f);
        PlaceChild(Label, new Vector2(IconAreaWidth / 2, 0), new Vector2(width + .1f, Size.Y));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Size.Y / 2, Kinds[(int)kind].Fill);
        if (icon.Length > 0)
        {
            var iconSize = Label.FontSize * 1.1f;
            var left = Size.X / 2 + Label.Position.X + Label.TextCornerAt(Anchor.Left).X - IconAreaWidth;
            p.Icon(icon, left + iconSize / 2, Size.Y / 2, iconSize, Label.Colour);
        }
    }
}
