using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A whole screen: ground, header, content, counter. The content hangs inside the side margins, between header and counter,
/// on a stage that is 2276 wide; in narrower windows everything is scaled down, see <see cref="MinWidth"/>.
/// <code>
/// new StagePanel(Theme.Game("draw"))
/// {
///     Top = new TopBar("game_draw") { Back = Leave, Right = [new IconButton("settings")] },
///     Counter = new Counter { Children = [new PrimaryButton("wolf_start", "play") { Anchor = Anchor.Right }] },
///     Content = [new PaperPanel { Anchor = Anchor.FillLeft, Width = 584 }, …],
/// }
/// </code>
/// Plain Children lie over all of it and may use the whole window: dialogs, overlays.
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
        // What lies below the screen can't be touched.
        Add(ground = new GroundView { Touchable = true });
        Add(ContentPanel = new Panel { Name = "Stage" });
    }

    /// <summary>The colours of everything on the screen.</summary>
    public Hue Hue
    {
        get => hue;
        set => SetAndRedraw(ref hue, value);
    }

    /// <summary>Day turns to night, or back: everything on the screen changes its colours together.</summary>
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

    /// <summary>Holds the content.</summary>
    public Panel ContentPanel { get; }

    /// <summary>A soft light on the ground behind what matters most: from the top middle, y down.</summary>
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

    /// <summary>What lies between the ground and all that can be read, such as <see cref="Confetti"/>.</summary>
    public IReadOnlyList<Widget> BehindContent
    {
        init
        {
            foreach (var widget in value)
                Insert(++behindContentCount, widget);
        }
    }

    /// <summary>What the screen holds, each widget hanging by its anchor in the content's area.</summary>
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
    /// How much there is of all that can be read. Header, ground and counter stay:
    /// two screens that change places have them in common.
    /// </summary>
    internal float TextAlpha
    {
        set
        {
            // What lies below the stage is ground.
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
    /// The narrowest stage that the content fits; in narrower windows everything gets smaller instead. A screen whose grids
    /// really give way sets <see cref="Theme.MinStageWidth"/> and stays at full size on 16:10 screens.
    /// </summary>
    public float MinWidth { get; init; } = Theme.StageWidth;

    protected override bool IsDrawn => false;

    protected override bool IsScaleFinal => true;

    protected override void ArrangeChildren()
    {
        // Painted ahead, an overlay may have no place yet.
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
