/*
 * Shows one player's avatar, name and total, with an optional second number and a crown for the
 * leader. The constructor fixes the avatar by seat, and Init supplies the rest and can be called
 * again when scores change. The layout stacks the parts from the top edge of a vertically centred
 * block, while drawing adds the card behind them and follows the press and hover progress.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Tools.Calculators;

/// <summary>A large card with a player and their total. It can be a button.</summary>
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
        // A card starts as plain display. Setting Touchable makes it a button, which also lets it
        // take the focus and changes the colour of its ledge.
        Touchable = false;

        Add(face = new Avatar { Look = SheetFaces.LookOf(seat), Radius = Theme.ButtonRadius });
        Add(crown = new Badge(92) { Icon = "crown", Fill = Theme.Yolk });
        Add(lbl_name = new Label { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, AllowsTruncation = true });
        Add(lbl_sum = new Label { FontSize = 104, Heavy = true });
        Add(lbl_sub = new Label { FontSize = Theme.Lead, Colour = Theme.Ink2 });
    }

    /// <param name="sub">A second, smaller number.</param>
    /// <param name="leads">Whether the player has the highest total and gets a crown.</param>
    public void Init(string name, decimal sum, string sub = "", bool leads = false)
    {
        lbl_name.Text = name;
        lbl_sum.Text = Amounts.FormatSigned(sum);
        lbl_sum.Colour = SheetFaces.ColourOf(sum);
        lbl_sub.Text = sub;
        crown.Active = leads;
        // An empty second number changes the height reserved for text, so the face and all the
        // texts may have to move.
        Relayout();
    }

    protected override bool TakesFocus => Touchable;

    protected override void OnAppearanceChanged()
    {
        // The contents sink together with the card's surface. The sign is opposite to the one in
        // Draw because y grows upwards in the layout but downwards in the painter.
        foreach (var child in Children)
            child.Shift = new Vector2(0, -6 * PressProgress);
    }

    protected override void ArrangeChildren()
    {
        var textWidth = Size.X - 40;
        float textHeight = lbl_sub.Text.Length > 0 ? 330 : 270;
        // The face is as large as the width or the height left by the texts allows. A card of 300
        // by 600 without a second number gives min(228, 330) = 228, so top is (228 + 270) / 2 =
        // 249 and the total is centred at 249 - 228 - 172 = -151.
        var faceSize = Math.Min(Size.X - 72, Size.Y - textHeight);
        // The top edge of the card's contents, measured from its middle.
        var top = (faceSize + textHeight) / 2;
        PlaceChild(face, new Vector2(0, top - 36 - faceSize / 2), new Vector2(faceSize));
        PlaceChild(crown, new Vector2(faceSize / 2 - 24, top - 60), new Vector2(crown.Width));
        PlaceChild(lbl_name, new Vector2(0, top - faceSize - 78), new Vector2(textWidth, 60));
        PlaceChild(lbl_sum, new Vector2(0, top - faceSize - 172), new Vector2(textWidth, 130));
        PlaceChild(lbl_sub, new Vector2(0, top - faceSize - 262), new Vector2(textWidth, 56));
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Touchable ? Theme.PaperLedge : Theme.PanelLedgeColour);
        p.Box(0, 6 * PressProgress, Size.X, Size.Y, Theme.PanelRadius, Colours.Mix(Theme.Paper, Theme.White, HoverProgress));
        DrawFocus(p, Theme.PanelRadius, Theme.PanelLedgeHeight);
    }
}
