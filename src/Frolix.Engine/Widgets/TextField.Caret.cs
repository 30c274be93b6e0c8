using System.Numerics;
using SkiaSharp;

namespace Frolix.Engine;

public partial class TextField
{
    /// <summary>
    /// Moves the caret mark to the caret's position, and scrolls until it is visible.
    /// Without the focus, the text scrolls back to its start.
    /// </summary>
    void PlaceCaret(bool scrollsToCaret = true)
    {
        if (Size.X <= 0)
            return;
        var innerSize = InnerSize;
        var half = LineHeight / 2;
        var textPosition = Flow.PositionOf(ShownCaret, AlignWidth, align);
        // The caret is before the placeholder text, not in its middle.
        if (ShownText.Length == 0 && align == TextAlign.Centre)
            textPosition.X = Math.Max(0, textPosition.X - Placeholder.TextWidth / 2 - caret.Thickness);

        if (scrollsToCaret && !IsFocused)
        {
            scroll = Vector2.Zero;
        }
        else if (scrollsToCaret)
        {
            var minScroll = textPosition + new Vector2(caret.Thickness, half) - innerSize;
            scroll = Vector2.Min(Vector2.Max(scroll, minScroll), textPosition - new Vector2(0, half));
        }
        var maxScroll = Flow.Size + new Vector2(caret.Thickness, 0) - innerSize;
        scroll = visibleLines == 1
            ? new Vector2(Math.Clamp(scroll.X, 0, Math.Max(0, maxScroll.X)), 0)
            : new Vector2(0, Math.Clamp(scroll.Y, 0, Math.Max(0, maxScroll.Y)));

        var fieldPosition = Origin + textPosition;
        caret.PlaceWithSize(Vector2.Zero, new Vector2(caret.Thickness, fontSize * 1.2f));
        caret.Position = new Vector2(fieldPosition.X - Size.X / 2, Size.Y / 2 - fieldPosition.Y);
        caret.IsScrolledOut = visibleLines > 1 && (fieldPosition.Y < padding.Top || fieldPosition.Y > Size.Y - padding.Bottom);
    }

    /// <summary>The caret is a separate widget, so that nothing else is drawn again when it blinks.</summary>
    sealed class CaretMark : Widget
    {
        public readonly float Thickness = 4;
        SKColor colour = SKColors.White;
        double blinkStartedAt;

        public CaretMark() => Alpha = 0;

        public bool IsScrolledOut { get; set; }

        public SKColor Colour
        {
            get => colour;
            set => SetAndRedraw(ref colour, value);
        }

        public void Restart()
        {
            if (Scene == null)
                return;
            blinkStartedAt = Clocks.UnscaledTime;
            StartAnimating();
            Animate(0);
        }

        protected internal override bool Animate(float seconds)
        {
            const double on = .5;
            var blinks = Parent is TextField { IsFocused: true } field && field.editor.Start == field.editor.End;
            var isLit = Platform.Current.Input.IsUnattended || (Clocks.UnscaledTime - blinkStartedAt) % (2 * on) < on;
            Alpha = blinks && !IsScrolledOut && isLit ? 1 : 0;
            return blinks;
        }

        protected internal override void Draw(Painter painter) => painter.Box(0, 0, Size.X, Size.Y, Thickness / 2, colour);
    }
}
