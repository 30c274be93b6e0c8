using System.Numerics;
using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>An animal of the crew.</summary>
/// <param name="Name">The picture of the head is <c>avatar/head-[name]</c>.</param>
/// <param name="PawColour">The colour of the paws, as 0xRRGGBB.</param>
/// <param name="SunburstSuffix">
/// Chooses the sunburst background's colour, which differs between animals.
/// Otherwise all players with this background would have a yellow one.
/// </param>
/// <param name="EyesTop">Distance from the figure's upper edge to the eyes, if the figure is 240 wide.</param>
public sealed record Animal(string Name, uint PawColour, string SunburstSuffix, float EyesTop = 112);

/// <summary>
/// The look of a player's animal: the indexes of its head, body and background.
/// Indexes that are too high or negative wrap around.
/// </summary>
public readonly record struct AvatarLook(int Head, int Body, int Back)
{
    public static readonly IReadOnlyList<Animal> Heads =
    [
        new("cat", 0xF59A3C, "-blue"),
        new("dog", 0xD98B4B, "-teal"),
        new("rabbit", 0xE9E3DB, "-pink"),
        new("bear", 0x8B5A3C, "-green"),
        new("panda", 0x24424E, ""),
        new("fox", 0xE8622C, "-lilac"),
        new("frog", 0x5DB75A, "-pink", EyesTop: 74),
        new("pig", 0xFFB0BD, "-teal"),
        new("tiger", 0xF7A823, "-green"),
        new("lion", 0xF9BE4B, "-teal"),
        new("koala", 0xA9BBC5, "-pink"),
        new("monkey", 0x8A5236, "-blue"),
        new("chick", 0xFFD53F, "-lilac"),
        new("penguin", 0x27485A, ""),
        new("owl", 0xA8713F, "-green"),
        new("sheep", 0x5A4A4C, "-blue"),
        new("cow", 0xEFE3CF, "-green"),
        new("raccoon", 0x8695A0, ""),
        new("goat", 0xE6DCCB, "-lilac"),
        new("dragon", 0x14A38B, ""),
    ];

    public static readonly IReadOnlyList<string> Bodies =
    [
        "tee-stripes", "hoodie", "shirt-tie", "tuxedo", "overalls", "raincoat", "sailor", "varsity",
        "tang", "jersey", "apron", "aloha", "sweater", "puffer", "chef", "bathrobe",
        "hero", "pinafore", "hivis", "football", "space", "scarf", "pyjamas", "market",
    ];

    public static readonly IReadOnlyList<string> Backs =
    [
        "sunburst", "awning", "tiles", "dots", "waves", "skyline", "leaves", "confetti",
    ];

    /// <summary>The part of the head's picture that contains the head.</summary>
    public static readonly SKRect HeadPart = SKRect.Create(26, 4, 188, 188);

    /// <summary>Finds a look by its names, for example ("fox", "tang", "skyline").</summary>
    public static AvatarLook Of(string head, string body, string back = "sunburst") =>
        new(Index(Heads.Select(animal => animal.Name), head), Index(Bodies, body), Index(Backs, back));

    public Animal Animal => Pick(Heads, Head);

    /// <summary>The name of the head's picture, for a <see cref="Sprite"/>.</summary>
    public string HeadImage => "avatar/head-" + Animal.Name;

    public string BodyImage => "avatar/body-" + Pick(Bodies, Body);

    public string BackImage => "avatar/back-" + Pick(Backs, Back) + (Back == 0 ? Animal.SunburstSuffix : "");

    static T Pick<T>(IReadOnlyList<T> all, int index) => all[(index % all.Count + all.Count) % all.Count];

    static int Index(IEnumerable<string> names, string name)
    {
        var index = names.ToList().IndexOf(name);
        return index >= 0 ? index : throw new ArgumentException($"No picture is called {name}.");
    }
}

/// <summary>Whether there is a lamp behind the head, and whether it is lit.</summary>
public enum LampState { None, Off, On }

/// <summary>A player's picture: the dressed animal, or a photo.</summary>
public sealed class Avatar : Widget, ICrew
{
    AvatarLook look;
    SKImage? photo;
    float radius = Theme.FieldRadius;
    float talkingStrength;
    bool isGrey, hasLamp;
    LampLight light;

    public Avatar(float size = 148) => Width = Height = size;

    public AvatarLook Look
    {
        get => look;
        set => SetAndRedraw(ref look, value);
    }

    /// <summary>A photo that replaces the animal. Its creator disposes it, and must set this to null before.</summary>
    public SKImage? Photo
    {
        get => photo;
        set
        {
            Redraw();
            photo = value;
        }
    }

    public float Radius
    {
        get => radius;
        set => SetAndRedraw(ref radius, value);
    }

    /// <summary>Whether the picture is grey, because the player is out of the game or offline.</summary>
    public bool IsGrey
    {
        get => isGrey;
        set => SetAndRedraw(ref isGrey, value);
    }

    /// <summary>How strongly the edge glows because the player talks, from 0 to 1.</summary>
    public float TalkingStrength
    {
        get => talkingStrength;
        set => SetAndRedraw(ref talkingStrength, value);
    }

    /// <summary>The lamp behind the head. It flickers when it is switched on.</summary>
    public LampState Lamp
    {
        get
        {
            if (!hasLamp)
                return LampState.None;
            return light.IsOn ? LampState.On : LampState.Off;
        }
        set
        {
            if (value == Lamp)
                return;
            Redraw();
            hasLamp = value != LampState.None;
            light.Switch(value == LampState.On, IsActive);
            StartAnimating();
        }
    }

    IEnumerable<int> ICrew.Heads => photo == null ? [look.Head] : [];

    protected override bool Animate(float seconds)
    {
        Redraw();
        return light.Step(seconds);
    }

    protected override void Draw(Painter p)
    {
        if (photo != null)
        {
            p.DrawCached($"photo {photo.UniqueId} {radius} {isGrey} {hasLamp} {light.IsLit}", Size.X, Size.Y, PaintPhoto);
        }
        else
        {
            var lamp = !hasLamp ? LampState.None
                : light.IsLit ? LampState.On
                : LampState.Off;
            Paint(p, look, Size, radius, isGrey, lamp);
        }

        if (talkingStrength <= 0)
            return;
        var edge = Math.Clamp(Size.X * .065f, 4, 10);
        p.Frame(
            edge * 1.2f, edge * 1.2f, Size.X - edge * 2.4f, Size.Y - edge * 2.4f,
            Math.Max(0, radius - edge * 1.2f), Colours.Fade(Theme.White, talkingStrength), edge * .6f);
        p.Frame(
            edge / 2, edge / 2, Size.X - edge, Size.Y - edge,
            Math.Max(0, radius - edge / 2), Colours.Fade(Theme.Jade, talkingStrength), edge);
    }

    /// <summary>Draws an animal at the painter's origin. The image is cached.</summary>
    internal static void Paint(
        Painter p, AvatarLook look, Vector2 size, float radius,
        bool isGrey = false, LampState lamp = LampState.None)
    {
        p.DrawCached($"avatar {look.Head}.{look.Body}.{look.Back} {radius} {isGrey} {(int)lamp}", size.X, size.Y, inner =>
        {
            inner.ClipRound(SKRect.Create(size.X, size.Y), radius);

            // The figure is at the lower edge. The background also fills the space beside it.
            var figureSize = Math.Min(size.X, size.Y);
            var backSize = Math.Max(size.X, size.Y);
            var figure = SKRect.Create((size.X - figureSize) / 2, size.Y - figureSize, figureSize, figureSize);
            inner.Art(look.BackImage, SKRect.Create((size.X - backSize) / 2, (size.Y - backSize) / 2, backSize, backSize), grey: isGrey);
            if (lamp != LampState.None)
                PaintLamp(inner, size, lamp == LampState.On);
            inner.Art(look.BodyImage, figure, grey: isGrey);
            inner.Art(look.HeadImage, figure, grey: isGrey);
        });
    }

    static void PaintLamp(Painter p, Vector2 size, bool lit)
    {
        var side = Math.Min(size.X, size.Y);
        Framework.Lamp.Paint(p, size.X - side * .20f, -8, side * .36f, lit);
    }

    void PaintPhoto(Painter p)
    {
        var area = SKRect.Create(Size.X, Size.Y);
        p.ClipRound(area, radius);

        var scale = Math.Min(photo!.Width / Size.X, photo.Height / Size.Y);
        var visibleSize = Size * scale;
        var part = SKRect.Create((photo.Width - visibleSize.X) / 2, (photo.Height - visibleSize.Y) / 2, visibleSize.X, visibleSize.Y);
        using var paint = new SKPaint { ColorFilter = isGrey ? Painter.Dull : null };
        p.Canvas.DrawImage(photo, part, area, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint);
        if (hasLamp)
            PaintLamp(p, Size, light.IsLit);
    }
}
