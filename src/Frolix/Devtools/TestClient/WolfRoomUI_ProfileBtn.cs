using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Devtools.TestClient;

/// <summary>A picture to choose: a photo, or an animal that changes each time it is shown.</summary>
sealed class WolfRoomUI_ProfileBtn : Pressable
{
    readonly Avatar avatar = new(190) { Anchor = Anchor.Centre };

    /// <param name="photo">Null for an animal.</param>
    public WolfRoomUI_ProfileBtn(SKImage? photo = null)
    {
        Width = Height = 200;
        avatar.Photo = photo;
        Name = photo == null ? "animal" : "photo";
        Add(avatar);
        Add(new WhenShown(() =>
        {
            if (!ProfileType())
                avatar.Look = new(JUtils.Random.Next(0, AvatarLook.Heads.Count), JUtils.Random.Next(0, AvatarLook.Bodies.Count), 0);
        }));
    }

    /// <summary>Whether the button shows a photo.</summary>
    public bool ProfileType() => ProfileTex() != null;

    public SKImage? ProfileTex() => avatar.Photo;

    /// <summary>The numbers of head and body, as rooms contain them.</summary>
    public string ProfileIcon() => $"{avatar.Look.Head},{avatar.Look.Body}";

    protected override void Draw(Painter p) => DrawFocus(p, Theme.FieldRadius);
}
