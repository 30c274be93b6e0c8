using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>
/// A werewolf role: paper frame, an arched window in the colour of the role's side, its name below.
/// Face down it shows the back of all cards; <see cref="Flip"/> turns it.
/// </summary>
public sealed class RoleCard : Pressable, ICaptioned
{
    string role;
    bool faceDown, isChosen;
    CardTurn turn;

    /// <param name="role">The name of the role's picture below assets/role, which also gives its side and its name.</param>
    public RoleCard(string role)
    {
        Width = 286;
        Height = 500;
        Bleed = new Edges(19);
        Add(Label = new Label { Heavy = true, Colour = Theme.Ink });
        Add(Sub = new Label { Colour = Theme.Ink2 });
        Role = this.role = role;
    }

    public Label Label { get; }

    /// <summary>A second line below the name.</summary>
    public Label Sub { get; }

    public string Role
    {
        get => role;
        set
        {
            Show(ref role, value);
            Label.Key = KeyOf(value);
        }
    }

    /// <summary>Key of a role's name.</summary>
    internal static string KeyOf(string role) => "wolf_job_" + role.Replace('-', '_');

    /// <summary>Size of the name.</summary>
    float FontSize => Math.Clamp(Size.X * .154f, Theme.Least, Theme.H1);

    public bool IsFaceDown
    {
        get => faceDown;
        set
        {
            Show(ref faceDown, value);
            Label.Active = Sub.Active = !value;
        }
    }

    /// <summary>A yolk ring.</summary>
    public bool IsChosen
    {
        get => isChosen;
        set => Show(ref isChosen, value);
    }

    /// <summary>Turns the card over, with a little joy at the end.</summary>
    public void Flip()
    {
        turn.Start();
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        var moving = base.Animate(seconds);
        if (!turn.IsTurning)
            return moving;
        if (turn.Step(seconds, Motion.Show))
            IsFaceDown = !IsFaceDown;
        Scale = turn.Scale;
        return true;
    }

    float Inset => Size.X * .045f;

    float Plate => Sub.Text.Length > 0 ? FontSize * 2.55f : FontSize * 1.75f;

    protected override void FaceMoved() => Label.Shift = Sub.Shift = new Vector2(0, -5 * Pressing);

    protected override void ArrangeChildren()
    {
        Redraw();
        Label.FontSize = FontSize;
        Sub.FontSize = Math.Max(FontSize * .62f, Theme.Least);
        var bottom = -Size.Y / 2 + Inset + Plate;
        PlaceChild(
            Label,
            new Vector2(0, bottom - FontSize * (Sub.Text.Length > 0 ? .98f : .92f)),
            new Vector2(Size.X - 20, FontSize * 1.45f));
        PlaceChild(Sub, new Vector2(0, bottom - FontSize * 1.88f), new Vector2(Size.X - 24, FontSize));
    }

    protected override void Draw(Painter p)
    {
        var radius = Size.X * .09f;
        var sunk = 5 * Pressing;
        if (isChosen)
            p.Box(-9, -9 + sunk, Size.X + 18, Size.Y + 18, radius + 9, Theme.Yolk);
        else
            p.Ledge(Size.X, Size.Y, radius, Theme.PanelLedgeHeight, Theme.PanelLedge);

        p.Canvas.Translate(0, sunk);
        var size = Size;
        var plate = Plate;
        var inset = Inset;
        if (faceDown)
        {
            p.Still("card back", size.X, size.Y, inner =>
            {
                inner.Box(0, 0, size.X, size.Y, radius, Theme.Paper);
                PaintBack(inner, SKRect.Create(inset, inset, size.X - 2 * inset, size.Y - 2 * inset));
            });
        }
        else
        {
            p.Still($"role {role} {plate}", size.X, size.Y, inner => PaintFace(inner, role, size, inset, plate));
        }
        p.Canvas.Translate(0, -sunk);
        DrawFocus(p, radius, ring: isChosen ? 9 : 0);
    }

    /// <summary>The pattern covers the card whatever its shape; the picture's own frame is left out.</summary>
    static void PaintBack(Painter p, SKRect window)
    {
        const float wide = 256, tall = 376;
        var scale = Math.Max(window.Width / wide, window.Height / tall);
        float w = window.Width / scale, h = window.Height / scale;
        p.ClipRound(window, window.Width * .075f);
        p.Art("ui/card-back", window, SKRect.Create(140 - w / 2, 200 - h / 2, w, h));
    }

    static void PaintFace(Painter p, string role, Vector2 size, float inset, float plate)
    {
        const float tall = 300f / 280;
        var side = Array.Find(Roles.All, one => RolePictures.Face(one.Job) == role)?.Side ?? Side.Peasants;
        p.Box(0, 0, size.X, size.Y, size.X * .09f, Theme.Paper);

        float width = size.X - 2 * inset, height = size.Y - 2 * inset - plate;
        var middle = size.X / 2;
        var arch = width / 2;
        var foot = size.X * .05f;
        using var window = new SKRoundRect();
        window.SetRectRadii(
            SKRect.Create(inset, inset, width, height),
            [new(arch, arch), new(arch, arch), new(foot, foot), new(foot, foot)]);
        p.Canvas.ClipRoundRect(window, SKClipOperation.Intersect, antialias: true);
        p.Box(inset, inset, width, height, 0, side.Ground);

        var figure = Math.Min(width * 1.12f, height * .985f / tall);
        var feet = inset + height;
        var heart = feet - figure * tall * .46f;
        p.Dot(middle, heart, figure * .47f, Colours.Mix(side.Ground, side.Halo, .45f));
        p.Dot(middle, heart, figure * .37f, Colours.Mix(side.Ground, side.Halo, .85f));
        p.Art("role/" + role, SKRect.Create(middle - figure / 2, feet - figure * tall, figure, figure * tall));
    }
}
