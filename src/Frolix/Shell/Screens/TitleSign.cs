using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Shell;

/// <summary>
/// The logo above the market stall on the title screen, with lamps beside it and the slogan below.
/// It is larger in tall windows.
/// </summary>
sealed class TitleSign : Widget
{
    public const float AwningHeight = 196;

    const float LogoTop = 110, LampTop = 160, LogoWidth = 1000, LogoHeight = 384, SloganOffset = 44, UnscaledHeight = 900;
    static readonly float[] LampPositions = [-888, -578, 578, 888];

    readonly Lamp[] lamps = [.. LampPositions.Select(_ => new Lamp(190))];
    readonly Label slogan;

    public TitleSign()
    {
        Anchor = Anchor.Fill;
        foreach (var lamp in lamps)
            Add(lamp);
        Add(Awning = new Awning { StripeCount = 21 });
        Add(Logo = new Sprite("ui/logo"));
        Add(slogan = new Label("Title_slogan") { FontSize = Theme.Lead, Heavy = true });
    }

    public Awning Awning { get; }

    public Sprite Logo { get; }

    protected override bool IsDrawn => false;

    /// <summary>Turns the lamps on, one after another.</summary>
    public void TurnOnLamps()
    {
        for (var i = 0; i < lamps.Length; i++)
        {
            var lamp = lamps[i];
            lamp.IsOn = false;
            new Sequence(this, unscaled: true).Wait(.2 + .09 * i).Call(() => lamp.IsOn = true);
        }
    }

    protected override void ArrangeChildren()
    {
        var top = Size.Y / 2;
        var scale = Math.Clamp((Size.Y - 380) / UnscaledHeight, 1, 1.35f);
        PlaceChild(Awning, new Vector2(0, top - AwningHeight / 2), new Vector2(Size.X, AwningHeight));

        var size = new Vector2(LogoWidth, LogoHeight) * scale;
        for (var i = 0; i < lamps.Length; i++)
        {
            var x = LampPositions[i] * Math.Min(1, Size.X / Theme.StageWidth);
            lamps[i].Visible = MathF.Abs(x) - lamps[i].Width / 2 > size.X / 2 - 40;
            PlaceChild(lamps[i], new Vector2(x, top - LampTop - lamps[i].Height / 2), new Vector2(lamps[i].Width, lamps[i].Height));
        }

        PlaceChild(Logo, new Vector2(0, top - LogoTop - size.Y / 2), size);
        PlaceChild(
            slogan, new Vector2(0, top - LogoTop - size.Y - SloganOffset * scale + 18),
            new Vector2(Size.X, slogan.FontSize * TextLayout.LineHeight));
    }
}
