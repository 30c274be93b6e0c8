using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>A widget whose picture has one main colour.</summary>
public interface ITinted
{
    SKColor Colour { get; set; }
}

/// <summary>A flat rectangle with round corners, optionally on a ledge: the same shape a little lower in another colour.</summary>
public class Box : Widget, ITinted
{
    SKColor colour = SKColors.White;
    SKColor ledgeColour;
    float radius, ledge;

    public SKColor Colour
    {
        get => colour;
        set => SetAndRedraw(ref colour, value);
    }

    public float Radius
    {
        get => radius;
        set => SetAndRedraw(ref radius, value);
    }

    /// <summary>How far the ledge reaches down; 0 for none.</summary>
    public float Ledge
    {
        get => ledge;
        set
        {
            SetAndRedraw(ref ledge, value);
            Bleed = new Edges(0, 0, 0, value);
        }
    }

    public SKColor LedgeColour
    {
        get => ledgeColour;
        set => SetAndRedraw(ref ledgeColour, value);
    }

    protected internal override void Draw(Painter painter)
    {
        var round = Math.Min(radius, Math.Min(Size.X, Size.Y) / 2);
        if (ledge > 0 && colour.Alpha == 255)
            painter.Ledge(Size.X, Size.Y, round, ledge, ledgeColour);
        else if (ledge > 0)
            painter.Box(0, ledge, Size.X, Size.Y, round, ledgeColour);
        painter.Box(0, 0, Size.X, Size.Y, round, colour);
    }
}

/// <summary>An icon of assets/icon in one colour.</summary>
public class Icon : Widget, ITinted
{
    string image = "";
    SKColor colour = SKColors.White;

    public Icon()
    {
    }

    public Icon(string image, float size)
    {
        this.image = image;
        Width = Height = size;
    }

    /// <summary>The file's name without its ending.</summary>
    public string Image
    {
        get => image;
        set => SetAndRedraw(ref image, value);
    }

    public SKColor Colour
    {
        get => colour;
        set => SetAndRedraw(ref colour, value);
    }

    protected internal override bool IsDrawn => image.Length > 0;

    protected internal override void Draw(Painter painter) =>
        painter.Icon(image, Size.X / 2, Size.Y / 2, Math.Min(Size.X, Size.Y), colour);
}

/// <summary>A picture of assets/, such as "game/dice", as large as fits.</summary>
public class Sprite : Widget
{
    string image = "";

    public Sprite()
    {
    }

    public Sprite(string image) => this.image = image;

    /// <summary>The path below assets/, without its ending; empty shows nothing.</summary>
    public string Image
    {
        get => image;
        set
        {
            if (image == value)
                return;
            SetAndRedraw(ref image, value);
            if (!IsWidthSet || !IsHeightSet)
                Relayout();
        }
    }

    protected override Vector2 MeasureContent()
    {
        if (image.Length == 0 || VectorArt.Get(image) is not { ViewBox: var box })
            return Vector2.Zero;
        if (IsWidthSet)
            return new Vector2(Width, Width * box.Height / box.Width);
        if (IsHeightSet)
            return new Vector2(Height * box.Width / box.Height, Height);
        return new Vector2(box.Width, box.Height);
    }

    protected internal override bool IsDrawn => image.Length > 0;

    protected internal override void Draw(Painter painter) => painter.Art(image, SKRect.Create(0, 0, Size.X, Size.Y));
}

/// <summary>A picture made or loaded at run time: a photo, a drawing, a QR code. It is cut to fill the widget.</summary>
public class Texture : Widget
{
    SKImage? image;
    float radius;
    Vector2 offset;

    /// <summary>The picture; whoever made it disposes it, after taking it away here.</summary>
    public SKImage? Image
    {
        get => image;
        set
        {
            MarkMoved();
            image = value;
        }
    }

    public float Radius
    {
        get => radius;
        set => SetAndRedraw(ref radius, value);
    }

    /// <summary>
    /// The point of the picture that lies in the lower left corner, as parts of its size;
    /// what leaves on one side comes in on the other.
    /// </summary>
    public Vector2 Offset
    {
        get => offset;
        set => SetAndRedraw(ref offset, value);
    }

    protected internal override bool IsDrawn => image != null;

    protected internal override void Draw(Painter painter)
    {
        var area = SKRect.Create(0, 0, Size.X, Size.Y);
        if (offset == Vector2.Zero)
            painter.Image(image!, area, radius);
        else
            painter.RepeatedImage(image!, area, radius, offset);
    }
}
