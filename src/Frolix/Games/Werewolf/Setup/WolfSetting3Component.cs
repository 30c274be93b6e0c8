using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The second page of the settings, with the house rules.
/// Only the full game has it. Rules about roles that aren't chosen are hidden.
/// </summary>
sealed class WolfSetting3Component() : WolfSettingPage(Wolf.StateID.setting3)
{
    const float TableHeight = 140;

    RulePanel go_wolf = null!, go_good = null!;
    HouseRuleRow row_table = null!;

    protected override string TitleKey => "Wolf_Setting3_title";

    protected override IReadOnlyList<Widget> CreateContent() =>
    [
        new PaperPanel
        {
            Anchor = Anchor.FillTop, Height = TableHeight, Padding = new(36, 12),
            Children =
            [
                row_table = new HouseRuleRow(HouseRule.OneTable, on => ChangeSettings(s => HouseRule.OneTable.Set(s, on)))
                {
                    Anchor = Anchor.Fill,
                },
            ],
        },
        new Row
        {
            Anchor = Anchor.Fill, Margin = new Edges(0, TableHeight + Theme.PanelGap, 0, 0), Gap = Theme.PanelGap,
            Children =
            [
                go_wolf = new RulePanel("Wolf_Setting3_wolf", HouseRule.WolfSideRules),
                go_good = new RulePanel("Wolf_Setting3_good", HouseRule.GoodSideRules),
            ],
        },
    ];

    protected override void ShowSettings()
    {
        base.ShowSettings();
        row_table.Show(room.settings, room.isHost);
        go_wolf.Show(room.settings, room.isHost);
        go_good.Show(room.settings, room.isHost);
        btn_start.Key = "wolf_next";
        btn_start.Icon = "next";
    }

    protected override void StartGame()
    {
        if (room.isHost)
            room.ToSettings2();
    }

    protected override void Back()
    {
        if (room.isHost)
            room.ToSettings();
        else
            base.Back();
    }

    /// <summary>The house rules of one side, all with the same height.</summary>
    sealed class RulePanel : PaperPanel
    {
        const float HeadingHeight = 84, MaxRowHeight = 250;

        readonly List<HouseRuleRow> rows = [];

        public RulePanel(string key, HouseRule[] rules)
        {
            Anchor = Anchor.FillCentre;
            Grow = 1;
            Add(new Label(key)
            {
                Anchor = Anchor.FillTop,
                FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
            });
            foreach (var rule in rules)
            {
                rows.Add(new HouseRuleRow(rule, on => ChangeSettings(s => rule.Set(s, on))));
                Add(rows[^1]);
            }
        }

        public void Show(Wolf.Settings settings, bool canChoose)
        {
            foreach (var row in rows)
                row.Show(settings, canChoose);
            Active = rows.Exists(row => row.Active);
            Relayout();
        }

        protected override void ArrangeChildren()
        {
            base.ArrangeChildren();
            var area = Size - 2 * Padding;
            var shown = rows.FindAll(row => row.Active);
            var height = Math.Min(MaxRowHeight, (area.Y - HeadingHeight) / Math.Max(1, shown.Count));
            for (var i = 0; i < shown.Count; i++)
                PlaceChild(shown[i], new(0, area.Y / 2 - HeadingHeight - (i + .5f) * height), new(area.X, height - Theme.Gap4));
        }
    }
}
