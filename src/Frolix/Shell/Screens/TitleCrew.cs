using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>The crew behind the title's counter. Every second animal stands higher, and behind the others.</summary>
sealed class TitleCrew : Widget
{
    /// <summary>
    /// How much of the front row the counter hides.
    /// The lower edge of the back row must also stay hidden when the animals jump up.
    /// </summary>
    const float HiddenHeight = 58;

    const float MemberSize = 330, MemberDistance = 236, BackRowRise = 44;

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
        Y = -56 - HiddenHeight;
        Height = MemberSize + BackRowRise;
        foreach (var member in members.Where((_, i) => i % 2 == 1).Concat(members.Where((_, i) => i % 2 == 0)))
            Add(member);
    }

    public IReadOnlyList<TitleCrewMember> Members => members;

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        // In narrow windows, the animals stand closer together.
        var distance = Math.Min(MemberDistance, (Size.X - MemberSize + 60) / (members.Length - 1));
        for (var i = 0; i < members.Length; i++)
        {
            var x = (i - (members.Length - 1) / 2f) * distance;
            var y = (i % 2 == 1 ? BackRowRise : 0) + (MemberSize - Size.Y) / 2;
            PlaceChild(members[i], new Vector2(x, y), new Vector2(MemberSize));
        }
    }
}

/// <summary>An animal of the crew, which can nod.</summary>
sealed class TitleCrewMember(AvatarLook look) : Widget, ICrew
{
    const float NodTime = .8f;
    const float NodDepth = 15;

    float nodProgress = 1;

    IEnumerable<int> ICrew.Heads => [look.Head];

    public void Nod()
    {
        nodProgress = 0;
        StartAnimating();
    }

    protected override bool Animate(float seconds)
    {
        nodProgress = Math.Min(1, nodProgress + seconds / NodTime);
        Redraw();
        return nodProgress < 1;
    }

    protected override void Draw(Painter p)
    {
        var area = SKRect.Create(Size.X, Size.Y);
        // It nods twice, the second time a little less.
        if (nodProgress < 1 || p.IsPrerendering)
            Figure.PaintNodding(p, look, area, NodDepth * MathF.Abs(MathF.Sin(nodProgress * MathF.Tau)) * (1 - .45f * nodProgress));
        if (nodProgress >= 1 || p.IsPrerendering)
            Figure.Paint(p, look, area);
    }
}

/// <summary>Lets the crew nod one after another when the title opens. Later, one of them nods from time to time.</summary>
sealed class CrewAnimator(TitleCrew crew) : Component
{
    const float GreetingDelay = .45f, MemberInterval = .09f, MinPause = 20, MaxPause = 35;

    float nodDelay;

    public void Greet()
    {
        Platform.Current.Scene.Sequences.Kill(this);
        var greeting = new Sequence(this, unscaled: true).Wait(GreetingDelay);
        foreach (var member in crew.Members)
            greeting.Call(member.Nod).Wait(MemberInterval);
        nodDelay = MaxPause;
    }

    protected override void OnStep()
    {
        nodDelay -= Clocks.UnscaledDelta;
        if (nodDelay > 0)
            return;
        nodDelay = JUtils.Random.Next(MinPause, MaxPause);
        crew.Members[JUtils.Random.Next(0, crew.Members.Count)].Nod();
    }
}
