using Frolix.Engine;

namespace Frolix.Framework;

public static class KeyboardFocus
{
    extension(Widget widget)
    {
        /// <summary>
        /// Whether the widget was focused with the keyboard. Then it shows an outline.
        /// A tap comes from the Enter key in this case, so the pointer's position must be ignored.
        /// </summary>
        public bool ShowsFocus => Platform.Current.Input is { ShowsFocus: true } input && input.Focused == widget;
    }
}
