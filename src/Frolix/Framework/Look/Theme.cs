using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>
/// The colours, sizes and distances that all screens share. The unit of lengths is 1/1280 of the screen's height.
/// </summary>
public static class Theme
{
    // ---- colours

    /// <summary>For text on paper, dark chips and focus outlines.</summary>
    public static readonly SKColor Ink = Colours.Rgb(0x17323B);

    /// <summary>For less important text on paper.</summary>
    public static readonly SKColor Ink2 = Colours.Rgb(0x4F6A73);

    /// <summary>For panels, for sunken areas in them, and for the ledge below them.</summary>
    public static readonly SKColor Paper = Colours.Rgb(0xFFFDF7), Paper2 = Colours.Rgb(0xF4ECDD), PaperLedge = Colours.Rgb(0xCDBFA5);

    /// <summary>For panels at night, and for less important text on them.</summary>
    public static readonly SKColor NightPaper = Colours.Rgb(0x27336B), NightText2 = Colours.Rgb(0xB9C4F5);

    /// <summary>For a stripe or row that differs only slightly from the paper.</summary>
    public static readonly SKColor PaperStripe = Colours.Rgb(0xFAF4E8);

    /// <summary>For separators, which are 3 thick, and for separators between rows.</summary>
    public static readonly SKColor Line = Colours.Rgb(0xDCCFB8), RowLine = Colours.Rgb(0xE9DFCC);

    /// <summary>
    /// For what matters now: the main button, the selection, the player on this device,
    /// and the player whose turn it is.
    /// </summary>
    public static readonly SKColor Yolk = Colours.Rgb(0xFFC62B), YolkDeep = Colours.Rgb(0xD18F00);

    /// <summary>For ready, correct and switched on.</summary>
    public static readonly SKColor Jade = Colours.Rgb(0x0B8460), JadeDeep = Colours.Rgb(0x075A43), JadeTint = Colours.Rgb(0xD5F1E4);

    /// <summary>For danger, wrong and votes against a player.</summary>
    public static readonly SKColor Red = Colours.Rgb(0xD9362A), RedDeep = Colours.Rgb(0x9C1F17), RedTint = Colours.Rgb(0xFADAD5);

    /// <summary>For information and links to help.</summary>
    public static readonly SKColor Sky = Colours.Rgb(0x2E9BE0);

    /// <summary>For disabled controls, and for text on them.</summary>
    public static readonly SKColor Off = Colours.Rgb(0xD9D6CC), OffText = Colours.Rgb(0x7C8485);

    /// <summary>For the counter's top and its edge.</summary>
    public static readonly SKColor Wood = Colours.Rgb(0xF0B54A), WoodEdge = Colours.Rgb(0xBF7A1E);

    /// <summary>For borders of fields, and for switches that are off.</summary>
    public static readonly SKColor Rim = Colours.Rgb(0x8C9DA2);

    public static readonly SKColor White = SKColors.White;

    /// <summary>For less important text and for unobtrusive buttons, both on a coloured background.</summary>
    public static readonly SKColor WhiteText2 = White.WithAlpha(217), Veil = White.WithAlpha(41);

    /// <summary>The colour of all shadows.</summary>
    public static readonly SKColor Shade = Colours.Rgb(0x06222A);

    /// <summary>For the ledge below panels, and for dimming a screen behind a dialog.</summary>
    public static readonly SKColor PanelLedgeColour = Colours.Fade(Shade, .30f), Dimmer = Colours.Fade(Shade, .66f);

    /// <summary>For the light of a lamp, and around a player who talks.</summary>
    public static readonly SKColor Light = Colours.Rgb(0xFFE7A0);

    // ---- type

    /// <summary>
    /// Font sizes, from the largest: countdowns and winners, results, panel titles,
    /// screen titles and big buttons, names and dialog texts, rows and buttons, captions.
    /// Important text is never smaller than Small, and no text is smaller than MinFontSize.
    /// </summary>
    public const float Mega = 132, H1 = 84, H2 = 60, H3 = 44, Lead = 38, Body = 32, Small = 28, MinFontSize = 26;

    // ---- shape

    /// <summary>Radii of corners.</summary>
    public const float FieldRadius = 20, ButtonRadius = 24, PanelRadius = 32, DialogRadius = 44;

    /// <summary>How high buttons are above their background, and how high panels are.</summary>
    public const float LedgeHeight = 8, PanelLedgeHeight = 10;

    // ---- distances

    /// <summary>
    /// Distances between things. TileGap is between tiles, PanelGap is between panels,
    /// Gap5 is the padding in a panel, and ScreenMargin is at the edge of the screen.
    /// </summary>
    public const float Gap1 = 8, Gap2 = 12, Gap3 = 16, Gap4 = 24, TileGap = 28, PanelGap = 32, Gap5 = 36, ScreenMargin = 64;

    /// <summary>
    /// Distances from the top of the screen: the header's lower edge, the content,
    /// the counter, a counter with a tray, and the content's lower edge on screens without a counter.
    /// </summary>
    public const float HeaderEnd = 112, ContentTop = 188, CounterTop = 1066, TrayTop = 1000, ContentEnd = 1204;

    /// <summary>
    /// The maximum width of the stage that holds the content, and the minimum width before everything is scaled down.
    /// </summary>
    public const float StageWidth = 2276, MinStageWidth = 2048;

    // ---- hues

    /// <summary>The colours of the title, menus and settings.</summary>
    public static readonly Hue Hub = new("hub", 0xD9362A, 0x0E5C66, 0x083F48, 0xDDF0EE, .52f) { Light = Colours.Rgb(0x2FA79F) };

    /// <summary>The colours of the games and tools.</summary>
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

    /// <summary>The colours of the werewolf game at night.</summary>
    public static readonly Hue Night = new("werewolf", 0x3A4A94, 0x141B3F, 0x0B1029, 0xE2E7FB) { IsNight = true };

    /// <summary>
    /// The colours of a game, by the name of its picture:
    /// werewolf, undercover, draw, relay, charades, song, code, tiles, cheers, wheel, dice or score.
    /// </summary>
    public static Hue Game(string id) => Games.FirstOrDefault(g => g.Id == id) ?? ReportUnknown(id);

    static Hue ReportUnknown(string id)
    {
        Log.Error($"Theme.Games has no colours called {id}.");
        return Hub;
    }

    /// <summary>The colours of the screen or panel that contains the object.</summary>
    public static Hue HueOf(SceneObject o) => o.FindUp<IHued>()?.Hue ?? Hub;

    /// <summary>
    /// The colour for text at this place: dark on paper, white on a coloured background and on panels at night.
    /// </summary>
    /// <param name="isSecondary">Whether the text is less important.</param>
    public static SKColor TextOn(SceneObject o, bool isSecondary = false)
    {
        if (IsOnPaper(o))
            return isSecondary ? Ink2 : Ink;
        if (!isSecondary)
            return White;
        return HueOf(o).IsNight ? NightText2 : WhiteText2;
    }

    /// <summary>Whether the object is on paper and not on a coloured background.</summary>
    public static bool IsOnPaper(SceneObject o) => o.Parent?.FindUp<ISurface>()?.IsPaper == true;
}

/// <summary>A widget that passes its colours on to everything in it.</summary>
public interface IHued
{
    Hue Hue { get; }
}

/// <summary>A background for other widgets. They choose colours that are visible on it.</summary>
public interface ISurface
{
    bool IsPaper { get; }
}

/// <summary>
/// The colours of a side in the werewolf game, for the background of a role card's picture and for the halo in it.
/// </summary>
public sealed record SideColours(SKColor Ground, SKColor Halo)
{
    public static readonly SideColours Wolves = new(Colours.Rgb(0x7D2230), Colours.Rgb(0xC9483F));
    public static readonly SideColours Heroes = new(Colours.Rgb(0x1D6F86), Colours.Rgb(0x4FB3C4));
    public static readonly SideColours Peasants = new(Colours.Rgb(0x4F7B2E), Colours.Rgb(0x9CCB63));
    public static readonly SideColours ThirdParty = new(Colours.Rgb(0xB0446F), Colours.Rgb(0xF08CB1));
}
