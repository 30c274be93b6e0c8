using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>Who has won, both words, and who was who.</summary>
public sealed class Cover_ResultComponent : CoverScreen
{
    /// <summary>The last role is revealed on the table first.</summary>
    const float Gasp = 1.4f;

    readonly Label title = new() { FontSize = Theme.Mega, Heavy = true, Anchor = Anchor.Top, Y = 10 };
    readonly ResultGroup normal = new(CoverGame.Role.Normal, "Cover_Result_normal"), cover = new(CoverGame.Role.Cover, "Cover_Result_cover"), white = new(CoverGame.Role.White, "Cover_Result_white");
    readonly Confetti confetti = new() { Margin = Confetti.BelowHeader, Palette = [Theme.Yolk, Theme.Sky, Theme.Jade, Theme.Red, Theme.Game("undercover").Bright] };
    readonly Button btn_quit = new(ButtonKind.Ghost, "common_btn_leave", "leave", back: true) { Anchor = Anchor.Left, Height = 112 };
    readonly Button btn_restart = new PrimaryButton("Cover_Result_btn_restart", "random") { Anchor = Anchor.Right, Width = 480, Height = 112 };

    protected override Widget Layout() => new StagePanel(Theme.Game("undercover"))
    {
        Glow = new(0, 300),
        Top = new TopBar("ChooseGame_cover"),
        Counter = new Counter { Children = [btn_quit, btn_restart] },
        Content = [title, new Row { Anchor = Anchor.Fill, Margin = new Edges(0, 200, 0, 0), Gap = Theme.PanelGap, Children = [normal, cover, white] }],
        Behind = [confetti],
        Tweens = { ["arrive"] = [Tween.Pop(title, .3f, Motion.Show, Gasp)] },
    };

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var twn in twn_open)
            twn.delay = Gasp;
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        _ = new Sequence(this, unscaled: true).Wait(Gasp + Motion.Quick).Call(() =>
        {
            confetti.Burst();
            AudioSet.playSFX("prize");
        });
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        Platform.Current.Scene.Sequences.Kill(this);
        confetti.Stop();
    }

    public void Init(CoverGame.Role winner, IReadOnlyList<CoverGame.Player> players, bool hasWhite)
    {
        btn_restart.Tapped = MenuController.Instance!.Cover_Result_Restart;
        btn_quit.Tapped = MenuController.Instance.Cover_Result_Quit;
        title.Key = winner == CoverGame.Role.Normal ? "Cover_Result_normal_win" : "Cover_Result_cover_win";
        foreach (var group in (ResultGroup[])[normal, cover, white])
        {
            group.Fill(players, won: group.Role == CoverGame.Role.Normal == (winner == CoverGame.Role.Normal));
            // A blank may be the only one on its side.
            group.Active = (group != white || hasWhite) && players.Any(p => p.role == group.Role);
        }
    }
}
