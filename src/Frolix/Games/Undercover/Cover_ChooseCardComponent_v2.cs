using System.Globalization;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.Undercover;

/// <summary>The player who has just got the machine says who they are.</summary>
public sealed class Cover_ChooseCardComponent_v2 : GenericMenuViewComponent
{
    readonly Avatar picture = new(420) { Radius = Theme.PanelRadius };
    readonly InputField name = new("Profile_name_hint") { Width = 600 };
    HandOverStage stage = null!;
    Button btn_next = null!;
    int i_player;

    CoverGame.Player Player => CoverGame.Instance!.GetPlayer(i_player);

    protected override Widget Layout()
    {
        name.Changed = text => Player.s_name = text;
        return stage = new HandOverStage(btn_next = new PrimaryButton("Cover_ChooseCard_btn_next", "eye"))
        {
            Glow = new(0, 640),
            Content =
            [
                new HandOverText("Cover_ChooseCard_title", "Cover_ChooseCard_desc"),
                new Column { Anchor = Anchor.Bottom, Gap = Theme.Gap4, Children = [picture, name] },
            ],
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        btn_next.Tapped = Next;
        stage.Light(i_player);
    }

    void Next() => MenuController.Instance!.Cover_ChooseCard_Next();

    /// <summary>A new player sits down here: with a name and an animal, so that nobody has to choose anything.</summary>
    public void InitNew(int i)
    {
        i_player = i;
        RandomIcon();
        Player.s_name = DefaultName(i);
        Player.tex = null;
        Bind();
    }

    /// <summary>The same player as in the last game.</summary>
    public void InitSaved(int i)
    {
        i_player = i;
        if (Player.i_spr_head == -1)
            RandomIcon();
        Bind();
    }

    void Bind()
    {
        picture.Wear(Player);
        name.Text = Player.s_name;
    }

    static string DefaultName(int seat)
    {
        var numbers = new Label("numbers").Text.Split('/');
        return new Label("Cover_Player_n") { Arguments = [seat < numbers.Length ? numbers[seat] : (seat + 1).ToString(CultureInfo.InvariantCulture)] }.Text;
    }

    /// <summary>An animal that nobody else at the table is.</summary>
    void RandomIcon()
    {
        var taken = CoverGame.Instance!.l_players.Where(p => p != Player).Select(p => p.i_spr_head);
        var free = Enumerable.Range(0, AvatarLook.Heads.Count).Except(taken).ToArray();
        Player.i_spr_head = free[JUtils.Random.Next(0, free.Length)];
        Player.i_spr_body = JUtils.Random.Next(0, AvatarLook.Bodies.Count);
        Player.i_spr_bg = JUtils.Random.Next(0, AvatarLook.Backs.Count);
    }
}
