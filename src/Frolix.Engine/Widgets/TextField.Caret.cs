using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

public partial class TextField
{
    /// <summary>Scrolls as far as the caret asks for, or to the start when nobody types, and puts the mark there.</summary>
    void PlaceCaret(bool follows = true)
    {
        if (Size.X <= 0)
            return;
        var room = Room;
        var half = LineHeight / 2;
        var at = Flow.PlaceOf(ShownCaret, AlignRoom, align);
        // Before the hint, not in the middle of it.
        if (Shown.Length == 0 && align == TextAlign.Centre)
            at.X = Math.Max(0, at.X - Placeholder.TextWidth / 2 - caret.Thickness);

        if (follows && !IsFocused)
        {
            scroll = Vector2.Zero;
        }
        else if (follows)
        {
            var least = at + new Vector2(caret.Thickness, half) - room;
            scroll = Vector2.Min(Vector2.Max(scroll, least), at - new Vector2(0, half));
        }
        var most = Flow.Size + new Vector2(caret.Thickness, 0) - room;
        scroll = lines == 1
            ? new Vector2(Math.Clamp(scroll.X, 0, Math.Max(0, most.X)), 0)
            : new Vector2(0, Math.Clamp(scroll.Y, 0, Math.Max(0, most.Y)));

        var place = Origin + at;
        caret.PutIn(Vector2.Zero, new Vector2(caret.Thickness, fontSize * 1.2f));
        caret.Position = new Vector2(place.X - Size.X / 2, Size.Y / 2 - place.Y);
        caret.IsOut = lines > 1 && (place.Y < inset.Top || place.Y > Size.Y - inset.Bottom);
    }

    /// <summary>The caret is a widget of its own, so that its blinking redraws nothing else.</summary>
    sealed class CaretMark : Widget
    {
        public readonly float Thickness = 4;
        SKColor colour = SKColors.White;
        double start;

        public CaretMark() => Alpha = 0;

        public bool IsOut { get; set; }

        public SKColor Colour
        {
            get => colour;
            set => Show(ref colour, value);
        }

        public void Restart()
        {
            if (Scene == null)
                return;
            start = Clocks.UnscaledTime;
            StartAnimating();
            Animate(0);
        }

        protected internal override bool Animate(float seconds)
        {
            const double on = .5;
            var blinks = Parent is TextField { IsFocused: true } field && field.editor.Start == field.editor.End;
            var isLit = Platform.Current.Input.IsUnattended || (Clocks.UnscaledTime - start) % (2 * on) < on;
            Alpha = blinks && !IsOut && isLit ? 1 : 0;
            return blinks;
        }

        protected internal override void Draw(Painter painter) => painter.Box(0, 0, Size.X, Size.Y, Thickness / 2, colour);
    }
}
