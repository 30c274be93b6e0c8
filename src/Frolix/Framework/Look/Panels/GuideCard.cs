using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A step of how a game is played: a picture on the game's tint, its title, a few sentences.
/// Several of them share a <see cref="Row"/>.
/// </summary>
sealed class GuideCard : PaperPanel
{
    const float Window = 320;

    /// <param name="art">The picture, by its path.</param>
    /// <param name="title">The title's key.</param>
    /// <param name="text">The key of the sentences.</param>
    /// <param name="height">Of the picture.</param>
    public GuideCard(string art, string title, string text, float height, Hue hue)
    {
        Anchor = Anchor.FillLeft;
        Width = 300;
        Grow = 1;
        Padding = new(28);

        Add(new Box
        {
            Anchor = Anchor.FillTop, Height = Window,
            Radius = Theme.FieldRadius, Colour = hue.Tint,
            Children = [new Panel { Clips = true, Children = [new Sprite(art) { Height = height }] }],
        });
        Add(new Label(title)
        {
            FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink,
            Lines = 2, LineHeight = 1.2f,
            Anchor = Anchor.FillTop, Height = 112, Y = -Window - 24,
        });
        Add(new Label(text)
        {
            FontSize = Theme.Lead - 2, Colour = Theme.Ink2,
            Lines = 0, LineHeight = 1.35f,
            Anchor = Anchor.FillTop, Y = -Window - 160,
        });
    }
}
