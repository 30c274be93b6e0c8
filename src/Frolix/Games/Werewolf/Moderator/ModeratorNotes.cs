using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Notes for a moderator who walks around: the roles to call at night, and if there is enough space,
/// the steps of a day.
/// </summary>
sealed class ModeratorNotes : Widget
{
    /// <summary>The size of a role's picture. With few roles, the pictures are larger.</summary>
    const float LargePictureSize = 124, SmallPictureSize = 80;

    readonly Column night = new() { Anchor = Anchor.FillMiddle, Gap = Theme.Gap1 };
    readonly Label[] texts = [CreateText(3), CreateText(4)];
    readonly PaperPanel[] notes;

    /// <summary>
    /// The available size and the text for which the font and the pictures were fitted.
    /// The text changes with the language.
    /// </summary>
    (Vector2 AvailableSize, string Text) fittedFor;

    public ModeratorNotes()
    {
        Anchor = Anchor.Fill;
        notes =
        [
            CreateNote("Wolf_MC_guide_2_title", night, Theme.Gap2),
            .. texts.Select(text => CreateNote($"{text.Key}_title", text, Theme.Gap1)),
        ];
        foreach (var note in notes)
            Add(note);
    }

    public void Show(Wolf.Settings settings)
    {
        night.Clear();
        fittedFor = default;
        foreach (var role in Roles.NightRoles.Where(IsCalled))
        {
            night.Add(new Row
            {
                Anchor = Anchor.FillMiddle, Gap = Theme.Gap3, Justify = 0,
                Children =
                [
                    new Sprite("marker/" + RolePictures.NameOf(role.Job)),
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

    static Label CreateText(int step) => new($"Wolf_MC_guide_{step}")
    {
        Anchor = Anchor.FillMiddle,
        Colour = Theme.Ink, Align = TextAlign.Left,
        MaxLines = 0, LineHeight = 1.35f,
    };

    static PaperPanel CreateNote(string title, Widget content, float gap) => new()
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

    /// <summary>Chooses the largest sizes with which as many notes as possible fit.</summary>
    void ChooseSizes()
    {
        fittedFor = (Size, texts[0].Text);
        var maxPictureSize = night.Children.Count < 7 ? LargePictureSize : SmallPictureSize;
        (float FontSize, float PictureSize)[] sizes =
        [
            (Theme.Body, maxPictureSize),
            (Theme.Small, maxPictureSize),
            (Theme.Small, SmallPictureSize),
        ];
        var best = sizes.MaxBy(size => ApplySizes(size.FontSize, size.PictureSize));
        ApplySizes(best.FontSize, best.PictureSize);
    }

    /// <returns>How many notes fit with these sizes.</returns>
    int ApplySizes(float fontSize, float pictureSize)
    {
        foreach (var text in texts)
            text.FontSize = fontSize;
        foreach (var picture in night.Tree().OfType<Sprite>())
            picture.Width = picture.Height = pictureSize;

        var remainingHeight = Size.Y + Theme.PanelGap;
        var fittingNotes = 0;
        foreach (var note in notes)
        {
            remainingHeight -= MeasureChild(note, Size.X).Y + Theme.PanelGap;
            if (remainingHeight >= 0)
                fittingNotes++;
        }
        return fittingNotes;
    }

    protected override void ArrangeChildren()
    {
        if (fittedFor != (Size, texts[0].Text))
            ChooseSizes();

        var top = Size.Y / 2;
        foreach (var note in notes)
        {
            var height = MeasureChild(note, Size.X).Y;
            PlaceChild(note, new Vector2(0, top - height / 2), new Vector2(Size.X, height));
            top -= height + Theme.PanelGap;
            note.Visible = top + Theme.PanelGap >= -Size.Y / 2 || note == notes[0];
        }
    }
}
