using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>Where its marks sit, and what is painted behind them.</summary>
partial class Seat
{
    protected override void FaceMoved()
    {
        Avatar.Alpha = Enabled ? 1 : .45f;
        if (offers != Pointing + Pressing > .5f)
        {
            offers = !offers;
            Refresh();
        }

        var sunk = new Vector2(0, -4 * Pressing);
        foreach (var child in Children)
            if (child != plate)
                child.Shift = sunk;
    }

    protected override void ArrangeChildren()
    {
        var r = picture / 2;
        var middle = Size.Y / 2 - Above - r;
        PlaceChild(Avatar, new Vector2(0, middle), new Vector2(picture));
        // With a role it grows upwards, and the marks above it rise: below begins the middle of the table.
        var name = plate.Measure();
        var grown = name.Y - SeatPlate.High;
        PlaceChild(plate, new Vector2(0, middle - r - Below + name.Y / 2), name);

        PlaceChild(numberMark, new Vector2(4 - r, middle + r - 4), new Vector2(56));
        PlaceChild(state, new Vector2(r - 12, middle - r + 16 + grown), new Vector2(Corner));
        // It grows to the left.
        var width = 56 + MathF.Ceiling(votes.TextWidth);
        PlaceChild(voteMark, new Vector2(r + 34 - width / 2, middle + r - 4), new Vector2(width, 50));

        PutSign(guess, GuessTapped == null ? Corner : 84);
        if (role != null)
            PutSign(role, 84);

        // Its lower edge stays clear of the name.
        void PutSign(Widget sign, float size) =>
            PlaceChild(sign, new Vector2(size / 2 - r - 28, middle - r + size / 2 - 9 + grown), new Vector2(size));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var side = picture + 2 * Frame;
        float x = (Size.X - side) / 2, y = Above - Frame;
        var radius = Theme.PanelRadius + 4;
        var sunk = 4 * Pressing;
        var night = Colours.Mix(hue.Deep, SKColors.Black, .45f);
        var speaks = isSpeaking && !isFree;

        if (isFree)
        {
            PaintFree(p, x, y + sunk, side, radius);
        }
        else if (Enabled)
        {
            if (speaks)
                p.Glow(Size.X / 2, Above + picture / 2, picture * 1.05f, Theme.Light, .55f);
            p.Box(x, y + 10, side, side, radius, Colours.Fade(night, .6f));
        }

        if (isChosen)
            p.Box(x - 9, y - 9 + sunk, side + 18, side + 18, radius + 9, Theme.Yolk);
        if (!isFree && Enabled)
        {
            var frame = speaks || isMe ? Theme.Yolk
                : isDead ? Colours.Mix(hue.Field, Theme.White, .23f)
                : Colours.Mix(hue.Bright, Theme.White, .34f);
            // A dark line keeps the yellow ring apart from a yellow background.
            var gap = speaks || isMe ? 4 : 0;
            var light = Tapped == null ? 0 : .5f * Pointing;
            p.Box(x - gap, y - gap + sunk, side + 2 * gap, side + 2 * gap, radius + gap, Colours.Mix(frame, Theme.White, light));
            if (gap > 0)
                p.Box(x + Frame - gap, y + Frame - gap + sunk, picture + 2 * gap, picture + 2 * gap, radius - Frame + gap, night);
        }

        state.Fill = isDead || !isDone ? Colours.Mix(hue.Deep, Theme.White, .15f) : Theme.Jade;
        var asks = captionKey.Length > 0 || offerKey.Length > 0;
        if (asks && hue.IsNight)
        {
            plate.Paint(hue.Bright, Theme.White);
        }
        else if (asks)
        {
            plate.Paint(Theme.Paper, Theme.Ink);
        }
        else if (speaks)
        {
            plate.Paint(Theme.Yolk, Theme.Ink);
        }
        else
        {
            plate.Paint(
                Colours.Fade(night, plate.HasRole ? 1 : .72f),
                isDead || !Enabled ? Colours.Fade(Theme.White, .7f) : Theme.White);
        }
        DrawFocus(p, radius);
    }

    void PaintFree(Painter p, float x, float y, float side, float radius)
    {
        var light = Tapped == null ? 0 : Math.Max(Pointing, Pressing);
        p.Box(x, y, side, side, radius, Colours.Mix(Colours.Fade(Theme.Shade, .16f), Theme.Veil, light));
        p.Frame(x + 2, y + 2, side - 4, side - 4, radius - 2, Colours.Fade(Theme.White, .6f), 4, FreeSeat.Dashes);
    }
}
