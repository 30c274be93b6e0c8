using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A role in the settings: sign, name, description and number of players.</summary>
sealed class RolePanel : PaperPanel
{
    /// <param name="controls">The widgets at the lower right, for example buttons that change the number.</param>
    public RolePanel(CoverGame.Role role, string key, Label count, params Widget[] controls)
    {
        Anchor = Anchor.FillLeft;
        Width = 400;
        Grow = 1;

        count.FontSize = 110;
        count.Heavy = true;
        count.Colour = Theme.Ink;
        count.Anchor = Anchor.BottomLeft;

        Add(new RoleSign(role, 84) { Anchor = Anchor.TopLeft });
        Add(new Label(key)
        {
            FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
            Anchor = Anchor.FillTop, Margin = new Edges(108, 0, 0, 0), Y = 6,
        });
        Add(new Label(key + "_desc")
        {
            FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left, MaxLines = 2, LineHeight = 1.25f,
            Anchor = Anchor.FillTop, Margin = new Edges(108, 0, 0, 0), Y = -56,
        });
        Add(count);
        Add(new Row { Anchor = Anchor.BottomRight, Gap = Theme.Gap4, Y = 20, Children = [.. controls] });
    }
}
