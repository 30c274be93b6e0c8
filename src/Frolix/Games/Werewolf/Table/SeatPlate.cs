using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>The pill below a seat: a name or a caption, or whom this player voted for. Below the name there may be the role's.</summary>
sealed class SeatPlate : Widget
{
    /// <summary>Its height with one line.</summary>
    public const float High = 50;

    const float Line = 32, Face = 44, Side = 16, Arrow = 28, Gap = 8;
    readonly Label text, role, number;
    readonly Avatar face;
    PlayerFace? vote;
    bool hasVote;
    SKColor fill, colour;

    public SeatPlate()
    {
        Add(text = new Label { FontSize = Theme.Body, Heavy = true, MayBeCut = true });
        Add(role = new Label { FontSize = Theme.Small, Active = false });
        Add(face = new Avatar(Face) { Radius = 14, Active = false });
        Add(number = new Label { FontSize = Theme.Body, Heavy = true, Active = false });
    }

    public Label Label => text;

    public bool HasRole => role.Active;

    /// <summary>Key of what stands below the text; empty for nothing.</summary>
    public string RoleKey
    {
        set
        {
            role.Key = value;
            role.Active = value.Length > 0;
            text.FontSize = role.Active ? Theme.Small : Theme.Body;
            Relayout();
        }
    }

    /// <summary>The widest that it may be.</summary>
    public float Most { get; set; }

    /// <summary>What is shown instead of the text.</summary>
    /// <param name="whom">Null for an abstention.</param>
    public void ShowVote(bool on, PlayerFace? whom)
    {
        hasVote = on;
        vote = whom;
        text.Active = !on;
        face.Active = number.Active = on && whom != null;
        if (whom != null)
        {
            face.Look = whom.Look;
            face.Photo = whom.Photo;
            number.Text = whom.Seat.ToString(CultureInfo.InvariantCulture);
        }
        Relayout();
    }

    public void Paint(SKColor fill, SKColor colour)
    {
        Show(ref this.fill, fill);
        Show(ref this.colour, colour);
        text.Colour = role.Colour = number.Colour = colour;
    }

    protected override Vector2 MeasureContent()
    {
        if (hasVote)
            return new(vote == null ? 92 : Side + Arrow + Gap + Face + Gap + number.TextWidth + Side, High);
        var longest = Math.Max(text.TextWidth, role.Active ? role.TextWidth : 0);
        return new(Math.Min(MathF.Ceiling(longest) + 2 * Side, Most), role.Active ? 2 * Line + 6 : High);
    }

    protected override void ArrangeChildren()
    {
        var apart = role.Active ? Line / 2 : 0;
        PlaceChild(text, new Vector2(0, apart), new Vector2(Size.X - 2 * Side, High));
        PlaceChild(role, new Vector2(0, -apart), new Vector2(Size.X - 2 * Side, High));
        var x = Side + Arrow + Gap - Size.X / 2;
        PlaceChild(face, new Vector2(x + Face / 2, 0), new Vector2(Face));
        x += Face + Gap;
        PlaceChild(number, new Vector2(x + number.TextWidth / 2, 0), new Vector2(number.TextWidth + 1, High));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, High / 2, fill);
        if (!hasVote)
            return;
        if (vote == null)
        {
            p.Box(Size.X / 2 - 18, High / 2 - 3.5f, 36, 7, 3.5f, colour);
            return;
        }

        var tip = Side + Arrow - 2;
        var middle = High / 2;
        using var arrow = SKPath.ParseSvgPathData("M-24 0H0M-10 -10L0 0L-10 10");
        var count = p.Canvas.Save();
        p.Canvas.Translate(tip, middle);
        p.Canvas.DrawPath(arrow, p.Line(colour, 6));
        p.Canvas.RestoreToCount(count);
    }
}
