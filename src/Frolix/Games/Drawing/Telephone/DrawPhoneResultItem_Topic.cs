using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>A text of a chain, on a strip of paper. Playing it types the text letter by letter.</summary>
sealed class DrawPhoneResultItem_Topic : DrawPhoneResultItem
{
    /// <summary>Seconds per letter.</summary>
    const double playDuration = .06;

    const float SidePadding = 56, TopPadding = 24;
    const float TextWidth = PaperWidth - 2 * SidePadding;

    readonly TypedLabel lbl;
    readonly PaperPanel paper;

    /// <param name="isFirst">Whether the text began the chain. The other texts describe a drawing.</param>
    public DrawPhoneResultItem_Topic(Wolf.Player player, string text, bool isFirst)
        : base(player, isFirst ? "Draw_Phone_Result_wrote" : "Draw_Phone_Result_guessed")
    {
        var isEmpty = text.Length == 0;
        lbl = new TypedLabel
        {
            Anchor = Anchor.FillMiddle,
            FontSize = Theme.H2, Heavy = !isEmpty, Colour = isEmpty ? Theme.Ink2 : Theme.Ink,
            Align = TextAlign.Left, MaxLines = 3, LineHeight = 1.2f, AllowsTruncation = true,
        };
        if (isEmpty)
        {
            lbl.Key = "Draw_Phone_Result_nothing";
            lbl.FontSize = Theme.H3;
        }
        else
        {
            lbl.Text = text;
            // A text that fits on one line is larger.
            if (Fonts.MeasureWidth(text, Theme.H1, true) <= TextWidth)
                lbl.FontSize = Theme.H1;
        }

        Add(paper = new PaperPanel { Anchor = Anchor.FillMiddle, Padding = new(SidePadding, TopPadding), Children = [lbl] });
    }

    protected override bool IsAuthorOnRight => false;

    public override double duration => StartDelay + playDuration * lbl.Text.Length + NextItemDelay;

    public override void Play()
    {
        base.Play();
        AudioSet.playSFX("card_flip");
        lbl.VisibleLetterCount = 0;
        new Sequence(this, unscaled: true)
            .Wait(StartDelay)
            .Run(playDuration * lbl.Text.Length, t => lbl.VisibleLetterCount = (int)(t * lbl.Text.Length))
            .Call(Finish);
    }

    public override void Finish()
    {
        base.Finish();
        lbl.VisibleLetterCount = int.MaxValue;
    }

    protected override float HeightFor(float width) => Math.Max(MinAuthorHeight, MeasureChild(paper, PaperWidth).Y);

    protected override void ArrangeChildren()
    {
        base.ArrangeChildren();
        PlacePaper(paper);
    }
}
