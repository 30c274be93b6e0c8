using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The view of a single drawing, with buttons to save and share it.</summary>
partial class DrawResultComponent
{
    /// <summary>Seconds before the replay begins.</summary>
    const double PreviewDelay = .15;

    /// <summary>The longest time for the replay, in seconds.</summary>
    const double PreviewTime = 3;

    /// <summary>The height of the framed drawing and of the panel beside it. A drawing is half as high as wide.</summary>
    const float ViewHeight = (WallWidth - 2 * FramedPicture.FrameWidth) / 2 + 2 * FramedPicture.FrameWidth;

    readonly RemoteDrawable item_view = new() { IsFramed = true };
    readonly Label lbl_topic = new()
    {
        FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink, MaxLines = 3,
        Anchor = Anchor.FillMiddle,
    };
    readonly PlayerText lbl_by = new() { FontSize = Theme.Body, Anchor = Anchor.FillMiddle };
    readonly Label lbl_pic_status = new()
    {
        FontSize = Theme.Small, Heavy = true, Colour = Theme.JadeDeep, AllowsTruncation = true,
        Anchor = Anchor.FillMiddle,
    };

    /// <summary>
    /// The name for a saved picture, without extension. It begins with the time at which the drawing was opened.
    /// </summary>
    string fileName = "";

    Wolf.StepBucket? openDrawing;
    DrawingReplay? replay;
    double replayStartsAt;

    Panel CreateView() => new()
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
                            CreateButton("Draw_Result_btn_pic_save", "save", SavePicture),
                            CreateButton("Draw_Result_btn_pic_share", "copy", SharePicture),
                            CreateButton("Draw_Result_btn_mov_save", "film", () => OpenMovDialog(false)),
                            CreateButton("Draw_Result_btn_mov_share", "share", () => OpenMovDialog(true)),
                        ],
                    },
                ],
            },
        ],
    };

    static SoftButton CreateButton(string key, string icon, Action action) =>
        new(key, icon) { Anchor = Anchor.FillMiddle, Height = 84, Tapped = action };

    void OpenView(Wolf.DrawResult_Data answer)
    {
        if (!d_boardBucket.TryGetValue(answer.id!, out openDrawing))
            return;
        go_list.Active = false;
        go_hint.Active = false;
        go_view.Active = true;

        lbl_topic.Text = answer.answer ?? "";
        var isScored = answer.type == Wolf.DrawResult_Type.SCORE;
        lbl_by.Arguments = isScored
            ? [KnownPlayers.Find(answer.uid ?? "").Face(), KnownPlayers.Find(answer.target ?? "").Face()]
            : [];
        lbl_by.Key = isScored ? "Draw_Playing_answer_score" : "Draw_Playing_answer_empty";
        lbl_pic_status.Text = "";
        fileName = $"{Albums.Timestamp}_{answer.round}_{answer.day}_{answer.turn}_board";

        item_view.locked = true;
        item_view.ResetCanvas();
        item_view.ReplaySteps(openDrawing.steps, skipUndo: true);

        replay = new DrawingReplay(openDrawing, PreviewTime);
        replayStartsAt = Clocks.UnscaledTime + PreviewDelay;
        AudioSet.playSFX("card_flip");
    }

    void CloseView()
    {
        openDrawing = null;
        replay = null;
    }

    /// <summary>Draws the steps that are due.</summary>
    void StepView()
    {
        if (replay == null || Clocks.UnscaledTime < replayStartsAt)
            return;
        var dueSteps = replay.TakeUntil(Clocks.UnscaledTime - replayStartsAt);
        if (item_view.Drawing.steps.Count == openDrawing!.steps.Count
            && dueSteps.Length > 0
            && dueSteps[0].Equals(openDrawing.steps[0]))
        {
            item_view.ResetCanvas();
        }

        if (dueSteps.Length > 0)
            item_view.ReplaySteps(dueSteps, skipUndo: false);
        if (replay.IsOver)
            replay = null;
    }

    /// <summary>Paints the whole drawing, even if the replay shows only a part of it at the moment.</summary>
    SKImage PaintPicture()
    {
        var sheet = new Drawable();
        sheet.ReplaySteps(openDrawing!.steps, skipUndo: true);
        return sheet.Copy();
    }

    void SavePicture()
    {
        using var picture = PaintPicture();
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        var name = fileName + ".png";
        var bytes = png.ToArray();
        PermissionChecker.Grant(
            () => ShowPictureSaved(Platform.Current.Albums.AddPicture(name, bytes) != null),
            () => ShowPictureSaved(false));
    }

    void ShowPictureSaved(bool isSaved) =>
        ShowStatus(
            isSaved ? "Draw_Result_pic_saved" : "Draw_Result_pic_failed",
            isSaved,
            Albums.ShortPathOf(Platform.Current.Albums.Pictures));

    /// <param name="folder">The folder for saved files.</param>
    void ShowStatus(string key, bool isSuccess, string folder)
    {
        lbl_pic_status.Arguments = [folder];
        lbl_pic_status.Key = key;
        lbl_pic_status.Colour = isSuccess ? Theme.JadeDeep : Theme.RedDeep;
        // Shows that something has happened, even if the text is the same as before.
        Tween.Pop(lbl_pic_status).Play();
    }

    void SharePicture()
    {
        using var picture = PaintPicture();
        Platform.Current.Clipboard.SetImage(picture);
        Toast.Show("Draw_Result_pic_copied");
    }
}
