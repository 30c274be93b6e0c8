/*
 * Shows one game as a pressable stall, either with still art or with a live widget. Setting
 * Picture picks the second way: it puts a clipped window and a Roof in front of the other
 * children, and the painted background then leaves out its own art and awning. ArrangeChildren
 * places the children, while Draw paints the ground beneath them. Both depend on Window for the
 * height of the upper part, and Sunk moves the painted face and the children together.
 */
using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A game in the chooser: a small stall with awning, picture, name and number of players.</summary>
public sealed class GameStall : Pressable, ICaptioned, IHued
{
    const float RoofHeight = 58;

    readonly Chip? mark;
    readonly Panel? window;
    readonly Roof? roof;
    bool isChosen;

    /// <param name="game">The game's id in <see cref="Theme.Games"/>.</param>
    /// <param name="key">Key of its name.</param>
    /// <param name="markKey">A word on a chip, such as "common_new"; none when empty.</param>
    public GameStall(string game, string key = "", string markKey = "")
    {
        // Must come first: the colour of Players below is read from it, and so is the roof's when
        // Picture is set after the constructor.
        Hue = Theme.Game(game);
        Width = 331;
        Height = 474;
        Add(Label = new Label { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left });
        Add(Sub = new Label { FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left });
        Add(Players = new Label { FontSize = Theme.Small, Colour = Hue.Field, Heavy = true, Align = TextAlign.Left });
        if (key.Length > 0)
            Label.Key = key;
        if (markKey.Length > 0)
            Add(mark = new Chip(ChipKind.Now, markKey, size: Theme.Least));
    }

    public Hue Hue { get; }

    public Label Label { get; }

    /// <summary>A line below the name.</summary>
    public Label Sub { get; }

    /// <summary>For how many: "3–10".</summary>
    public Label Players { get; }

    /// <summary>Something that lives, in place of the game's picture. It hangs in the part of the window that the roof leaves open.</summary>
    public Widget? Picture
    {
        get => window?.Children[0] as Widget;
        init
        {
            // Null leaves window unset, so the stall keeps its still art and painted awning.
            if (value == null)
                return;
            Insert(0, window = new Panel { Clips = true, Children = [value] });
            Insert(1, roof = new Roof(Hue));
            Sub.Anchor = Anchor.FillMiddle;
        }
    }

    /// <summary>A yolk ring.</summary>
    public bool IsChosen
    {
        get => isChosen;
        set => Show(ref isChosen, value);
    }

    /// <summary>
    /// At a height of 474 this is 284.4 with still art and 282 with a live picture, where a fixed
    /// 192 remains below for the texts.
    /// </summary>
    float Window => window == null ? Size.Y * .60f : Size.Y - 192;

    /// <summary>An odd number of about the same width on narrow and wide stalls.</summary>
    static int Stripes(float width) => (int)(width / 58) | 1;

    /// <summary>
    /// Downward offset of the face: 0 at rest, -5 (raised) when Pointing is 1, and 6 when Pressing
    /// is 1. The last factor takes the lift away as the press grows.
    /// </summary>
    float Sunk => 6 * Pressing - 5 * Pointing * (1 - Pressing);

    protected override void FaceMoved()
    {
        // Negated because y points upwards for children but downwards on the canvas.
        foreach (var child in Children)
            child.Shift = new Vector2(0, -Sunk);
    }

    protected override void ArrangeChildren()
    {
        float left = -Size.X / 2, top = Size.Y / 2, width = Size.X - 50;
        if (window != null)
        {
            // The window begins 16 above the roof's lower edge, so no gap shows between them. With
            // Window at 282 it covers 42 to 282 below the top, and the roof 0 to 58.
            const float open = RoofHeight - 16;
            PlaceChild(window, new Vector2(0, top - (Window + open) / 2), new Vector2(Size.X, Window - open));
            PlaceChild(roof!, new Vector2(0, top - RoofHeight / 2), new Vector2(Size.X, RoofHeight));
        }
        Put(Label, 28, Window + 62, width);
        if (Sub.Lines == 1)
            Put(Sub, 28, Window + 112, width);
        else
        {
            // A single character must not need a line of its own.
            width = Size.X - 44;
            // Text too wide at Small that fits one line at Least gets Least; longer text wraps at
            // Small. The size must be set before MeasureChild, because the height depends on it.
            var natural = Fonts.Width(Sub.Text, Theme.Small);
            Sub.FontSize = natural > width && natural * Theme.Least / Theme.Small <= width ? Theme.Least : Theme.Small;
            var height = Math.Min(MeasureChild(Sub, width).Y, Size.Y - Window - 110);
            PlaceChild(Sub, new Vector2(left + 28 + width / 2, top - Window - 92 - height / 2), new Vector2(width, height));
        }
        // Starts 38 further right than the name, past the icon that Draw puts at 42, and is 38
        // narrower, so the right edge stays in line.
        Put(Players, 66, Size.Y - 38, width - 38);
        if (mark != null)
            PlaceChild(mark, new Vector2(-left - 20 - mark.Measure().X / 2, top - Window + 30), mark.Measure());

        // Takes the text's left edge and vertical middle, counted from the stall's top left
        // corner, and turns them into the centre that PlaceChild needs.
        void Put(Label label, float x, float y, float room) => PlaceChild(label, new Vector2(left + x + room / 2, top - y), new Vector2(room, label.FontSize * 1.45f));
    }

    protected override void Draw(Painter p)
    {
        // The ring adds sunk itself, because the canvas is shifted only afterwards. The ledge
        // ignores it and stays put while the face moves.
        float sunk = Sunk, radius = Theme.PanelRadius;
        if (isChosen)
            p.Box(-10, -10 + sunk, Size.X + 20, Size.Y + 20, radius + 10, Theme.Yolk);
        else
            p.Ledge(Size.X, Size.Y, radius, Theme.PanelLedgeHeight, Theme.PanelLedge);
        p.Canvas.Translate(0, sunk);
        var (size, window) = (Size, Window);
        var isEmpty = this.window != null;
        // The name includes hue and isEmpty because the painting differs with both.
        p.Still($"stall {Hue.Id} {isEmpty}", size.X, size.Y, inner => Paint(inner, Hue, size, window, isEmpty));
        if (Players.Text.Length > 0)
            p.Icon("players", 42, size.Y - 38, 30, Hue.Field);
        p.Canvas.Translate(0, -sunk);
        DrawFocus(p, radius);
    }

    static void Paint(Painter p, Hue hue, Vector2 size, float window, bool isEmpty)
    {
        p.ClipRound(SKRect.Create(size.X, size.Y), Theme.PanelRadius);
        p.Box(0, 0, size.X, size.Y, 0, Theme.Paper);
        p.Box(0, 0, size.X, window, 0, hue.Field);
        using (var light = new SKPaint { IsDither = true })
        {
            light.Shader = SKShader.CreateRadialGradient(new SKPoint(size.X / 2, window * .55f), size.X * .62f, [Colours.Fade(hue.Bright, .75f), hue.Bright.WithAlpha(0)], SKShaderTileMode.Clamp);
            p.Canvas.DrawRect(0, 0, size.X, window, light);
        }
        var picture = size.X - 20;
        if (!isEmpty)
            p.Art("game/" + hue.Id, SKRect.Create(10, window - picture * 2 / 3, picture, picture * 2 / 3));
        p.Box(0, window - 2, size.X, 10, 0, hue.Deep);
        if (!isEmpty)
            Awning.Paint(p, 0, -2, size.X, RoofHeight, 7, hue.Bright);
    }

    /// <summary>The awning, over what moves in the window.</summary>
    internal sealed class Roof : Widget
    {
        readonly Hue hue;

        public Roof(Hue hue)
        {
            this.hue = hue;
            Height = RoofHeight;
            Bleed = new Edges(0, 0, 0, Awning.Shadow);
        }

        protected override void Draw(Painter p) => p.Still($"roof {hue.Id}", Size.X, Size.Y + Awning.Shadow, inner =>
        {
            // Twice the height keeps the lower round corners below the awning, so only the upper
            // ones are cut.
            inner.ClipRound(SKRect.Create(Size.X, 2 * Size.Y), Theme.PanelRadius);
            Awning.Paint(inner, 0, -2, Size.X, Size.Y, Stripes(Size.X), hue.Bright);
        });
    }
}
