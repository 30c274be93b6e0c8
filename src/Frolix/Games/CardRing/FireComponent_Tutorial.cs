using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.CardRing;

/// <summary>The tutorial of the card ring.</summary>
public sealed class FireComponent_Tutorial : GenericMenuViewComponent
{
    protected override Widget Layout()
    {
        var hue = Theme.Game("cheers");
        var cards = new Row
        {
            Anchor = Anchor.Fill, Gap = Theme.PanelGap,
            Children =
            [
                .. Enumerable.Range(1, 3).Select(i =>
                    new GuideCard($"guide/cheers-{i}", $"Fire_Tutorial_{i}_title", $"Fire_Tutorial_{i}", 300, hue)),
            ],
        };

        return new StagePanel(hue)
        {
            Top = new TopBar("Fire_Title_title")
            {
                BackButton = { Type = nameof(UIBtn.Back), Active = true },
                Subtitle = { Key = "common_btn_rules" },
            },
            Counter = new Counter
            {
                Children =
                [
                    new Label("Fire_Tutorial_note")
                    {
                        Anchor = Anchor.Left, Width = 1500,
                        FontSize = Theme.Body, Align = TextAlign.Left, MaxLines = 2,
                    },
                    new PrimaryButton("Fire_Tutorial_btn_start", "next")
                    {
                        Name = "btn_start",
                        Anchor = Anchor.Right, Width = 480, Height = 112,
                        Tapped = () => user.menu.FireTutorial_Start(),
                    },
                ],
            },
            Content = [cards],
            Tweens = { ["open"] = [Tween.Stagger(cards)] },
        };
    }
}
