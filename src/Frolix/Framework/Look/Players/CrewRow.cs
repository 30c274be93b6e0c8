using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>An animal or player in a <see cref="CrewRow"/>.</summary>
/// <param name="Sign">The name of an icon on a card that the animal holds. Empty for no card.</param>
sealed record CrewMember(AvatarLook Look, SKImage? Photo = null, string Sign = "", SKColor SignColour = default)
{
    public static CrewMember Of(PlayerFace player) => new(player.Look, player.Photo);
}

/// <summary>
/// Animals side by side behind the widget's lower edge, for example behind a counter.
/// New ones rise from behind it. They can cover their eyes with their paws.
/// </summary>
sealed class CrewRow : Widget, ICrew
{
    sealed class Spot(CrewMember member, float x)
    {
        public CrewMember Member = member;
        public float X = x, To = x;
        public AnimatedValue Up;
    }

    readonly List<Spot> spots = [];
    readonly float maxFigureSize;
    float figureSize;
    AnimatedValue coverValue;
    float bobProgress, sinceLastDraw;

    /// <param name="figureSize">The maximum size of each animal.</param>
    public CrewRow(float figureSize)
    {
        this.figureSize = maxFigureSize = figureSize;
        Height = figureSize * .96f;
        Bleed = new Edges(figureSize / 2, figureSize * .1f, figureSize / 2, figureSize * .12f);
        Add(new WhenShown(StartAnimating));
    }

    /// <summary>The distance between neighbours if there is enough width.</summary>
    public float FigureDistance { get; init; } = 240;

    /// <summary>Additional space in the middle of the row.</summary>
    public float ExtraMiddleGap { get; init; }

    /// <summary>Whether the animals move up and down, because they are waiting for someone.</summary>
    public bool Bobs { get; init; }

    /// <summary>Whether the animals cover their eyes.</summary>
    public bool CoversEyes
    {
        get => coverValue.Target > 0;
        set
        {
            coverValue.Target = value ? 1 : 0;
            StartAnimating();
        }
    }

    /// <summary>Sets the animals, from left to right.</summary>
    /// <param name="instantly">Whether to show them without animation.</param>
    public void Show(IReadOnlyList<CrewMember> members, bool instantly = true)
    {
        Redraw();
        for (var i = 0; i < members.Count; i++)
        {
            if (i == spots.Count)
                spots.Add(new Spot(members[i], float.NaN));
            spots[i].Member = members[i];
            spots[i].Up.Target = 1;
        }
        for (var i = members.Count; i < spots.Count; i++)
            spots[i].Up.Target = 0;

        ChoosePositions();
        if (instantly)
            FinishMoving();
        else
            StartAnimating();
    }

    void FinishMoving()
    {
        spots.RemoveAll(p => p.Up.Target == 0);
        foreach (var spot in spots)
        {
            spot.X = spot.To;
            spot.Up.SnapTo(1);
        }
    }

    void ChoosePositions()
    {
        var count = spots.Count(p => p.Up.Target > 0);
        var largest = Math.Min(maxFigureSize, Size.Y / .96f);
        var step = FigureDistance;
        if (count > 1)
            step = Math.Min(FigureDistance, (Size.X - .8f * largest - ExtraMiddleGap) / (count - 1));
        // If there are many animals, they are smaller, so that no sign is covered.
        figureSize = Math.Min(largest, Math.Max(step * 1.7f, .6f * largest));

        for (var i = 0; i < spots.Count; i++)
        {
            var spot = spots[i];
            spot.To = (i - (count - 1) / 2f) * step + (i < count / 2 ? -ExtraMiddleGap / 2 : ExtraMiddleGap / 2);
            if (float.IsNaN(spot.X))
                spot.X = spot.To;
        }
    }

    IEnumerable<int> ICrew.Heads => spots.Select(p => p.Member.Look.Head);

    protected override void OnSizeChanged()
    {
        ChoosePositions();
        FinishMoving();
    }

    protected override bool Animate(float seconds)
    {
        var moving = coverValue.Step(seconds, Motion.Move, Motion.Move);
        foreach (var spot in spots)
        {
            moving |= spot.Up.Step(seconds, Motion.Scene, Motion.Move);
            spot.X += (spot.To - spot.X) * (1 - MathF.Exp(-14 * seconds));
            if (MathF.Abs(spot.To - spot.X) < .5f)
                spot.X = spot.To;
            moving |= spot.X != spot.To;
        }
        spots.RemoveAll(p => p.Up is { Target: 0, Value: 0 });

        sinceLastDraw = Platform.Current.Input.IsUnattended ? 0 : sinceLastDraw + seconds;
        // 30 frames a second are enough for such a slow motion.
        if (Bobs && !moving && sinceLastDraw < .03f)
            return true;
        Redraw();
        bobProgress = (bobProgress + sinceLastDraw / 1.6f) % 1;
        sinceLastDraw = 0;
        return moving || Bobs;
    }

    protected override void Draw(Painter p)
    {
        // Rising animals would also appear below the panel in front of them.
        var clip = p.Canvas.Save();
        p.Canvas.ClipRect(new SKRect(-Bleed.Left, -Bleed.Top, Size.X + Bleed.Right, Size.Y + Bleed.Bottom));

        // Every other animal is further back, partly covered by its neighbours.
        for (var row = 1; row >= 0; row--)
            for (var i = 0; i < spots.Count; i++)
                if (i % 2 == row)
                    DrawFigure(p, spots[i], i);
        p.Canvas.RestoreToCount(clip);
    }

    void DrawFigure(Painter p, Spot spot, int index)
    {
        var up = spot.Up.Target > 0 ? Ease.Pop(spot.Up.Value) : Ease.Out(spot.Up.Value);
        if (up <= 0)
            return;

        var back = index % 2 == 1 ? figureSize * .05f : 0;
        var bob = Bobs ? 6 * MathF.Sin((bobProgress - index * .16f) * MathF.Tau) : 0;
        var top = Size.Y - figureSize * .94f * up - back - bob;
        var area = SKRect.Create(Size.X / 2 + spot.X - figureSize / 2, top, figureSize, figureSize);

        var member = spot.Member;
        Figure.Paint(p, member.Look, area, member.Photo, gliding: Bobs);
        if (member.Sign.Length > 0)
            DrawSign(p, member, area);
        if (coverValue.Value > 0)
            DrawPaws(p, member.Look, area);
    }

    void DrawSign(Painter p, CrewMember member, SKRect area)
    {
        var size = figureSize * .3f;
        var x = area.MidX - size / 2;
        var y = area.Top + figureSize * .62f;
        var radius = size * .2f;
        p.Box(x, y + 4, size, size, radius, Colours.Fade(Theme.Shade, .3f));
        p.Box(x, y, size, size, radius, Theme.Paper);
        p.Icon(member.Sign, area.MidX, y + size / 2, size * .7f, member.SignColour);
    }

    void DrawPaws(Painter p, AvatarLook look, SKRect area)
    {
        var up = Ease.Out(coverValue.Value);
        var unit = figureSize / 240;
        var eyes = look.Animal.EyesTop;
        for (var side = -1; side <= 1; side += 2)
        {
            var shoulder = new SKPoint(area.MidX + side * 82 * unit, area.Top + 252 * unit);
            var paw = new SKPoint(area.MidX + side * (74 - 46 * up) * unit, area.Top + (250 - (250 - eyes) * up) * unit);
            Peeker.PaintArm(p, look, shoulder, paw, unit);
        }
    }
}
