using Frolix.Engine;
using SkiaSharp;

namespace Frolix.Framework;

/// <summary>Somebody who stands in a <see cref="CrewRow"/>.</summary>
/// <param name="Sign">An icon on the card that they hold up; none when empty.</param>
sealed record CrewMember(AvatarLook Look, SKImage? Photo = null, string Sign = "", SKColor SignColour = default)
{
    public static CrewMember Of(PlayerFace player) => new(player.Look, player.Photo);
}

/// <summary>
/// Members of the crew side by side behind the lower edge of the widget: a counter, a panel. Whoever joins comes up from
/// behind it. They can hold their paws over their eyes.
/// </summary>
sealed class CrewRow : Widget, ICrew
{
    sealed class Place(CrewMember member, float x)
    {
        public CrewMember Member = member;
        public float X = x, To = x;
        public Glide Up;
    }

    readonly List<Place> places = [];
    readonly float most;
    float figure;
    Glide covering;
    float bobbing, waited;

    /// <param name="figure">How large everybody is at most.</param>
    public CrewRow(float figure)
    {
        this.figure = most = figure;
        Height = figure * .96f;
        Bleed = new Edges(figure / 2, figure * .1f, figure / 2, figure * .12f);
        Add(new WhenShown(StartAnimating));
    }

    /// <summary>The space from one to the next, when there is enough.</summary>
    public float Apart { get; init; } = 240;

    /// <summary>How much wider the space in the middle is.</summary>
    public float Gap { get; init; }

    /// <summary>Whether they bob a little, because they wait for somebody.</summary>
    public bool Bobs { get; init; }

    /// <summary>Nobody looks.</summary>
    public bool CoversEyes
    {
        get => covering.To > 0;
        set
        {
            covering.To = value ? 1 : 0;
            StartAnimating();
        }
    }

    /// <summary>Who stands there, from left to right.</summary>
    /// <param name="atOnce">Without anybody moving.</param>
    public void Show(IReadOnlyList<CrewMember> members, bool atOnce = true)
    {
        Redraw();
        for (var i = 0; i < members.Count; i++)
        {
            if (i == places.Count)
                places.Add(new Place(members[i], float.NaN));
            places[i].Member = members[i];
            places[i].Up.To = 1;
        }
        for (var i = members.Count; i < places.Count; i++)
            places[i].Up.To = 0;

        Arrange();
        if (atOnce)
            Settle();
        else
            StartAnimating();
    }

    void Settle()
    {
        places.RemoveAll(p => p.Up.To == 0);
        foreach (var place in places)
        {
            place.X = place.To;
            place.Up.Jump(1);
        }
    }

    void Arrange()
    {
        var count = places.Count(p => p.Up.To > 0);
        var largest = Math.Min(most, Size.Y / .96f);
        var step = Apart;
        if (count > 1)
            step = Math.Min(Apart, (Size.X - .8f * largest - Gap) / (count - 1));
        // In a crowd everybody is smaller, so that no sign is hidden.
        figure = Math.Min(largest, Math.Max(step * 1.7f, .6f * largest));

        for (var i = 0; i < places.Count; i++)
        {
            var place = places[i];
            place.To = (i - (count - 1) / 2f) * step + (i < count / 2 ? -Gap / 2 : Gap / 2);
            if (float.IsNaN(place.X))
                place.X = place.To;
        }
    }

    IEnumerable<int> ICrew.Heads => places.Select(p => p.Member.Look.Head);

    protected override void SizeChanged()
    {
        Arrange();
        Settle();
    }

    protected override bool Animate(float seconds)
    {
        var moving = covering.Step(seconds, Motion.Move, Motion.Move);
        foreach (var place in places)
        {
            moving |= place.Up.Step(seconds, Motion.Scene, Motion.Move);
            place.X += (place.To - place.X) * (1 - MathF.Exp(-14 * seconds));
            if (MathF.Abs(place.To - place.X) < .5f)
                place.X = place.To;
            moving |= place.X != place.To;
        }
        places.RemoveAll(p => p.Up is { To: 0, At: 0 });

        waited = Platform.Current.Input.IsUnattended ? 0 : waited + seconds;
        // So slow a motion needs no more than 30 pictures a second.
        if (Bobs && !moving && waited < .03f)
            return true;
        Redraw();
        bobbing = (bobbing + waited / 1.6f) % 1;
        waited = 0;
        return moving || Bobs;
    }

    protected override void Draw(Painter p)
    {
        // Every other one stands further back, behind the neighbours.
        for (var row = 1; row >= 0; row--)
            for (var i = 0; i < places.Count; i++)
                if (i % 2 == row)
                    DrawFigure(p, places[i], i);
    }

    void DrawFigure(Painter p, Place place, int index)
    {
        var up = place.Up.To > 0 ? Ease.Pop(place.Up.At) : Ease.Out(place.Up.At);
        if (up <= 0)
            return;

        var back = index % 2 == 1 ? figure * .05f : 0;
        var bob = Bobs ? 6 * MathF.Sin((bobbing - index * .16f) * MathF.Tau) : 0;
        var top = Size.Y - figure * .94f * up - back - bob;
        var area = SKRect.Create(Size.X / 2 + place.X - figure / 2, top, figure, figure);

        var member = place.Member;
        Figure.Paint(p, member.Look, area, member.Photo, gliding: Bobs);
        if (member.Sign.Length > 0)
            DrawSign(p, member, area);
        if (covering.At > 0)
            DrawPaws(p, member.Look, area);
    }

    void DrawSign(Painter p, CrewMember member, SKRect area)
    {
        var size = figure * .3f;
        var x = area.MidX - size / 2;
        var y = area.Top + figure * .62f;
        var radius = size * .2f;
        p.Box(x, y + 4, size, size, radius, Colours.Fade(Theme.Shade, .3f));
        p.Box(x, y, size, size, radius, Theme.Paper);
        p.Icon(member.Sign, area.MidX, y + size / 2, size * .7f, member.SignColour);
    }

    void DrawPaws(Painter p, AvatarLook look, SKRect area)
    {
        var up = Ease.Out(covering.At);
        var unit = figure / 240;
        var eyes = look.Animal.Eyes;
        for (var side = -1; side <= 1; side += 2)
        {
            var shoulder = new SKPoint(area.MidX + side * 82 * unit, area.Top + 252 * unit);
            var paw = new SKPoint(area.MidX + side * (74 - 46 * up) * unit, area.Top + (250 - (250 - eyes) * up) * unit);
            Peeker.PaintArm(p, look, shoulder, paw, unit);
        }
    }
}
