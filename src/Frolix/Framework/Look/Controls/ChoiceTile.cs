/*
 * Keeps a tile's face, children and chosen state in step. Setting IsChosen switches Kind, from
 * which both Draw and OnAppearanceChanged take their colours, while PressDepth moves the face and
 * the children together.
 */
using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>A large tile for one of several answers. The chosen tile is green.</summary>
public abstract class ChoiceTile : Pressable
{
    public bool IsChosen
    {
        get;
        set
        {
            if (field == value)
                return;
            // Stored before the calls below, because Kind reads IsChosen when the labels are
            // recoloured.
            SetAndRedraw(ref field, value);
            OnAppearanceChanged();
            if (value && IsActive)
                OnChosen();
        }
    }

    /// <summary>Called when the tile is chosen while it is visible.</summary>
    protected virtual void OnChosen() { }

    ButtonKind Kind => IsChosen ? ButtonKind.Good : ButtonKind.Soft;

    float PressDepth => PressProgress * (Theme.LedgeHeight - 2);

    protected sealed override void OnAppearanceChanged()
    {
        foreach (var part in Children)
        {
            // Shift counts upwards, so the negative value lowers each child with the face in Draw.
            part.Shift = new Vector2(0, -PressDepth);
            // Only direct child labels are recoloured, not those nested deeper.
            if (part is Label label)
                label.Colour = ButtonColours.Of(Kind).Text;
        }
    }

    protected override void Draw(Painter p)
    {
        var colours = ButtonColours.Of(Kind);
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.LedgeHeight, colours.Ledge);
        p.Box(0, PressDepth, Size.X, Size.Y, Theme.PanelRadius, colours.FaceColour(Kind, HoverProgress, PressProgress));
        DrawFocus(p, Theme.PanelRadius, Theme.LedgeHeight);
    }
}
