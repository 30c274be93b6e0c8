using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>The purposes of buttons.</summary>
public enum ButtonKind
{
    /// <summary>The next step. Only one on each screen.</summary>
    Primary,

    /// <summary>For example "I am ready" or "Correct".</summary>
    Good,

    /// <summary>For example kick, kill or delete.</summary>
    Danger,

    /// <summary>The second choice on a coloured background.</summary>
    Paper,

    /// <summary>The second choice on paper.</summary>
    Soft,

    /// <summary>For icons in the header, and the third choice on a coloured background.</summary>
    Ghost,
}

/// <summary>The colours of a type of button: its surface, the ledge below it, and its text.</summary>
readonly record struct ButtonColours(SKColor Face, SKColor Ledge, SKColor Text)
{
    static readonly ButtonColours[] Kinds =
    [
        new(Theme.Yolk, Theme.YolkDeep, Theme.Ink),
        new(Theme.Jade, Theme.JadeDeep, Theme.White),
        new(Theme.Red, Theme.RedDeep, Theme.White),
        new(Theme.Paper, Theme.PaperLedge, Theme.Ink),
        new(Colours.Rgb(0xF3E9D6), Colours.Rgb(0xD2C2A2), Theme.Ink),
        new(Theme.Veil, SKColors.Transparent, Theme.White),
    ];

    public static ButtonColours Of(ButtonKind kind) => Kinds[(int)kind];

    /// <summary>The colours of a disabled button.</summary>
    public static ButtonColours Disabled(ButtonKind kind) => kind == ButtonKind.Ghost
        ? new(Colours.Fade(Theme.Veil, .6f), SKColors.Transparent, Colours.Fade(Theme.White, .5f))
        : new(Theme.Off, SKColors.Transparent, Theme.OffText);

    /// <summary>The colour of the surface while the pointer is over the button or presses it.</summary>
    public SKColor FaceColour(ButtonKind kind, float hoverProgress, float pressProgress)
    {
        if (kind == ButtonKind.Ghost)
            return Face.WithAlpha((byte)(Face.Alpha + 26 * hoverProgress - 14 * pressProgress));
        var face = Colours.Mix(Face, Theme.White, hoverProgress * (kind == ButtonKind.Primary ? .30f : .12f));
        return Colours.Mix(face, Colours.Mix(Face, Ledge, .22f), pressProgress);
    }
}

/// <summary>
/// A button with a text, an icon or both, and an optional second line. Its height is 84 by default, or 72, 112 or 150.
/// The font size depends on it. Without a width, the button is as wide as its text needs.
/// Usually created with a class for its purpose, for example <see cref="PrimaryButton"/>.
/// </summary>
public class Button : Pressable, ICaptioned
{
    ButtonKind kind;
    string icon = "";
    float fontSize = float.NaN, textScale = 1;

    public Button(ButtonKind kind, string key = "", string icon = "", bool takesBackKey = false) : base(takesBackKey)
    {
        this.kind = kind;
        this.icon = icon;
        Height = 84;
        Add(Label = new Label { Heavy = true, Align = TextAlign.Left });
        Add(SecondLine = new Label { FontSize = Theme.Small, Align = TextAlign.Left });
        if (key.Length > 0)
            Label.Key = key;
        OnAppearanceChanged();
    }

    public ButtonKind Kind
    {
        get => kind;
        set
        {
            SetAndRedraw(ref kind, value);
            OnAppearanceChanged();
        }
    }

    public Label Label { get; }

    /// <summary>The name of an icon to the left of the text. Empty for none.</summary>
    public string Icon
    {
        get => icon;
        set => SetAndRelayout(ref icon, value);
    }

    /// <summary>An optional second, smaller line: <c>SecondLine = { Key = "…" }</c>.</summary>
    public Label SecondLine { get; }

    /// <summary>The font size. By default it depends on the height.</summary>
    public float FontSize
    {
        get
        {
            if (!float.IsNaN(fontSize))
                return fontSize;
            return Height switch
            {
                >= 150 => Theme.H2,
                >= 110 => Theme.H3,
                >= 84 => Theme.Lead,
                _ => Theme.Body,
            };
        }
        set => SetAndRelayout(ref fontSize, value);
    }

    protected override void OnTap()
    {
        // The next page often has its main button at the same place, and another button may lie below a question.
        if (kind == ButtonKind.Primary || FindUp<DialogPanel>() != null)
            Platform.Current.Input.IgnoreRepeatedTap(except: this);
        base.OnTap();
    }

    bool HasSecondLine => SecondLine.Text.Length > 0;

    float IconSize => icon.Length == 0
        ? 0
        : FontSize * (HasSecondLine ? 1.5f : 1.15f);

    float IconAreaWidth => icon.Length == 0
        ? 0
        : IconSize + (Label.Text.Length == 0 ? 0 : FontSize * .36f);

    float Padding => Math.Min(Height * .36f, 36);

    float TextWidth => Math.Max(Label.TextWidth, HasSecondLine ? SecondLine.TextWidth : 0);

    /// <summary>The maximum width of the texts. Long texts leave smaller margins than short ones.</summary>
    float MaxTextWidth(float width) => width - IconAreaWidth - 2 * Math.Min(Padding, 20);

    /// <summary>
    /// Gives all buttons of a row the same text scale, so that the longest text fits.
    /// Call it before the buttons are placed with these widths.
    /// </summary>
    public static void ShrinkTogether(IReadOnlyCollection<(Button Button, float Width)> row)
    {
        var scale = row.Select(b => ScaleFor(b.Button, b.Width)).DefaultIfEmpty(1).Min();
        foreach (var (button, _) in row)
            button.SetAndRelayout(ref button.textScale, scale);

        static float ScaleFor(Button button, float width) =>
            button.Label.FitOnOneLine(button.FontSize, button.MaxTextWidth(width)).Size / button.FontSize;
    }

    protected override Vector2 MeasureContent()
    {
        Label.FontSize = FontSize * textScale;
        var text = Math.Max(Label.FitOnOneLine(FontSize, float.PositiveInfinity).Width, HasSecondLine ? SecondLine.TextWidth : 0);
        return new Vector2(MathF.Ceiling(IconAreaWidth + text + 2 * Padding), Height);
    }

    protected override void ArrangeChildren()
    {
        Label.FontSize = FontSize * textScale;
        Redraw();
        var availableWidth = MaxTextWidth(Size.X);
        var left = TextLeft;
        var rise = HasSecondLine ? FontSize * .42f : 0;
        PlaceLabel(Label, Label.TextWidth, rise);
        PlaceLabel(SecondLine, SecondLine.TextWidth, -FontSize * .62f);

        void PlaceLabel(Label text, float width, float up)
        {
            width = Math.Min(MathF.Ceiling(width), availableWidth);
            PlaceChild(text, new Vector2(left + width / 2 - Size.X / 2, up), new Vector2(width, text.FontSize * 1.45f));
        }
    }

    float TextLeft => (Size.X - IconAreaWidth - Math.Min(TextWidth, MaxTextWidth(Size.X))) / 2 + IconAreaWidth;

    /// <summary>How far the button's surface is pressed down.</summary>
    float PressDepth
    {
        get
        {
            if (kind == ButtonKind.Ghost)
                return Enabled ? PressProgress * 3 : 0;
            return Enabled ? PressProgress * (Theme.LedgeHeight - 2) : Theme.LedgeHeight / 2;
        }
    }

    protected override void OnAppearanceChanged()
    {
        Label.Shift = SecondLine.Shift = new Vector2(0, -PressDepth);
        var colours = Enabled ? ButtonColours.Of(kind) : ButtonColours.Disabled(kind);
        Label.Colour = colours.Text;
        SecondLine.Colour = Colours.Fade(Label.Colour, .8f);
    }

    protected override void Draw(Painter p)
    {
        var colours = Enabled ? ButtonColours.Of(kind) : ButtonColours.Disabled(kind);
        var radius = Math.Min(Theme.ButtonRadius, Size.Y / 2);
        var depth = PressDepth;

        if (colours.Ledge.Alpha > 0)
            p.Ledge(Size.X, Size.Y, radius, Theme.LedgeHeight, colours.Ledge);
        p.Box(0, depth, Size.X, Size.Y, radius, Enabled ? colours.FaceColour(kind, HoverProgress, PressProgress) : colours.Face);
        if (icon.Length > 0)
            p.Icon(icon, TextLeft - IconAreaWidth + IconSize / 2, Size.Y / 2 + depth, IconSize, Label.Colour);
        DrawFocus(p, radius, kind == ButtonKind.Ghost ? 0 : Theme.LedgeHeight);
    }
}

/// <summary>The next step. Only one on each screen.</summary>
public sealed class PrimaryButton(string key = "", string icon = "") : Button(ButtonKind.Primary, key, icon);

/// <summary>For example "I am ready" or "Correct".</summary>
public sealed class GoodButton(string key = "", string icon = "") : Button(ButtonKind.Good, key, icon);

/// <summary>For example kick, kill or delete.</summary>
public sealed class DangerButton(string key = "", string icon = "") : Button(ButtonKind.Danger, key, icon);

/// <summary>The second choice on a coloured background.</summary>
public sealed class PaperButton(string key = "", string icon = "") : Button(ButtonKind.Paper, key, icon);

/// <summary>The second choice on paper.</summary>
public sealed class SoftButton(string key = "", string icon = "") : Button(ButtonKind.Soft, key, icon);

/// <summary>The third choice on a coloured background.</summary>
public sealed class GhostButton(string key = "", string icon = "") : Button(ButtonKind.Ghost, key, icon);

/// <summary>A round button with an icon only. It is 72 wide by default. Buttons in panels are often 64 wide.</summary>
public sealed class IconButton : Pressable
{
    string icon;
    ButtonKind kind;

    /// <param name="takesBackKey">Whether the back key presses the button too.</param>
    public IconButton(string icon, ButtonKind kind = ButtonKind.Ghost, float size = 72, bool takesBackKey = false)
        : base(takesBackKey)
    {
        this.icon = icon;
        this.kind = kind;
        Width = Height = size;
        // Small buttons get a larger touch area.
        TouchMargin = new Edges(Math.Max(0, (80 - size) / 2));
    }

    public string Icon
    {
        get => icon;
        set => SetAndRedraw(ref icon, value);
    }

    public ButtonKind Kind
    {
        get => kind;
        set => SetAndRedraw(ref kind, value);
    }

    protected override void Draw(Painter p)
    {
        var colours = Enabled ? ButtonColours.Of(kind) : ButtonColours.Disabled(kind);
        var r = Size.X / 2;
        var ledge = Theme.LedgeHeight - 1;
        var maxPressDepth = kind == ButtonKind.Ghost ? 3 : ledge - 2;
        var pressDepth = Enabled ? PressProgress * maxPressDepth : ledge / 2;

        if (colours.Ledge.Alpha > 0)
            p.Dot(r, r + ledge, r, colours.Ledge);
        p.Dot(r, r + pressDepth, r, Enabled ? colours.FaceColour(kind, HoverProgress, PressProgress) : colours.Face);
        p.Icon(icon, r, r + pressDepth, Size.X * .54f, colours.Text);
        DrawFocus(p, r, kind == ButtonKind.Ghost ? 0 : ledge);
    }
}
