using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The screen for a winning hand: its faan, and the player who pays.</summary>
public sealed class CalcMJAddComponent : GenericMenuViewComponent
{
    const float ButtonHeight = 112;

    readonly Panel faanPanel = CreatePanel(ButtonHeight), payerPanel = CreatePanel(ButtonHeight);
    readonly Toggle btn_tm = new(), btn_btm = new();
    readonly Label lbl_to = CreateCaption("Calc_MJ_Add_to");
    SettingRow row_btm = null!;
    SheetPanel sheet = null!;
    Button btn_confirm = null!;
    Segments scr_f = null!, scr_to = null!;
    CalcData_MJ_Entry entry = new();
    int from;

    protected override Widget Layout()
    {
        btn_tm.Changed = btn_btm.Changed = _ => Refresh();
        sheet = new SheetPanel("Calc_MJ_Add_title", 1800, 1060)
        {
            Content =
            [
                new Column
                {
                    Anchor = Anchor.Fill, Margin = new(0, 100, 0, 130), Justify = 0, Gap = 14,
                    Children =
                    [
                        CreateCaption("Calc_MJ_Add_f"),
                        faanPanel,
                        new SettingRow("Calc_MJ_Add_tm") { Name = "btn_tm", Height = 84, Control = btn_tm },
                        row_btm = new SettingRow("Calc_MJ_Add_btm") { Name = "btn_btm", Height = 84, Control = btn_btm },
                        lbl_to,
                        payerPanel,
                    ],
                },
                new SoftButton("common_btn_cancel")
                {
                    Anchor = Anchor.BottomLeft, Height = ButtonHeight, Width = 340,
                    Tapped = () => user.menu.RemoveViewOnTop(),
                },
                btn_confirm = new PrimaryButton("finish", "check")
                {
                    Name = "btn_confirm",
                    Anchor = Anchor.BottomRight, Height = ButtonHeight, Width = 430,
                    Tapped = Confirm,
                },
            ],
        };
        sheet.CloseButton.Tapped = () => user.menu.RemoveViewOnTop();
        return new HuedPanel(Theme.Game("score")) { Children = [sheet], Components = [new EnterKeyHandler(() => btn_confirm)] };
    }

    static Panel CreatePanel(float height) => new() { Anchor = Anchor.FillMiddle, Height = height };

    static Label CreateCaption(string key) => new(key)
    {
        Anchor = Anchor.FillMiddle,
        FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink, Align = TextAlign.Left,
    };

    static int[] OtherSeats(int seat) => [.. Enumerable.Range(0, CalcData_MJ_Entry.Seats).Where(s => s != seat)];

    /// <summary>Prepares the screen for a hand that this seat has won.</summary>
    public void Init(int from, CalcData_MJ_Entry entry)
    {
        this.from = from;
        this.entry = entry;
        sheet.Arguments = [entry.playerNames[from]];
        scr_f = AddChoice(faanPanel, Enumerable.Range(entry.min_f, entry.max_f - entry.min_f + 1).Select(f => $"{f}"), Theme.H2);
        scr_to = AddChoice(payerPanel, OtherSeats(from).Select(seat => entry.playerNames[seat]), Theme.H3);
        btn_tm.IsOn = btn_btm.IsOn = false;
        Refresh();
    }

    static Segments AddChoice(Panel panel, IEnumerable<string> texts, float size)
    {
        panel.Clear();
        var choice = new Segments { Texts = [.. texts], Anchor = Anchor.FillMiddle, Height = ButtonHeight };
        foreach (var label in choice.Children.OfType<Label>())
        {
            label.FontSize = size;
            label.AllowsTruncation = true;
        }
        panel.Add(choice);
        return choice;
    }

    /// <summary>
    /// Updates the choice of the payer.
    /// There is none if the winner drew the tile and all others pay.
    /// </summary>
    void Refresh()
    {
        row_btm.Enabled = btn_btm.Enabled = btn_tm.IsOn;
        if (!btn_tm.IsOn)
            btn_btm.IsOn = false;
        lbl_to.Key = btn_btm.IsOn ? "Calc_MJ_Add_to_all" : "Calc_MJ_Add_to";
        lbl_to.Active = payerPanel.Active = !btn_tm.IsOn || btn_btm.IsOn;
    }

    void Confirm()
    {
        entry.AddRound(
            entry.min_f + scr_f.Selected, btn_tm.IsOn, btn_tm.IsOn && btn_btm.IsOn,
            from, OtherSeats(from)[scr_to.Selected]);
        user.menu.CalcMJAdd_Confirm(entry);
    }
}
