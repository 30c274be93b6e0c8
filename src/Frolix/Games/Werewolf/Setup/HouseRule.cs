using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>Something that the host allows or not.</summary>
/// <param name="Name">The name of its texts and pictures.</param>
/// <param name="IsOn">Whether it is allowed.</param>
/// <param name="HasSub">Whether a second sentence says more.</param>
/// <param name="Concerns">Whether it matters with the roles that were chosen.</param>
sealed record HouseRule(
    string Name,
    Func<Wolf.Settings, bool> IsOn, Action<Wolf.Settings, bool> Set,
    bool HasSub,
    Func<Wolf.Settings, bool> Concerns)
{
    public static readonly HouseRule OneTable = new("wolf_oneTable", s => !s.b_wolfRemote, (s, on) => s.b_wolfRemote = !on, true, _ => true);

    public static readonly HouseRule[] Wolves =
    [
        new("wolf_canSuicide", s => s.b_wolfSuicide, (s, on) => s.b_wolfSuicide = on, true, _ => true),
        new("wolf_canSameNight", s => !s.b_preventSameNightKill, (s, on) => s.b_preventSameNightKill = !on, false, _ => true),
        new("gar_seeWolf", s => !s.b_hideGargoyleSeeWolf, (s, on) => s.b_hideGargoyleSeeWolf = !on, false, s => s.selected_wolfs.Contains(Wolf.JobID.gargoyle)),
    ];

    public static readonly HouseRule[] Good =
    [
        new("witch_canOnlyFirstNight", s => s.b_allowWitchSelfSafeAfter1st, (s, on) => s.b_allowWitchSelfSafeAfter1st = on, true, HasWitch),
        new("guard_canSameNight", s => s.b_guardianCanSameNight, (s, on) => s.b_guardianCanSameNight = on, false, HasGuardian),
        new("guard_witch_canSamePotionSameGuardKill", s => !s.b_preventSameGuardSamePotionKill, (s, on) => s.b_preventSameGuardSamePotionKill = !on, true,
            s => HasWitch(s) && HasGuardian(s)),
    ];

    static bool HasWitch(Wolf.Settings s) => s.selected_gods.Contains(Wolf.JobID.witch);

    static bool HasGuardian(Wolf.Settings s) => s.selected_gods.Contains(Wolf.JobID.guardian);
}

/// <summary>A house rule with a picture of what it means now, and for the host a switch.</summary>
sealed class HouseRuleRow : Widget
{
    const float PictureWidth = 270, ToggleRoom = 140;

    readonly HouseRule rule;
    readonly SettingImage picture;
    readonly Label text = new()
    {
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink,
        Align = TextAlign.Left, Lines = 3, LineHeight = 1.3f,
    };
    readonly Label sub = new()
    {
        FontSize = Theme.Small, Colour = Theme.Ink2,
        Align = TextAlign.Left, Lines = 2, LineHeight = 1.3f,
    };
    readonly Toggle toggle = new();

    public HouseRuleRow(HouseRule rule, Action<bool> changed)
    {
        this.rule = rule;
        Name = rule.Name;
        toggle.Changed = changed;
        toggle.Name = "toggle_" + rule.Name;
        Add(picture = new SettingImage(rule.Name, s => rule.IsOn(s) ? "on" : "off"));
        Add(new Column { Name = "texts", Align = 0, Gap = Theme.Gap1, Children = [text, sub] });
        text.Anchor = Anchor.FillMiddle;
        sub.Anchor = Anchor.FillMiddle;
        Add(toggle);
    }

    protected override bool IsDrawn => false;

    public void Show(Wolf.Settings settings, bool mayChoose)
    {
        Active = rule.Concerns(settings);
        var on = rule.IsOn(settings);
        toggle.On = on;
        toggle.Active = mayChoose;

        // Beside a switch stands what it allows, otherwise what was decided.
        var state = on || mayChoose ? "on" : "off";
        text.Key = $"wolf_setting_{rule.Name}_{state}";
        sub.Active = rule.HasSub;
        if (rule.HasSub)
        {
            // Where people sit is no permission: what follows from it holds either way.
            var subState = rule == HouseRule.OneTable && !on ? "off" : state;
            sub.Key = $"wolf_setting_{rule.Name}_sub_{subState}";
        }
        picture.Show(settings);
    }

    protected override void ArrangeChildren()
    {
        var height = Math.Min(Size.Y, PictureWidth / 1.5f);
        PlaceChild(picture, new Vector2((PictureWidth - Size.X) / 2, 0), new Vector2(PictureWidth, height));
        var right = toggle.Active ? ToggleRoom : 0;
        var room = Size.X - PictureWidth - Theme.PanelGap - right;
        PlaceChild((Widget)text.Parent!, new Vector2((Size.X - room) / 2 - right, 0), new Vector2(room, Size.Y));
        PlaceChild(toggle, new Vector2(Size.X / 2 - toggle.Width / 2, 0), new Vector2(toggle.Width, toggle.Height));
    }
}
