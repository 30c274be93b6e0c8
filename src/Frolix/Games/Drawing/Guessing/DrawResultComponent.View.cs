using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>One drawing, large, and what can be done with it.</summary>
partial class DrawResultComponent
{
    /// <summary>Seconds before the replay begins, and that it takes at most.</summary>
    const double PreviewDelay = .15, PreviewTime = 3;

    /// <summary>Of the frame, whose paper is half as high as wide, and of the panel beside it.</summary>
    const float ViewHeight = (WallWidth - 2 * FramedPicture.Frame) / 2 + 2 * FramedPicture.Frame;

    readonly RemoteDrawable item_view = new() { IsFramed = true };
    readonly Label lbl_topic = new()
    {
        FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink, Lines = 3,
        Anchor = Anchor.FillMiddle,
    };
    readonly PlayerText lbl_by = new() { FontSize = Theme.Body, Anchor = Anchor.FillMiddle };
    readonly Label lbl_pic_status = new()
    {
        FontSize = Theme.Small, Heavy = true, Colour = Theme.JadeDeep, MayBeCut = true,
        Anchor = Anchor.FillMiddle,
    };

    /// <summary>Names of files begin with when the drawing was opened.</summary>
    string fileName = "";

    Wolf.StepBucket? shown;
    DrawingReplay? replay;
    double replayStart;

    Panel View() => new()
    {
        Children =
        [
            new FramedPicture
            {
                Anchor = Anchor.Left, Width = WallWidth, Height = ViewHeight,
                Children = [item_view],
            },
            new PaperPanel
            {
                Anchor = Anchor.Right, Width = SideWidth, Height = ViewHeight,
                Children =
                [
                    new Column { Anchor = Anchor.FillTop, Gap = Theme.Gap2, Children = [lbl_topic, lbl_by] },
                    new Column
                    {
                        Anchor = Anchor.FillBottom, Gap = Theme.Gap4,
                        Children =
                        [
                            lbl_pic_status,
                            Action("Draw_Result_btn_pic_save", "save", SavePicture),
                            Action("Draw_Result_btn_pic_share", "copy", SharePicture),
                            Action("Draw_Result_btn_mov_save", "film", () => OpenMovDialog(false)),
                            Action("Draw_Result_btn_mov_share", "share", () => OpenMovDialog(true)),
                        ],
                    },
                ],
            },
        ],
    };

    static SoftButton Action(string key, string icon, Action action) =>
        new(key, icon) { Anchor = Anchor.FillMiddle, Height = 84, Tapped = action };

    void OpenView(Wolf.DrawResult_Data answer)
    {
        if (!d_boardBucket.TryGetValue(answer.id!, out shown))
            return;
        go_list.Active = false;
        go_hint.Active = false;
        go_view.Active = true;

        lbl_topic.Text = answer.answer ?? "";
        var isScored = answer.type == Wolf.DrawResult_Type.SCORE;
        lbl_by.Arguments = isScored ? [DrawCrew.Find(answer.uid ?? "").Face(), DrawCrew.Find(answer.target ?? "").Face()] : [];
        lbl_by.Key = isScored ? "Draw_Playing_answer_score" : "Draw_Playing_answer_empty";
        lbl_pic_status.Text = "";
        fileName = $"{Albums.Stamp}_{answer.round}_{answer.day}_{answer.turn}_board";

        item_view.locked = true;
        item_view.ResetCanvas();
        item_view.ReplaySteps(shown.steps, skipUndo: true);

        replay = new DrawingReplay(shown, PreviewTime);
        replayStart = Clocks.UnscaledTime + PreviewDelay;
        AudioSet.playSFX("card_flip");
    }

    void CloseView()
    {
        shown = null;
        replay = null;
    }

    /// <summary>Draws what is due.</summary>
    void StepView()
    {
        if (replay == null || Clocks.UnscaledTime < replayStart)
            return;
        var due = replay.TakeUntil(Clocks.UnscaledTime - replayStart);
        if (item_view.Drawing.steps.Count == shown!.steps.Count && due.Length > 0 && due[0].Equals(shown.steps[0]))
            item_view.ResetCanvas();
        if (due.Length > 0)
            item_view.ReplaySteps(due, skipUndo: false);
        if (replay.IsOver)
            replay = null;
    }

    /// <summary>The whole drawing, however much of it can be seen at the moment.</summary>
    SKImage Picture()
    {
        var sheet = new Drawable();
        sheet.ReplaySteps(shown!.steps, skipUndo: true);
        return sheet.Copy();
    }

    void SavePicture()
    {
        using var picture = Picture();
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        var name = fileName + ".png";
        var file = png.ToArray();
        PermissionChecker.Grant(() => TellSaved(Platform.Current.Albums.AddPicture(name, file) != null), () => TellSaved(false));
    }

    void TellSaved(bool isSaved) =>
        Tell(
            isSaved ? "Draw_Result_pic_saved" : "Draw_Result_pic_failed",
            isSaved,
            Albums.Short(Platform.Current.Albums.Pictures));

    /// <param name="folder">Where what was saved can be found.</param>
    void Tell(string key, bool isGood, string folder)
    {
        lbl_pic_status.Arguments = [folder];
        lbl_pic_status.Key = key;
        lbl_pic_status.Colour = isGood ? Theme.JadeDeep : Theme.RedDeep;
    }

    void SharePicture()
    {
        using var picture = Picture();
        Platform.Current.Clipboard.SetImage(picture);
        SpeechNote.Say("Draw_Result_pic_copied");
    }
}
