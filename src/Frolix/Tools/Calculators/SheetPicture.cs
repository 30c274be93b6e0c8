using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools.Calculators;

/// <summary>A score for those who weren't there: ready to be pasted into a chat, and kept among the player's pictures.</summary>
static class SheetPicture
{
    const float Scale = 1080f / Scene.Height;

    /// <param name="rim">How much of the ground is seen around what is shown.</param>
    public static void Share(Widget shown, float rim = 0)
    {
        using var inner = SceneRenderer.Picture(shown, Scale);
        var edge = (int)(rim * Scale);
        using var surface = SKSurface.Create(new SKImageInfo(inner.Width + 2 * edge, inner.Height + 2 * edge));
        surface.Canvas.Clear(Theme.Game("score").Field);
        surface.Canvas.DrawImage(inner, edge, edge, default(SKSamplingOptions));
        using var picture = surface.Snapshot();
        Platform.Current.Clipboard.SetImage(picture);
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        SpeechNote.Say(Platform.Current.Albums.AddPicture($"{Albums.Stamp}.png", png.ToArray()) != null ? "Draw_Result_pic_copied" : "Draw_Result_pic_failed");
    }
}
