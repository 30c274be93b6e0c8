using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Tools.Calculators;

/// <summary>Shows the payments between the players. Used by both calculators.</summary>
public sealed class CalcMJDivideComponent : GenericMenuViewComponent
{
    readonly Column grid = new() { Anchor = Anchor.FillTop, Gap = Theme.Gap3 };
    Label go_none = null!;
    Button btn_share = null!;

    protected override Widget Layout()
    {
        var sheet = new SheetPanel("Calc_MJ_Divide_title", 1400, 900)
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
        {
            grid.Add(new Panel
            {
                Anchor = Anchor.FillMiddle, Height = 112,
                Children =
                [
                    new Box { Anchor = Anchor.Fill, Colour = Theme.PaperStripe, Radius = Theme.FieldRadius },
                    new Row
                    {
                        Anchor = Anchor.Left, X = Theme.Gap4, Gap = Theme.Gap4,
                        Children = [CreatePlayerTag(from), new Icon("next", 44) { Colour = Theme.Ink2 }, CreatePlayerTag(to)],
                    },
                    new Label
                    {
                        Text = Amounts.Format(cost),
                        Anchor = Anchor.Right, X = -Theme.Gap4,
                        FontSize = Theme.H2, Heavy = true, Colour = Theme.Ink,
                    },
                ],
            });
        }
        go_none.Active = grid.Children.Count == 0;
        btn_share.Active = !go_none.Active;

        PlayerTag CreatePlayerTag(int seat) => new(SheetFaces.Of(names[seat], seat), Theme.H3);
    }
}
