using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Calls the players together, and asks them to give the device to the first player.</summary>
public sealed class Cover_FirstComponent : CoverScreen
{
    readonly CrewRow crew = new(420) { Anchor = Anchor.FillBottom, Y = -56, FigureDistance = 290, ExtraMiddleGap = 260, Bobs = true };
    readonly ComputerPicture computer = new(340) { Anchor = Anchor.Bottom, Y = -56 };
    HandOverStage stage = null!;
    Button btn_next = null!;

    protected override Widget Layout() => stage = new HandOverStage(btn_next = new PrimaryButton("Cover_First_btn_next", "check"))
    {
        Glow = new(0, 760),
        Content = [new HandOverText("Cover_First_title", "Cover_First_desc"), crew, computer],
        Tweens = { ["arrive"] = [Tween.Pop(computer, delay: .2f)] },
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_next.Tapped = user.menu.Cover_First_Next;
        stage.LightLamps(0);
        List<int> heads = [];
        JUtils.PickFromList([.. Enumerable.Range(0, AvatarLook.Heads.Count)], 6, heads);
        crew.Show([.. heads.Select(head => new CrewMember(new AvatarLook(head, JUtils.Random.Next(0, AvatarLook.Bodies.Count), 0)))]);
    }
}
