using Frolix.Engine;
using Frolix.Framework;

namespace Frolix.Games.Undercover;

/// <summary>
/// The screen on which a player reads the secret word. The card is face down at first,
/// so that an accidental tap on the way here reveals nothing. It is face down again before the screen closes.
/// </summary>
public sealed class Cover_GetCardComponent : GenericMenuViewComponent
{
    readonly HugeLabel lbl_word = new() { MaxFontSize = 1.3f * Theme.Mega, Colour = Theme.Ink, MaxLines = 2, Margin = new Edges(64, 40) };
    readonly Column go_white = new()
    {
        Anchor = Anchor.FillMiddle, Margin = new Edges(80, 0), Gap = Theme.Gap3,
        Children =
        [
            new RoleSign(CoverGame.Role.White, 130),
            new Label("Cover_GetCard_white") { FontSize = Theme.H2, Colour = Theme.Ink, MaxLines = 3, Anchor = Anchor.FillMiddle },
        ],
    };
    readonly Label lbl_player = new() { FontSize = Theme.H2, Heavy = true };
    readonly Avatar picture = new(112);
    readonly CrewRow crew = new(330) { Anchor = Anchor.FillBottom, Y = -56, FigureDistance = 250, ExtraMiddleGap = 1060 };
    HandOverStage stage = null!;
    WordCard card = null!;
    Button btn_next = null!;
    int i_player;

    protected override Widget Layout() => stage = new HandOverStage(btn_next = new PrimaryButton("Cover_GetCard_btn_next", "check"))
    {
        Glow = new(0, 560),
        Content =
        [
            new Row { Anchor = Anchor.Top, Gap = Theme.Gap4, Children = [picture, lbl_player] },
            new Label("Cover_GetCard_desc") { FontSize = Theme.H3, Anchor = Anchor.Top, Y = -136 },
            crew,
            card = new WordCard(new Panel { Children = [lbl_word, go_white] }, "Cover_GetCard_open") { Y = -100, Turned = OnTurned },
        ],
    };

    /// <param name="player">The index of the player who has the device.</param>
    public void Init(string word, int player, CoverGame.Role role)
    {
        i_player = player;
        card.Hide();
        lbl_word.Text = word;
        lbl_word.Active = role != CoverGame.Role.White;
        go_white.Active = role == CoverGame.Role.White;
        var owner = CoverGame.Instance.GetPlayer(player);
        picture.ShowFace(owner.Face);
        lbl_player.Text = owner.s_name;
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_next.Tapped = user.menu.Cover_GetCard_Next;
        btn_next.Enabled = false;
        stage.LightLamps(i_player);
        crew.CoversEyes = false;
        crew.Show(Neighbours());
    }

    /// <summary>
    /// The four animals beside the player, two on each side.
    /// They are the avatars of players who have had their turn, and other animals if there are too few.
    /// </summary>
    CrewMember[] Neighbours()
    {
        var owner = CoverGame.Instance.GetPlayer(i_player);
        var others = CoverGame.Instance.l_players.Take(i_player).Reverse().Select(p => CrewMember.Of(p.Face));
        var otherAnimals = Enumerable.Range(owner.i_spr_head + 1, AvatarLook.Heads.Count - 1)
            .Select(head => new CrewMember(new AvatarLook(head % AvatarLook.Heads.Count, head, 0)));
        return [.. others.Concat(otherAnimals).DistinctBy(m => m.Look.Head).Take(4)];
    }

    void OnTurned(bool open)
    {
        crew.CoversEyes = open;
        btn_next.Enabled = true;
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        card.Hide();
        lbl_word.Text = "";
    }
}
