using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>A rule that the host can switch on or off.</summary>
/// <param name="Name">The name of the rule's texts and pictures.</param>
/// <param name="IsOn">Whether the settings allow what the rule describes.</param>
/// <param name="HasSubtext">Whether a second sentence explains the rule.</param>
/// <param name="IsRelevant">Whether the rule matters for the chosen roles.</param>
sealed record HouseRule(
    string Name,
    Func<Wolf.Settings, bool> IsOn, Action<Wolf.Settings, bool> Set,
    bool HasSubtext,
    Func<Wolf.Settings, bool> IsRelevant)
{
    public static readonly HouseRule OneTable = new(
        "wolf_oneTable", s => !s.b_wolfRemote, (s, on) => s.b_wolfRemote = !on, HasSubtext: true, IsRelevant: _ => true);

    public static readonly HouseRule[] WolfSideRules =
    [
        new("wolf_canSuicide", s => s.b_wolfSuicide, (s, on) => s.b_wolfSuicide = on, HasSubtext: true,
            IsRelevant: _ => true),
        new("wolf_canSameNight", s => !s.b_preventSameNightKill, (s, on) => s.b_preventSameNightKill = !on, HasSubtext: false,
            IsRelevant: _ => true),
        new("gar_seeWolf", s => !s.b_hideGargoyleSeeWolf, (s, on) => s.b_hideGargoyleSeeWolf = !on, HasSubtext: false,
            IsRelevant: s => s.selected_wolfs.Contains(Wolf.JobID.gargoyle)),
    ];

    public static readonly HouseRule[] GoodSideRules =
    [
        new("witch_canOnlyFirstNight", s => s.b_allowWitchSelfSafeAfter1st, (s, on) => s.b_allowWitchSelfSafeAfter1st = on, HasSubtext: true,
            IsRelevant: HasWitch),
        new("guard_canSameNight", s => s.b_guardianCanSameNight, (s, on) => s.b_guardianCanSameNight = on, HasSubtext: false,
            IsRelevant: HasGuardian),
        new("guard_witch_canSamePotionSameGuardKill",
            s => !s.b_preventSameGuardSamePotionKill, (s, on) => s.b_preventSameGuardSamePotionKill = !on, HasSubtext: true,
            IsRelevant: s => HasWitch(s) && HasGuardian(s)),
    ];

    static bool HasWitch(Wolf.Settings s) => s.selected_gods.Contains(Wolf.JobID.witch);

    static bool HasGuardian(Wolf.Settings s) => s.selected_gods.Contains(Wolf.JobID.guardian);
}

/// <summary>A house rule with a picture of its current setting. The host also has a switch.</summary>
sealed class HouseRuleRow : Widget
{
    const float PictureWidth = 270, ToggleWidth = 140;

    readonly HouseRule rule;
    readonly SettingImage picture;
    readonly Label text = new()
    {
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink,
        Align = TextAlign.Left, MaxLines = 3, LineHeight = 1.3f,
    };
    readonly Label subtext = new()
    {
        FontSize = Theme.Small, Colour = Theme.Ink2,
        Align = TextAlign.Left, MaxLines = 2, LineHeight = 1.3f,
    };
    readonly Toggle toggle = new();

    public HouseRuleRow(HouseRule rule, Action<bool> onChanged)
    {
        this.rule = rule;
        Name = rule.Name;
        toggle.Changed = onChanged;
        toggle.Name = "toggle_" + rule.Name;
        Tapped = toggle.Press;
        Add(picture = new SettingImage(rule.Name, s => rule.IsOn(s) ? "on" : "off"));
        Add(new Column { Name = "texts", Align = 0, Gap = Theme.Gap1, Children = [text, subtext] });
        text.Anchor = Anchor.FillMiddle;
        subtext.Anchor = Anchor.FillMiddle;
        Add(toggle);
    }

    protected override bool IsDrawn => false;

    public void Show(Wolf.Settings settings, bool canChoose)
    {
        Active = rule.IsRelevant(settings);
        var on = rule.IsOn(settings);
        toggle.IsOn = on;
        toggle.Active = Touchable = canChoose;

        // Beside a switch, the text describes what the switch allows. Without a switch, it describes the host's decision.
        var describesOn = on || canChoose;
        text.Key = $"wolf_setting_{rule.Name}_{(describesOn ? "on" : "off")}";
        subtext.Active = rule.HasSubtext;
        if (rule.HasSubtext)
        {
            // The seating isn't a permission, so its second sentence always describes the current setting.
            var subtextDescribesOn = rule == HouseRule.OneTable ? on : describesOn;
            subtext.Key = $"wolf_setting_{rule.Name}_sub_{(subtextDescribesOn ? "on" : "off")}";
        }
        picture.Show(settings);
    }

    protected override void ArrangeChildren()
    {
        var height = Math.Min(Size.Y, PictureWidth / 1.5f);
        PlaceChild(picture, new Vector2((PictureWidth - Size.X) / 2, 0), new Vector2(PictureWidth, height));
        var toggleWidth = toggle.Active ? ToggleWidth : 0;
        var textWidth = Size.X - PictureWidth - Theme.PanelGap - toggleWidth;
        PlaceChild((Widget)text.Parent!, new Vector2((Size.X - textWidth) / 2 - toggleWidth, 0), new Vector2(textWidth, Size.Y));
        PlaceChild(toggle, new Vector2(Size.X / 2 - toggle.Width / 2, 0), new Vector2(toggle.Width, toggle.Height));
    }
}
