using System.Numerics;
using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>
/// A setting's picture from assets/setting, with a different image for
/// each answer: <c>new SettingImage("wolf_canSuicide", s => s.b_wolfSuicide ? "on" : "off")</c>.
/// </summary>
public sealed class SettingImage : SettingPicture
{
    readonly string name;
    readonly Func<Wolf.Settings, string> getAnswer;
    readonly Sprite sprite = new();

    /// <param name="name">The beginning of the images' names.</param>
    /// <param name="getAnswer">Returns the end of the image's name, after a "_".</param>
    public SettingImage(string name, Func<Wolf.Settings, string> getAnswer)
    {
        this.name = name;
        this.getAnswer = getAnswer;
        Anchor = Anchor.Fill;
        Add(sprite);
    }

    public override void Show(Wolf.Settings settings) => sprite.Image = $"setting/{name}_{getAnswer(settings)}";

    protected override void ArrangeChildren()
    {
        var imageSize = sprite.Measure();
        PlaceChild(sprite, Vector2.Zero, imageSize * Math.Min(Size.X / imageSize.X, Size.Y / imageSize.Y));
    }
}
