using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Online;

/// <summary>A page of a game's guide: a picture on a tinted background, and below it a title and a few sentences.</summary>
public sealed class GuidePage : Widget
{
    /// <summary>Seconds for looking at the picture and reading the longest text.</summary>
    internal const float ReadingTime = 10;

    const float TextHeight = 232, ExtraLineHeight = 50, MaxTextWidth = 1300;
    readonly Box background;
    readonly Label title, text;

    /// <param name="key">The key of the sentences. The key of the title ends with "_title".</param>
    /// <param name="picture">About 1100 × 380. It is made smaller if it doesn't fit.</param>
    public GuidePage(string key, Widget picture)
    {
        Anchor = Anchor.Fill;
        Add(background = new Box { Radius = Theme.FieldRadius, Children = [Picture = picture] });
        Add(title = new Label($"{key}_title") { FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink });
        Add(text = new Label(key) { FontSize = Theme.Lead, Colour = Theme.Ink2, MaxLines = 2, LineHeight = 1.3f });
    }

    /// <param name="image">The name of a picture below assets/guide, such as "werewolf-1".</param>
    public GuidePage(string key, string image) : this(key, new Sprite("guide/" + image))
    {
    }

    public Widget Picture { get; }

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        // In a high window the page is narrow, so the text gets one more line.
        var extraLines = Size.X < MaxTextWidth ? 1 : 0;
        text.MaxLines = 2 + extraLines;

        var height = Math.Max(60, Size.Y - TextHeight - extraLines * ExtraLineHeight);
        background.Colour = Theme.HueOf(this).Tint;
        PlaceChild(background, new Vector2(0, (Size.Y - height) / 2), new Vector2(Size.X, height));
        var pictureSize = Picture.Measure();
        Picture.Zoom = Math.Min(1, Math.Min((Size.X - 60) / pictureSize.X, (height - 40) / pictureSize.Y));

        PlaceChild(title, new Vector2(0, Size.Y / 2 - height - 60), new Vector2(Size.X, 88));
        PlaceChild(
            text,
            new Vector2(0, Size.Y / 2 - height - 160 - extraLines * ExtraLineHeight / 2),
            new Vector2(Math.Min(Size.X - 40, MaxTextWidth), 110 + extraLines * ExtraLineHeight));
    }
}
