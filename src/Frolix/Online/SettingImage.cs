using System.Numerics;
using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>
/// A picture of assets/setting for each answer:
/// <c>new SettingImage("wolf_canSuicide", s => s.b_wolfSuicide ? "on" : "off")</c>.
/// </summary>
public sealed class SettingImage : SettingPicture
{
    readonly string name;
    readonly Func<Wolf.Settings, string> answer;
    readonly Sprite sprite = new();

    /// <param name="name">What all the pictures' names begin with.</param>
    /// <param name="answer">What follows behind a "_".</param>
    public SettingImage(string name, Func<Wolf.Settings, string> answer)
    {
        this.name = name;
        this.answer = answer;
        Anchor = Anchor.Fill;
        Add(sprite);
    }

    public override void Show(Wolf.Settings settings) => sprite.Image = $"setting/{name}_{answer(settings)}";

    protected override void ArrangeChildren()
    {
        var drawn = sprite.Measure();
        PlaceChild(sprite, Vector2.Zero, drawn * Math.Min(Size.X / drawn.X, Size.Y / drawn.Y));
    }
}
