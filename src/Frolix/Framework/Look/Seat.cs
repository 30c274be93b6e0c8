using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// A player round the table during a game: picture, seat number and name, and marks for who speaks, is dead, has votes or an office.
/// Its size is that of the picture with the marks; the picture's middle lies 18 above the widget's.
/// </summary>
public sealed class Seat : Pressable
{
    const float Frame = 7, Above = 24, Below = 60;
    readonly float picture;
    readonly Label name, votes;
    readonly Badge number, skull, office, voteMark;
    bool isMe, isDead, isSpeaking, isChosen;

    public Seat(int seat, float picture = 148)
    {
        this.picture = picture;
        Width = picture + 92;
        Height = picture + Above + Below;
        Bleed = new Edges(40, 70, 40, 10);
        Add(Avatar = new Avatar { Radius = Theme.PanelRadius - 4 });
        Add(name = new Label { FontSize = Theme.Body, Heavy = true, MayBeCut = true });
        Add(skull = new Badge(54) { Icon = "dead", Active = false });
        Add(number = new Badge(56) { Fill = Theme.Paper, Children = [new Label { Text = seat.ToString(CultureInfo.InvariantCulture), FontSize = 34, Heavy = true, Colour = Theme.Ink }] });
        Add(office = new Badge(56) { Colour = Theme.Yolk, Active = false });
        Add(voteMark = new Badge(50)
        {
            Fill = Theme.Red, Active = false,
            Children = [new Icon("vote", 30) { X = -14 }, votes = new Label { FontSize = 32, Heavy = true, X = 14 }],
        });
        Colour();
    }

    public Avatar Avatar { get; }

    public string PlayerName
    {
        get => name.Text;
        set
        {
            name.Text = value;
            Redraw();
        }
    }

    public bool IsMe
    {
        get => isMe;
        set => Mark(ref isMe, value);
    }

    public bool IsDead
    {
        get => isDead;
        set
        {
            skull.Active = Avatar.Grey = value;
            Mark(ref isDead, value);
        }
    }

    /// <summary>Whose turn it is to speak.</summary>
    public bool IsSpeaking
    {
        get => isSpeaking;
        set
        {
            number.Fill = value ? Theme.Yolk : Theme.Paper;
            Mark(ref isSpeaking, value);
        }
    }

    /// <summary>Picked by the player at this machine: a victim, a suspect.</summary>
    public bool IsChosen
    {
        get => isChosen;
        set => Mark(ref isChosen, value);
    }

    public int Votes
    {
        set
        {
            voteMark.Active = value > 0;
            votes.Text = value.ToString(CultureInfo.InvariantCulture);
        }
    }

    /// <summary>An icon for an office, such as "star" for the sheriff; empty for none.</summary>
    public string Office
    {
        get => office.Icon;
        set
        {
            office.Icon = value;
            office.Active = value.Length > 0;
        }
    }

    void Mark(ref bool field, bool value)
    {
        Show(ref field, value);
        Colour();
    }

    void Colour() => name.Colour = isSpeaking ? Theme.Ink : isDead ? Colours.Fade(Theme.White, .7f) : Theme.White;

    float Middle => Above + picture / 2;

    float NameWidth => Math.Min(name.TextWidth, Size.X - 32) + 32;

    protected override void FaceMoved()
    {
        var sunk = new Vector2(0, -4 * Pressing);
        foreach (var child in Children)
            if (child != name)
                child.Shift = sunk;
    }

    protected override void ArrangeChildren()
    {
        float r = picture / 2, middle = Size.Y / 2 - Middle;
        PlaceChild(Avatar, new Vector2(0, middle), new Vector2(picture));
        PlaceChild(name, new Vector2(0, middle - r - 35), new Vector2(Size.X - 32, 50));
        PlaceChild(number, new Vector2(4 - r, middle + r - 4), new Vector2(56));
        PlaceChild(skull, new Vector2(r - 12, middle - r + 12), new Vector2(54));
        PlaceChild(office, new Vector2(r - 4, middle + r - 4), new Vector2(56));
        PlaceChild(voteMark, new Vector2(r, middle + r - 5), new Vector2(68, 50));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        float side = picture + 2 * Frame, x = (Size.X - side) / 2, y = Above - Frame, radius = Theme.PanelRadius + 4, sunk = 4 * Pressing;
        var night = Colours.Mix(hue.Deep, SKColors.Black, .45f);
        if (isSpeaking)
            p.Glow(Size.X / 2, Middle, picture * 1.05f, Theme.Light, .55f);
        p.Box(x, y + 10, side, side, radius, Colours.Fade(night, .6f));
        if (isChosen)
            p.Box(x - 9, y - 9 + sunk, side + 18, side + 18, radius + 9, Theme.Yolk);
        var frame = isSpeaking ? Theme.Yolk : isMe ? Theme.White : isDead ? Colours.Mix(hue.Field, Theme.White, .23f) : Colours.Mix(hue.Bright, Theme.White, .34f);
        p.Box(x, y + sunk, side, side, radius, Colours.Mix(frame, Theme.White, Tapped == null ? 0 : .5f * Pointing));
        skull.Fill = Colours.Mix(hue.Deep, Theme.White, .15f);
        var width = NameWidth;
        p.Box((Size.X - width) / 2, Size.Y - 50, width, 50, 25, isSpeaking ? Theme.Yolk : Colours.Fade(night, .72f));
        DrawFocus(p, radius);
    }
}
