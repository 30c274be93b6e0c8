using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>A card with a secret word. It is face down until its owner reads it.</summary>
sealed class CoverOnlineCard : Pressable, ISurface
{
    /// <summary>The height in proportion to the width.</summary>
    public const float HeightRatio = 1.36f;

    readonly HugeLabel lbl_word = new() { Colour = Theme.Ink, MaxFontSize = 112, Active = false };
    readonly RoleSign blank = new(CoverGame.Role.White, 0) { Active = false };
    bool isOpen;

    /// <param name="id">The card's number on the table; -1 for the player's own card.</param>
    public CoverOnlineCard(int id = -1)
    {
        this.id = id;
        Silent = true;
        Name = $"card_{id}";
        Add(lbl_word);
        Add(blank);
    }

    public int id { get; }

    /// <summary>Empty for a blank.</summary>
    public string Word { get; set; } = "";

    /// <summary>Whether the card is face up. While it is face down, the word isn't on the screen at all.</summary>
    public bool IsOpen
    {
        get => isOpen;
        set
        {
            SetAndRedraw(ref isOpen, value);
            lbl_word.Text = value ? Word : "";
            lbl_word.Active = value && Word.Length > 0;
            blank.Active = value && Word.Length == 0;
        }
    }

    public bool IsPaper => isOpen;

    protected override void OnAppearanceChanged() => Zoom = 1 + .07f * HoverProgress - .05f * PressProgress;

    protected override void ArrangeChildren()
    {
        PlaceChild(lbl_word, Vector2.Zero, new Vector2(Size.X * .84f, Size.Y * .6f));
        PlaceChild(blank, Vector2.Zero, new Vector2(Size.X * .4f));
    }

    protected override void Draw(Painter p)
    {
        var hue = Theme.HueOf(this);
        var radius = Size.X * .1f;
        var padding = Size.X * .045f;
        p.Box(0, Theme.PanelLedgeHeight, Size.X, Size.Y, radius, Theme.PanelLedgeColour);
        p.Box(0, 0, Size.X, Size.Y, radius, Theme.Paper);
        if (isOpen)
        {
            p.Frame(padding, padding, Size.X - 2 * padding, Size.Y - 2 * padding, radius - padding / 2, hue.Tint, padding / 2);
        }
        else
        {
            p.Box(padding, padding, Size.X - 2 * padding, Size.Y - 2 * padding, radius - padding / 2, hue.Field);
            p.Frame(
                2.2f * padding, 2.2f * padding, Size.X - 4.4f * padding, Size.Y - 4.4f * padding, radius - padding,
                hue.Bright, padding / 2);
            p.Icon("help", Size.X / 2, Size.Y / 2, Size.X * .5f, Theme.White);
        }
        DrawFocus(p, radius, Theme.PanelLedgeHeight);
    }
}
