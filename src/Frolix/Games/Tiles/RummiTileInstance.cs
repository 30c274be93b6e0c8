using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Games.Tiles;

/// <summary>How a tile on the board is marked.</summary>
enum TileMark
{
    None,

    /// <summary>Put down in the last turn.</summary>
    Highlight,

    /// <summary>Put down in this turn. It can go back to the hand.</summary>
    New,

    /// <summary>Not in a valid set.</summary>
    Wrong,
}

/// <summary>
/// A tile that can be dragged. The board and the rack set its target, and the tile flies there from anywhere.
/// A dragged tile follows the pointer and flies when it is released.
/// </summary>
sealed class RummiTileInstance : Widget
{
    /// <summary>The size of the face, and of the edge below it. At this scale, a cell of the board is 75 × 100.</summary>
    public const float FaceWidth = 72, FaceHeight = 92, EdgeHeight = 6, CellWidth = 75;

    /// <summary>Seconds that a released tile, and the tiles that make room for it, take to their places.</summary>
    public const float DropTime = .14f;

    const float DragScale = 1.12f;
    const float DragShadowHeight = 14, HoverRise = 4;

    Vector2 targetPosition, startPosition, grabOffset;
    float targetZoom = 1, flightProgress = 1;
    float startZoom, heldZoom, flightTime, delay;
    long pointer = -1;
    TileMark mark;
    bool isRaised;
    Action? onLanded;

    public RummiTileInstance(int id)
    {
        this.id = id;
        Width = FaceWidth;
        Height = FaceHeight + EdgeHeight;
        Bleed = new Edges(4, 4, 4, DragShadowHeight);
        Touchable = true;
    }

    public readonly int id;

    /// <summary>Called when the tile is pressed. Returns whether it can be picked up.</summary>
    public Func<RummiTileInstance, bool>? onDragStart { get; init; }

    public Action<RummiTileInstance>? onDragEnd { get; init; }

    /// <summary>Whether the tile can be picked up now. If so, it rises a little under the mouse.</summary>
    public Func<int, bool>? CanDrag { get; init; }

    public bool dragging => pointer >= 0;

    public TileMark Mark
    {
        get => mark;
        set => SetAndRedraw(ref mark, value);
    }

    /// <summary>Puts the tile at this position without a flight.</summary>
    public void PlaceAt(Vector2 target, float zoom)
    {
        targetPosition = target;
        targetZoom = zoom;
        flightProgress = 1;
        if (!dragging)
        {
            Position = target;
            Zoom = zoom;
        }
    }

    /// <summary>Lets the tile fly to this position. Nothing changes if it already has this target.</summary>
    /// <param name="onLanded">Called when the tile has arrived.</param>
    /// <returns>Whether the tile has a new target.</returns>
    public bool FlyTo(Vector2 target, float zoom, float seconds, float delay = 0, Action? onLanded = null)
    {
        if (target == targetPosition && zoom == targetZoom)
            return false;
        targetPosition = target;
        targetZoom = zoom;
        this.onLanded = onLanded;
        if (!dragging)
            Start(seconds, delay);
        return true;
    }

    void Start(float seconds, float delay)
    {
        startPosition = Position;
        startZoom = Zoom;
        flightProgress = 0;
        flightTime = seconds;
        this.delay = delay;

        // On a long flight, the tile is above the others.
        if ((targetPosition - startPosition).Length() > 2 * FaceWidth)
            Parent!.Add(this);
        StartAnimating();
    }

    /// <summary>A dragged tile has the size of the tiles below it, on the board or the rack.</summary>
    public void SetHeldZoom(float zoom)
    {
        if (heldZoom == zoom)
            return;
        heldZoom = zoom;
        StartAnimating();
    }

    /// <summary>Ends the drag. The tile flies to its place.</summary>
    public void CancelDrag()
    {
        if (!dragging)
            return;
        pointer = -1;
        Start(DropTime, 0);
    }

    protected override bool Animate(float seconds)
    {
        if (dragging)
        {
            var zoom = DragScale * heldZoom;
            Zoom = MathF.Abs(Zoom - zoom) < .01f ? zoom : zoom + (Zoom - zoom) * MathF.Exp(-seconds * 30);
            return Zoom != zoom;
        }

        delay -= seconds;
        if (delay > 0)
            return true;
        if (flightProgress >= 1)
            return false;

        flightProgress = Math.Min(1, flightProgress + seconds / flightTime);
        if (flightProgress < 1)
        {
            var t = Ease.Out(flightProgress);
            Position = Vector2.Lerp(startPosition, targetPosition, t);
            Zoom = startZoom + (targetZoom - startZoom) * t;
            return true;
        }

        Position = targetPosition;
        Zoom = targetZoom;
        onLanded?.Invoke();
        return false;
    }

    /// <summary>The tile is painted sharply only in its final size, not during a flight.</summary>
    protected override bool IsScaleFinal => Zoom == (dragging ? DragScale * heldZoom : targetZoom);

    // ---- dragging

    protected override void OnHover(bool over) => SetAndRedraw(ref isRaised, over && CanDrag?.Invoke(id) == true);

    /// <summary>The drag begins at once, because a press on a tile can't mean anything else.</summary>
    protected override void OnPress(bool down)
    {
        if (down && !dragging && onDragStart?.Invoke(this) == true)
            _ = Platform.Current.Input.BeginDrag(this);
    }

    protected override void OnDragStart(DragStep step)
    {
        pointer = step.Pointer;
        Parent!.Add(this);
        grabOffset = Position - Parent.FromWorld(step.Position);
        heldZoom = targetZoom;
        StartAnimating();
        Redraw();
    }

    protected override void OnDrag(DragStep step)
    {
        if (step.Pointer == pointer)
            Position = Parent!.FromWorld(step.Position) + grabOffset;
    }

    protected override void OnDragEnd(DragStep step)
    {
        if (step.Pointer != pointer)
            return;
        OnDrag(step);
        onDragEnd?.Invoke(this);
        CancelDrag();
    }

    // ---- drawing

    protected override void Draw(Painter p)
    {
        if (dragging)
        {
            // A shadow separates the tile from the tiles below.
            p.Box(-3, -3, FaceWidth + 6, FaceHeight + DragShadowHeight + 3, 15, Colours.Fade(Theme.Shade, .45f));
        }
        else if (isRaised)
        {
            p.Box(0, EdgeHeight, FaceWidth, FaceHeight, 12, Theme.PaperLedge);
            p.Canvas.Translate(0, -HoverRise);
        }
        RummiFace.Draw(p, id, mark);
    }
}

/// <summary>Draws the tiles.</summary>
static class RummiFace
{
    const float Radius = 12, FrameWidth = 5;

    /// <summary>Black, red, blue and yellow. They are dark enough to be read on paper.</summary>
    static readonly SKColor[] Inks = [Colours.Rgb(0x22303A), Colours.Rgb(0xC92A1F), Colours.Rgb(0x1F63B8), Colours.Rgb(0xC07600)];

    /// <summary>Square, star, drop and moon, for players who can't tell the colours apart.</summary>
    static readonly int[] SignIndexes = [2, 0, 3, 5];

    static readonly SKColor EdgeColour = Colours.Rgb(0xC9B795);

    /// <summary>Draws a tile from the top left corner.</summary>
    public static void Draw(Painter p, int id, TileMark mark = TileMark.None, float zoom = 1)
    {
        // All copies of a tile share a picture.
        var name = Rummi.IsJoker(id) ? "joker" : $"{Rummi.Color(id)} {Rummi.Value(id)}";
        var width = zoom * RummiTileInstance.FaceWidth;
        var height = zoom * (RummiTileInstance.FaceHeight + RummiTileInstance.EdgeHeight);
        p.DrawCached($"rummi {name} {mark} {zoom}", width, height, inner =>
        {
            inner.Canvas.Scale(zoom);
            Paint(inner, id, mark);
        });
    }

    static void Paint(Painter p, int id, TileMark mark)
    {
        const float w = RummiTileInstance.FaceWidth, h = RummiTileInstance.FaceHeight;
        var side = mark switch { TileMark.New => Theme.YolkDeep, TileMark.Wrong => Theme.RedDeep, _ => EdgeColour };
        p.Box(0, RummiTileInstance.EdgeHeight, w, h, Radius, side);
        p.Box(0, 0, w, h, Radius, mark == TileMark.Highlight ? Theme.Game("tiles").Tint : Theme.Paper);
        if (mark is TileMark.New or TileMark.Wrong)
        {
            p.Frame(
                FrameWidth / 2, FrameWidth / 2, w - FrameWidth, h - FrameWidth, Radius - FrameWidth / 2,
                mark == TileMark.New ? Theme.Yolk : Theme.Red, FrameWidth);
        }

        if (Rummi.IsJoker(id))
        {
            p.Art("ui/face", SKRect.Create(w / 2 - 27, h / 2 - 27, 54, 54));
            return;
        }
        var value = Rummi.Value(id);
        var colour = (int)Rummi.Color(id);
        p.Text($"{value}", w / 2, 37, value > 9 ? 46 : 54, Inks[colour], TextAlign.Centre, heavy: true);
        Peg.PaintSign(p, SignIndexes[colour], w / 2, 74, 10, Inks[colour]);
    }
}
