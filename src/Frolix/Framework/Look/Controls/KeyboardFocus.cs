using Frolix.Engine;

namespace Frolix.Framework;

public static class KeyboardFocus
{
    extension(Widget widget)
    {
        /// <summary>Whether somebody went here by keyboard. An outline says so, and a tap then is the Enter key, without a place.</summary>
        public bool ShowsFocus => Platform.Current.Input is { ShowsFocus: true } input && input.Focused == widget;
    }
}
