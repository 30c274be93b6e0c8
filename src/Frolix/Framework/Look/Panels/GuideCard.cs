using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A step in the explanation of a game, with a picture, a title and a few sentences.
/// Several cards form a <see cref="Row"/>.
/// </summary>
sealed class GuideCard : PaperPanel
{
    const float PictureAreaHeight = 320;

    /// <param name="picture">The path of the picture.</param>
    /// <param name="titleKey">The title's key.</param>
    /// <param name="textKey">The key of the sentences below the title.</param>
    public GuideCard(string picture, string titleKey, string textKey, float pictureHeight, Hue hue)
    {
        Anchor = Anchor.FillLeft;
        Width = 300;
        Grow = 1;
        Padding = new(28);

        Add(new Box
        {
            Anchor = Anchor.FillTop, Height = PictureAreaHeight,
            Radius = Theme.FieldRadius, Colour = hue.Tint,
            Children = [new Panel { Clips = true, Children = [new Sprite(picture) { Height = pictureHeight }] }],
        });
        Add(new Label(titleKey)
        {
            FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink,
            MaxLines = 2, LineHeight = 1.2f,
            Anchor = Anchor.FillTop, Height = 112, Y = -PictureAreaHeight - 24,
        });
        Add(new Label(textKey)
        {
            FontSize = Theme.Lead - 2, Colour = Theme.Ink2,
            MaxLines = 0, LineHeight = 1.35f,
            Anchor = Anchor.FillTop, Y = -PictureAreaHeight - 160,
        });
    }
}
