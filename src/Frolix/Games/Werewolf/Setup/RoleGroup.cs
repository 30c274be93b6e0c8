using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// Roles of one kind for the host to choose.
/// Special roles are offered once, and a plain role as often as there are players.
/// </summary>
sealed class RoleGroup : PaperPanel
{
    const float HeadingHeight = 168, Gap = Theme.Gap3, SpecialWidth = 168, SpecialHeight = 183, MaxPlainSize = 150;

    readonly Label lbl_count, lbl_desc;
    readonly Chip lbl_suggested = new(fontSize: Theme.Small);
    readonly List<WolfJobIcon> specialIcons;
    readonly List<WolfJobIcon> plainIcons = [];
    readonly Wolf.JobID plainJob;

    /// <param name="countKey">Key of the text with the number of chosen roles.</param>
    /// <param name="descriptionKey">Key of a sentence about these roles.</param>
    /// <param name="plainJob">The role that several players can have. None if the group has no such role.</param>
    public RoleGroup(string countKey, string descriptionKey, IEnumerable<Wolf.JobID> jobs, Wolf.JobID plainJob)
    {
        this.plainJob = plainJob;
        Add(lbl_count = new Label(countKey) { FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left });
        Add(lbl_suggested);
        Add(lbl_desc = new Label(descriptionKey)
        {
            FontSize = Theme.Small, Colour = Theme.Ink2,
            Align = TextAlign.Left, MaxLines = 2, LineHeight = 1.25f,
        });

        specialIcons = [.. jobs.Select(job => new WolfJobIcon(job, hasName: true))];
        foreach (var icon in specialIcons)
            Add(icon);
    }

    /// <summary>Called with the icon that was tapped.</summary>
    public required Action<WolfJobIcon> Picked { get; init; }

    public IEnumerable<WolfJobIcon> Icons => [.. specialIcons, .. plainIcons];

    /// <param name="chosen">The chosen special roles.</param>
    /// <param name="offeredCount">
    /// How many plain roles are offered.
    /// If more are chosen, these are offered too, because some players may be absent only for a moment.
    /// </param>
    public void Show(IReadOnlyList<Wolf.JobID> chosen, int plainCount, int offeredCount, int suggestedCount, bool canChoose)
    {
        SetPlainCount(Math.Max(offeredCount, plainCount));
        foreach (var icon in specialIcons)
            icon.SetSelected(chosen.Contains(icon.jobID));
        for (var i = 0; i < plainIcons.Count; i++)
            plainIcons[i].SetSelected(i < plainCount);
        foreach (var icon in Icons)
            icon.SetCallback(canChoose ? () => Picked(icon) : null);

        lbl_count.Arguments = [specialIcons.Count(i => i.selected) + plainIcons.Count(i => i.selected)];
        lbl_suggested.Key = "wolf_setting_recommend";
        lbl_suggested.Arguments = [suggestedCount];
        Relayout();
    }

    void SetPlainCount(int count)
    {
        while (plainIcons.Count > count)
        {
            plainIcons[^1].Destroy();
            plainIcons.RemoveAt(plainIcons.Count - 1);
        }
        while (plainIcons.Count < count)
        {
            plainIcons.Add(new WolfJobIcon(plainJob, hasName: false));
            Add(plainIcons[^1]);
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
        // A single line is at the height of the first of two lines.
        var descriptionHeight = TextLayout.Fit(lbl_desc.Text, lbl_desc.FontSize, heavy: false, area.X, 2).Lines.Count * 35;
        PlaceChild(lbl_desc, new Vector2(0, top - 71 - descriptionHeight / 2), new Vector2(area.X, descriptionHeight + 6));

        top -= HeadingHeight;
        if (specialIcons.Count > 0)
        {
            var columns = (int)((area.X + Gap) / (SpecialWidth + Gap));
            // Without plain roles, the special roles use the whole height.
            var rows = (specialIcons.Count + columns - 1) / columns;
            var height = plainIcons.Count > 0 ? SpecialHeight : Math.Min(260, (area.Y - HeadingHeight + Gap) / rows - Gap);
            PlaceIcons(specialIcons, columns, new Vector2((area.X + Gap) / columns - Gap, height), top);
            top -= rows * (height + Gap) + Gap;
        }

        if (plainIcons.Count > 0)
        {
            var remainingHeight = top + area.Y / 2;
            var columnCount = (int)((area.X + Gap) / (MaxPlainSize + Gap));
            while (IconSizeFor(columnCount) < Math.Min(MaxPlainSize, IconSizeFor(columnCount + 1)))
                columnCount++;
            var size = Math.Min(MaxPlainSize, IconSizeFor(columnCount));
            PlaceIcons(plainIcons, columnCount, new Vector2(size), top);

            float IconSizeFor(int columns) =>
                Math.Min((area.X + Gap) / columns, (remainingHeight + Gap) / ((plainIcons.Count + columns - 1) / columns)) - Gap;
        }

        void PlaceIcons(List<WolfJobIcon> icons, int columns, Vector2 cell, float from)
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
