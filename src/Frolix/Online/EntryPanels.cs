using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Online;

/// <summary>
/// Who one is, and beside it what there is to know.
/// In a higher window the player's picture takes the room, up to half of it.
/// </summary>
sealed class EntryPanels : Widget
{
    const float Narrow = 584, Low = 822;

    readonly ProfilePicSelector who;
    readonly PaperPanel what;

    public EntryPanels(ProfilePicSelector who, PaperPanel what)
    {
        this.who = who;
        this.what = what;
        Anchor = Anchor.Fill;
        Add(who);
        Add(what);
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var own = Math.Min(Narrow + Math.Max(0, Size.Y - Low), (Size.X - Theme.Inside) / 2);
        var rest = Size.X - own - Theme.Inside;
        PlaceChild(who, new Vector2((own - Size.X) / 2, 0), new Vector2(own, Size.Y));
        PlaceChild(what, new Vector2((Size.X - rest) / 2, 0), new Vector2(rest, Size.Y));
    }
}
