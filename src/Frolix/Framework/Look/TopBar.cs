using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A screen's header with a back button, a title, a smaller subtitle, and chips and round buttons at the right.
/// There is an awning below it. The header is as wide as the window, but its content stays on the stage.
/// </summary>
public sealed class TopBar : Widget, ICaptioned
{
    const float FringeHeight = 46, SidePadding = 48, StripeWidth = Theme.StageWidth / 41;

    readonly Row right;
    float dropElapsed = float.PositiveInfinity;

    /// <param name="key">The title's key.</param>
    public TopBar(string key = "")
    {
        Anchor = Anchor.FillTop;
        Height = Theme.HeaderEnd;
        Bleed = new Edges(0, 0, 0, FringeHeight + Awning.ShadowHeight);

        BackButton = new IconButton("back", takesBackKey: true) { Active = false };
        Label = new Label { FontSize = Theme.H3 + 4, Heavy = true, Align = TextAlign.Left };
        Subtitle = new Label { FontSize = Theme.Small + 2, Colour = Theme.White.WithAlpha(199), Align = TextAlign.Left };
        right = new Row { Gap = Theme.Gap3 };
        Add(BackButton);
        Add(Label);
        Add(Subtitle);
        Add(right);

        if (key.Length > 0)
            Label.Key = key;
    }

    /// <summary>
    /// The back button. The back key presses it too. It is hidden until <see cref="BackTapped"/> is set.
    /// To let only the hub handle taps, set the button's Type and make the button active.
    /// </summary>
    public IconButton BackButton { get; }

    /// <summary>Called when the back button is tapped. Null hides the button.</summary>
    public Action? BackTapped
    {
        get => BackButton.Tapped;
        set
        {
            BackButton.Tapped = value;
            BackButton.Active = value != null;
        }
    }

    public Label Label { get; }

    /// <summary>The smaller text beside the title: <c>Subtitle = { Key = "…" }</c>.</summary>
    public Label Subtitle { get; }

    /// <summary>The chips and buttons at the right, from left to right.</summary>
    public IReadOnlyList<SceneObject> Right
    {
        get => right.Children;
        init
        {
            foreach (var widget in value)
                right.Add(widget);
        }
    }

    /// <summary>
    /// The left and right edge of the title with its subtitle, and the maximum right edge. In coordinates of the scene.
    /// </summary>
    internal (float Left, float End, float MaxEnd) TitleArea
    {
        get
        {
            var last = Subtitle.Text.Length > 0 ? Subtitle : Label;
            var left = Label.ToWorld(Label.TextCornerAt(Anchor.Left)).X;
            var end = last.ToWorld(last.TextCornerAt(Anchor.Right)).X;
            var maxEnd = right.ToWorld(new Vector2(-right.Size.X / 2, 0)).X;
            return (left, end, maxEnd);
        }
    }

    /// <summary>The opacity of the texts. Buttons stay opaque.</summary>
    internal float TextAlpha
    {
        set
        {
            Label.TemporaryAlpha = Subtitle.TemporaryAlpha = value;
            foreach (var widget in right.Children)
                if (widget is not IconButton)
                    widget.TemporaryAlpha = value;
        }
    }

    /// <summary>Lets the awning fall from behind the header and swing.</summary>
    public void DropAwning()
    {
        dropElapsed = 0;
        StartAnimating();
        Redraw();
    }

    protected override bool Animate(float seconds)
    {
        dropElapsed += seconds;
        Redraw();
        if (dropElapsed < Motion.Scene / 2 + Awning.SwayTime(StripeCount))
            return true;
        dropElapsed = float.PositiveInfinity;
        return false;
    }

    int StripeCount => (int)(Size.X / StripeWidth + .5f) | 1;

    protected override void ArrangeChildren()
    {
        var half = Math.Min(Size.X, Theme.StageWidth) / 2 - SidePadding;
        var rightWidth = right.Children.Count == 0 ? 0 : right.Measure().X;
        PlaceChild(right, new Vector2(half - rightWidth / 2, 0), new Vector2(rightWidth, Size.Y));

        var x = -half;
        if (BackButton.Active)
        {
            PlaceChild(BackButton, new Vector2(x + 36, 0), new Vector2(72));
            x += 96;
        }

        var end = half - rightWidth - Theme.Gap4;
        PlaceLabel(Label, x, 0);
        PlaceLabel(Subtitle, Label.Position.X + Label.TextCornerAt(Anchor.Right).X + Theme.Gap4, -3);

        void PlaceLabel(Label label, float left, float up)
        {
            var width = Math.Clamp(end - left, 0, label.TextWidth);
            PlaceChild(label, new Vector2(left + width / 2, up), new Vector2(width, label.FontSize * 1.45f));
        }
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        if (float.IsPositiveInfinity(dropElapsed))
            hue.DrawCached(p, "header", Size.X, Size.Y + FringeHeight + Awning.ShadowHeight, (inner, h) => Paint(inner, h, 0, dropElapsed));
        else
            Paint(p, hue, -FringeHeight * (1 - Ease.Out(Math.Min(1, dropElapsed / Motion.Scene))), dropElapsed - Motion.Scene / 2);
    }

    void Paint(Painter p, Hue hue, float drop, float swayElapsed)
    {
        Awning.Paint(p, 0, Size.Y - 6 + drop, Size.X, FringeHeight, StripeCount, hue.Bright, swayElapsed);
        p.Box(0, 0, Size.X, Size.Y, 0, hue.Deep);
        p.Box(0, Size.Y - 5, Size.X, 5, 0, Colours.Fade(Theme.White, .10f));
    }
}
