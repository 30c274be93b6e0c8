using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;
using Frolix.Tools;

namespace Frolix.Games.Undercover;

/// <summary>
/// The screen while the device lies on the table.
/// It shows who speaks first, and a tile for each player to vote them out.
/// </summary>
public sealed class Cover_PlayingComponent : CoverScreen
{
    /// <summary>Seconds to look at a revealed role before the next speaker is chosen.</summary>
    const float SpeakerDelay = 1;

    readonly PlayerGrid grid = new()
    {
        MaxTileSize = new Vector2(760, 1000), MaxAspectRatio = 1.95f,
        Margin = new Edges(584 + Theme.PanelGap, 0, 0, 0),
    };
    readonly Label lbl_desc = new()
    {
        FontSize = Theme.Body, Colour = Theme.WhiteText2, MaxLines = 0, Align = TextAlign.Right,
        Anchor = Anchor.Right,
    };
    readonly List<Item_Cover_Playing> l_items = [];
    SpeakerPanel speaker = null!;
    DialogPanel go_confirm = null!;
    int i_lastClicked = -1;

    /// <summary>The index of the player who speaks first; -1 before the first choice.</summary>
    int i_first = -1;

    protected override Widget Layout()
    {
        go_confirm = DialogPanel.CreateConfirmation("Cover_Playing_confirm", "Cover_Playing_btn_confirm", Confirm, isHarmful: true);
        return new StagePanel(Theme.Game("undercover"))
        {
            Glow = new(300, 600),
            Top = new TopBar("ChooseGame_cover")
            {
                BackButton = { Icon = "close", Type = nameof(UIBtn.Cover_Exit), Active = true },
                Right = [.. TableTools.Buttons(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Counter = new Counter
            {
                Children =
                [
                    new Row
                    {
                        Anchor = Anchor.Left, Gap = Theme.Gap4,
                        Children = [new Icon("vote", 72), new Label("Cover_Playing_hint") { FontSize = Theme.H3, Heavy = true }],
                    },
                    lbl_desc,
                ],
            },
            Content = [speaker = new SpeakerPanel { Anchor = Anchor.FillLeft, Width = 584 }, grid],
            Children = [go_confirm],
            Tweens = { ["arrive"] = [Tween.Stagger(grid)] },
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        var game = CoverGame.Instance;
        var undercoverSideCount = game.i_cover + game.i_white;
        lbl_desc.Arguments = [undercoverSideCount, game.i_total - 2 * undercoverSideCount];
        lbl_desc.Key = "Cover_Playing_cond";
        if (i_first >= 0)
            AnnounceSpeaker(0);
    }

    /// <summary>Prepares the tiles for a new game. They are hidden at first.</summary>
    public void InitItems(int count)
    {
        grid.Clear();
        l_items.Clear();
        for (var i = 0; i < count; i++)
            l_items.Add(JUtils.InstantiateTo(grid, new Item_Cover_Playing()));
        i_lastClicked = i_first = -1;
        go_confirm.Active = false;
    }

    /// <summary>Shows the tile of a player who has seen the word.</summary>
    public void SetItem(int index)
    {
        l_items[index].Init(index, () => Item_OnClick(index));
        l_items[index].Active = true;
    }

    List<CoverGame.Player> Candidates => CoverGame.Instance.l_players.FindAll(p => !p.isVoted);

    /// <summary>Chooses who speaks first in the next round.</summary>
    public void UpdateCondition()
    {
        var game = CoverGame.Instance;
        var candidates = Candidates;
        if (game.state != CoverGame.State.PLAYING || candidates.Count == 0)
            return;

        // The blank is excluded only in the first round.
        if (game.b_white_first && candidates.Count == game.l_players.Count)
            candidates.RemoveAll(p => p.role == CoverGame.Role.White);
        i_first = game.l_players.IndexOf(candidates[JUtils.Random.Next(0, candidates.Count)]);
        if (isShowing)
            AnnounceSpeaker(SpeakerDelay);
    }

    void AnnounceSpeaker(float delay) =>
        speaker.ShowSpeaker(CoverGame.Instance.GetPlayer(i_first).Face, [.. Candidates.Select(p => p.Face)], delay);

    void Item_OnClick(int index)
    {
        i_lastClicked = index;
        go_confirm.Arguments = [CoverGame.Instance.GetPlayer(index).Face];
        go_confirm.Active = true;
    }

    void Confirm() => user.menu.Cover_Playing_Reveal(i_lastClicked);

    /// <summary>Shows the role of a player who was voted out.</summary>
    public void Reveal(int index, CoverGame.Role role)
    {
        l_items[index].Reveal(role);
        UpdateCondition();
    }
}
