using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// A whole screen: ground, header, content, counter. The content hangs inside the side margins, between header and counter,
/// on a stage that is 2276 wide; in narrower windows everything is scaled down, see <see cref="LeastWidth"/>.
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
    Hue hue, from, to;
    float turned = 1;
    TopBar? top;
    Counter? counter;
    int behind;

    public StagePanel(Hue? hue = null)
    {
        this.hue = from = to = hue ?? Theme.Hub;
        Anchor = Anchor.Fill;
        // What lies below the screen can't be touched.
        Add(ground = new GroundView { Touchable = true });
        Add(Stage = new Panel { Name = "Stage" });
    }

    /// <summary>The colours of everything on the screen.</summary>
    public Hue Hue
    {
        get => hue;
        set => Show(ref hue, value);
    }

    /// <summary>Day turns to night, or back: everything on the screen changes its colours together.</summary>
    public void TurnTo(Hue hue)
    {
        from = this.hue.Change?.To ?? this.hue;
        to = hue;
        turned = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        turned = Math.Min(1, turned + seconds / Motion.Show);
        Hue = turned < 1 ? Hue.Between(from, to, turned) : to;
        return turned < 1;
    }

    /// <summary>Holds the content.</summary>
    public Panel Stage { get; }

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
                Insert(behind + (counter == null ? 2 : 3), value);
        }
    }

    public Counter? Counter
    {
        get => counter;
        init
        {
            counter = value;
            if (value != null)
                Insert(behind + 2, value);
        }
    }

    /// <summary>What lies between the ground and all that can be read, such as <see cref="Confetti"/>.</summary>
    public IReadOnlyList<Widget> Behind
    {
        init
        {
            foreach (var widget in value)
                Insert(++behind, widget);
        }
    }

    /// <summary>What the screen holds, each widget hanging by its anchor in the content's area.</summary>
    public IReadOnlyList<SceneObject> Content
    {
        get => Stage.Children;
        init
        {
            foreach (var widget in value)
                Stage.Add(widget);
        }
    }

    /// <summary>
    /// How much there is of all that can be read. Header, ground and counter stay:
    /// two screens that change places have them in common.
    /// </summary>
    internal float Legible
    {
        set
        {
            // What lies below the stage is ground.
            foreach (var child in Children.SkipWhile(c => c != Stage))
            {
                if (child == top)
                {
                    top.Legible = value;
                }
                else if (child == counter)
                {
                    foreach (var widget in child.Children)
                        widget.Remains = value;
                }
                else
                {
                    child.Remains = value;
                }
            }
        }
    }

    /// <summary>
    /// The narrowest stage that the content fits; in narrower windows everything gets smaller instead. A screen whose grids
    /// really give way sets <see cref="Theme.LeastStageWidth"/> and stays at full size on 16:10 screens.
    /// </summary>
    public float LeastWidth { get; init; } = Theme.StageWidth;

    protected override bool IsDrawn => false;

    protected override bool SettlesScale => true;

    protected override void ArrangeChildren()
    {
        // Painted ahead, an overlay may have no place yet.
        if (Size.X <= 0)
            return;

        var zoom = Math.Min(1, Size.X / LeastWidth);
        Zoom = zoom;

        var area = Size / zoom;
        float above = top == null ? Theme.Side : Theme.ContentTop;
        float below = counter == null ? 1280 - Theme.ContentEnd : 1280 - counter.Top + 56;
        var room = new Vector2(Math.Min(area.X, Theme.StageWidth) - 2 * Theme.Side, area.Y - above - below);
        PlaceChild(Stage, new Vector2(0, (below - above) / 2), room);

        for (var i = 0; i < Children.Count; i++)
            if (Children[i] is Widget { Active: true } child && child != Stage)
                HangChild(child, area);
    }
}
