using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The card of a werewolf role. It has a paper frame, a window in the colour of the role's side, and the role's name.
/// <see cref="Flip"/> turns it over.
/// </summary>
public sealed class RoleCard : Pressable, ICaptioned
{
    string role;
    bool isFaceDown, isChosen;
    CardFlip cardFlip;

    /// <param name="role">
    /// The name of the role's picture in assets/role. It also determines the side and the name of the role.
    /// </param>
    public RoleCard(string role)
    {
        Width = 286;
        Height = 500;
        Bleed = new Edges(19);
        Add(Label = new Label { Heavy = true, Colour = Theme.Ink });
        Add(Subtitle = new Label { Colour = Theme.Ink2 });
        Role = this.role = role;
    }

    public Label Label { get; }

    /// <summary>A second line below the name.</summary>
    public Label Subtitle { get; }

    public string Role
    {
        get => role;
        set
        {
            SetAndRedraw(ref role, value);
            Label.Key = KeyOf(value);
        }
    }

    /// <summary>Key of a role's name.</summary>
    internal static string KeyOf(string role) => "wolf_job_" + role.Replace('-', '_');

    /// <summary>The font size of the role's name.</summary>
    float FontSize => Math.Clamp(Size.X * .154f, Theme.MinFontSize, Theme.H1);

    public bool IsFaceDown
    {
        get => isFaceDown;
        set
        {
            SetAndRedraw(ref isFaceDown, value);
            Label.Active = Subtitle.Active = !value;
        }
    }

    /// <summary>Whether the card has a yellow ring.</summary>
    public bool IsChosen
    {
        get => isChosen;
        set => SetAndRedraw(ref isChosen, value);
    }

    /// <summary>Turns the card over with an animation.</summary>
    public void Flip()
    {
        cardFlip.Start();
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        var moving = base.Animate(seconds);
        if (!cardFlip.IsFlipping)
            return moving;
        if (cardFlip.Step(seconds, Motion.Show))
            IsFaceDown = !IsFaceDown;
        Scale = cardFlip.Scale;
        return true;
    }

    float FramePadding => Size.X * .045f;

    float PlateHeight => Subtitle.Text.Length > 0 ? FontSize * 2.55f : FontSize * 1.75f;

    protected override void OnAppearanceChanged() => Label.Shift = Subtitle.Shift = new Vector2(0, -5 * PressProgress);

    protected override void ArrangeChildren()
    {
        Redraw();
        Label.FontSize = FontSize;
        Subtitle.FontSize = Math.Max(FontSize * .62f, Theme.MinFontSize);
        var bottom = -Size.Y / 2 + FramePadding + PlateHeight;
        PlaceChild(
            Label,
            new Vector2(0, bottom - FontSize * (Subtitle.Text.Length > 0 ? .98f : .92f)),
            new Vector2(Size.X - 20, FontSize * 1.45f));
        PlaceChild(Subtitle, new Vector2(0, bottom - FontSize * 1.88f), new Vector2(Size.X - 24, FontSize));
    }

    protected override void Draw(Painter p)
    {
        var radius = Size.X * .09f;
        var pressDepth = 5 * PressProgress;
        if (isChosen)
            p.Box(-9, -9 + pressDepth, Size.X + 18, Size.Y + 18, radius + 9, Theme.Yolk);
        else
            p.Ledge(Size.X, Size.Y, radius, Theme.PanelLedgeHeight, Theme.PanelLedgeColour);

        p.Canvas.Translate(0, pressDepth);
        var size = Size;
        var plateHeight = PlateHeight;
        var padding = FramePadding;
        if (isFaceDown)
        {
            p.DrawCached("card back", size.X, size.Y, inner =>
            {
                inner.Box(0, 0, size.X, size.Y, radius, Theme.Paper);
                PaintBack(inner, SKRect.Create(padding, padding, size.X - 2 * padding, size.Y - 2 * padding));
            });
        }
        else
        {
            p.DrawCached($"role {role} {plateHeight}", size.X, size.Y, inner => PaintFace(inner, role, size, padding, plateHeight));
        }
        p.Canvas.Translate(0, -pressDepth);
        DrawFocus(p, radius, ringWidth: isChosen ? 9 : 0);
    }

    /// <summary>The pattern fills a card of any shape. The frame of the picture is left out.</summary>
    static void PaintBack(Painter p, SKRect window)
    {
        const float patternWidth = 256, patternHeight = 376;
        var scale = Math.Max(window.Width / patternWidth, window.Height / patternHeight);
        float w = window.Width / scale, h = window.Height / scale;
        p.ClipRound(window, window.Width * .075f);
        p.Art("ui/card-back", window, SKRect.Create(140 - w / 2, 200 - h / 2, w, h));
    }

    static void PaintFace(Painter p, string role, Vector2 size, float padding, float plateHeight)
    {
        const float heightPerWidth = 300f / 280;
        var side = Array.Find(Roles.All, one => RolePictures.NameOf(one.Job) == role)?.Side ?? SideColours.Peasants;
        p.Box(0, 0, size.X, size.Y, size.X * .09f, Theme.Paper);

        float width = size.X - 2 * padding, height = size.Y - 2 * padding - plateHeight;
        var middle = size.X / 2;
        var archRadius = width / 2;
        var cornerRadius = size.X * .05f;
        using var window = new SKRoundRect();
        window.SetRectRadii(
            SKRect.Create(padding, padding, width, height),
            [
                new(archRadius, archRadius), new(archRadius, archRadius),
                new(cornerRadius, cornerRadius), new(cornerRadius, cornerRadius),
            ]);
        p.Canvas.ClipRoundRect(window, SKClipOperation.Intersect, antialias: true);
        p.Box(padding, padding, width, height, 0, side.Ground);

        var figureWidth = Math.Min(width * 1.12f, height * .985f / heightPerWidth);
        var bottom = padding + height;
        var haloY = bottom - figureWidth * heightPerWidth * .46f;
        p.Dot(middle, haloY, figureWidth * .47f, Colours.Mix(side.Ground, side.Halo, .45f));
        p.Dot(middle, haloY, figureWidth * .37f, Colours.Mix(side.Ground, side.Halo, .85f));
        p.Art(
            "role/" + role,
            SKRect.Create(
                middle - figureWidth / 2, bottom - figureWidth * heightPerWidth,
                figureWidth, figureWidth * heightPerWidth));
    }
}
