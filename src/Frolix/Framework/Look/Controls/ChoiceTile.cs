using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>One of several large answers side by side; the chosen one is green.</summary>
public abstract class ChoiceTile : Pressable
{
    public bool IsChosen
    {
        get;
        set
        {
            if (field == value)
                return;
            Show(ref field, value);
            FaceMoved();
            if (value && IsActive)
                Chosen();
        }
    }

    /// <summary>Called when it becomes the chosen one while it is seen.</summary>
    protected virtual void Chosen() { }

    ButtonKind Kind => IsChosen ? ButtonKind.Good : ButtonKind.Soft;

    float Sunk => Pressing * (Theme.Ledge - 2);

    protected sealed override void FaceMoved()
    {
        foreach (var part in Children)
        {
            part.Shift = new Vector2(0, -Sunk);
            if (part is Label label)
                label.Colour = ButtonColours.Of(Kind).Text;
        }
    }

    protected override void Draw(Painter p)
    {
        var colours = ButtonColours.Of(Kind);
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.Ledge, colours.Ledge);
        p.Box(0, Sunk, Size.X, Size.Y, Theme.PanelRadius, colours.Shown(Kind, Pointing, Pressing));
        DrawFocus(p, Theme.PanelRadius, Theme.Ledge);
    }
}
