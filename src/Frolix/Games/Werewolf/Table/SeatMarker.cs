using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The role that the player on this device has guessed for another player.
/// It is a small head on the seat, or a larger button while the guess can be changed.
/// </summary>
sealed class SeatMarker : Pressable
{
    string marker = "";

    public SeatMarker()
    {
        TouchMargin = new Edges(8);
        Touchable = false;
        Active = false;
    }

    /// <summary>The name of a picture in assets/marker. Empty for none.</summary>
    public string Marker
    {
        get => marker;
        set
        {
            SetAndRedraw(ref marker, value);
            Active = value.Length > 0;
        }
    }

    protected override bool TakesFocus => Touchable && base.TakesFocus;

    protected override void Draw(Painter p)
    {
        var pressDepth = 4 * PressProgress;
        if (Touchable)
            p.Dot(Size.X / 2, Size.Y / 2 + 6, Size.X / 2, Theme.PanelLedgeColour);
        p.Art("marker/" + marker, new(0, pressDepth, Size.X, Size.Y + pressDepth));
        if (Touchable && HoverProgress > 0)
            p.Ring(Size.X / 2, Size.Y / 2 + pressDepth, Size.X / 2, Colours.Fade(Theme.Yolk, HoverProgress), 5);
        DrawFocus(p, Size.X / 2);
    }
}
