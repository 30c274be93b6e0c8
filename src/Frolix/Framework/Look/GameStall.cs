using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A game in the chooser: a small stall with awning, picture, name and number of players.</summary>
public sealed class GameStall : Pressable, ICaptioned, IHued
{
    readonly Chip? mark;
    bool isChosen;

    /// <param name="game">The game's id in <see cref="Theme.Games"/>.</param>
    /// <param name="key">Key of its name.</param>
    /// <param name="markKey">A word on a chip, such as "common_new"; none when empty.</param>
    public GameStall(string game, string key = "", string markKey = "")
    {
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

    /// <summary>A yolk ring.</summary>
    public bool IsChosen
    {
        get => isChosen;
        set => Show(ref isChosen, value);
    }

    float Window => Size.Y * .60f;

    float Sunk => 6 * Pressing - 5 * Pointing * (1 - Pressing);

    protected override void FaceMoved()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -Sunk);
    }

    protected override void ArrangeChildren()
    {
        float left = -Size.X / 2, top = Size.Y / 2, width = Size.X - 50;
        Put(Label, 28, Window + 62, width);
        Put(Sub, 28, Window + 112, width);
        Put(Players, 66, Size.Y - 38, width - 38);
        if (mark != null)
            PlaceChild(mark, new Vector2(-left - 20 - mark.Measure().X / 2, top - Window + 30), mark.Measure());

        void Put(Label label, float x, float y, float room) => PlaceChild(label, new Vector2(left + x + room / 2, top - y), new Vector2(room, label.FontSize * 1.45f));
    }

    protected override void Draw(Painter p)
    {
        float sunk = Sunk, radius = Theme.PanelRadius;
        if (isChosen)
            p.Box(-10, -10 + sunk, Size.X + 20, Size.Y + 20, radius + 10, Theme.Yolk);
        else
            p.Box(0, Theme.PanelLedgeHeight, Size.X, Size.Y, radius, Theme.PanelLedge);
        p.Canvas.Translate(0, sunk);
        var (size, window) = (Size, Window);
        p.Still($"stall {Hue.Id}", size.X, size.Y, inner => Paint(inner, Hue, size, window));
        if (Players.Text.Length > 0)
            p.Icon("players", 42, size.Y - 38, 30, Hue.Field);
        p.Canvas.Translate(0, -sunk);
        DrawFocus(p, radius);
    }

    static void Paint(Painter p, Hue hue, Vector2 size, float window)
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
        p.Art("game/" + hue.Id, SKRect.Create(10, window - picture * 2 / 3, picture, picture * 2 / 3));
        p.Box(0, window - 2, size.X, 10, 0, hue.Deep);
        Awning.Paint(p, 0, -2, size.X, 58, 7, hue.Bright);
    }
}
