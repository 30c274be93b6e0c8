using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Devtools;

/// <summary>Covers a screen, and draws a frame with a name around each widget that can be touched.</summary>
sealed class TouchMarks : Widget
{
    const float FontSize = 20;

    static readonly SKColor MarkColour = new(230, 0, 60);

    public TouchMarks() => Anchor = Anchor.Fill;

    protected override void Draw(Painter p)
    {
        foreach (var widget in Scene!.Root.ActiveTree().OfType<Widget>().Where(CanBeTouched))
        {
            var half = widget.Size / 2;
            var corner = widget.ToWorld(new Vector2(-half.X, half.Y));
            var other = widget.ToWorld(new Vector2(half.X, -half.Y));
            var x = Math.Min(corner.X, other.X) + Size.X / 2;
            var y = Size.Y / 2 - Math.Max(corner.Y, other.Y);
            p.Frame(x, y, Math.Abs(other.X - corner.X), Math.Abs(other.Y - corner.Y), 0, MarkColour, 3);

            var name = widget.Name.Length > 0 ? widget.Name : widget.GetType().Name;
            p.Box(x, y, Fonts.MeasureWidth(name, FontSize) + 12, FontSize * 1.3f, 0, MarkColour);
            p.Text(name, x + 6, y + FontSize * .65f, FontSize, SKColors.White);
        }
    }

    /// <summary>Whether a touch on the widget's middle reaches it.</summary>
    bool CanBeTouched(Widget widget)
    {
        if (!widget.Touchable)
            return false;
        SceneObject? found = InputState.Find(Scene!, widget.WorldPosition);
        while (found != null && found != widget)
            found = found.Parent;
        return found != null;
    }
}
