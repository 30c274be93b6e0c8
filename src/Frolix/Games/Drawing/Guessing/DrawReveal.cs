using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The finished drawing in a frame, and the players who earned a point with it.</summary>
sealed class DrawReveal : Widget
{
    readonly Texture picture = new() { Anchor = Anchor.Fill };
    readonly FramedPicture frame;
    readonly PlayerText lbl_score = new() { Width = 960, FontSize = Theme.Lead, WrappedFontSize = Theme.Body };

    public DrawReveal()
    {
        frame = new FramedPicture
        {
            Width = 720 + 2 * FramedPicture.FrameWidth, Height = 360 + 2 * FramedPicture.FrameWidth,
            Children = [picture],
        };
        Add(new Column { Gap = Theme.Gap3, Children = [frame, lbl_score] });
    }

    /// <param name="drawing">The caller disposes the image. Null if there is no drawing.</param>
    /// <param name="score">Null if no player guessed the word.</param>
    public void Show(SKImage? drawing, Wolf.DrawResult_Data? score)
    {
        picture.Image = drawing;
        frame.Active = drawing != null;
        lbl_score.Arguments = score == null
            ? []
            : [KnownPlayers.Find(score.uid ?? "").Face(), KnownPlayers.Find(score.target ?? "").Face()];
        lbl_score.Key = score == null ? "Draw_Playing_answer_empty" : "Draw_Playing_answer_score";
    }
}
