using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Guessing;

/// <summary>How to play, at a glance; the next step is the game itself, or for the song quiz its settings.</summary>
public sealed class Guess_TutorialComponent : GenericMenuViewComponent
{
    /// <summary>The height of the pictures.</summary>
    const float Picture = 320;

    public bool b_guessSong { get; init; }

    protected override Widget Layout()
    {
        var (game, prefix) = b_guessSong ? ("song", "GuessSong_Tutorial_") : ("charades", "Guess_Tutorial_");
        string[] pages = b_guessSong ? ["1", "2", "3"] : ["1", "2", "3_keys", "4"];
        var cards = new Row { Anchor = Anchor.Fill, Gap = Theme.PanelGap };
        foreach (var page in pages)
            cards.Add(new PaperPanel
            {
                Anchor = Anchor.FillLeft, Width = 300, Grow = 1, Padding = new(28, 28),
                Children =
                [
                    new Box { Anchor = Anchor.FillTop, Height = Picture, Radius = Theme.FieldRadius, Colour = Theme.Game(game).Tint, Children = [new Panel { Clips = true, Children = [new Sprite($"guide/{game}-{page[0]}") { Height = b_guessSong ? 300 : 236 }] }] },
                    new Label($"{prefix}{page[0]}_title") { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Lines = 2, LineHeight = 1.2f, Anchor = Anchor.FillTop, Height = 112, Y = -Picture - 24 },
                    new Label(prefix + page) { FontSize = Theme.Lead - 2, Colour = Theme.Ink2, Lines = 0, LineHeight = 1.35f, Anchor = Anchor.FillTop, Height = 270, Y = -Picture - 150 },
                ],
            });
        return new StagePanel(Theme.Game(game))
        {
            Top = new TopBar("game_" + game) { BackButton = { Type = nameof(UIBtn.Back), Active = true }, Subtitle = { Key = "common_btn_rules" } },
            Counter = new Counter
            {
                Children = [new PrimaryButton(b_guessSong ? "common_btn_next" : "common_btn_start", b_guessSong ? "next" : "play") { Name = "btn_next", Anchor = Anchor.Right, Width = 480, Height = 112, Tapped = Next }],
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
