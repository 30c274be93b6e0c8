using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>The colours, sizes and distances that every screen shares. Lengths are units: the screen is 1280 high.</summary>
public static class Theme
{
    // ---- colours

    /// <summary>Text on paper, dark chips, outlines of focus.</summary>
    public static readonly SKColor Ink = Colours.Rgb(0x17323B);

    /// <summary>Secondary text on paper.</summary>
    public static readonly SKColor Ink2 = Colours.Rgb(0x4F6A73);

    /// <summary>Panels, and wells and tracks in them.</summary>
    public static readonly SKColor Paper = Colours.Rgb(0xFFFDF7), Paper2 = Colours.Rgb(0xF4ECDD), PaperLedge = Colours.Rgb(0xCDBFA5);

    /// <summary>Panels at night, and second texts on them.</summary>
    public static readonly SKColor NightPaper = Colours.Rgb(0x27336B), NightText2 = Colours.Rgb(0xB9C4F5);

    /// <summary>A stripe or row on paper that is only just set apart.</summary>
    public static readonly SKColor PaperStripe = Colours.Rgb(0xFAF4E8);

    /// <summary>Separators, 3 thick; RowLine between rows.</summary>
    public static readonly SKColor Line = Colours.Rgb(0xDCCFB8), RowLine = Colours.Rgb(0xE9DFCC);

    /// <summary>"Now": the one main action, me, whose turn it is, what is selected.</summary>
    public static readonly SKColor Yolk = Colours.Rgb(0xFFC62B), YolkDeep = Colours.Rgb(0xD18F00);

    /// <summary>Ready, right, on.</summary>
    public static readonly SKColor Jade = Colours.Rgb(0x0B8460), JadeDeep = Colours.Rgb(0x075A43), JadeTint = Colours.Rgb(0xD5F1E4);

    /// <summary>Danger, votes against, wrong.</summary>
    public static readonly SKColor Red = Colours.Rgb(0xD9362A), RedDeep = Colours.Rgb(0x9C1F17), RedTint = Colours.Rgb(0xFADAD5);

    /// <summary>Information, links to help.</summary>
    public static readonly SKColor Sky = Colours.Rgb(0x2E9BE0);

    /// <summary>Disabled, and the text on it.</summary>
    public static readonly SKColor Off = Colours.Rgb(0xD9D6CC), OffText = Colours.Rgb(0x7C8485);

    /// <summary>The counter's top and its edge.</summary>
    public static readonly SKColor Wood = Colours.Rgb(0xF0B54A), WoodEdge = Colours.Rgb(0xBF7A1E);

    /// <summary>Borders of fields and switches that are off.</summary>
    public static readonly SKColor Rim = Colours.Rgb(0x8C9DA2);

    public static readonly SKColor White = SKColors.White;

    /// <summary>Second texts and quiet buttons on a coloured ground.</summary>
    public static readonly SKColor WhiteText2 = White.WithAlpha(217), Veil = White.WithAlpha(41);

    /// <summary>The base of all shadows.</summary>
    public static readonly SKColor Shade = Colours.Rgb(0x06222A);

    /// <summary>The ledge under panels, and what lies over a screen below a dialog.</summary>
    public static readonly SKColor PanelLedgeColour = Colours.Fade(Shade, .30f), Dimmer = Colours.Fade(Shade, .66f);

    /// <summary>The light of a lit lamp and around who speaks.</summary>
    public static readonly SKColor Light = Colours.Rgb(0xFFE7A0);

    // ---- type

    /// <summary>
    /// Letter sizes: countdown and winner; result; panel title; screen title, big buttons and sentences in play; names and
    /// dialog text; rows and buttons; captions. Nothing that matters is smaller than Small, nothing at all than Least.
    /// </summary>
    public const float Mega = 132, H1 = 84, H2 = 60, H3 = 44, Lead = 38, Body = 32, Small = 28, MinFontSize = 26;

    // ---- shape

    /// <summary>Corner radii.</summary>
    public const float FieldRadius = 20, ButtonRadius = 24, PanelRadius = 32, DialogRadius = 44;

    /// <summary>How far what can be pressed, and a panel, stands out.</summary>
    public const float LedgeHeight = 8, PanelLedgeHeight = 10;

    // ---- distances

    /// <summary>Steps between things: TileGap between tiles, PanelGap between panels, Inside a panel, Side at the screen's edge.</summary>
    public const float Gap1 = 8, Gap2 = 12, Gap3 = 16, Gap4 = 24, TileGap = 28, PanelGap = 32, Gap5 = 36, ScreenMargin = 64;

    /// <summary>
    /// Where the parts of a screen begin, from its top: the header's end, the content, the counter with and without a tray
    /// of things on it, and the content's end where there is no counter.
    /// </summary>
    public const float HeaderEnd = 112, ContentTop = 188, CounterTop = 1066, TrayTop = 1000, ContentEnd = 1204;

    /// <summary>The widest stage, on which the content sits, and the narrowest before everything is scaled down.</summary>
    public const float StageWidth = 2276, MinStageWidth = 2048;

    // ---- hues

    /// <summary>The colours of the title, the menus and the settings.</summary>
    public static readonly Hue Hub = new("hub", 0xD9362A, 0x0E5C66, 0x083F48, 0xDDF0EE, .52f) { Light = Colours.Rgb(0x2FA79F) };

    /// <summary>The games, in the order of the chooser.</summary>
    public static readonly IReadOnlyList<Hue> Games =
    [
        new("werewolf", 0x6C84E8, 0x27356F, 0x18224E, 0xE2E7FB),
        new("undercover", 0xF2792B, 0xA34714, 0x74300B, 0xFFE7D6, .35f),
        new("draw", 0x2E9BE0, 0x1767A3, 0x0E4873, 0xDCEFFB),
        new("relay", 0xF0629B, 0xB0346A, 0x7E214A, 0xFFE1EC, .39f),
        new("charades", 0x8CC63F, 0x4A7A1A, 0x325611, 0xEAF5D8, .12f),
        new("song", 0xA67BE6, 0x6740A3, 0x472A76, 0xEEE4FB),
        new("code", 0xE4402E, 0xA82A1E, 0x771A12, 0xFFE2DC),
        new("tiles", 0x2DB875, 0x14734A, 0x0B5033, 0xDAF4E6, .28f),
        new("cheers", 0xE9A21B, 0x87560B, 0x5F3B05, 0xFCEFD0, .27f),
        new("wheel", 0xD86FD0, 0x8C3088, 0x621F60, 0xF9E1F7),
        new("dice", 0x5B7CF2, 0x2F4CB0, 0x1F347D, 0xE1E8FE),
        new("score", 0x7E9AAA, 0x3E5A69, 0x2A404C, 0xE3ECF0),
    ];

    /// <summary>The werewolf game at night.</summary>
    public static readonly Hue Night = new("werewolf", 0x3A4A94, 0x141B3F, 0x0B1029, 0xE2E7FB) { IsNight = true };

    /// <summary>
    /// A game's colours by the name of its picture:
    /// werewolf, undercover, draw, relay, charades, song, code, tiles, cheers, wheel, dice or score.
    /// </summary>
    public static Hue Game(string id) => Games.FirstOrDefault(g => g.Id == id) ?? ReportUnknown(id);

    static Hue ReportUnknown(string id)
    {
        Log.Error($"Theme.Games has no colours called {id}.");
        return Hub;
    }

    /// <summary>The colours of the screen that holds this object.</summary>
    public static Hue HueOf(SceneObject o) => o.FindUp<IHued>()?.Hue ?? Hub;

    /// <summary>The colour of a text there: ink on paper, white on a coloured ground and on panels at night.</summary>
    /// <param name="isSecondary">For what matters less.</param>
    public static SKColor TextOn(SceneObject o, bool isSecondary = false)
    {
        if (IsOnPaper(o))
            return isSecondary ? Ink2 : Ink;
        if (!isSecondary)
            return White;
        return HueOf(o).IsNight ? NightText2 : WhiteText2;
    }

    /// <summary>Whether the object lies on paper rather than on a coloured ground.</summary>
    public static bool IsOnPaper(SceneObject o) => o.Parent?.FindUp<ISurface>()?.IsPaper == true;
}

/// <summary>What gives its colours to everything that it holds.</summary>
public interface IHued
{
    Hue Hue { get; }
}

/// <summary>What other widgets lie on, so that they know which outline can be seen there.</summary>
public interface ISurface
{
    bool IsPaper { get; }
}

/// <summary>The werewolf's sides: the ground of a role card's window and the halo in it.</summary>
public sealed record SideColours(SKColor Ground, SKColor Halo)
{
    public static readonly SideColours Wolves = new(Colours.Rgb(0x7D2230), Colours.Rgb(0xC9483F));
    public static readonly SideColours Heroes = new(Colours.Rgb(0x1D6F86), Colours.Rgb(0x4FB3C4));
    public static readonly SideColours Peasants = new(Colours.Rgb(0x4F7B2E), Colours.Rgb(0x9CCB63));
    public static readonly SideColours ThirdParty = new(Colours.Rgb(0xB0446F), Colours.Rgb(0xF08CB1));
}
