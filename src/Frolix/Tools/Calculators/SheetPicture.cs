using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Tools.Calculators;

/// <summary>
/// A picture of the scores, to share with other people.
/// It is copied to the clipboard and saved with the player's pictures.
/// </summary>
static class SheetPicture
{
    const float Scale = 1080f / Scene.Height;

    /// <param name="margin">The width of the background around the widget. 0 for a whole screen.</param>
    public static void Share(Widget shown, float margin = 0)
    {
        using var content = WithoutButtons(shown);
        var marginPixels = (int)(margin * Scale);
        using var surface = SKSurface.Create(new SKImageInfo(content.Width + 2 * marginPixels, content.Height + 2 * marginPixels));
        surface.Canvas.Clear(Theme.Game("score").Field);

        var corner = margin > 0 ? Theme.DialogRadius * Scale : 0;
        using var shape = new SKRoundRect(SKRect.Create(marginPixels, marginPixels, content.Width, content.Height), corner);
        surface.Canvas.ClipRoundRect(shape, antialias: true);
        surface.Canvas.DrawImage(content, marginPixels, marginPixels, default(SKSamplingOptions));

        using var picture = surface.Snapshot();
        Platform.Current.Clipboard.SetImage(picture);
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        var file = png.ToArray();
        PermissionChecker.Grant(
            () => ShowResult(Platform.Current.Albums.AddPicture($"{Albums.Timestamp}.png", file) != null),
            () => ShowResult(false));

        static void ShowResult(bool isSaved) => Toast.Show(isSaved ? "Draw_Result_pic_copied" : "Draw_Result_pic_failed");
    }

    /// <summary>Hides the buttons, which are useless in a picture.</summary>
    static SKImage WithoutButtons(Widget shown)
    {
        var buttons = shown.Tree().Where(o => o is (Button or IconButton) and { Visible: true }).ToList();
        buttons.ForEach(b => b.Visible = false);
        try
        {
            return SceneRenderer.CreatePicture(shown, Scale);
        }
        finally
        {
            buttons.ForEach(b => b.Visible = true);
        }
    }
}
