using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Whom the moderator calls at night, one after the other: only roles that are in play.</summary>
sealed class NightOrder : PaperPanel
{
    readonly Column rows = new() { Anchor = Anchor.FillMiddle, Gap = Theme.Gap1 };

    public NightOrder()
    {
        Anchor = Anchor.FillTop;
        Padding = new(32, 28);
        Add(new Column
        {
            Anchor = Anchor.FillTop, Gap = Theme.Gap2,
            Children = [new Label("Wolf_MC_guide_2_title") { Anchor = Anchor.FillMiddle, FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left }, rows],
        });
    }

    /// <summary>How many are called.</summary>
    public int Called => rows.Children.Count;

    public void Show(Wolf.Settings settings)
    {
        rows.Clear();
        var called = Roles.AtNight.Where(role => role.IsIn(settings) || role.Job == Wolf.JobID.wolf && settings.selected_wolfs.Any(Wolf.Helper.CanVoteWolf)).ToArray();
        // The moderator stands: few are shown larger.
        var face = called.Length < 7 ? 124 : 80;
        foreach (var role in called)
            rows.Add(new Row
            {
                Anchor = Anchor.FillMiddle, Gap = Theme.Gap3, Justify = 0,
                Children =
                [
                    new Sprite("marker/" + RolePictures.Face(role.Job)) { Width = face, Height = face },
                    new Label($"wolf_job_{role.Job}") { Grow = 1, FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left },
                ],
            });
    }
}
