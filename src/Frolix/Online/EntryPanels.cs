using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Online;

/// <summary>
/// The panels of an entry screen: the player's picture and name, and beside them the guide.
/// In a higher window the picture becomes larger, up to half of the width.
/// </summary>
sealed class EntryPanels : Widget
{
    const float DefaultProfileWidth = 584, DefaultHeight = 822;

    readonly ProfilePicSelector profile;
    readonly PaperPanel guide;

    public EntryPanels(ProfilePicSelector profile, PaperPanel guide)
    {
        this.profile = profile;
        this.guide = guide;
        Anchor = Anchor.Fill;
        Add(profile);
        Add(guide);
    }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var profileWidth = Math.Min(DefaultProfileWidth + Math.Max(0, Size.Y - DefaultHeight), (Size.X - Theme.Gap5) / 2);
        var guideWidth = Size.X - profileWidth - Theme.Gap5;
        PlaceChild(profile, new Vector2((profileWidth - Size.X) / 2, 0), new Vector2(profileWidth, Size.Y));
        PlaceChild(guide, new Vector2((Size.X - guideWidth) / 2, 0), new Vector2(guideWidth, Size.Y));
    }
}
