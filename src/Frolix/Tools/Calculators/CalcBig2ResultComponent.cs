using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The result of a Big Two game, and the rules by which it was counted.</summary>
public sealed class CalcBig2ResultComponent : GenericMenuViewComponent
{
    readonly ScoreCard[] items = [.. Enumerable.Range(0, CalcData_Big2_Entry.Seats).Select(seat => new ScoreCard(seat))];
    readonly Row settings = new() { Anchor = Anchor.Top, Gap = Theme.Gap3, Height = 72 };
    TopBar lbl_name = null!;
    string id = "";

    protected override Widget Layout() => new StagePanel(Theme.Game("score"))
    {
        Glow = new(0, 640),
        Top = lbl_name = new TopBar
        {
            BackButton = { Type = nameof(UIBtn.Back), Active = true },
            Subtitle = { Key = "Calc_Big2_Result_title" },
            Right = TableTools.Buttons(),
        },
        Counter = new Counter
        {
            Children =
            [
                new PaperButton("common_btn_share", "share")
                {
                    Anchor = Anchor.Left,
                    Tapped = () => SheetPicture.Share((Widget)Object),
                },
                new PrimaryButton("Calc_Big2_Result_btn_divide", "scores")
                {
                    Name = "btn_divide",
                    Anchor = Anchor.Right, Width = 430, Height = 112,
                    Tapped = () => user.menu.Calc_Divide_Big2(id),
                },
            ],
        },
        Content =
        [
            settings,
            new Row { Anchor = Anchor.Fill, Margin = new(0, 100, 0, 0), Gap = Theme.TileGap, Children = items },
        ],
    };

    public void Init(CalcData_Big2_Entry entry)
    {
        id = entry.id!;
        lbl_name.Text = entry.name ?? "";
        var hasMoney = entry.ratio > 0;
        var points = entry.GetPoints();
        var maxPoints = points.Take(entry.players).Max();
        for (var seat = 0; seat < items.Length; seat++)
        {
            items[seat].Active = seat < entry.players;
            if (seat < entry.players)
            {
                items[seat].Init(
                    entry.playerNames[seat],
                    hasMoney ? entry.Cash(points[seat]) : points[seat],
                    hasMoney ? $"({Amounts.FormatSigned(points[seat])})" : "",
                    leads: maxPoints > 0 && points[seat] == maxPoints);
            }
        }
        ShowSettings(entry);
    }

    void ShowSettings(CalcData_Big2_Entry entry)
    {
        settings.Clear();
        var mode = entry.mode == 0 ? "Calc_Big2_Setting_mode_place" : "Calc_Big2_Setting_mode_single";
        settings.Add(new Chip(ChipKind.Veil, mode, "players", Theme.Body));

        var multipliers = new Big2Multipliers();
        multipliers.Init(entry.mul_2x, entry.mul_3x, entry.mul_4x);
        for (var i = 0; i < 3; i++)
            if (multipliers.RangeOf(i) is var (from, to))
            {
                var cards = from == to ? $"{from}" : $"{from}–{to}";
                settings.Add(new Chip(ChipKind.Veil, fontSize: Theme.Body)
                {
                    Text = $"× {i + 2}:  {user.loc("Calc_Big2_Result_count", cards)}",
                });
            }

        if (entry.ratio > 0)
        {
            settings.Add(new Chip(ChipKind.Veil, fontSize: Theme.Body)
            {
                Text = $"{user.loc("Calc_Big2_Result_ratio")}  1 : {Amounts.Format(entry.ratio)}",
            });
        }
    }
}
