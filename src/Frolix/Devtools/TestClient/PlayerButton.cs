using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Devtools.TestClient;

/// <summary>A player of the room, with all known details in one text. A yellow frame means that a tap has an effect.</summary>
sealed class PlayerButton : Pressable, ICaptioned
{
    const float Padding = 10;

    readonly PlayerPicture picture = new();
    readonly Avatar avatar = new(76) { Radius = 14 };

    public PlayerButton()
    {
        Height = 96;
        avatar.Add(picture);
        Add(avatar);
        Add(Label = new Label
        {
            FontSize = Theme.Small, Colour = Theme.Ink,
            Align = TextAlign.Left, MaxLines = 2, LineHeight = 1.15f, AllowsTruncation = true,
        });
    }

    public Label Label { get; }

    /// <param name="cache">If false, the photo is fetched again.</param>
    public void Show(Wolf.Player player, bool cache = true) => picture.Show(player, cache);

    /// <summary>Sets the action of a tap. Null if there is none.</summary>
    public void SetCallback(Action? tapped)
    {
        Tapped = tapped;
        Touchable = tapped != null;
        Redraw();
    }

    protected override void ArrangeChildren()
    {
        PlaceChild(avatar, new Vector2(Padding + avatar.Width / 2 - Size.X / 2, 0), new Vector2(avatar.Width));
        var left = avatar.Width + 2.5f * Padding;
        PlaceChild(Label, new Vector2((left - Padding) / 2, 0), new Vector2(Size.X - left - Padding, Size.Y - Padding));
    }

    protected override void Draw(Painter p)
    {
        p.Box(0, 0, Size.X, Size.Y, Theme.FieldRadius, Colours.Mix(Theme.Paper2, Theme.Light, HoverProgress * .6f + PressProgress * .4f));
        if (Tapped != null)
            p.Frame(2, 2, Size.X - 4, Size.Y - 4, Theme.FieldRadius - 2, Theme.Yolk, 4);
        DrawFocus(p, Theme.FieldRadius);
    }
}
