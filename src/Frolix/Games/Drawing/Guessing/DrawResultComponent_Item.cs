using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using SkiaSharp;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>A drawing on the wall of the gallery: a small framed picture, with the word on a plate below.</summary>
sealed class DrawResultComponent_Item : Pressable
{
    const float PlateAreaHeight = 70, PlateHeight = 54;

    /// <summary>
    /// The picture's width in pixels. It is half as high. The original drawing would need eight times the memory.
    /// </summary>
    const int PictureWidth = 720;

    /// <summary>
    /// From this number of drawings on, the pictures are half as wide.
    /// A time attack with many players has hundreds of drawings.
    /// </summary>
    const int MinForSmallPictures = 60;

    readonly Texture tex = new() { Anchor = Anchor.Fill };
    readonly WaitingIndicator go_loading = new(3, 64);
    readonly Label lbl_nothing = new("Draw_Phone_Result_nothing")
    {
        FontSize = Theme.Small, Colour = Theme.Ink2,
        Active = false,
        Anchor = Anchor.FillMiddle, MaxLines = 2,
    };
    readonly Label lbl_name = new() { FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, AllowsTruncation = true };
    readonly FramedPicture frame;
    readonly int width;

    /// <param name="count">The number of drawings on the wall.</param>
    public DrawResultComponent_Item(string topic, int count)
    {
        width = count < MinForSmallPictures ? PictureWidth : PictureWidth / 2;
        Anchor = Anchor.Fill;
        Add(frame = new FramedPicture { Children = [tex, lbl_nothing] });
        Add(go_loading);
        Add(lbl_name);
        lbl_name.Text = topic;
        Enabled = false;
    }

    public bool IsLoading => go_loading.Active;

    public static float HeightOf(float width) =>
        (width - 2 * FramedPicture.FrameWidth) / 2 + 2 * FramedPicture.FrameWidth + PlateAreaHeight;

    public static float WidthOf(float height) =>
        (height - 2 * FramedPicture.FrameWidth - PlateAreaHeight) * 2 + 2 * FramedPicture.FrameWidth;

    /// <param name="drawing">Null if nothing was drawn.</param>
    public async Task InitDone(Wolf.StepBucket? drawing, Action onClick)
    {
        var picture = drawing == null ? null : await Platform.Current.RunInBackground(() => Paint(drawing, width));
        if (IsDestroyed)
        {
            picture?.Dispose();
            return;
        }

        go_loading.Active = false;
        lbl_nothing.Active = picture == null;
        if (picture == null)
            return;
        tex.Image = picture;
        Add(new PictureOwner(picture));
        Tween.Fade(tex, 0, 1).Play();
        Enabled = true;
        Tapped = onClick;
    }

    static SKImage Paint(Wolf.StepBucket drawing, int width)
    {
        var sheet = new Drawable();
        sheet.ReplaySteps(drawing.steps, skipUndo: true);
        using var whole = sheet.Copy();
        using var small = SKSurface.Create(new SKImageInfo(width, width / 2));
        small.Canvas.DrawImage(
            whole, SKRect.Create(width, width / 2),
            new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        return small.Snapshot();
    }

    protected override void OnAppearanceChanged() => frame.Shift = lbl_name.Shift = new Vector2(0, -6 * PressProgress);

    protected override void ArrangeChildren()
    {
        PlaceChild(frame, new Vector2(0, PlateAreaHeight / 2), new Vector2(Size.X, Size.Y - PlateAreaHeight));
        PlaceChildByAnchor(go_loading, new Vector2(Size.X, Size.Y - PlateAreaHeight), new Vector2(0, PlateAreaHeight / 2));
        PlaceChild(lbl_name, new Vector2(0, (PlateHeight - Size.Y) / 2), new Vector2(Size.X - 100, PlateHeight));
    }

    protected override void Draw(Painter p)
    {
        if (HoverProgress > 0)
        {
            p.Box(
                -8, -8, Size.X + 16, Size.Y - PlateAreaHeight + 16, FramedPicture.FrameWidth + 8,
                Colours.Fade(Theme.Yolk, HoverProgress));
        }

        var width = Math.Min(Size.X - 60, lbl_name.TextWidth + 48);
        p.Box((Size.X - width) / 2, Size.Y - PlateHeight + 6 * PressProgress, width, PlateHeight, 14, Theme.Paper);
        DrawFocus(p, FramedPicture.FrameWidth);
    }

    /// <summary>Disposes the picture together with its item.</summary>
    sealed class PictureOwner(SKImage picture) : Component
    {
        protected override void OnDestroy()
        {
            ((DrawResultComponent_Item)Object).tex.Image = null;
            picture.Dispose();
        }
    }
}
