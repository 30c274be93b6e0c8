using Frolix.Engine;
using Frolix.Room;

namespace Frolix.Online;

/// <summary>A picture of assets/setting for each answer: <c>new SettingImage("wolf_canSuicide", s => s.b_wolfSuicide ? "on" : "off")</c>.</summary>
/// <param name="name">What all the pictures' names begin with.</param>
/// <param name="answer">What follows behind a "_".</param>
public sealed class SettingImage(string name, Func<Wolf.Settings, string> answer) : SettingPicture
{
    Sprite? sprite;

    public override void Show(Wolf.Settings settings)
    {
        if (sprite == null)
            Add(sprite = new Sprite { Anchor = Anchor.Fill });
        sprite.Image = $"setting/{name}_{answer(settings)}";
    }
}
