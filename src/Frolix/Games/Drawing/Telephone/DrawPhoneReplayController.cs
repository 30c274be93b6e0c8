using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>Makes one tall picture of a whole chain, to be shown around.</summary>
static class DrawPhoneReplayController
{
    /// <summary>The picture's width and quality.</summary>
    const int PixelWidth = 750, Quality = 75;

    /// <summary>Seconds for which photos of the players may arrive; they are mostly here already.</summary>
    const double PhotoDelay = .1;

    /// <summary>The chain's drawings must have been fetched. The caller disposes the picture.</summary>
    public static async Task<SKImage> Screenshot(PhoneChain chain)
    {
        var sheet = new ChainPicture(chain);
        // In the scene, or nothing would be laid out; but not to be seen.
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

    /// <summary>The chain under the game's own awning.</summary>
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

        /// <summary>Draws what has not had its turn.</summary>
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
