using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Charades;

/// <summary>A category in the chooser: its picture, its name below, and a tick while it belongs to a mix.</summary>
sealed class CategoryTile : Pressable
{
    const float NameHeight = 76, Ring = 9;

    readonly CategoryPicture picture;
    readonly Label name, sub;
    readonly Row badges = new() { Gap = Theme.Gap1 };
    readonly Badge tick = new(64) { Icon = "check", Fill = Theme.Jade, Active = false };

    /// <param name="game">The game whose picture stands in for a missing one.</param>
    /// <param name="text">The category's name; what stands in brackets goes into a second line.</param>
    public CategoryTile(string key, string game, string text)
    {
        Key = key;
        Anchor = Anchor.Fill;
        Bleed = new Edges(Ring + 12);

        var (main, rest) = SplitName(text);
        Add(picture = new CategoryPicture(game) { Key = key, CornerRadius = Theme.FieldRadius });
        Add(name = new Label
        {
            Text = main,
            FontSize = Theme.Body, Heavy = true, Colour = Theme.Ink,
            Lines = rest.Length == 0 ? 2 : 1, LineHeight = 1.1f,
        });
        Add(sub = new Label { Text = rest, FontSize = Theme.Least, Colour = Theme.Ink2 });
        Add(badges);
        Add(tick);
    }

    public string Key { get; }

    /// <summary>It belongs to the mix.</summary>
    public bool IsChosen
    {
        get;
        set
        {
            if (field == value)
                return;
            Show(ref field, value);
            tick.Active = value;
            if (value && IsActive)
                Tween.Pop(tick, .4f, Motion.Move).Play();
        }
    }

    /// <summary>Remarks on the picture: the text's keys.</summary>
    public void Remark(params IEnumerable<(ChipKind Kind, string Key)> remarks)
    {
        badges.Clear();
        foreach (var (kind, key) in remarks)
            badges.Add(new Chip(kind, key));
    }

    /// <summary>The picture has arrived.</summary>
    public void RefreshPicture() => picture.Key = Key;

    /// <summary>"Golden hits (1970s)" in two lines.</summary>
    internal static (string Main, string Sub) SplitName(string text)
    {
        var open = text.IndexOf('(');
        var close = text.LastIndexOf(')');
        if (open < 0 || close < open)
            return (text, "");
        return (text[..open].TrimEnd() + text[(close + 1)..], text[open..(close + 1)]);
    }

    float Sunk => Pressing * (Theme.Ledge - 2);

    protected override void FaceMoved()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -Sunk);
    }

    /// <summary>Where there is so much room, the name stands beside the picture, as large as the sofa needs it.</summary>
    bool IsWide => Size.X > 1.8f * Size.Y;

    protected override void ArrangeChildren()
    {
        const float inset = 10;
        var chips = badges.Measure();
        PlaceChild(badges, new Vector2(chips.X / 2 - Size.X / 2 + 22, Size.Y / 2 - 22 - chips.Y / 2), chips);
        PlaceChild(tick, new Vector2(Size.X / 2 - 48, Size.Y / 2 - 48), new Vector2(64));

        name.FontSize = IsWide ? Theme.H2 : Theme.Body;
        sub.FontSize = IsWide ? Theme.Lead : Theme.Least;
        if (IsWide)
        {
            var side = Size.Y - 2 * inset;
            var wide = Math.Min(side * CategoryPicture.Shape, Size.X * .56f);
            var room = Size.X - wide - 3 * inset - 48;
            var middle = (wide + inset) / 2;
            PlaceChild(picture, new Vector2(inset + (wide - Size.X) / 2, 0), new Vector2(wide, side));
            PlaceChild(name, new Vector2(middle, sub.Text.Length > 0 ? 34 : 0), new Vector2(room, 2.3f * Theme.H2));
            PlaceChild(sub, new Vector2(middle, -78), new Vector2(room, 56));
            return;
        }

        var height = Size.Y - NameHeight - inset;
        var width = Math.Min(Size.X - 2 * inset, height * CategoryPicture.Shape);
        PlaceChild(picture, new Vector2(0, Size.Y / 2 - inset - height / 2), new Vector2(width, height));

        var low = -Size.Y / 2;
        var (up, tall) = sub.Text.Length > 0 ? (54, 44) : (NameHeight / 2, NameHeight - 4);
        PlaceChild(name, new Vector2(0, low + up), new Vector2(Size.X - 28, tall));
        PlaceChild(sub, new Vector2(0, low + 23), new Vector2(Size.X - 28, 36));
    }

    protected override void Draw(Painter p)
    {
        var sunk = Sunk;
        if (IsChosen)
            p.Box(-Ring, sunk - Ring, Size.X + 2 * Ring, Size.Y + 2 * Ring + Theme.Ledge - sunk, Theme.FieldRadius + 8 + Ring, Theme.Yolk);
        p.Ledge(Size.X, Size.Y, Theme.FieldRadius + 8, Theme.Ledge, Theme.PaperLedge);
        p.Box(0, sunk, Size.X, Size.Y, Theme.FieldRadius + 8, Colours.Mix(Theme.Paper, Theme.HueOf(this).Tint, Pointing));
        DrawFocus(p, Theme.FieldRadius + 8, Theme.Ledge, IsChosen ? Ring : 0);
    }
}
