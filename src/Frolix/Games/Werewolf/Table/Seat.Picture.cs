using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>The layout of a seat's marks, and the drawing behind them.</summary>
partial class Seat
{
    protected override void OnAppearanceChanged()
    {
        Avatar.Alpha = Enabled ? 1 : .45f;
        if (showsOffer != HoverProgress + PressProgress > .5f)
        {
            showsOffer = !showsOffer;
            Refresh();
        }

        var pressShift = new Vector2(0, -4 * PressProgress);
        foreach (var child in Children)
            if (child != plate)
                child.Shift = pressShift;
    }

    protected override void ArrangeChildren()
    {
        var r = pictureSize / 2;
        var middle = Size.Y / 2 - TopMargin - r;
        PlaceChild(Avatar, new Vector2(0, middle), new Vector2(pictureSize));
        // With a role's name, the plate grows upwards, because the middle of the table begins below it.
        // The marks above the plate move up too.
        var plateSize = plate.Measure();
        var extraHeight = plateSize.Y - SeatPlate.PlateHeight;
        PlaceChild(plate, new Vector2(0, middle - r - BottomMargin + plateSize.Y / 2), plateSize);

        PlaceChild(numberBadge, new Vector2(4 - r, middle + r - 4), new Vector2(56));
        PlaceChild(stateBadge, new Vector2(r - 12, middle - r + 16 + extraHeight), new Vector2(BadgeSize));
        // The badge grows to the left.
        var width = 56 + MathF.Ceiling(votesLabel.TextWidth);
        PlaceChild(voteBadge, new Vector2(r + 34 - width / 2, middle + r - 4), new Vector2(width, 50));

        PlaceSign(guessMarker, GuessTapped == null ? BadgeSize : 84);
        if (roleSign != null)
            PlaceSign(roleSign, 84);

        // The lower edge of the sign must not cover the name.
        void PlaceSign(Widget sign, float size) =>
            PlaceChild(sign, new Vector2(size / 2 - r - 28, middle - r + size / 2 - 9 + extraHeight), new Vector2(size));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var side = pictureSize + 2 * FrameWidth;
        float x = (Size.X - side) / 2, y = TopMargin - FrameWidth;
        var radius = Theme.PanelRadius + 4;
        var pressDepth = 4 * PressProgress;
        var night = Colours.Mix(hue.Deep, SKColors.Black, .45f);
        var isSpeaker = isSpeaking && !isFree;

        if (isFree)
        {
            PaintFreeSeat(p, x, y + pressDepth, side, radius);
        }
        else if (Enabled)
        {
            if (isSpeaker)
                p.Glow(Size.X / 2, TopMargin + pictureSize / 2, pictureSize * 1.05f, Theme.Light, .55f);
            p.Box(x, y + 10, side, side, radius, Colours.Fade(night, .6f));
        }

        if (isChosen)
            p.Box(x - 9, y - 9 + pressDepth, side + 18, side + 18, radius + 9, Theme.Yolk);
        if (!isFree && Enabled)
        {
            var frame = isSpeaker || isMe ? Theme.Yolk
                : isDead ? Colours.Mix(hue.Field, Theme.White, .23f)
                : Colours.Mix(hue.Bright, Theme.White, .34f);
            // A dark line keeps the yellow ring apart from a yellow background.
            var gap = isSpeaker || isMe ? 4 : 0;
            var light = Tapped == null ? 0 : .5f * HoverProgress;
            p.Box(x - gap, y - gap + pressDepth, side + 2 * gap, side + 2 * gap, radius + gap, Colours.Mix(frame, Theme.White, light));
            if (gap > 0)
            {
                p.Box(
                    x + FrameWidth - gap, y + FrameWidth - gap + pressDepth,
                    pictureSize + 2 * gap, pictureSize + 2 * gap,
                    radius - FrameWidth + gap, night);
            }
        }

        stateBadge.Fill = isDead || !isDone ? Colours.Mix(hue.Deep, Theme.White, .15f) : Theme.Jade;
        var offersChoice = captionKey.Length > 0 || offerKey.Length > 0;
        if (offersChoice && hue.IsNight)
        {
            plate.SetColours(hue.Bright, Theme.White);
        }
        else if (offersChoice)
        {
            plate.SetColours(Theme.Paper, Theme.Ink);
        }
        else if (isSpeaker)
        {
            plate.SetColours(Theme.Yolk, Theme.Ink);
        }
        else
        {
            plate.SetColours(
                Colours.Fade(night, plate.HasRole ? 1 : .72f),
                isDead || !Enabled ? Colours.Fade(Theme.White, .7f) : Theme.White);
        }
        DrawFocus(p, radius);
    }

    void PaintFreeSeat(Painter p, float x, float y, float side, float radius)
    {
        var light = Tapped == null ? 0 : Math.Max(HoverProgress, PressProgress);
        p.Box(x, y, side, side, radius, Colours.Mix(Colours.Fade(Theme.Shade, .16f), Theme.Veil, light));
        p.Frame(x + 2, y + 2, side - 4, side - 4, radius - 2, Colours.Fade(Theme.White, .6f), 4, FreeSeat.Dashes);
    }
}
