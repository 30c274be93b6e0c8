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
    const double Photos = .1;

    /// <summary>The chain's drawings must have been fetched. The caller disposes the picture.</summary>
    public static async Task<SKImage> Screenshot(PhoneChain chain)
    {
        var sheet = new PhoneSheet(chain);
        // In the scene, or nothing would be laid out; but not to be seen.
        var aside = new Widget { Visible = false, Children = [sheet] };
        Platform.Current.Scene.Root.Add(aside);
        try
        {
            await Clocks.Delay(Photos);
            sheet.Finish();
            return SceneRenderer.Picture(sheet, PixelWidth / sheet.Size.X);
        }
        finally
        {
            aside.Destroy();
        }
    }

    public static byte[] Encode(SKImage picture)
    {
        using var jpeg = picture.Encode(SKEncodedImageFormat.Jpeg, Quality);
        return jpeg.ToArray();
    }

    /// <summary>The chain under the game's own awning.</summary>
    sealed class PhoneSheet : Widget, IHued
    {
        const float Header = 132, Fringe = 52, Below = 40, Beside = 40;

        readonly PhonePageView page;
        readonly Label title = new(Drawing.Draw.Phone.Title) { FontSize = Theme.H2, Heavy = true };

        public PhoneSheet(PhoneChain chain)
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
            return new Vector2(size.X + 2 * Beside, size.Y + Header + Fringe + Below + Theme.Gap4);
        }

        protected override void ArrangeChildren()
        {
            PlaceChild(title, new Vector2(0, (Size.Y - Header) / 2), new Vector2(Size.X, Header));
            PlaceChild(page, new Vector2(0, (Below - Header - Fringe - Theme.Gap4) / 2), page.Measure());
        }

        protected override void Draw(Painter p)
        {
            p.Box(0, 0, Size.X, Size.Y, 0, Hue.Field);
            Awning.Paint(p, 0, Header, Size.X, Fringe, 21, Hue.Bright);
            p.Box(0, 0, Size.X, Header, 0, Hue.Deep);
        }
    }
}
