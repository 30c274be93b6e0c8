/*
 * Shows the tray and turns taps on dice into DieTapped calls. The camera is rebuilt whenever the
 * size changes, and drawing, hit testing and PointOf all project through it, so what is seen and
 * what is tapped agree. A touch passes through three methods: Contains finds the die under the
 * point, OnPress remembers it, and OnTap reports it. Draw paints in layers: the cached tray, the
 * shadows, the dice from far to near, and the locks.
 */
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Tools;

/// <summary>Shows the tray with the dice.</summary>
sealed class DiceView : Widget
{
    /// <summary>
    /// The rim is measured in die edges, but LockRadius in the widget's units, so locks are the
    /// same size at any depth.
    /// </summary>
    const float RimHeight = .42f, RimWidth = .38f, LockRadius = 34;

    /// <summary>The corners of a die at which its lock can be drawn, the preferred one first.</summary>
    static readonly Vector2[] LockCorners = [new(.56f, -.62f), new(-.56f, -.62f), new(.56f, .62f), new(-.56f, .62f)];

    /// <summary>The distance from the window's top edge to the tray's area.</summary>
    public const float TopMargin = 180;

    readonly DicePainter painter = new();
    DiceCamera camera;
    /// <summary>
    /// hoveredDie changes with each hit test. pressedDie changes only on a press, so a tap goes to
    /// the die where it began.
    /// </summary>
    DiceComponent_Dice? hoveredDie, pressedDie;

    public DiceView()
    {
        Touchable = true;
        // Thrown dice can rise to the window's edge.
        Bleed = new Edges(120, TopMargin, 120, 60);
    }

    /// <summary>
    /// DiceComponent passes the tray's own list here, so added and removed dice show up without
    /// setting it again.
    /// </summary>
    public required IReadOnlyList<DiceComponent_Dice> Dice { get; init; }

    /// <summary>Called when a die is tapped.</summary>
    public Action<DiceComponent_Dice>? DieTapped;

    /// <summary>
    /// Sorted anew at each use, because the dice move.
    /// </summary>
    IEnumerable<DiceComponent_Dice> FarthestFirst => Dice.OrderByDescending(die => DiceCamera.DepthOf(die.Position));

    protected override void OnSizeChanged()
    {
        // The outer edge of the rim. The far corners at floor level are left out below, because
        // they project inside the area that the other six span.
        float w = DiceTray.HalfWidth + RimWidth, d = DiceTray.HalfDepth + RimWidth;
        camera = new DiceCamera(SKRect.Create(Size.X, Size.Y),
        [
            new(-w, -d, 0), new(w, -d, 0),
            new(-w, -d, RimHeight), new(w, -d, RimHeight),
            new(-w, d, RimHeight), new(w, d, RimHeight),
        ]);
    }

    /// <summary>The die's position in the scene.</summary>
    public Vector2 PointOf(DiceComponent_Dice die)
    {
        var position = camera.Project(die.Position);
        // Moves the origin from the top left corner to the middle and turns y upwards. In a view
        // of 1000 by 600, (600, 200) becomes (100, 100).
        return ToWorld(new Vector2(position.X - Size.X / 2, Size.Y / 2 - position.Y));
    }

    protected override bool Contains(Vector2 point)
    {
        // The last match is the nearest die, the one drawn on top where dice overlap. Points that
        // miss the dice don't count as part of the view.
        hoveredDie = FarthestFirst.LastOrDefault(die => Hull.Contains(painter.Outline(camera, die), point, margin: 10));
        return hoveredDie != null;
    }

    /// <summary>
    /// A release leaves pressedDie alone, because OnTap still needs it.
    /// </summary>
    protected override void OnPress(bool down)
    {
        if (down)
            pressedDie = hoveredDie;
        base.OnPress(down);
    }

    protected override void OnTap()
    {
        // The die may have been removed since it was pressed.
        if (pressedDie != null && Dice.Contains(pressedDie))
            DieTapped?.Invoke(pressedDie);
        base.OnTap();
    }

    protected override void Draw(Painter p)
    {
        // The key contains the size because the camera, and with it the picture, depends on it.
        p.DrawCached($"dice tray {Size}", Size.X, Size.Y, DrawTray);

        // Keeps shadows off the walls. The clip must end before the dice are drawn, as they can
        // rise above the floor's outline.
        var count = p.Canvas.Save();
        using (var floor = Outline(DiceTray.HalfWidth, DiceTray.HalfDepth, .5f, 0))
            p.Canvas.ClipPath(floor, SKClipOperation.Intersect, antialias: true);
        foreach (var die in Dice)
            painter.DrawShadow(p, camera, die);
        p.Canvas.RestoreToCount(count);

        // Nearer dice have to cover farther ones. Locks follow in a loop of their own, so that no
        // die covers them.
        foreach (var die in FarthestFirst)
            painter.DrawDie(p, camera, die);
        foreach (var die in Dice)
            if (die.locked)
                DrawLock(p, die);
    }

    void DrawLock(Painter p, DiceComponent_Dice die)
    {
        var middle = camera.Project(die.Position);
        // Turns LockCorners from die edges into the widget's units. Negative y is up, so the
        // preferred corner is the top right; MinBy keeps the first of equal spots.
        var scale = camera.ScaleAt(die.Position);
        Vector2[][] others = [.. Dice.Where(other => other != die).Select(other => painter.Outline(camera, other))];
        // Chooses the corner that hides the fewest other dice. A hidden pip would change the number that players read.
        var position = LockCorners
            .Select(corner => middle + corner * scale)
            .MinBy(spot => others.Count(other => Hull.Contains(other, spot, LockRadius)));
        p.Dot(position.X, position.Y, LockRadius, Theme.Ink);
        p.Icon("lock", position.X, position.Y, 40, Theme.Yolk);
    }

    void DrawTray(Painter p)
    {
        var hue = Theme.Game("dice");
        float w = DiceTray.HalfWidth, d = DiceTray.HalfDepth;
        // Each shape covers part of the one before, so the order matters. The same outline at
        // floor and rim height gives the rim its thickness, and the deep colour stays visible as
        // the inner wall beyond the floor's far edge.
        Fill(w + RimWidth, d + RimWidth, .85f, 0, Theme.WoodEdge);
        Fill(w + RimWidth, d + RimWidth, .85f, RimHeight, Theme.Wood);
        Fill(w + RimWidth * .62f, d + RimWidth * .62f, .7f, RimHeight, Colours.Mix(Theme.Wood, Theme.White, .22f));
        Fill(w + RimWidth * .5f, d + RimWidth * .5f, .66f, RimHeight, Theme.Wood);
        Fill(w, d, .5f, RimHeight, hue.Deep);
        Fill(w, d, .5f, 0, hue.Field);

        using var felt = Outline(w, d, .5f, 0);
        // Keeps the glow and the seam on the felt.
        p.Canvas.ClipPath(felt, SKClipOperation.Intersect, antialias: true);
        var middle = camera.Project(Vector3.Zero);
        p.Glow(middle.X, middle.Y, Size.X * .5f, hue.Bright, .75f);

        using var seam = Outline(w - .3f, d - .3f, .3f, 0);
        using var dashes = SKPathEffect.CreateDash([22, 16], 0);
        var line = p.StrokePaint(Theme.White.WithAlpha(70), 5);
        line.PathEffect = dashes;
        p.Canvas.DrawPath(seam, line);
        // Takes the effect off the paint before dashes is disposed at the end of the method.
        line.PathEffect = null;

        void Fill(float width, float depth, float radius, float height, SKColor colour)
        {
            using var path = Outline(width, depth, radius, height);
            p.Path(path, colour);
        }
    }

    /// <summary>The outline of a rounded rectangle that lies level in the tray, as the camera sees it.</summary>
    SKPath Outline(float width, float depth, float radius, float height)
    {
        const int steps = 10;
        // Eleven points for each corner, both ends included. The straight sides arise between one
        // corner's last point and the next one's first.
        Span<Vector2> points = stackalloc Vector2[4 * (steps + 1)];
        var n = 0;
        for (var corner = 0; corner < 4; corner++)
            for (var i = 0; i <= steps; i++)
            {
                // Each corner covers a quarter turn: corner 1 at i = 5 is at 135 degrees, around
                // the middle at the far left.
                var (sin, cos) = MathF.SinCos((corner + i / (float)steps) * MathF.PI / 2);
                // Width and depth are half sizes, measured from the tray's middle, and must be at
                // least the radius.
                var middle = new Vector2(
                    corner is 0 or 3 ? width - radius : radius - width,
                    corner < 2 ? depth - radius : radius - depth);
                points[n++] = camera.Project(new(middle.X + cos * radius, middle.Y + sin * radius, height));
            }
        return Hull.Path(points);
    }
}
