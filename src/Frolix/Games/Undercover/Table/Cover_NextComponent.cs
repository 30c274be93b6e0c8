using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Nobody's screen: the machine is on its way to the next player, and nothing secret is on it.</summary>
public sealed class Cover_NextComponent : CoverScreen
{
    const float Side = 560, Reach = 250;

    readonly CrewRow last = new(420) { Anchor = Anchor.Bottom, X = -Side, Y = -56, Width = 420 };
    readonly CrewRow next = new(420) { Anchor = Anchor.Bottom, X = Side, Y = -56, Width = 420, BlendColor = Theme.Game("undercover").Deep };
    readonly Label unknown = new()
    {
        Text = "?", FontSize = 2 * Theme.Mega, Heavy = true, Colour = Theme.Yolk,
        Anchor = Anchor.Bottom, X = Side, Y = -20,
    };
    readonly Machine machine = new(340) { Anchor = Anchor.Bottom, Y = -56 };
    HandOverStage stage = null!;
    Button btn_next = null!;

    protected override Widget Layout() => stage = new HandOverStage(btn_next = new PrimaryButton("Cover_Next_btn_next", "check"))
    {
        Glow = new(Side, 760),
        Content = [new HandOverText("Cover_Next_title", "Cover_Next_desc"), last, next, unknown, machine],
        Tweens =
        {
            ["arrive"] =
            [
                Tween.Shift(machine, new Vector2(Reach - Side, 0), new Vector2(Side - Reach, 0), Motion.Show, .1f, Ease.Pop),
                Tween.Pop(unknown, 0, delay: .1f + Motion.Show / 2),
            ],
        },
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_next.Tapped = user.menu.Cover_Next_Next;
        var done = user.menu.i_cover_choosing;
        stage.Light(done);
        last.Show([CrewMember.Of(CoverGame.Instance.GetPlayer(done - 1).Face)]);
        next.Show([new CrewMember(new AvatarLook(JUtils.Random.Next(0, AvatarLook.Heads.Count), 0, 0))]);
    }
}
