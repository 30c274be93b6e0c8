using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Services;

/// <summary>Lets the user move, rotate and enlarge a picture in a square frame.</summary>
sealed class CropPage : ProfilePage
{
    const float FrameSize = 780;

    readonly string file;
    readonly IGFrame view;
    readonly SliderBar zoom = new() { Width = 420, MinValue = 1, MaxValue = IGFrame.MaxZoom };

    /// <param name="picture">Disposed when the page closes.</param>
    /// <param name="file">
    /// The picture's file. If the user opens it again, it is framed like the last time. Empty if there is none.
    /// </param>
    /// <param name="onCropped">Called with the part in the frame, which the receiver must dispose.</param>
    public CropPage(SKImage picture, string file, Action<SKImage> onCropped)
    {
        this.file = file;
        view = new IGFrame(picture, new(FrameSize)) { Changed = () => zoom.Value = view!.PictureZoom };
        if (ProfileController.Instance.Framings.TryGetValue(file, out var lastFraming))
            view.CurrentFraming = lastFraming;
        zoom.Changed = value => view.ZoomTo(value);

        Top = new TopBar("Profile_crop_title") { BackTapped = Close };
        Counter = new Counter
        {
            Children =
            [
                new Row
                {
                    Anchor = Anchor.Left, Gap = Theme.Gap4,
                    Children =
                    [
                        new Icon("image", 40), zoom, new Icon("image", 72),
                        new IconButton("undo", size: 100) { Name = "left", Tapped = view.TurnLeft },
                        new IconButton("turn", size: 100) { Name = "right", Tapped = view.TurnRight },
                        new IconButton("repeat", size: 100) { Name = "again", Tapped = view.Reset },
                    ],
                },
                new PrimaryButton("Profile_btn_use", "check")
                {
                    Anchor = Anchor.Right, Width = 414, Height = 112,
                    Tapped = () =>
                    {
                        var cropped = view.Crop(UserDataController.kProfilePicSize);
                        Close();
                        onCropped(cropped);
                    },
                },
            ],
        };
        Content = [view];
    }

    public override void Close()
    {
        base.Close();
        if (file.Length > 0)
            ProfileController.Instance.Framings[file] = view.CurrentFraming;
        view.Picture.Dispose();
    }
}
