using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The plate below a seat.
/// It shows the player's name, a caption, or the player's vote. The role's name can be below the player's name.
/// </summary>
sealed class SeatPlate : Widget
{
    /// <summary>The height with one line.</summary>
    public const float PlateHeight = 50;

    const float LineHeight = 32, FaceSize = 44, SidePadding = 16, ArrowWidth = 28, Gap = 8;
    readonly Label text, role, number;
    readonly Avatar face;
    PlayerFace? votedFor;
    bool hasVote;
    SKColor fillColour, textColour;

    public SeatPlate()
    {
        Add(text = new Label { FontSize = Theme.Body, Heavy = true, AllowsTruncation = true });
        Add(role = new Label { FontSize = Theme.Small, Active = false });
        Add(face = new Avatar(FaceSize) { Radius = 14, Active = false });
        Add(number = new Label { FontSize = Theme.Body, Heavy = true, Active = false });
    }

    public Label Label => text;

    public bool HasRole => role.Active;

    /// <summary>Key of the role's name, shown below the text. Empty for none.</summary>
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

    public float MaxWidth { get; set; }

    /// <summary>Shows or hides the player's vote, which replaces the text.</summary>
    /// <param name="voteTarget">Null for an abstention.</param>
    public void ShowVote(bool visible, PlayerFace? voteTarget)
    {
        hasVote = visible;
        votedFor = voteTarget;
        text.Active = !visible;
        face.Active = number.Active = visible && voteTarget != null;
        if (voteTarget != null)
        {
            face.Look = voteTarget.Look;
            face.Photo = voteTarget.Photo;
            number.Text = voteTarget.Seat.ToString(CultureInfo.InvariantCulture);
        }
        Relayout();
    }

    public void SetColours(SKColor fillColour, SKColor textColour)
    {
        SetAndRedraw(ref this.fillColour, fillColour);
        SetAndRedraw(ref this.textColour, textColour);
        text.Colour = role.Colour = number.Colour = textColour;
    }

    protected override Vector2 MeasureContent()
    {
        if (hasVote)
        {
            return new(
                votedFor == null ? 92 : SidePadding + ArrowWidth + Gap + FaceSize + Gap + number.TextWidth + SidePadding,
                PlateHeight);
        }
        var longest = Math.Max(text.TextWidth, role.Active ? role.TextWidth : 0);
        return new(Math.Min(MathF.Ceiling(longest) + 2 * SidePadding, MaxWidth), role.Active ? 2 * LineHeight + 6 : PlateHeight);
    }

    protected override void ArrangeChildren()
    {
        var lineOffset = role.Active ? LineHeight / 2 : 0;
        PlaceChild(text, new Vector2(0, lineOffset), new Vector2(Size.X - 2 * SidePadding, PlateHeight));
        PlaceChild(role, new Vector2(0, -lineOffset), new Vector2(Size.X - 2 * SidePadding, PlateHeight));
        var x = SidePadding + ArrowWidth + Gap - Size.X / 2;
        PlaceChild(face, new Vector2(x + FaceSize / 2, 0), new Vector2(FaceSize));
        x += FaceSize + Gap;
        PlaceChild(number, new Vector2(x + number.TextWidth / 2, 0), new Vector2(number.TextWidth + 1, PlateHeight));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, PlateHeight / 2, fillColour);
        if (!hasVote)
            return;
        if (votedFor == null)
        {
            p.Box(Size.X / 2 - 18, PlateHeight / 2 - 3.5f, 36, 7, 3.5f, textColour);
            return;
        }

        var tip = SidePadding + ArrowWidth - 2;
        var middle = PlateHeight / 2;
        using var arrow = SKPath.ParseSvgPathData("M-24 0H0M-10 -10L0 0L-10 10");
        var count = p.Canvas.Save();
        p.Canvas.Translate(tip, middle);
        p.Canvas.DrawPath(arrow, p.StrokePaint(textColour, 6));
        p.Canvas.RestoreToCount(count);
    }
}
