using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>The crew behind the title's counter. Every other one stands further back, taller and behind the others.</summary>
sealed class TitleCrew : Widget
{
    /// <summary>How much of the front row the counter hides; the others, too, must stay behind it when they jump up.</summary>
    const float Hidden = 58;

    const float Tall = 330, Apart = 236, Rise = 44;

    static readonly AvatarLook[] Looks =
    [
        AvatarLook.Of("koala", "apron"), AvatarLook.Of("tiger", "tang"), AvatarLook.Of("rabbit", "sailor"),
        AvatarLook.Of("dog", "hoodie"), AvatarLook.Of("panda", "overalls"), AvatarLook.Of("fox", "varsity"),
        AvatarLook.Of("cat", "tee-stripes"), AvatarLook.Of("penguin", "puffer"), AvatarLook.Of("frog", "aloha"),
    ];

    readonly TitleCrewMember[] members = [.. Looks.Select(l => new TitleCrewMember(l))];

    public TitleCrew()
    {
        Anchor = Anchor.FillBottom;
        Y = -56 - Hidden;
        Height = Tall + Rise;
        foreach (var member in members.Where((_, i) => i % 2 == 1).Concat(members.Where((_, i) => i % 2 == 0)))
            Add(member);
    }

    public IReadOnlyList<TitleCrewMember> Members => members;

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        // In narrow windows they move closer together.
        var apart = Math.Min(Apart, (Size.X - Tall + 60) / (members.Length - 1));
        for (var i = 0; i < members.Length; i++)
        {
            var x = (i - (members.Length - 1) / 2f) * apart;
            var y = (i % 2 == 1 ? Rise : 0) + (Tall - Size.Y) / 2;
            PlaceChild(members[i], new Vector2(x, y), new Vector2(Tall));
        }
    }
}

/// <summary>One of them, who can nod.</summary>
sealed class TitleCrewMember(AvatarLook look) : Widget, ICrew
{
    const float Seconds = .8f;
    const float Deep = 15;

    float nod = 1;

    IEnumerable<int> ICrew.Heads => [look.Head];

    public void Nod()
    {
        nod = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        nod = Math.Min(1, nod + seconds / Seconds);
        Redraw();
        return nod < 1;
    }

    protected override void Draw(Painter p)
    {
        var place = SKRect.Create(Size.X, Size.Y);
        // Twice, the second time a little less.
        if (nod < 1 || p.IsAhead)
            Figure.PaintNodding(p, look, place, Deep * MathF.Abs(MathF.Sin(nod * MathF.Tau)) * (1 - .45f * nod));
        if (nod >= 1 || p.IsAhead)
            Figure.Paint(p, look, place);
    }
}

/// <summary>The crew greets whoever arrives, one after another. Later one of them may nod, but mostly they wait.</summary>
sealed class CrewLife(TitleCrew crew) : Component
{
    const float Arrived = .45f, Apart = .09f, LeastPause = 20, MostPause = 35;

    float wait;

    public void Greet()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        var greeting = new Sequence(this, unscaled: true).Wait(Arrived);
        foreach (var member in crew.Members)
            greeting.Call(member.Nod).Wait(Apart);
        wait = MostPause;
    }

    protected override void OnStep()
    {
        wait -= Clocks.UnscaledDelta;
        if (wait > 0)
            return;
        wait = JUtils.Random.Next(LeastPause, MostPause);
        crew.Members[JUtils.Random.Next(0, crew.Members.Count)].Nod();
    }
}
