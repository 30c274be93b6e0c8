using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>Shows the user's picture and name, and opens the profile.</summary>
sealed class ProfileButton : Pressable
{
    const float PictureSize = 88, PicturePadding = 12;

    readonly Avatar avatar;
    readonly Label name, caption;

    public ProfileButton()
    {
        Type = nameof(UIBtn.Profile);
        Height = PictureSize + 2 * PicturePadding;
        Add(avatar = new Avatar(PictureSize) { Radius = Theme.FieldRadius });
        Add(name = new Label { FontSize = Theme.Lead, Heavy = true, Align = TextAlign.Left });
        Add(caption = new Label("common_btn_profile")
        {
            FontSize = Theme.Small, Align = TextAlign.Left, Colour = Theme.WhiteText2
        });
    }

    public void Refresh()
    {
        user.data.CreateRandomProfile();
        user.icon.set(avatar, user.data.profilePicIconID);
        avatar.Photo?.Dispose();
        avatar.Photo = user.data.profilePicType == 1 ? user.data.LoadProfilePic() : null;
        name.Text = user.data.profileName;
    }

    protected override Vector2 MeasureContent()
    {
        var texts = Math.Min(320, MathF.Ceiling(Math.Max(name.TextWidth, caption.TextWidth)));
        return new(PicturePadding + PictureSize + Theme.Gap4 + texts + 36, PictureSize + 2 * PicturePadding);
    }

    protected override void OnAppearanceChanged()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -3 * PressProgress);
    }

    protected override void ArrangeChildren()
    {
        var left = -Size.X / 2 + PicturePadding;
        var text = left + PictureSize + Theme.Gap4;
        var width = Size.X / 2 - 24 - text;
        PlaceChild(avatar, new Vector2(left + PictureSize / 2, 0), new Vector2(PictureSize));
        PlaceChild(name, new Vector2(text + width / 2, 20), new Vector2(width, name.FontSize * TextLayout.LineHeight));
        PlaceChild(caption, new Vector2(text + width / 2, -24), new Vector2(width, caption.FontSize * TextLayout.LineHeight));
    }

    protected override void Draw(Painter p)
    {
        p.Box(
            0, 3 * PressProgress, Size.X, Size.Y, Theme.PanelRadius,
            Colours.Fade(Theme.White, .10f + .10f * HoverProgress - .04f * PressProgress));
        DrawFocus(p, Theme.PanelRadius);
    }
}
