using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Services;

/// <summary>The screen on which players choose their region.</summary>
public interface IRegionPicker
{
    /// <param name="accept">Called with the name of the chosen region.</param>
    /// <param name="back">Called if the players go back without a choice. If null, they can't go back.</param>
    void SetCallback(Action<string> accept, Action? back);
}

/// <summary>
/// Lets players choose their region. A tap on a region previews its language. The button below saves the choice.
/// </summary>
public sealed class LocaleComponent : GenericMenuViewComponent, IRegionPicker
{
    readonly RegionCard[] cards =
    [
        new("hk", Texts.CHINESE_TRAD, AvatarLook.Of("cat", "tang", "skyline")),
        new("tw", Texts.CHINESE_TRAD, AvatarLook.Of("bear", "apron", "awning")),
        new("intl", Texts.ENGLISH, AvatarLook.Of("penguin", "varsity", "waves")),
    ];

    UIGrid grid = null!;
    TopBar top = null!;
    Action<string>? OnAccept;
    string lang = "";

    protected override Widget Layout()
    {
        foreach (var card in cards)
            card.Tapped = () => SetEntry(card.Name);
        return new StagePanel
        {
            Glow = new(0, 620),
            Top = top = new TopBar("Locale_title"),
            Counter = new Counter
            {
                Children =
                [
                    new Label("Locale_desc")
                    {
                        FontSize = Theme.Body, Colour = Theme.WhiteText2, MaxLines = 2, Align = TextAlign.Left,
                        Anchor = Anchor.FillMiddle, Margin = new Edges(0, 0, 480 + Theme.PanelGap, 0),
                    },
                    new PrimaryButton("Locale_btn_confirm", "check")
                    {
                        Anchor = Anchor.Right, Width = 480, Height = 112,
                        Tapped = () => OnAccept?.Invoke(lang),
                    },
                ],
            },
            Content =
            [
                grid = new UIGrid
                {
                    Anchor = Anchor.Centre, Columns = cards.Length, Gap = Theme.PanelGap,
                    Order = CellContainer.ByName,
                    Children = cards,
                },
            ],
        };
    }

    public void SetCallback(Action<string> accept, Action? back)
    {
        OnAccept = accept;
        top.BackTapped = back;
    }

    /// <summary>Puts the most likely region first.</summary>
    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        lang = user.regions.currentLocale;
        var likelyRegion = user.regions.defaultLocale;
        grid.Order = (a, b) => (b.Name == likelyRegion).CompareTo(a.Name == likelyRegion);
        grid.Reposition();
        UpdateSelection();
    }

    /// <summary>
    /// Restores the saved language if the screen closes without a choice, for example because of an invitation.
    /// </summary>
    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        if (lang != user.regions.currentLocale)
            user.regions.SetLanguage(user.regions.currentLocale);
    }

    protected override void addListeners()
    {
        base.addListeners();
        user.regions.OnUpdatedLocale += KeepPreviewLanguage;
    }

    protected override void removeListeners()
    {
        base.removeListeners();
        user.regions.OnUpdatedLocale -= KeepPreviewLanguage;
    }

    void SetEntry(string region)
    {
        lang = region;
        user.regions.SetLanguage(region);
        UpdateSelection();
    }

    /// <summary>
    /// Keeps the previewed language.
    /// The player's country may become known while they choose, which changes the language.
    /// </summary>
    void KeepPreviewLanguage()
    {
        if (isShowing)
            user.regions.SetLanguage(lang);
    }

    void UpdateSelection()
    {
        foreach (var card in cards)
            card.IsSelected = card.Name == lang;
    }
}

/// <summary>A region's card, with an animal that is dressed for the region.</summary>
sealed class RegionCard : Pressable
{
    const float PicturePadding = 20, TextHeight = 188;
    readonly AvatarLook look;
    readonly Label name, language;
    bool isSelected;

    public RegionCard(string region, string language, AvatarLook look)
    {
        this.look = look;
        Name = region;
        Width = 640;
        Height = 720;
        Add(name = new Label("Title_locale_" + region)
        {
            FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink,
            Anchor = Anchor.FillBottom, Y = 84, Margin = new Edges(36, 0),
        });
        Add(this.language = new Label
        {
            Text = JUtils.LangToLabel(language),
            FontSize = Theme.Body, Colour = Theme.Ink2,
            Anchor = Anchor.FillBottom, Y = 34, Margin = new Edges(36, 0),
        });
    }

    public bool IsSelected
    {
        get => isSelected;
        set => SetAndRedraw(ref isSelected, value);
    }

    float PressDepth => 6 * PressProgress - 5 * HoverProgress * (1 - PressProgress);

    protected override void OnAppearanceChanged() => name.Shift = language.Shift = new Vector2(0, -PressDepth);

    protected override void Draw(Painter p)
    {
        p.Box(0, Theme.LedgeHeight + 2, Size.X, Size.Y, Theme.PanelRadius, isSelected ? Theme.YolkDeep : Theme.PanelLedgeColour);
        p.Canvas.Translate(0, PressDepth);
        p.Box(0, 0, Size.X, Size.Y, Theme.PanelRadius, isSelected ? Theme.Yolk : Theme.Paper);
        if (isSelected)
            p.Box(10, 10, Size.X - 20, Size.Y - 20, Theme.PanelRadius - 10, Theme.Paper);

        p.Canvas.Translate(PicturePadding, PicturePadding);
        Avatar.Paint(
            p, look,
            new Vector2(Size.X - 2 * PicturePadding, Size.Y - PicturePadding - TextHeight),
            Theme.PanelRadius - 12);
        p.Canvas.Translate(-PicturePadding, -PicturePadding);
        DrawFocus(p, Theme.PanelRadius, Theme.LedgeHeight);
    }
}
