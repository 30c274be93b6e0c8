using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The score sheet of a Big Two game: a row for each round, and the totals.</summary>
public sealed class CalcBig2ListComponent : GenericMenuViewComponent
{
    readonly Panel header = new() { Anchor = Anchor.FillTop, Height = 100 };
    readonly Panel totals = new() { Anchor = Anchor.FillBottom, Height = 168 };
    readonly Column grid_rounds = new() { Anchor = Anchor.FillTop };
    TopBar top = null!;
    ScrollView panel_rounds = null!;
    DialogPanel go_remove = null!;
    Label go_none = null!;
    PaperButton btn_show = null!;
    CalcData_Big2_Entry entry = new();
    int roundToRemove;

    /// <summary>Whether rows show points instead of the remaining cards.</summary>
    bool showPoints;

    bool b_showLast;

    protected override Widget Layout()
    {
        go_remove = DialogPanel.CreateConfirmation(
            "Calc_Big2_List_confirm", "common_btn_delete",
            () => RemoveRound(roundToRemove), isHarmful: true);
        return new StagePanel(Theme.Game("score"))
        {
            Top = top = new TopBar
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
                                Tapped = () => user.menu.CalcBig2List_Settings(entry.id!),
                            },
                            btn_show = new PaperButton("Calc_Big2_List_btn_show", "repeat")
                            {
                                Tapped = () => ShowPoints(!showPoints),
                            },
                            new PaperButton("Calc_Big2_List_btn_result", "crown")
                            {
                                Tapped = () => user.menu.CalcBig2List_Result(entry),
                            },
                        ],
                    },
                    new PrimaryButton("Calc_Big2_List_btn_add", "plus")
                    {
                        Anchor = Anchor.Right, Width = 430, Height = 112,
                        Tapped = () => user.menu.CalcBig2List_Add(entry),
                    },
                ],
            },
            Content =
            [
                new PaperPanel
                {
                    Anchor = Anchor.Fill, Padding = new(Theme.Gap4, 18),
                    Children =
                    [
                        header,
                        panel_rounds = new ScrollView
                        {
                            Margin = new(0, 108, 0, 180), CornerRadius = Theme.Gap3,
                            Children = [grid_rounds],
                        },
                        go_none = new Label("Calc_MJ_List_none") { FontSize = Theme.Lead, Colour = Theme.Ink2, Y = 36 },
                        totals,
                    ],
                },
            ],
            Children = [go_remove],
        };
    }

    /// <summary>Loads the sheet again.</summary>
    public void Init(string id, bool resetScroll)
    {
        if (user.data.GetCalcBig2Entry(id) is not { IsUsable: true } read)
            return;
        entry = read;
        go_remove.Active = false;

        top.Text = entry.name ?? "";
        header.Clear();
        header.Add(SheetRow.CreateHeader(entry.playerNames));
        UpdatePC();

        if (resetScroll)
            showPoints = false;
        ShowPoints(showPoints);
        if (resetScroll)
            JUtils.ResetScroll(panel_rounds);
    }

    void ShowPoints(bool b)
    {
        showPoints = b;
        grid_rounds.Clear();
        for (var i = 0; i < entry.rounds.Count; i++)
            grid_rounds.Add(CreateRow(i));
        go_none.Active = entry.rounds.Count == 0;
        btn_show.Enabled = entry.rounds.Count > 0;
    }

    SheetRow CreateRow(int i)
    {
        var round = entry.rounds[i];
        var points = entry.GetPoints(round);
        return new SheetRow(
            84, SheetRow.CreateText($"{i + 1}", Theme.Ink2),
            Enumerable.Range(0, entry.players).Select(seat =>
                showPoints ? CreatePointsLabel(points[seat]) : CreateCardsCell(round.Cards[seat])),
            new IconButton("trash", ButtonKind.Soft, 56) { Name = $"btn_remove_{i + 1}", Tapped = () => Remove(i) })
        {
            IsStriped = i % 2 == 0,
        };
    }

    static Label CreatePointsLabel(decimal points) =>
        SheetRow.CreateText(Amounts.FormatSigned(points), SheetFaces.ColourOf(points));

    /// <summary>The multiplied number of cards. If there is a multiplier, also the calculation.</summary>
    Widget CreateCardsCell(int cards)
    {
        var (count, mul) = entry.GetMul(cards);
        var label = SheetRow.CreateText($"{count}", cards == 0 ? Theme.Jade : Theme.Ink);
        if (mul == 1)
            return label;
        return new Row
        {
            Gap = 12,
            Children = [label, new Label { Text = $"({cards} × {mul})", FontSize = Theme.Small, Colour = Theme.Ink2 }],
        };
    }

    /// <summary>Shows the total points below the rounds, and the money if there is any.</summary>
    void UpdatePC()
    {
        var points = entry.GetPoints().Take(entry.players).ToArray();
        var rows = new Column { Anchor = Anchor.FillMiddle, Y = -4 };
        rows.Add(new SheetRow(76, CreateCaption("Calc_Big2_List_points"), points.Select(p => CreatePointsLabel(p))));
        if (entry.ratio > 0)
        {
            rows.Add(new SheetRow(
                84, CreateCaption("Calc_Big2_List_cash"),
                points.Select(p => SheetRow.CreateText(Amounts.FormatSigned(entry.Cash(p)), SheetFaces.ColourOf(p), Theme.H2))));
        }

        totals.Clear();
        totals.Add(new Box { Anchor = Anchor.FillTop, Height = 3, Colour = Theme.Line });
        totals.Add(rows);

        static Label CreateCaption(string key) => new(key) { FontSize = Theme.Body, Colour = Theme.Ink2 };
    }

    /// <summary>Scrolls to the last round when the screen opens the next time.</summary>
    public void ShowLast() => b_showLast = true;

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        if (b_showLast && grid_rounds.Children.Count > 0)
            panel_rounds.Reveal((Widget)grid_rounds.Children[^1]);
        b_showLast = false;
    }

    void Remove(int i)
    {
        roundToRemove = i;
        go_remove.Arguments = [i + 1];
        go_remove.Active = true;
    }

    void RemoveRound(int i)
    {
        entry.rounds.RemoveAt(i);
        user.data.SaveCalcBig2Entry(entry);
        Init(entry.id!, false);
    }
}
