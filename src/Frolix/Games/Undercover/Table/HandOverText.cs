using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>The instruction at the top of a screen, large enough to be read across the table.</summary>
sealed class HandOverText : Widget
{
    public HandOverText(string title, string description)
    {
        Anchor = Anchor.FillTop;
        Height = 300;
        Add(new Label(title) { FontSize = Theme.Mega, Heavy = true, Anchor = Anchor.FillTop });
        Add(new Label(description) { FontSize = Theme.H3, MaxLines = 2, Anchor = Anchor.Top, Y = -190, MaxWidth = 1400 });
    }
}
