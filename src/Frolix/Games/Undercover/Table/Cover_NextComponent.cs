using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>Shown while the device is passed to the next player, so it contains nothing secret.</summary>
public sealed class Cover_NextComponent : CoverScreen
{
    const float PlayerOffset = 560, ComputerDistance = 250;

    readonly CrewRow lastPlayer = new(420) { Anchor = Anchor.Bottom, X = -PlayerOffset, Y = -56, Width = 420 };
    readonly CrewRow nextPlayer = new(420)
    {
        Anchor = Anchor.Bottom, X = PlayerOffset, Y = -56, Width = 420,
        BlendColor = Theme.Game("undercover").Deep,
    };
    readonly Label questionMark = new()
    {
        Text = "?", FontSize = 2 * Theme.Mega, Heavy = true, Colour = Theme.Yolk,
        Anchor = Anchor.Bottom, X = PlayerOffset, Y = -20,
    };
    readonly ComputerPicture computer = new(340) { Anchor = Anchor.Bottom, Y = -56 };
    HandOverStage stage = null!;
    Button btn_next = null!;

    protected override Widget Layout() => stage = new HandOverStage(btn_next = new PrimaryButton("Cover_Next_btn_next", "check"))
    {
        Glow = new(PlayerOffset, 760),
        Content = [new HandOverText("Cover_Next_title", "Cover_Next_desc"), lastPlayer, nextPlayer, questionMark, computer],
        Tweens =
        {
            ["arrive"] =
            [
                Tween.Shift(
                    computer,
                    new Vector2(ComputerDistance - PlayerOffset, 0), new Vector2(PlayerOffset - ComputerDistance, 0),
                    Motion.Show, .1f, Ease.Pop),
                Tween.Pop(questionMark, 0, delay: .1f + Motion.Show / 2),
            ],
        },
    };

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_next.Tapped = user.menu.Cover_Next_Next;
        var doneCount = user.menu.i_cover_choosing;
        stage.LightLamps(doneCount);
        lastPlayer.Show([CrewMember.Of(CoverGame.Instance.GetPlayer(doneCount - 1).Face)]);
        nextPlayer.Show([new CrewMember(new AvatarLook(JUtils.Random.Next(0, AvatarLook.Heads.Count), 0, 0))]);
    }
}
