using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>What a moderator who stands reads at a glance: whom to call at night, and below it, as far as there is room, how the day goes.</summary>
sealed class ModeratorNotes : Widget
{
    readonly NightOrder night = new();
    readonly Label[] texts = [Text(3), Text(4)];
    readonly PaperPanel[] notes;

    public ModeratorNotes()
    {
        Anchor = Anchor.Fill;
        notes = [night, .. texts.Select(Note)];
        foreach (var note in notes)
            Add(note);
    }

    public void Show(Wolf.Settings settings)
    {
        night.Show(settings);
        foreach (var text in texts)
            text.FontSize = night.Called < 4 ? Theme.Body : Theme.Small;
    }

    static Label Text(int step) => new($"Wolf_MC_guide_{step}") { Anchor = Anchor.FillMiddle, Colour = Theme.Ink, Align = TextAlign.Left, Lines = 0, LineHeight = 1.35f };

    static PaperPanel Note(Label text) => new()
    {
        Anchor = Anchor.FillTop, Padding = new(32, 28),
        Children =
        [
            new Column
            {
                Anchor = Anchor.FillTop, Gap = Theme.Gap1,
                Children =
                [
                    new Label($"{text.Key}_title") { Anchor = Anchor.FillMiddle, FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left },
                    text,
                ],
            },
        ],
    };

    protected override bool IsDrawn => false;

    protected override void ArrangeChildren()
    {
        var at = Size.Y / 2;
        foreach (var note in notes)
        {
            var height = MeasureChild(note, Size.X).Y;
            PlaceChild(note, new Vector2(0, at - height / 2), new Vector2(Size.X, height));
            at -= height + Theme.PanelGap;
            note.Visible = at + Theme.PanelGap >= -Size.Y / 2 || note == notes[0];
        }
    }
}
