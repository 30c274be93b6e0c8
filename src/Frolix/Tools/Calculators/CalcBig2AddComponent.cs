using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>
/// The screen for the cards that each player has left at the end of a round. It needs one tap for each loser.
/// </summary>
public sealed class CalcBig2AddComponent : GenericMenuViewComponent
{
    readonly CalcBig2AddComponent_Item[] l_items =
        [.. Enumerable.Range(0, CalcData_Big2_Entry.Seats).Select(seat => new CalcBig2AddComponent_Item(seat))];
    TopBar lbl_round = null!;
    CalcData_Big2_Entry entry = new();

    protected override Widget Layout() => new StagePanel(Theme.Game("score"))
    {
        Top = lbl_round = new TopBar("Calc_Big2_Add_round")
        {
            BackButton = { Type = nameof(UIBtn.Back), Active = true },
            Subtitle = { Key = "Calc_Big2_Add_desc" },
        },
        Counter = new Counter
        {
            Children =
            [
                new PaperButton("common_btn_cancel") { Anchor = Anchor.Left, Tapped = () => user.menu.RemoveViewOnTop() },
                new PrimaryButton("finish", "check")
                {
                    Name = "btn_ok",
                    Anchor = Anchor.Right, Width = 430, Height = 112,
                    Tapped = Add,
                },
            ],
        },
        Content = [new Column { Anchor = Anchor.Fill, Gap = Theme.Gap4, Children = l_items }],
    };

    /// <summary>Prepares the next round of a sheet.</summary>
    public void Init(CalcData_Big2_Entry entry)
    {
        this.entry = entry;
        lbl_round.Arguments = [entry.rounds.Count + 1];
        for (var seat = 0; seat < l_items.Length; seat++)
        {
            l_items[seat].Active = seat < entry.players;
            if (seat < entry.players)
                l_items[seat].Init(entry.playerNames[seat], MarkWinner);
        }
        MarkWinner();
    }

    int[] Cards => [.. l_items.Take(entry.players).Select(i => i.Cards)];

    void MarkWinner()
    {
        var hasOneWinner = Cards.Count(c => c == 0) == 1;
        foreach (var item in l_items)
            item.IsWinner = hasOneWinner && item.Cards == 0;
    }

    void Add()
    {
        if (Cards.Count(c => c == 0) != 1)
        {
            user.dialog.Show(user.loc("Calc_Big2_Add_error_winner"), null);
            return;
        }

        entry.rounds.Add(CalcData_Big2_Entry_Round.Of(Cards));
        user.data.SaveCalcBig2Entry(entry);

        var list = user.menu.Screen<CalcBig2ListComponent>(UIView.Calc_Big2_List);
        list.Init(entry.id!, false);
        user.menu.RemoveViewOnTop();
        list.ShowLast();
    }
}

/// <summary>A player's row, with a button for each number of cards.</summary>
sealed class CalcBig2AddComponent_Item : PaperPanel
{
    readonly Label lbl_name;
    readonly Icon crown;
    readonly Segments input_num = new()
    {
        Anchor = Anchor.FillMiddle, Height = 126, Margin = new(470, 0, 0, 0),
        Texts = [.. Enumerable.Range(0, CalcData_Big2_Entry.MaxCards + 1).Select(n => $"{n}")],
    };

    public CalcBig2AddComponent_Item(int seat)
    {
        Anchor = Anchor.FillMiddle;
        Height = 100;
        Grow = 1;
        Padding = new(Theme.Gap4, 20);

        Add(new Avatar(126) { Look = SheetFaces.LookOf(seat), Anchor = Anchor.Left, Radius = Theme.ButtonRadius });
        Add(crown = new Icon("crown", 64) { Colour = Theme.YolkDeep, Anchor = Anchor.Left, X = 92, Y = 48 });
        Add(lbl_name = new Label
        {
            Anchor = Anchor.Left, X = 152, Width = 300,
            FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left, AllowsTruncation = true,
        });
        Add(input_num);
        foreach (var number in input_num.Children.OfType<Label>())
            number.FontSize = Theme.H3;
    }

    public int Cards => input_num.Selected;

    public bool IsWinner
    {
        set => crown.Active = value;
    }

    public void Init(string name, Action changed)
    {
        lbl_name.Text = name;
        input_num.Name = name;
        input_num.Selected = 0;
        input_num.Changed = _ => changed();
    }
}
