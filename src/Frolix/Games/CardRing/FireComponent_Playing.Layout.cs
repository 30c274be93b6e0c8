using Frolix.Engine;
using Frolix.Framework;
using Frolix.Tools;

namespace Frolix.Games.CardRing;

/// <summary>
/// The kings are at the left, and the ring with the cup is in the middle.
/// A small picture at the right shows whether the ring is broken.
/// </summary>
partial class FireComponent_Playing
{
    const float HintYAboveCup = -112;

    readonly Panel ring = new();
    readonly KingMark[] wid_king = [.. Enumerable.Range(0, FireGame.Suits).Select(k => new KingMark(k))];
    readonly RingMark wid_bridge = new(300), brokenRing = new(440);
    readonly LargeCard largeCard = new();
    readonly KingsCup cup = new() { Y = 74 };
    readonly TableLight light = new();

    /// <summary>Covers the ring while the cards are dealt. A tap on it ends the deal.</summary>
    readonly Widget go_deal = new() { Width = 1040, Height = 1040, Active = false, Touchable = true };

    Label hint = null!;
    DialogPanel go_exit = null!;
    RulePopup go_card_desc = null!, go_bridge = null!;

    protected override Widget Layout()
    {
        go_exit = DialogPanel.CreateLeaveQuestion("Fire_Playing_exit", "common_btn_leave", () => user.menu.Fire_Quit());
        go_deal.Pressed = down =>
        {
            if (down)
                DealAtOnce();
        };

        var (width, height) = KingMark.MarkSize;
        return new StagePanel(Theme.Game("cheers"))
        {
            BehindContent = [light],
            Top = new TopBar("Fire_Title_title")
            {
                BackTapped = () => go_exit.Active = true,
                Right = [.. TableTools.Buttons(), new IconButton("settings") { Type = nameof(Shell.UIBtn.Settings) }],
            },
            Content =
            [
                new UIGrid
                {
                    Anchor = Anchor.Left, X = 32,
                    Columns = 2, CellSize = new(width, height), Gap = Theme.TileGap,
                    Children = wid_king,
                },
                new Column
                {
                    Anchor = Anchor.Right, Width = 400, Gap = 60,
                    Children =
                    [
                        wid_bridge,
                        new PaperButton("Fire_Playing_btn_reset", "repeat") { Tapped = () => user.menu.Fire_Restart() },
                    ],
                },
                cup,
                hint = new Label("Fire_Playing_hint") { FontSize = Theme.H3, Heavy = true, MaxLines = 2, Width = 440 },
                ring,
                go_deal,
            ],
            Children =
            [
                go_card_desc = new RulePopup(largeCard) { Tapped = ShowedCard },
                go_bridge = new RulePopup(brokenRing) { Tapped = ShowedCard, Silent = true },
                go_exit,
            ],
        };
    }
}
