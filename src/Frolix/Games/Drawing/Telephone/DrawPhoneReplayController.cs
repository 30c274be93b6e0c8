using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>Makes one tall picture of a whole chain, for sharing.</summary>
static class DrawPhoneReplayController
{
    /// <summary>The picture's width and its JPEG quality.</summary>
    const int PixelWidth = 750, Quality = 75;

    /// <summary>Seconds to wait for the players' photos. Most of them are already loaded.</summary>
    const double PhotoDelay = .1;

    /// <summary>Call this after the chain's drawings were fetched. The caller disposes the picture.</summary>
    public static async Task<SKImage> Screenshot(PhoneChain chain)
    {
        var sheet = new ChainPicture(chain);
        // Only widgets in the scene get a layout, so the sheet is added invisibly.
        var hiddenParent = new Widget { Visible = false, Children = [sheet] };
        Platform.Current.Scene.Root.Add(hiddenParent);
        try
        {
            await Clocks.Delay(PhotoDelay);
            sheet.Finish();
            return SceneRenderer.CreatePicture(sheet, PixelWidth / sheet.Size.X);
        }
        finally
        {
            hiddenParent.Destroy();
        }
    }

    public static byte[] Encode(SKImage picture)
    {
        using var jpeg = picture.Encode(SKEncodedImageFormat.Jpeg, Quality);
        return jpeg.ToArray();
    }

    /// <summary>The chain below the awning of the game.</summary>
    sealed class ChainPicture : Widget, IHued
    {
        const float HeaderHeight = 132, FringeHeight = 52, BottomPadding = 40, SidePadding = 40;

        readonly PhonePageView page;
        readonly Label title = new(Drawing.Draw.Phone.Title) { FontSize = Theme.H2, Heavy = true };

        public ChainPicture(PhoneChain chain)
        {
            Add(page = new PhonePageView(chain));
            Add(title);
        }

        public Hue Hue => Drawing.Draw.Phone.Hue;

        /// <summary>Completes the drawings that are not drawn yet.</summary>
        public void Finish()
        {
            foreach (var item in page.Items)
                item.Finish();
        }

        protected override Vector2 MeasureContent()
        {
            var size = page.Measure();
            return new Vector2(size.X + 2 * SidePadding, size.Y + HeaderHeight + FringeHeight + BottomPadding + Theme.Gap4);
        }

        protected override void ArrangeChildren()
        {
            PlaceChild(title, new Vector2(0, (Size.Y - HeaderHeight) / 2), new Vector2(Size.X, HeaderHeight));
            PlaceChild(page, new Vector2(0, (BottomPadding - HeaderHeight - FringeHeight - Theme.Gap4) / 2), page.Measure());
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, 0, Hue.Field);
            Awning.Paint(p, 0, HeaderHeight, Size.X, FringeHeight, 21, Hue.Bright);
            p.Box(0, 0, Size.X, HeaderHeight, 0, Hue.Deep);
        }
    }
}
