using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;

namespace Frolix.Games.Undercover;

/// <summary>The result of a game: the winning side, both words, and the role of each player.</summary>
public abstract class ResultScreen : CoverScreen
{
    readonly UIAdvLabel title = new()
    {
        FontSize = Theme.Mega, Heavy = true,
        Anchor = Anchor.Top, Y = 10,
        effectList = UIAdvLabel.WinnerEffects(Theme.Game("undercover")),
    };
    readonly ResultGroup[] groups =
    [
        new(CoverGame.Role.Normal, "Cover_Result_normal"),
        new(CoverGame.Role.Cover, "Cover_Result_cover"),
        new(CoverGame.Role.White, "Cover_Result_white"),
    ];
    readonly Confetti confetti = new()
    {
        Margin = Confetti.BelowHeader,
        Palette = [Theme.Yolk, Theme.Sky, Theme.Jade, Theme.Red, Theme.Game("undercover").Bright],
    };

    /// <summary>Seconds before the screen appears, while the last role is still being revealed below it.</summary>
    protected virtual float EntranceDelay => 0;

    /// <summary>The buttons on the counter.</summary>
    protected abstract IReadOnlyList<Button> Buttons { get; }

    protected virtual TopBar CreateTopBar() => new("ChooseGame_cover");

    protected override Widget Layout() => new StagePanel(Theme.Game("undercover"))
    {
        Glow = new(0, 300),
        Top = CreateTopBar(),
        Counter = new Counter { Children = [.. Buttons] },
        Content =
        [
            title,
            new Row { Anchor = Anchor.Fill, Margin = new Edges(0, 200, 0, 0), Gap = Theme.PanelGap, Children = [.. groups] },
        ],
        BehindContent = [confetti],
        Tweens = { ["arrive"] = [Tween.Pop(title, .3f, Motion.Show, EntranceDelay), CreateConfettiTween()] },
    };

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var twn in twn_open)
            twn.delay = EntranceDelay;
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        IgnoreTaps(EntranceDelay + 1);
    }

    protected override void OnBeginShowStartTweens()
    {
        base.OnBeginShowStartTweens();
        foreach (var group in groups)
            group.StepForward(EntranceDelay + Motion.Show);
    }

    TweenParticles CreateConfettiTween()
    {
        var tween = Tween.Particles(confetti, EntranceDelay + Motion.Quick);
        tween.AddOnStarted(() => AudioSet.playSFX("prize"));
        return tween;
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        anim?.Stop("arrive");
        confetti.Stop();
    }

    /// <param name="wordOf">Returns the word of a role.</param>
    /// <param name="hasWhite">Whether the game had a blank.</param>
    private protected void Fill(
        CoverGame.Role winner,
        IReadOnlyList<(PlayerFace Face, CoverGame.Role Role)> players,
        Func<CoverGame.Role, string> wordOf,
        bool hasWhite)
    {
        var civiliansWon = winner == CoverGame.Role.Normal;
        title.Key = civiliansWon ? "Cover_Result_normal_win" : "Cover_Result_cover_win";
        foreach (var group in groups)
        {
            PlayerFace[] members = [.. players.Where(p => p.Role == group.Role).Select(p => p.Face)];
            var areCivilians = group.Role == CoverGame.Role.Normal;
            group.Fill(members, players.Count, wordOf(group.Role), hasWon: areCivilians == civiliansWon);
            // There are no undercover players if the blank was alone on its side.
            group.Active = members.Length > 0 && (group.Role != CoverGame.Role.White || hasWhite);
        }
    }
}
