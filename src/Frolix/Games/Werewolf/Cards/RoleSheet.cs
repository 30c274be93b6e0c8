using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>A large role card, with a description of the role and some buttons beside it.</summary>
sealed class RoleSheet : Panel
{
    readonly Chip sideChip = new(ChipKind.Veil, fontSize: Theme.Lead);
    readonly Label lbl_desc = new()
    {
        Anchor = Anchor.FillMiddle,
        FontSize = Theme.H2 - 4, Heavy = true,
        Align = TextAlign.Left, MaxLines = 0, LineHeight = 1.4f,
    };
    readonly Column go_text;
    readonly Row go_buttons;

    public RoleSheet(params IReadOnlyList<Widget> buttons)
    {
        Add(Card);
        // The buttons keep their place, even if the text is long.
        Add(new Panel
        {
            Anchor = Anchor.Centre, X = 470, Width = 980, Height = 840,
            Children =
            [
                go_text = new Column
                {
                    Anchor = Anchor.FillBottom, Y = 388, Align = 0, Gap = Theme.Gap4,
                    Children = [sideChip, lbl_desc],
                },
                go_buttons = new Row
                {
                    Anchor = Anchor.BottomLeft, Y = 216, Gap = Theme.Gap4,
                    Children = buttons,
                },
            ],
        });
        Add(Waypoint);
    }

    public CardAnimation Card { get; } = new() { X = -440, Width = 580, Height = 940 };

    /// <summary>A card from the table flies past this point before it reaches its place.</summary>
    public Widget Waypoint { get; } = new() { X = 160, Y = 60, Width = 0, Height = 0 };

    /// <summary>Shows the description and the buttons after a delay, so that the player sees the card first.</summary>
    public void ShowRoleAndButtons(Wolf.JobID job, float delay)
    {
        ShowRole(job, delay);
        FadeIn(go_buttons, delay);
    }

    /// <summary>Shows the role's side and description.</summary>
    public void ShowRole(Wolf.JobID job, float delay)
    {
        sideChip.Active = true;
        sideChip.Key = Wolf.Helper.IsWolf(job) ? "wolf_camp_wolf" : "wolf_camp_peasant";
        ShowText($"wolf_job_desc_{job}", delay);
    }

    /// <summary>Hides everything that reveals the role, for a card that is face down.</summary>
    public void HideRole()
    {
        sideChip.Active = false;
        ShowText("Wolf_Choose_Card_hidden", 0);
    }

    void ShowText(string key, float delay)
    {
        lbl_desc.Key = key;
        FadeIn(go_text, delay);
    }

    static void FadeIn(Widget widget, float delay)
    {
        widget.Alpha = 0;
        Tween.Fade(widget, 0, 1, Motion.Move, delay).Play();
    }
}
