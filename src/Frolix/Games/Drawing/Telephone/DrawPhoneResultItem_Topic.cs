using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A text of a chain, on a strip of paper. It is typed in letter by letter.</summary>
sealed class DrawPhoneResultItem_Topic : DrawPhoneResultItem
{
    /// <summary>Seconds a letter.</summary>
    const double playDuration = .06;

    const float FaceSize = 136, Side = 28, Top = 24, CaptionHeight = 52, TextWidth = Wide - FaceSize - 3 * Side;

    readonly TypedLabel lbl;
    readonly Widget face, caption;

    /// <param name="isFirst">It began the chain; the others say what they saw.</param>
    public DrawPhoneResultItem_Topic(Wolf.Player player, string text, bool isFirst) : base(player, isFirst ? "Draw_Phone_Result_wrote" : "Draw_Phone_Result_guessed")
    {
        var isEmpty = text.Length == 0;
        lbl = new TypedLabel
        {
            Anchor = Anchor.FillMiddle, FontSize = Theme.H2, Heavy = !isEmpty, Colour = isEmpty ? Theme.Ink2 : Theme.Ink, Align = TextAlign.Left, Lines = 3, LineHeight = 1.2f, MayBeCut = true,
        };
        if (isEmpty)
            (lbl.Key, lbl.FontSize) = ("Draw_Phone_Result_nothing", Theme.H3);
        else
            lbl.Text = text;
        Add(face = Face(FaceSize));
        Add(caption = Caption());
        Add(lbl);
    }

    public override double duration => Delay + playDuration * lbl.Text.Length + AfterDelay;

    public override void Play()
    {
        base.Play();
        AudioSet.playSFX("card_flip");
        lbl.Typed = 0;
        new Sequence(this, unscaled: true).Wait(Delay).Run(playDuration * lbl.Text.Length, t => lbl.Typed = (int)(t * lbl.Text.Length)).Call(Finish);
    }

    public override void Finish()
    {
        base.Finish();
        lbl.Typed = int.MaxValue;
    }

    protected override float HeightFor(float width) => Math.Max(FaceSize, CaptionHeight + MeasureChild(lbl, TextWidth).Y) + 2 * Top;

    protected override void ArrangeChildren()
    {
        var text = MeasureChild(lbl, TextWidth).Y;
        float left = 2 * Side + FaceSize - Size.X / 2, top = (CaptionHeight + text) / 2;
        PlaceChild(face, new Vector2(Side + FaceSize / 2 - Size.X / 2, Size.Y / 2 - Top - FaceSize / 2), new Vector2(FaceSize));
        PlaceChild(caption, new Vector2(left + caption.Measure().X / 2, top - CaptionHeight / 2), caption.Measure());
        PlaceChild(lbl, new Vector2(left + TextWidth / 2, top - CaptionHeight - text / 2), new Vector2(TextWidth, text));
    }

    protected override void Draw(Painter p)
    {
        p.Ledge(Size.X, Size.Y, Theme.PanelRadius, Theme.PanelLedgeHeight, Theme.PanelLedge);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, Theme.Paper);
    }
}
