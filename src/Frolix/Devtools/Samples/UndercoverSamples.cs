using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Undercover;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>Undercover on one device, from the settings to the result.</summary>
static class UndercoverSamples
{
    static readonly (string Name, AvatarLook Look)[] Crew = [("阿樂", AvatarLook.Of("cat", "tee-stripes")), .. SampleRoom.Crew];

    public static IEnumerable<Sample> All =>
    [
        new("Cover_Settings/first-time", () => Settings(false, 4, 0, 0)),
        new("Cover_Settings/15-with-blank", () => Settings(true, 15, 3, 1)),
        new("Cover_First/8", () => Deal(8, 0, () => ShowView(UIView.Cover_First))),
        new("Cover_ChooseCard/third", () => Deal(8, 2, () =>
        {
            Screen<Cover_ChooseCardComponent_v2>(UIView.Cover_ChooseCard).Init(2);
            ShowView(UIView.Cover_ChooseCard);
        })),
        new("Cover_ChooseCard/once-more", () => Deal(8, 8, () =>
        {
            Screen<Cover_ChooseCardComponent_v2>(UIView.Cover_ChooseCard).Init(3);
            ShowView(UIView.Cover_ChooseCard);
        })),
        new("Cover_GetCard/first", () => Deal(8, 0, () => OpenWord(0, "菠蘿包", CoverGame.Role.Normal))),
        new("Cover_GetCard/open", () => Deal(8, 4, () => OpenWord(4, "菠蘿包", CoverGame.Role.Normal, open: true))),
        new("Cover_GetCard/long-word", () => Deal(8, 1, () => OpenWord(1, "Scrambled Egg", CoverGame.Role.Cover, open: true))),
        new("Cover_GetCard/blank", () => Deal(12, 7, () => OpenWord(7, "", CoverGame.Role.White, open: true))),
        new("Cover_Next/after-third", () => Deal(15, 3, () => ShowView(UIView.Cover_Next))),
        new("Cover_Tutorial/8", () => Deal(8, 8, () => ShowView(UIView.Cover_Tutorial))),
        new("Cover_Playing/4", () => Deal(4, 4, () => Play(4))),
        new("Cover_Playing/8-two-out", () => Deal(8, 8, () => Play(8, 1, 6))),
        new("Cover_Playing/15", () => Deal(15, 15, () => Play(15, 3))),
        new("Cover_Playing/vote", () => Deal(6, 6, () =>
        {
            Play(6);
            new Sequence(null).Wait(.6).Call(() => Platform.Current.Scene.Root.Tree().OfType<Item_Cover_Playing>().Last().Tapped!());
        })),
        new("Cover_Result/civilians", () => Deal(8, 8, () => Result(CoverGame.Role.Normal, false))),
        new("Cover_Result/undercover-15", () => Deal(15, 15, () => Result(CoverGame.Role.Cover, true))),
        new("Cover_Result/blank-alone", () => Deal(6, 6, () => Result(CoverGame.Role.Cover, true), under: 0, white: 1)),
        new("Cover_Exit/playing", () => Deal(8, 8, () =>
        {
            Play(8);
            user.menu.Cover_Exit();
        })),
    ];

    static T Screen<T>(UIView view) where T : GenericMenuViewComponent => user.menu.Screen<T>(view);

    static void ShowView(UIView view) => user.menu.AddViewOnTop(view, true, false);

    static void Settings(bool history, int total, int under, int white)
    {
        Screen<Cover_SettingsComponent>(UIView.Cover_Settings).Init(history, total, under, white, false);
        ShowView(UIView.Cover_Settings);
    }

    /// <summary>Deals the cards and opens a screen. The first players have already had their turn.</summary>
    static void Deal(int players, int seated, Action open, int? under = null, int? white = null)
    {
        JUtils.Random.Seed(4);
        var menu = user.menu;
        // The hub uses the same settings for the next game.
        menu.i_cover_total = players;
        menu.i_cover_cover = under ?? CoverGame.i_under_preferred[players];
        menu.i_cover_white = white ?? (players > 8 ? 1 : 0);
        CoverGame.Instance.StartGame(players, menu.i_cover_cover, menu.i_cover_white, false, 0);

        for (var i = 0; i < seated; i++)
        {
            var player = CoverGame.Instance.GetPlayer(i);
            var (name, look) = Crew[i];
            player.s_name = name;
            player.i_spr_head = look.Head;
            player.i_spr_body = look.Body;
            player.i_spr_bg = look.Back;
        }

        menu.i_cover_choosing = seated;
        open();
    }

    static void OpenWord(int seat, string word, CoverGame.Role role, bool open = false)
    {
        Screen<Cover_ChooseCardComponent_v2>(UIView.Cover_ChooseCard).Init(seat);
        Screen<Cover_GetCardComponent>(UIView.Cover_GetCard).Init(word, seat, role);
        ShowView(UIView.Cover_GetCard);
        if (open)
            new Sequence(null).Wait(.6).Call(() => Platform.Current.Scene.Root.Tree().OfType<WordCard>().First().Flip(true));
    }

    static void Play(int players, params int[] votedOut)
    {
        var table = Screen<Cover_PlayingComponent>(UIView.Cover_Playing);
        table.InitItems(players);
        for (var i = 0; i < players; i++)
            table.SetItem(i);
        CoverGame.Instance.SetPlaying();
        table.UpdateCondition();

        foreach (var seat in votedOut)
        {
            CoverGame.Instance.VotePlayer(seat);
            table.Reveal(seat, CoverGame.Instance.GetPlayer(seat).role);
        }
        ShowView(UIView.Cover_Playing);
    }

    static void Result(CoverGame.Role winner, bool hasWhite)
    {
        Screen<Cover_ResultComponent>(UIView.Cover_Result).Init(winner, CoverGame.Instance.l_players, hasWhite);
        ShowView(UIView.Cover_Result);
    }
}
