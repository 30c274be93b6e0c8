using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using SkiaSharp;

namespace Frolix.Shell;

/// <summary>The crew behind the title's counter. Every other one stands further back, taller and behind the others.</summary>
sealed class TitleCrew : Widget
{
    /// <summary>How much of them the counter hides.</summary>
    public const float Hidden = 50;

    const float Tall = 330, Apart = 236, Rise = 44;

    static readonly AvatarLook[] Looks =
    [
        AvatarLook.Of("koala", "apron"), AvatarLook.Of("tiger", "tang"), AvatarLook.Of("rabbit", "sailor"), AvatarLook.Of("dog", "hoodie"), AvatarLook.Of("panda", "overalls"),
        AvatarLook.Of("fox", "varsity"), AvatarLook.Of("cat", "tee-stripes"), AvatarLook.Of("penguin", "puffer"), AvatarLook.Of("frog", "aloha"),
    ];

    readonly TitleCrewMember[] members = [.. Looks.Select(l => new TitleCrewMember(l))];

    public TitleCrew()
    {
        Anchor = Anchor.FillBottom;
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
            PlaceChild(members[i], new Vector2((i - (members.Length - 1) / 2f) * apart, (i % 2 == 1 ? Rise : 0) + (Tall - Size.Y) / 2), new Vector2(Tall));
    }
}

/// <summary>One of them. Now and then it nods.</summary>
sealed class TitleCrewMember(AvatarLook look) : Widget
{
    const float Seconds = .8f, Deep = 15;

    float nod = 1;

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
        p.Art(look.BodyImage, place);
        // Twice, the second time a little less.
        place.Offset(0, Deep * MathF.Abs(MathF.Sin(nod * MathF.Tau)) * (1 - .45f * nod));
        p.Art(look.HeadImage, place, gliding: nod < 1);
    }
}

/// <summary>Lets one of the crew after another nod.</summary>
sealed class CrewLife(TitleCrew crew) : Component
{
    const float Least = .9f, Most = 2.6f;

    float wait = Most;
    int last = -1;

    protected override void OnStep()
    {
        wait -= Clocks.UnscaledDelta;
        if (wait > 0)
            return;
        wait = JUtils.Random.Next(Least, Most);
        last = (last + JUtils.Random.Next(1, crew.Members.Count)) % crew.Members.Count;
        crew.Members[last].Nod();
    }
}
