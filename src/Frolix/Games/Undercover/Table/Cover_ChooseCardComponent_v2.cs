using System.Globalization;
using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Services;
using SkiaSharp;

namespace Frolix.Games.Undercover;

/// <summary>
/// The screen on which a player who has just received the device enters a name and chooses an animal.
/// Both have default values, so the player can simply continue.
/// </summary>
public sealed class Cover_ChooseCardComponent_v2 : CoverScreen
{
    readonly ProfilePicSelector profile_selector = new() { Anchor = Anchor.FillLeft, Width = 584 };
    readonly CrewWall crew = new() { Margin = new Edges(584 + Theme.PanelGap, 176, 0, 0) };
    readonly Label title = new()
    {
        FontSize = Theme.H1, Heavy = true, Align = TextAlign.Left,
        Anchor = Anchor.FillTop, Margin = new Edges(584 + Theme.PanelGap, 0, 0, 0), Y = 18,
    };
    readonly Label desc = new()
    {
        FontSize = Theme.Lead, Align = TextAlign.Left,
        Anchor = Anchor.FillTop, Margin = new Edges(584 + Theme.PanelGap, 0, 0, 0), Y = -94,
    };
    HandOverStage stage = null!;
    Button btn_next = null!;
    InputField name = null!;
    int i_player;

    CoverGame.Player Player => CoverGame.Instance.GetPlayer(i_player);

    protected override Widget Layout()
    {
        profile_selector.InitCallbacks(
            name => Player.s_name = name,
            UsePhoto, UsePhoto,
            (head, body, bg) => UseIcon(new AvatarLook(head, body, bg)));
        crew.Chosen = look =>
        {
            UseIcon(look);
            profile_selector.Reinit();
            // Some players choose the animal first, and then type their name.
            // With the keyboard, the focus stays on the animals.
            if (Platform.Current.Input.ShowsFocus)
                return;
            name.Focus();
            if (Player.s_name == DefaultName(i_player))
                name.SelectAll();
        };
        crew.RandomChosen = () =>
        {
            RandomIcon();
            crew.Chosen(Player.Look);
        };

        name = profile_selector.Tree().OfType<InputField>().First();
        name.Submitted = _ => btn_next.Btn.OnClick();

        return stage = new HandOverStage(btn_next = new PrimaryButton("Cover_ChooseCard_btn_next", "eye") { Tapped = Next })
        {
            Glow = new(300, 640),
            Content = [profile_selector, title, desc, crew],
        };
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        stage.LightLamps(i_player);
    }

    /// <summary>Selects the name so that typing replaces it, unless the same players play again.</summary>
    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        name.Suggestion = DefaultName(i_player);
        name.Focus();
        if (!user.menu.b_cover_restart)
            name.SelectAll();
    }

    void Next()
    {
        if (string.IsNullOrWhiteSpace(Player.s_name))
            Player.s_name = DefaultName(i_player);
        user.menu.Cover_ChooseCard_Next();
    }

    /// <summary>Prepares the screen for a player, who may already have a name or an animal.</summary>
    public void Init(int i)
    {
        i_player = i;
        if (Player.i_spr_head == -1)
            RandomIcon();
        var isSaved = Player.s_name.Length > 0;
        if (!isSaved)
            Player.s_name = DefaultName(i);
        Bind(isSaved);
    }

    void Bind(bool isSaved)
    {
        title.Arguments = [Player.s_name];
        title.Key = isSaved ? "Cover_ChooseCard_again" : "Cover_ChooseCard_title";
        // In a new game, another screen has already asked the last player to hand over the device.
        desc.Key = user.menu.b_cover_restart ? "Cover_ChooseCard_again_desc" : "Cover_ChooseCard_desc";
        profile_selector.Init(
            () => Player.s_name,
            () => Player.tex == null ? 0 : 1,
            () => new Vector3(Player.i_spr_head, Player.i_spr_body, Player.i_spr_bg),
            () => Player.tex,
            () => false);
        crew.Dress();
        MarkCrew();
    }

    static string DefaultName(int seat)
    {
        var numbers = user.loc("numbers").Split('/');
        var number = seat < numbers.Length ? numbers[seat] : (seat + 1).ToString(CultureInfo.InvariantCulture);
        return user.loc("Cover_Player_n", number);
    }

    IEnumerable<CoverGame.Player> Others => CoverGame.Instance.l_players.Where(p => p != Player);

    /// <summary>Chooses a random animal that no other player has, so that the players can be told apart.</summary>
    void RandomIcon()
    {
        var freeHeads = Enumerable.Range(0, AvatarLook.Heads.Count).Except(Others.Select(p => p.i_spr_head)).ToArray();
        Player.i_spr_head = freeHeads[JUtils.Random.Next(0, freeHeads.Length)];
        Player.i_spr_body = JUtils.Random.Next(0, AvatarLook.Bodies.Count);
        Player.i_spr_bg = JUtils.Random.Next(0, AvatarLook.Backs.Count);
    }

    void UsePhoto(SKImage photo)
    {
        Player.tex = photo;
        MarkCrew();
    }

    /// <summary>Uses this look. If another player has exactly the same look, the background or the clothes change.</summary>
    void UseIcon(AvatarLook look)
    {
        Player.tex = null;
        for (var tries = 1; Others.Any(p => p.Look == look); tries++)
        {
            look = tries % AvatarLook.Backs.Count > 0
                ? look with { Back = (look.Back + 1) % AvatarLook.Backs.Count }
                : look with { Body = (look.Body + 1) % AvatarLook.Bodies.Count };
        }
        Player.i_spr_head = look.Head;
        Player.i_spr_body = look.Body;
        Player.i_spr_bg = look.Back;
        MarkCrew();
    }

    void MarkCrew() => crew.Mark(Player.tex == null ? Player.Look : null, Others.Select(p => p.Look));
}
