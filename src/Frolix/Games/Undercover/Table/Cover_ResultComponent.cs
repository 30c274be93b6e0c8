using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>The result of a game on one device. The same players can continue with new words.</summary>
public sealed class Cover_ResultComponent : ResultScreen
{
    readonly Button btn_quit = new(ButtonKind.Ghost, "common_btn_leave", "leave", takesBackKey: true)
    {
        Anchor = Anchor.Left, Height = 112,
    };
    readonly Button btn_restart = new PrimaryButton("Cover_Result_btn_restart", "random")
    {
        Anchor = Anchor.Right, Width = 480, Height = 112,
    };

    protected override float EntranceDelay => 1.4f;

    protected override IReadOnlyList<Button> Buttons => [btn_quit, btn_restart];

    public void Init(CoverGame.Role winner, IReadOnlyList<CoverGame.Player> players, bool hasWhite)
    {
        btn_restart.Tapped = user.menu.Cover_Result_Restart;
        btn_quit.Tapped = user.menu.Cover_Result_Quit;
        Fill(winner, [.. players.Select(p => (p.Face, p.role))], CoverGame.Instance.GetWord, hasWhite);
    }
}
