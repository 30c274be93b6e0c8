using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>A category in the chooser, with its picture and name. It has a tick while it belongs to a mix.</summary>
sealed class CategoryTile : Pressable
{
    const float NameAreaHeight = 76, RingWidth = 9;

    readonly CategoryPicture picture;
    readonly Label name, subtitle;
    readonly Row badges = new() { Gap = Theme.Gap1 };
    readonly Badge tick = new(64) { Icon = "check", Fill = Theme.Jade, Active = false };

    /// <param name="game">The id of the game whose picture replaces a missing one.</param>
    /// <param name="text">The category's name. A part in brackets is shown on a second line.</param>
    public CategoryTile(string key, string game, string text)
    {
        Key = key;
        Anchor = Anchor.Fill;
        Bleed = new Edges(RingWidth + 12);

        var (main, rest) = SplitName(text);
        Add(picture = new CategoryPicture(game) { Key = key, CornerRadius = Theme.FieldRadius });
        Add(name = new Label
        {
            Text = main,
            FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink,
            MaxLines = rest.Length == 0 ? 2 : 1, LineHeight = 1.1f,
        });
        Add(subtitle = new Label { Text = rest, FontSize = Theme.MinFontSize, Colour = Theme.Ink2 });
        Add(badges);
        Add(tick);
    }

    public string Key { get; }

    /// <summary>Whether the category belongs to the mix.</summary>
    public bool IsChosen
    {
        get;
        set
        {
            if (field == value)
                return;
            SetAndRedraw(ref field, value);
            tick.Active = value;
            if (value && IsActive)
                Tween.Pop(tick, .4f, Motion.Move).Play();
        }
    }

    /// <summary>Shows chips on the picture, for example "new". <c>Key</c> is the text's key.</summary>
    public void ShowChips(params IEnumerable<(ChipKind Kind, string Key)> remarks)
    {
        badges.Clear();
        foreach (var (kind, key) in remarks)
            badges.Add(new Chip(kind, key));
    }

    /// <summary>Shows the category's picture after it was downloaded.</summary>
    public void RefreshPicture() => picture.Key = Key;

    /// <summary>Splits a name such as "Golden hits (1970s)" into two lines.</summary>
    internal static (string Main, string Sub) SplitName(string text)
    {
        var open = text.IndexOf('(');
        var close = text.LastIndexOf(')');
        if (open < 0 || close < open)
            return (text, "");
        return (text[..open].TrimEnd() + text[(close + 1)..], text[open..(close + 1)]);
    }

    float PressDepth => PressProgress * (Theme.LedgeHeight - 2);

    protected override void OnAppearanceChanged()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -PressDepth);
    }

    /// <summary>In a wide tile, the name is beside the picture and large enough to be read from the sofa.</summary>
    bool IsWide => Size.X > 1.8f * Size.Y;

    protected override void ArrangeChildren()
    {
        const float padding = 10;
        var badgesSize = badges.Measure();
        PlaceChild(badges, new Vector2(badgesSize.X / 2 - Size.X / 2 + 22, Size.Y / 2 - 22 - badgesSize.Y / 2), badgesSize);
        PlaceChild(tick, new Vector2(Size.X / 2 - 48, Size.Y / 2 - 48), new Vector2(64));

        name.FontSize = IsWide ? Theme.H2 : Theme.Body;
        subtitle.FontSize = IsWide ? Theme.Lead : Theme.MinFontSize;
        if (IsWide)
        {
            var pictureHeight = Size.Y - 2 * padding;
            var pictureWidth = Math.Min(pictureHeight * CategoryPicture.AspectRatio, Size.X * .56f);
            var textWidth = Size.X - pictureWidth - 3 * padding - 48;
            var middle = (pictureWidth + padding) / 2;
            PlaceChild(picture, new Vector2(padding + (pictureWidth - Size.X) / 2, 0), new Vector2(pictureWidth, pictureHeight));
            PlaceChild(name, new Vector2(middle, subtitle.Text.Length > 0 ? 34 : 0), new Vector2(textWidth, 2.3f * Theme.H2));
            PlaceChild(subtitle, new Vector2(middle, -78), new Vector2(textWidth, 56));
            return;
        }

        var height = Size.Y - NameAreaHeight - padding;
        var width = Math.Min(Size.X - 2 * padding, height * CategoryPicture.AspectRatio);
        PlaceChild(picture, new Vector2(0, Size.Y / 2 - padding - height / 2), new Vector2(width, height));

        var bottom = -Size.Y / 2;
        var (nameY, nameHeight) = subtitle.Text.Length > 0 ? (54, 44) : (NameAreaHeight / 2, NameAreaHeight - 4);
        PlaceChild(name, new Vector2(0, bottom + nameY), new Vector2(Size.X - 28, nameHeight));
        PlaceChild(subtitle, new Vector2(0, bottom + 23), new Vector2(Size.X - 28, 36));
    }

    protected override void Draw(Painter p)
    {
        var depth = PressDepth;
        if (IsChosen)
        {
            p.Box(
                -RingWidth, depth - RingWidth, Size.X + 2 * RingWidth, Size.Y + 2 * RingWidth + Theme.LedgeHeight - depth,
                Theme.FieldRadius + 8 + RingWidth, Theme.Yolk);
        }
        p.Ledge(Size.X, Size.Y, Theme.FieldRadius + 8, Theme.LedgeHeight, Theme.PaperLedge);
        p.Box(0, depth, Size.X, Size.Y, Theme.FieldRadius + 8, Colours.Mix(Theme.Paper, Theme.HueOf(this).Tint, HoverProgress));
        DrawFocus(p, Theme.FieldRadius + 8, Theme.LedgeHeight, IsChosen ? RingWidth : 0);
    }
}
