using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

/// <summary>A widget with one main colour.</summary>
public interface ITinted
{
    SKColor Colour { get; set; }
}

/// <summary>A rectangle with round corners. It can have a ledge: the same shape in another colour, a little lower.</summary>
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

    /// <summary>The height of the visible ledge. 0 for none.</summary>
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

/// <summary>An icon from assets/icon in one colour.</summary>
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

    /// <summary>The name of the file without its extension.</summary>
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

/// <summary>A picture from assets/, such as "game/dice", as large as fits.</summary>
public class Sprite : Widget
{
    string image = "";

    public Sprite()
    {
    }

    public Sprite(string image) => this.image = image;

    /// <summary>The path below assets/, without the extension. Empty for no picture.</summary>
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

/// <summary>
/// A picture that is created or loaded while the app runs, such as a photo, a drawing or a QR code.
/// It fills the widget, and the rest is cut off.
/// </summary>
public class Texture : Widget
{
    SKImage? image;
    float radius;
    Vector2 offset;

    /// <summary>The picture. Its creator disposes it, but must first set this to null.</summary>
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
    /// The point of the picture in the widget's lower left corner, as fractions of the picture's size.
    /// The picture is repeated in all directions.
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
