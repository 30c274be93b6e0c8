using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Covers a screen in that screen's colours, for example while the player looks at a card.
/// The content has the same margins as on other screens, and gets smaller in narrow windows.
/// </summary>
sealed class Curtain : Widget, IHued
{
    readonly Box dimmer = new() { Anchor = Anchor.Fill, Touchable = true, Colour = Theme.Dimmer };
    readonly GroundView background = new() { Glow = new(0, 640) };
    readonly Panel content = new();

    public Curtain()
    {
        Anchor = Anchor.Fill;
        dimmer.Add(background);
        Add(dimmer);
        Add(content);
        Add(new WhenShown(UpdateColours));
        this.Tweens["both"] = [Tween.Fade(this, 0, 1, Motion.Quick)];
    }

    public Hue Hue { get; private set; } = Theme.Game("werewolf");

    /// <summary>The colours of the screen below all layers.</summary>
    public static Hue HueBelow =>
        (user.menu.getComp(user.menu.currentBaseViewEnum)?.go_root as StagePanel)?.Hue ?? Theme.Game("werewolf");

    /// <summary>The distance from the top of the screen to the content.</summary>
    public float TopMargin { get; init; } = Theme.ScreenMargin;

    /// <summary>
    /// Called when the player taps beside the content. If it is set, the screen below stays visible, but darker.
    /// </summary>
    public Action? TappedOutside
    {
        get => dimmer.Tapped;
        init => dimmer.Tapped = value;
    }

    /// <summary>
    /// Whether the screen below is covered and can't be touched.
    /// If not, the content is shown on that screen, which should be empty.
    /// </summary>
    public bool CoversScreenBelow
    {
        get => dimmer.Active;
        set => dimmer.Active = value;
    }

    public IReadOnlyList<SceneObject> Content
    {
        get => content.Children;
        init
        {
            foreach (var widget in value)
                content.Add(widget);
        }
    }

    public void Open()
    {
        if (!Active)
            this.Tweens.EnableAndPlay("both");
        else
            this.Tweens.Finish("both");
    }

    public void Close()
    {
        if (Active)
            this.Tweens.PlayAndDisable("both", false);
    }

    /// <summary>Takes the colours of the screen below, which change at night.</summary>
    void UpdateColours()
    {
        Hue = HueBelow;
        background.Active = TappedOutside == null;
    }

    protected override bool IsDrawn => false;

    protected override bool IsScaleFinal => true;

    protected override void ArrangeChildren()
    {
        PlaceChild(dimmer, default, Size);
        var zoom = Math.Min(1, Size.X / Theme.StageWidth);
        // If the screen below isn't covered, its header stays visible.
        var contentTop = CoversScreenBelow ? TopMargin : Theme.ContentTop;
        content.Zoom = zoom;
        PlaceChild(
            content,
            new Vector2(0, (Theme.ScreenMargin - contentTop) * zoom / 2),
            new Vector2(
                Math.Min(Size.X / zoom, Theme.StageWidth) - 2 * Theme.ScreenMargin,
                Size.Y / zoom - contentTop - Theme.ScreenMargin));
    }
}
