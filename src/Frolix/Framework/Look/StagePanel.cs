using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A whole screen with background, header, content and counter.
/// The content is between the side margins, the header and the counter, on a stage that is 2276 wide.
/// In narrower windows everything is scaled down, see <see cref="MinWidth"/>.
/// <code>
/// new StagePanel(Theme.Game("draw"))
/// {
///     Top = new TopBar("game_draw") { BackTapped = Leave, Right = [new IconButton("settings")] },
///     Counter = new Counter { Children = [new PrimaryButton("wolf_start", "play") { Anchor = Anchor.Right }] },
///     Content = [new PaperPanel { Anchor = Anchor.FillLeft, Width = 584 }, …],
/// }
/// </code>
/// Other Children are above all of this and can use the whole window, for example dialogs and overlays.
/// </summary>
public class StagePanel : Widget, IHued
{
    readonly GroundView ground;
    Hue hue, fadeFrom, fadeTo;
    float fadeProgress = 1;
    TopBar? top;
    Counter? counter;
    int behindContentCount;

    public StagePanel(Hue? hue = null)
    {
        this.hue = fadeFrom = fadeTo = hue ?? Theme.Hub;
        Anchor = Anchor.Fill;
        // Prevents taps from reaching screens below.
        Add(ground = new GroundView { Touchable = true });
        Add(ContentPanel = new Panel { Name = "Stage" });
    }

    /// <summary>The colours of everything on the screen.</summary>
    public Hue Hue
    {
        get => hue;
        set => SetAndRedraw(ref hue, value);
    }

    /// <summary>Changes all colours of the screen gradually, for example from day to night.</summary>
    public void FadeTo(Hue hue)
    {
        fadeFrom = this.hue.Transition?.To ?? this.hue;
        fadeTo = hue;
        fadeProgress = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        fadeProgress = Math.Min(1, fadeProgress + seconds / Motion.Show);
        Hue = fadeProgress < 1 ? Hue.Between(fadeFrom, fadeTo, fadeProgress) : fadeTo;
        return fadeProgress < 1;
    }

    public Panel ContentPanel { get; }

    /// <summary>
    /// A soft light on the background, behind the most important content.
    /// From the top middle, y down. Null for no light.
    /// </summary>
    public Vector2? Glow
    {
        get => ground.Glow;
        set => ground.Glow = value;
    }

    public TopBar? Top
    {
        get => top;
        init
        {
            top = value;
            if (value != null)
                Insert(behindContentCount + (counter == null ? 2 : 3), value);
        }
    }

    public Counter? Counter
    {
        get => counter;
        init
        {
            counter = value;
            if (value != null)
                Insert(behindContentCount + 2, value);
        }
    }

    /// <summary>Widgets between the background and the content, for example <see cref="Confetti"/>.</summary>
    public IReadOnlyList<Widget> BehindContent
    {
        init
        {
            foreach (var widget in value)
                Insert(++behindContentCount, widget);
        }
    }

    /// <summary>The screen's content. Anchors refer to the content's area.</summary>
    public IReadOnlyList<SceneObject> Content
    {
        get => ContentPanel.Children;
        init
        {
            foreach (var widget in value)
                ContentPanel.Add(widget);
        }
    }

    /// <summary>
    /// The opacity of the texts and the content.
    /// The background, the header and the counter stay opaque, because they look nearly the same on the next screen.
    /// </summary>
    internal float TextAlpha
    {
        set
        {
            // Skips the background and the widgets behind the content.
            foreach (var child in Children.SkipWhile(c => c != ContentPanel))
            {
                if (child == top)
                {
                    top.TextAlpha = value;
                }
                else if (child == counter)
                {
                    foreach (var widget in child.Children)
                        widget.TemporaryAlpha = value;
                }
                else
                {
                    child.TemporaryAlpha = value;
                }
            }
        }
    }

    /// <summary>
    /// The minimum width of the stage.
    /// In narrower windows everything is scaled down. If a screen's content can adapt to less width,
    /// set <see cref="Theme.MinStageWidth"/>, and the screen keeps its full size on 16:10 displays.
    /// </summary>
    public float MinWidth { get; init; } = Theme.StageWidth;

    protected override bool IsDrawn => false;

    protected override bool IsScaleFinal => true;

    protected override void ArrangeChildren()
    {
        // If an overlay is painted in advance, it may have no size yet.
        if (Size.X <= 0)
            return;

        var zoom = Math.Min(1, Size.X / MinWidth);
        Zoom = zoom;

        var area = Size / zoom;
        float topHeight = top == null ? Theme.ScreenMargin : Theme.ContentTop;
        float bottomHeight = counter == null ? 1280 - Theme.ContentEnd : 1280 - counter.Top + 56;
        var contentSize = new Vector2(Math.Min(area.X, Theme.StageWidth) - 2 * Theme.ScreenMargin, area.Y - topHeight - bottomHeight);
        PlaceChild(ContentPanel, new Vector2(0, (bottomHeight - topHeight) / 2), contentSize);

        for (var i = 0; i < Children.Count; i++)
            if (Children[i] is Widget { Active: true } child && child != ContentPanel)
                PlaceChildByAnchor(child, area);
    }
}
