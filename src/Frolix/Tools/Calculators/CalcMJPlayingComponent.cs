using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>
/// The main screen of a mahjong game: the four players with their totals. To enter a hand, its winner is tapped.
/// </summary>
public sealed class CalcMJPlayingComponent : GenericMenuViewComponent
{
    readonly ScoreCard[] items =
    [
        .. Enumerable.Range(0, CalcData_MJ_Entry.Seats)
            .Select(seat => new ScoreCard(seat) { Touchable = true, Name = $"seat_{seat + 1}" }),
    ];
    readonly Label hint = new("Calc_MJ_Playing_hint") { Anchor = Anchor.Top, FontSize = Theme.H3, Heavy = true };
    TopBar lbl_name = null!;
    CalcData_MJ_Entry entry = new();

    protected override Widget Layout() => new StagePanel(Theme.Game("score"))
    {
        Glow = new(0, 640),
        Top = lbl_name = new TopBar
        {
            BackButton = { Type = nameof(UIBtn.Back), Active = true },
            Right = TableTools.Buttons(),
        },
        Counter = new Counter
        {
            Children =
            [
                new Row
                {
                    Anchor = Anchor.Left, Gap = Theme.Gap4,
                    Children =
                    [
                        new PaperButton("common_btn_settings", "settings")
                        {
                            Name = "btn_setting",
                            Tapped = () => user.menu.CalcMJPlaying_Settings(entry.id!),
                        },
                        new PaperButton("Calc_MJ_Playing_btn_history", "list")
                        {
                            Tapped = () => user.menu.CalcMJPlaying_List(entry.id!),
                        },
                        new PaperButton("common_btn_share", "share")
                        {
                            Tapped = Share,
                        },
                    ],
                },
                new PaperButton("Calc_MJ_Playing_btn_divide", "scores")
                {
                    Name = "btn_divide",
                    Anchor = Anchor.Right, Width = 430, Height = 112,
                    Tapped = () => user.menu.Calc_Divide_MJ(entry.id!),
                },
            ],
        },
        Content =
        [
            hint,
            new Row { Anchor = Anchor.Fill, Margin = new(0, 92, 0, 0), Gap = Theme.TileGap, Children = items },
        ],
    };

    void Share()
    {
        hint.Visible = false;
        SheetPicture.Share((Widget)Object);
        hint.Visible = true;
    }

    /// <summary>Loads the sheet again.</summary>
    public void Init(string id)
    {
        if (user.data.GetCalcMJEntry(id) is not { IsUsable: true } read)
            return;
        entry = read;
        lbl_name.Text = entry.name ?? "";

        var totals = entry.GetPoints();
        for (var i = 0; i < items.Length; i++)
        {
            var seat = i;
            items[i].Init(entry.playerNames[i], totals[i], leads: totals[i] > 0 && totals[i] == totals.Max());
            items[i].Tapped = () => user.menu.CalcMJPlaying_Eat(seat, entry);
        }
    }
}
