using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>A player's name, picture and seat, as other players see them.</summary>
/// <param name="Seat">The number of the seat, from 1. 0 for none.</param>
public sealed record PlayerFace(string Name, AvatarLook Look, int Seat = 0, SKImage? Photo = null);

/// <summary>A player in a sentence or list: picture, seat number and name on a coloured background.</summary>
public sealed class PlayerTag : Widget
{
    readonly PlayerFace player;
    readonly Avatar face;
    readonly Label name;
    readonly Label? seat;
    float fontSize;

    public PlayerTag(PlayerFace player, float fontSize = Theme.Body)
    {
        this.player = player;
        this.fontSize = fontSize;
        Add(face = new Avatar { Look = player.Look, Photo = player.Photo });
        if (player.Seat > 0)
        {
            Add(seat = new Label
            {
                Text = player.Seat.ToString(System.Globalization.CultureInfo.InvariantCulture),
                Heavy = true, Colour = Colours.Fade(Theme.Ink, .7f),
            });
        }
        Add(name = new Label { Text = player.Name, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left });
        Resize();
    }

    public PlayerFace Player => player;

    /// <summary>The font size. Use the same as for the rest of the sentence.</summary>
    public float FontSize
    {
        get => fontSize;
        set
        {
            SetAndRelayout(ref fontSize, value);
            Resize();
        }
    }

    void Resize()
    {
        name.FontSize = fontSize;
        if (seat != null)
            seat.FontSize = fontSize * .82f;
    }

    float NameLeft => fontSize * 1.62f + (seat == null ? fontSize * .3f : seat.TextWidth + fontSize * .55f);

    protected override Vector2 MeasureContent() => new(NameLeft + name.TextWidth + fontSize * .45f, fontSize * 1.62f);

    protected override void ArrangeChildren()
    {
        var height = Size.Y;
        var left = -Size.X / 2;
        var width = Size.X - NameLeft - fontSize * .3f;
        face.Radius = height * .26f;
        PlaceChild(face, new Vector2(left + height / 2, 0), new Vector2(height - 8));
        if (seat != null)
            PlaceChild(seat, new Vector2(left + height + fontSize * .25f + seat.TextWidth / 2, 0), new Vector2(fontSize * 1.2f, height));
        PlaceChild(name, new Vector2(left + NameLeft + width / 2, 0), new Vector2(width, height));
    }

    protected override void Draw(Painter p) => p.Box(0, 0, Size.X, Size.Y, Size.Y * .32f, Theme.HueOf(this).Tint);
}
