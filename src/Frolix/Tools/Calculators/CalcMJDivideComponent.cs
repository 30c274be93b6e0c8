using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>Shows the payments between the players. Used by both calculators.</summary>
public sealed class CalcMJDivideComponent : GenericMenuViewComponent
{
    const float Width = 1400, RowPadding = Theme.Gap4, ArrowSize = 44;

    readonly Column grid = new() { Anchor = Anchor.FillTop, Gap = Theme.Gap3 };
    Label go_none = null!;
    Button btn_share = null!;

    protected override Widget Layout()
    {
        var sheet = new SheetPanel("Calc_MJ_Divide_title", Width, 900)
        {
            Content =
            [
                new ScrollView { Margin = new(0, 110, 0, 130), CornerRadius = Theme.Gap3, Children = [grid] },
                go_none = new Label("Calc_MJ_Divide_none")
                {
                    FontSize = Theme.H3, Heavy = true, Colour = Theme.Ink,
                    Width = 1100, MaxLines = 2,
                },
                btn_share = new PrimaryButton("common_btn_share", "share")
                {
                    Anchor = Anchor.Bottom, Height = 112, Width = 430,
                    Tapped = () => SheetPicture.Share((Widget)go_none.Parent!, Theme.ScreenMargin),
                },
            ],
        };
        sheet.CloseButton.Tapped = () => user.menu.RemoveViewOnTop();
        return new HuedPanel(Theme.Game("score")) { Children = [sheet] };
    }

    public void InitEntryFromMJ(string id)
    {
        if (user.data.GetCalcMJEntry(id) is { IsUsable: true } entry)
            Init(entry.GetPoints(), entry.playerNames);
    }

    public void InitEntryFromBig2(string id)
    {
        if (user.data.GetCalcBig2Entry(id) is { IsUsable: true } entry)
            Init([.. entry.GetPoints().Take(entry.players).Select(entry.Cash)], entry.playerNames);
    }

    void Init(IReadOnlyList<decimal> amounts, IReadOnlyList<string> names)
    {
        grid.Clear();
        foreach (var (from, to, cost) in Settlement.Of(amounts))
            grid.Add(CreateRow(SheetFaces.Of(names[from], from), SheetFaces.Of(names[to], to), cost));
        go_none.Active = grid.Children.Count == 0;
        btn_share.Active = !go_none.Active;
    }

    static Panel CreateRow(PlayerFace from, PlayerFace to, decimal cost)
    {
        var amount = new Label
        {
            Text = Amounts.Format(cost),
            Anchor = Anchor.Right, X = -RowPadding,
            FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink,
        };

        // Long names get smaller, so that they don't cover the amount.
        PlayerTag[] players = [new(from, Theme.H3), new(to, Theme.H3)];
        var playersWidth = Width - 2 * SheetPanel.SidePadding - amount.TextWidth - ArrowSize - 5 * RowPadding;
        var scale = Math.Min(1, playersWidth / players.Sum(player => player.Measure().X));
        foreach (var player in players)
            player.FontSize *= scale;

        return new Panel
        {
            Anchor = Anchor.FillMiddle, Height = 112,
            Children =
            [
                new Box { Anchor = Anchor.Fill, Colour = Theme.PaperStripe, Radius = Theme.FieldRadius },
                new Row
                {
                    Anchor = Anchor.Left, X = RowPadding, Gap = RowPadding,
                    Children = [players[0], new Icon("next", ArrowSize) { Colour = Theme.Ink2 }, players[1]],
                },
                amount,
            ],
        };
    }
}
