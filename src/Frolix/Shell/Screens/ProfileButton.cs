using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>The user's own picture and name; a tap leads to the profile.</summary>
sealed class ProfileButton : Pressable
{
    const float Picture = 88, Inset = 12;

    readonly Avatar face;
    readonly Label name, caption;

    public ProfileButton()
    {
        Type = nameof(UIBtn.Profile);
        Height = Picture + 2 * Inset;
        Add(face = new Avatar(Picture) { Radius = Theme.FieldRadius });
        Add(name = new Label { FontSize = Theme.Lead, Heavy = true, Align = TextAlign.Left });
        Add(caption = new Label("common_btn_profile") { FontSize = Theme.Small, Align = TextAlign.Left, Colour = Theme.WhiteText2 });
    }

    public void Refresh()
    {
        user.data.MakeUpProfile();
        user.icon.set(face, user.data.profilePicIconID);
        face.Photo?.Dispose();
        face.Photo = user.data.profilePicType == 1 ? user.data.LoadProfilePic() : null;
        name.Text = user.data.profileName;
    }

    protected override Vector2 MeasureContent()
    {
        var texts = Math.Min(320, MathF.Ceiling(Math.Max(name.TextWidth, caption.TextWidth)));
        return new(Inset + Picture + Theme.Gap4 + texts + 36, Picture + 2 * Inset);
    }

    protected override void FaceMoved()
    {
        foreach (var child in Children)
            child.Shift = new Vector2(0, -3 * Pressing);
    }

    protected override void ArrangeChildren()
    {
        var left = -Size.X / 2 + Inset;
        var text = left + Picture + Theme.Gap4;
        var width = Size.X / 2 - 24 - text;
        PlaceChild(face, new Vector2(left + Picture / 2, 0), new Vector2(Picture));
        PlaceChild(name, new Vector2(text + width / 2, 20), new Vector2(width, name.FontSize * TextLayout.LineHeight));
        PlaceChild(caption, new Vector2(text + width / 2, -24), new Vector2(width, caption.FontSize * TextLayout.LineHeight));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 3 * Pressing, Size.X, Size.Y, Theme.PanelRadius, Colours.Fade(Theme.White, .10f + .10f * Pointing - .04f * Pressing));
        DrawFocus(p, Theme.PanelRadius);
    }
}
