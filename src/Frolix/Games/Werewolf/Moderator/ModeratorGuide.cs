using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Werewolf;

/// <summary>A sheet with instructions for the moderator.</summary>
sealed class ModeratorGuide : Panel
{
    const int StepCount = 4;

    public ModeratorGuide()
    {
        Active = false;
        var sheet = new SheetPanel("Wolf_MC_btn_guide", 1960, 900)
        {
            Content =
            [
                new UIGrid
                {
                    Anchor = Anchor.Fill, Margin = new Edges(0, 100, 0, 0),
                    Columns = 2, CellSize = new(904, 330), Gap = 40, LineGap = 24,
                    Children = [.. Enumerable.Range(1, StepCount).Select(CreateStep)],
                },
            ],
        };
        sheet.CloseButton.Tapped = () => Active = false;
        Add(sheet);
    }

    static Panel CreateStep(int number) => new()
    {
        Children =
        [
            new Column
            {
                Anchor = Anchor.FillTop, Align = 0, Gap = Theme.Gap2,
                Children =
                [
                    new Label($"Wolf_MC_guide_{number}_title") { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink },
                    new Label($"Wolf_MC_guide_{number}")
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.Lead, Colour = Theme.Ink2, Align = TextAlign.Left,
                        MaxLines = 0, LineHeight = 1.35f,
                    },
                ],
            },
        ],
    };
}
