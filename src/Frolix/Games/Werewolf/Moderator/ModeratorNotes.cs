using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// What a moderator who stands reads at a glance: whom to call at night,
/// and below it, as far as there is room, how the day goes.
/// </summary>
sealed class ModeratorNotes : Widget
{
    /// <summary>How large a role is shown: few are larger.</summary>
    const float LargeFace = 124, SmallFace = 80;

    readonly Column night = new() { Anchor = Anchor.FillMiddle, Gap = Theme.Gap1 };
    readonly Label[] texts = [Text(3), Text(4)];
    readonly PaperPanel[] notes;

    /// <summary>What the sizes were chosen for: the room there is, and the language.</summary>
    (Vector2 Room, string Text) fitted;

    public ModeratorNotes()
    {
        Anchor = Anchor.Fill;
        notes =
        [
            Note("Wolf_MC_guide_2_title", night, Theme.Gap2),
            .. texts.Select(text => Note($"{text.Key}_title", text, Theme.Gap1)),
        ];
        foreach (var note in notes)
            Add(note);
    }

    public void Show(Wolf.Settings settings)
    {
        night.Clear();
        fitted = default;
        foreach (var role in Roles.AtNight.Where(IsCalled))
        {
            night.Add(new Row
            {
                Anchor = Anchor.FillMiddle, Gap = Theme.Gap3, Justify = 0,
                Children =
                [
                    new Sprite("marker/" + RolePictures.Face(role.Job)),
                    new Label($"wolf_job_{role.Job}")
                    {
                        Grow = 1,
                        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
                    },
                ],
            });
        }

        bool IsCalled(Role role) =>
            role.IsIn(settings)
            || role.Job == Wolf.JobID.wolf && settings.selected_wolfs.Any(Wolf.Helper.CanVoteWolf);
    }

    static Label Text(int step) => new($"Wolf_MC_guide_{step}")
    {
        Anchor = Anchor.FillMiddle,
        Colour = Theme.Ink, Align = TextAlign.Left,
        Lines = 0, LineHeight = 1.35f,
    };

    static PaperPanel Note(string title, Widget content, float gap) => new()
    {
        Anchor = Anchor.FillTop, Padding = new(32, 28),
        Children =
        [
            new Column
            {
                Anchor = Anchor.FillTop, Gap = gap,
                Children =
                [
                    new Label(title)
                    {
                        Anchor = Anchor.FillMiddle,
                        FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
                    },
                    content,
                ],
            },
        ],
    };

    protected override bool IsDrawn => false;

    /// <summary>Makes all as large as they can be without pushing a note off the table.</summary>
    void Fit()
    {
        fitted = (Size, texts[0].Text);
        var largest = night.Children.Count < 7 ? LargeFace : SmallFace;
        (float Letters, float Face)[] sizes = [(Theme.Body, largest), (Theme.Small, largest), (Theme.Small, SmallFace)];
        var best = sizes.MaxBy(size => Write(size.Letters, size.Face));
        Write(best.Letters, best.Face);
    }

    /// <returns>For how many notes there is room in these sizes.</returns>
    int Write(float letters, float face)
    {
        foreach (var text in texts)
            text.FontSize = letters;
        foreach (var picture in night.Tree().OfType<Sprite>())
            picture.Width = picture.Height = face;

        var room = Size.Y + Theme.PanelGap;
        var fitting = 0;
        foreach (var note in notes)
        {
            room -= MeasureChild(note, Size.X).Y + Theme.PanelGap;
            if (room >= 0)
                fitting++;
        }
        return fitting;
    }

    protected override void ArrangeChildren()
    {
        if (fitted != (Size, texts[0].Text))
            Fit();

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
