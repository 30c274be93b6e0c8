using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Roles of one kind to choose from: each special one once, and as many plain ones as there are players.</summary>
sealed class RoleGroup : PaperPanel
{
    const float Heading = 168, Gap = Theme.Gap3, SpecialWidth = 168, SpecialHeight = 183, MostPlain = 150;

    readonly Label lbl_count, lbl_desc;
    readonly Chip lbl_suggested = new(size: Theme.Small);
    readonly List<WolfJobIcon> special;
    readonly List<WolfJobIcon> plain = [];
    readonly Wolf.JobID plainJob;

    /// <param name="count">Key of the number of chosen ones.</param>
    /// <param name="says">Key of a sentence about them.</param>
    /// <param name="plainJob">The role that may be in the game several times; none without one.</param>
    public RoleGroup(string count, string says, IEnumerable<Wolf.JobID> jobs, Wolf.JobID plainJob)
    {
        this.plainJob = plainJob;
        Add(lbl_count = new Label(count) { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left });
        Add(lbl_suggested);
        Add(lbl_desc = new Label(says)
        {
            FontSize = Theme.Small, Colour = Theme.Ink2,
            Align = TextAlign.Left, Lines = 2, LineHeight = 1.25f,
        });

        special = [.. jobs.Select(job => new WolfJobIcon(job, hasName: true))];
        foreach (var icon in special)
            Add(icon);
    }

    /// <summary>Runs with the icon that was tapped.</summary>
    public required Action<WolfJobIcon> Picked { get; init; }

    public IEnumerable<WolfJobIcon> Icons => [.. special, .. plain];

    /// <param name="chosen">The special roles in the game.</param>
    /// <param name="offered">So many plain ones are offered, and more when more are chosen: some players may be away for a moment.</param>
    public void Show(IReadOnlyList<Wolf.JobID> chosen, int plainCount, int offered, int suggested, bool mayChoose)
    {
        Offer(Math.Max(offered, plainCount));
        foreach (var icon in special)
            icon.SetSelected(chosen.Contains(icon.jobID));
        for (var i = 0; i < plain.Count; i++)
            plain[i].SetSelected(i < plainCount);
        foreach (var icon in Icons)
            icon.SetCallback(mayChoose ? () => Picked(icon) : null);

        lbl_count.Arguments = [special.Count(i => i.selected) + plain.Count(i => i.selected)];
        lbl_suggested.Key = "wolf_setting_recommend";
        lbl_suggested.Arguments = [suggested];
        Relayout();
    }

    void Offer(int count)
    {
        while (plain.Count > count)
        {
            plain[^1].Destroy();
            plain.RemoveAt(plain.Count - 1);
        }
        while (plain.Count < count)
        {
            plain.Add(new WolfJobIcon(plainJob, hasName: false));
            Add(plain[^1]);
        }
    }

    protected override void ArrangeChildren()
    {
        var area = Size - 2 * Padding;
        var left = -area.X / 2;
        var top = area.Y / 2;
        var chip = lbl_suggested.Measure();
        PlaceChild(lbl_suggested, new Vector2(-left - chip.X / 2, top - 32), chip);
        PlaceChild(lbl_count, new Vector2(-chip.X / 2 - 8, top - 32), new Vector2(area.X - chip.X - 16, 64));
        // One line stands where the first of two does.
        var desc = TextLayout.Fit(lbl_desc.Text, lbl_desc.FontSize, heavy: false, area.X, 2).Lines.Count * 35;
        PlaceChild(lbl_desc, new Vector2(0, top - 71 - desc / 2), new Vector2(area.X, desc + 6));

        top -= Heading;
        if (special.Count > 0)
        {
            var columns = (int)((area.X + Gap) / (SpecialWidth + Gap));
            // Alone they share all the room.
            var lines = (special.Count + columns - 1) / columns;
            var height = plain.Count > 0 ? SpecialHeight : Math.Min(260, (area.Y - Heading + Gap) / lines - Gap);
            Lay(special, columns, new Vector2((area.X + Gap) / columns - Gap, height), top);
            top -= lines * (height + Gap) + Gap;
        }

        if (plain.Count > 0)
        {
            var room = top + area.Y / 2;
            var across = (int)((area.X + Gap) / (MostPlain + Gap));
            while (Side(across) < Math.Min(MostPlain, Side(across + 1)))
                across++;
            var size = Math.Min(MostPlain, Side(across));
            Lay(plain, across, new Vector2(size), top);

            float Side(int columns) => Math.Min((area.X + Gap) / columns, (room + Gap) / ((plain.Count + columns - 1) / columns)) - Gap;
        }

        void Lay(List<WolfJobIcon> icons, int columns, Vector2 cell, float from)
        {
            for (var i = 0; i < icons.Count; i++)
            {
                PlaceChild(
                    icons[i],
                    new Vector2(left + i % columns * (cell.X + Gap) + cell.X / 2, from - i / columns * (cell.Y + Gap) - cell.Y / 2),
                    cell);
            }
        }
    }
}
