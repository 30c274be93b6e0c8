using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Charades;

/// <summary>
/// The tutorial of charades or the song quiz. Charades starts after it, and the song quiz shows its settings.
/// </summary>
public sealed class Guess_TutorialComponent : GenericMenuViewComponent
{
    public bool b_guessSong { get; init; }

    protected override Widget Layout()
    {
        var (game, prefix) = b_guessSong ? ("song", "GuessSong_Tutorial_") : ("charades", "Guess_Tutorial_");
        string[] pages = b_guessSong ? ["1", "2", "3"] : ["1", "2", "3_keys", "4"];
        var cards = new Row { Anchor = Anchor.Fill, Gap = Theme.PanelGap };
        foreach (var page in pages)
        {
            cards.Add(new GuideCard(
                $"guide/{game}-{page[0]}",
                $"{prefix}{page[0]}_title", prefix + page,
                b_guessSong ? 300 : 236, Theme.Game(game)));
        }

        return new StagePanel(Theme.Game(game))
        {
            Top = new TopBar("game_" + game)
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true },
                Subtitle = { Key = "common_btn_rules" },
            },
            Counter = new Counter
            {
                Children =
                [
                    new PrimaryButton(b_guessSong ? "common_btn_next" : "common_btn_start", b_guessSong ? "next" : "play")
                    {
                        Name = "btn_next",
                        Anchor = Anchor.Right, Width = 480, Height = 112,
                        Tapped = Next,
                    },
                ],
            },
            Content = [cards],
            Tweens = { ["open"] = [Tween.Stagger(cards)] },
        };
    }

    void Next()
    {
        if (b_guessSong)
            user.menu.GuessSong_Tutorial_Next();
        else
            user.menu.Guess_Tutorial_Next();
    }
}
