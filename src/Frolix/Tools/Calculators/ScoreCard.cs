using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Tools.Calculators;

/// <summary>A player with the sum so far, large enough for the whole table; it may be a button.</summary>
sealed class ScoreCard : Pressable
{
    readonly Avatar face;
    readonly Label lbl_name, lbl_sum, lbl_sub;
    readonly Badge crown;

    public ScoreCard(int seat)
    {
        Anchor = Anchor.FillLeft;
        Width = 300;
        Grow = 1;
        Touchable = false;

        Add(face = new Avatar { Look = SheetFaces.Look(seat), Radius = Theme.ButtonRadius });
        Add(crown = new Badge(92) { Icon = "crown", Fill = Theme.Yolk });
        Add(lbl_name = new Label { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, MayBeCut = true });
        Add(lbl_sum = new Label { FontSize = 104, Heavy = true });
        Add(lbl_sub = new Label { FontSize = Theme.Lead, Colour = Theme.Ink2 });
    }

    /// <param name="sub">A second, smaller number.</param>
    /// <param name="leads">Nobody has more.</param>
    public void Init(string name, decimal sum, string sub = "", bool leads = false)
    {
        lbl_name.Text = name;
        lbl_sum.Text = Amounts.Signed(sum);
        lbl_sum.Colour = SheetFaces.Colour(sum);
        lbl_sub.Text = sub;
        crown.Active = leads;
        Relayout();
    }

    protected override bool TakesFocus => Touchable;

    protected override void FaceMoved()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -6 * Pressing);
    }

    protected override void ArrangeChildren()
    {
        var room = Size.X - 40;
        float texts = lbl_sub.Text.Length > 0 ? 330 : 270;
        var side = Math.Min(Size.X - 72, Size.Y - texts);
        // From the middle of what there is.
        var top = (side + texts) / 2;
        PlaceChild(face, new Vector2(0, top - 36 - side / 2), new Vector2(side));
        PlaceChild(crown, new Vector2(side / 2 - 24, top - 60), new Vector2(crown.Width));
        PlaceChild(lbl_name, new Vector2(0, top - side - 78), new Vector2(room, 60));
        PlaceChild(lbl_sum, new Vector2(0, top - side - 172), new Vector2(room, 130));
        PlaceChild(lbl_sub, new Vector2(0, top - side - 262), new Vector2(room, 56));
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Touchable ? Theme.PaperLedge : Theme.PanelLedge);
        p.Box(0, 6 * Pressing, Size.X, Size.Y, Theme.PanelRadius, Colours.Mix(Theme.Paper, Theme.White, Pointing));
        DrawFocus(p, Theme.PanelRadius, Theme.PanelLedgeHeight);
    }
}
