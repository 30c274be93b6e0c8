using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>The list of all hands in a mahjong game. It shows their points, or the winners and payers.</summary>
public sealed class CalcMJListComponent : GenericMenuViewComponent
{
    readonly Column grid_rounds = new() { Anchor = Anchor.FillTop };
    readonly Panel names = new() { Anchor = Anchor.FillTop, Height = 96, Y = -84 };
    ScrollView panel_rounds = null!;
    DialogPanel go_remove = null!;
    Label go_none = null!;
    SoftButton btn_show = null!;
    CalcData_MJ_Entry entry = new();
    bool showEntry;
    int handToRemove;

    protected override Widget Layout()
    {
        var sheet = new SheetPanel("Calc_MJ_List_title", 2000, 1100)
        {
            Content =
            [
                names,
                panel_rounds = new ScrollView
                {
                    Margin = new(0, 192, 0, 0), CornerRadius = Theme.Gap3,
                    Children = [grid_rounds],
                },
                go_none = new Label("Calc_MJ_List_none") { FontSize = Theme.Lead, Colour = Theme.Ink2 },
                btn_show = new SoftButton("Calc_MJ_List_btn_show", "repeat")
                {
                    Anchor = Anchor.TopRight, X = -90, Height = 72,
                    Tapped = () => ShowEntry(!showEntry),
                },
            ],
        };
        sheet.CloseButton.Tapped = () => user.menu.RemoveViewOnTop();

        go_remove = DialogPanel.CreateConfirmation(
            "Calc_Big2_List_confirm", "common_btn_delete",
            () => RemoveHand(handToRemove), isHarmful: true);
        return new HuedPanel(Theme.Game("score")) { Children = [sheet, go_remove] };
    }

    /// <summary>Loads the sheet again and shows the points.</summary>
    public void Init(string id, bool resetScroll)
    {
        if (user.data.GetCalcMJEntry(id) is not { IsUsable: true } read)
            return;
        entry = read;
        go_remove.Active = false;

        names.Clear();
        names.Add(SheetRow.CreateHeader(entry.playerNames));
        ShowEntry(false);
        if (resetScroll)
            JUtils.ResetScroll(panel_rounds);
    }

    void ShowEntry(bool b)
    {
        showEntry = b;
        grid_rounds.Clear();
        for (var i = 0; i < entry.rounds.Count; i++)
            grid_rounds.Add(CreateRow(i));
        var isEmpty = entry.rounds.Count == 0;
        go_none.Active = isEmpty;
        names.Active = !isEmpty;
        btn_show.Active = !isEmpty;
    }

    SheetRow CreateRow(int i)
    {
        var hand = entry.rounds[i];
        var points = entry.GetPoints(hand);
        return new SheetRow(
            84, SheetRow.CreateText($"{i + 1}", Theme.Ink2),
            points.Select((p, seat) => showEntry
                ? CreateRoleLabel(hand, seat)
                : SheetRow.CreateText(Amounts.Format(p), SheetFaces.ColourOf(p))),
            new IconButton("trash", ButtonKind.Soft, 56) { Name = $"btn_remove_{i + 1}", Tapped = () => Remove(i) })
        {
            IsStriped = i % 2 == 0,
        };
    }

    /// <summary>The player's part in a hand: the winner, the payer, or none.</summary>
    static Label CreateRoleLabel(CalcData_MJ_Entry_Round hand, int seat)
    {
        if (seat == hand.i_from)
        {
            return new Label(hand.tm ? "Calc_MJ_List_ftm" : "Calc_MJ_List_f")
            {
                Arguments = [hand.f],
                FontSize = Theme.Body, Heavy = true, Colour = Theme.Jade,
            };
        }
        if (seat == hand.i_to && (!hand.tm || hand.btm))
        {
            return new Label(hand.tm ? "Calc_MJ_Playing_btm" : "Calc_MJ_Playing_tt")
            {
                FontSize = Theme.Body, Heavy = true, Colour = Theme.Red,
            };
        }
        return SheetRow.CreateText("-", Theme.Ink2);
    }

    void Remove(int i)
    {
        handToRemove = i;
        go_remove.Arguments = [i + 1];
        go_remove.Active = true;
    }

    void RemoveHand(int i)
    {
        entry.rounds.RemoveAt(i);
        user.data.SaveCalcMJEntry(entry);
        Init(entry.id!, false);
        // Updates the totals on the game's main screen.
        user.menu.Screen<CalcMJPlayingComponent>(UIView.Calc_MJ_Playing).Init(entry.id!);
    }
}
