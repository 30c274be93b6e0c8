using Frolix.Engine;
using Frolix.Games.Undercover;

namespace Frolix.Shell;

/// <summary>Undercover on one device: the steps from the settings and the secret words to the result.</summary>
public sealed partial class MenuController
{
    /// <summary>
    /// The last settings since the app was started: players, undercover players and blanks.
    /// The next game starts with them.
    /// </summary>
    public int i_cover_total = 9, i_cover_cover = 1, i_cover_white;

    /// <summary>Despite its name, true means that the blank doesn't speak first.</summary>
    public bool b_cover_white_first;

    /// <summary>Whether a game was started since the app was opened.</summary>
    public bool b_cover_history;

    /// <summary>Whether the same players play again, with their names and pictures.</summary>
    public bool b_cover_restart;

    /// <summary>The index of the player who has the device.</summary>
    public int i_cover_choosing;

    static CoverGame Cover => CoverGame.Instance;

    Cover_PlayingComponent comp_cover_playing => Screen<Cover_PlayingComponent>(UIView.Cover_Playing);

    Cover_ChooseCardComponent_v2 comp_cover_choose_card => Screen<Cover_ChooseCardComponent_v2>(UIView.Cover_ChooseCard);

    public void ChooseGame_Cover()
    {
        var settings = Screen<Cover_SettingsComponent>(UIView.Cover_Settings);
        if (b_cover_history)
            settings.Init(true, i_cover_total, i_cover_cover, i_cover_white, b_cover_white_first);
        else
            settings.Init(false, 4, 1, 1, false);
        AddViewOnTop(UIView.Cover_Settings, true, false);
    }

    public void Cover_Settings_Next(int total, int cover, int white, bool white_first)
    {
        i_cover_total = total;
        i_cover_cover = cover;
        i_cover_white = white;
        b_cover_white_first = white_first;
        b_cover_history = true;

        StartSoon(() =>
        {
            b_cover_restart = false;
            Cover.StartGame(total, cover, white, white_first, TakeWords());
            comp_cover_playing.InitItems(total);
            AddViewOnTop(UIView.Cover_Playing, true, false);
            AddViewOnTop(UIView.Cover_First, true, false);
        });
    }

    /// <summary>Chooses words that weren't played, and begins again with the first player.</summary>
    int TakeWords()
    {
        i_cover_choosing = 0;
        var index = user.cover.GetNewIndex();
        user.cover.CompleteIndex(index);
        return index;
    }

    /// <summary>Starts a game in the next frame. Until then, the player can't go back.</summary>
    void StartSoon(Action start)
    {
        _blocking = true;
        new Sequence(this, unscaled: true).Call(() =>
        {
            _blocking = false;
            start();
        });
    }

    public void Cover_First_Next() => ChooseCard();

    public void Cover_Next_Next() => ChooseCard();

    void ChooseCard()
    {
        comp_cover_choose_card.Init(i_cover_choosing);
        SwitchView(UIView.Cover_ChooseCard);
    }

    public void Cover_ChooseCard_Next()
    {
        Cover.SavePlayers();
        var role = Cover.GetPlayer(i_cover_choosing).role;
        Screen<Cover_GetCardComponent>(UIView.Cover_GetCard).Init(Cover.GetWord(role), i_cover_choosing, role);
        SwitchView(UIView.Cover_GetCard);
    }

    public void Cover_GetCard_Next()
    {
        comp_cover_playing.SetItem(i_cover_choosing);
        i_cover_choosing++;
        if (i_cover_choosing == Cover.l_players.Count)
        {
            SwitchView(UIView.Cover_Tutorial);
            Cover.SetPlaying();
            comp_cover_playing.UpdateCondition();
        }
        else if (b_cover_restart)
        {
            ChooseCard();
        }
        else
        {
            SwitchView(UIView.Cover_Next);
        }
    }

    public void Cover_Tutorial_Next() => RemoveViewOnTop();

    public void Cover_Playing_Reveal(int index)
    {
        Cover.VotePlayer(index);
        comp_cover_playing.Reveal(index, Cover.GetPlayer(index).role);
        if (Cover.state != CoverGame.State.RESULT)
            return;

        Screen<Cover_ResultComponent>(UIView.Cover_Result).Init(Cover.winner, Cover.l_players, i_cover_white > 0);
        AddViewOnTop(UIView.Cover_Result, false, false);
        CountPlay(
            "誰是臥底", "play_cover_details",
            ("人數", i_cover_total), ("臥底", i_cover_cover),
            ("白版", i_cover_white > 0 ? "on" : "off"), ("白版nofirst", b_cover_white_first ? "on" : "off"));
    }

    public void Cover_Result_Restart() => StartSoon(() =>
    {
        RemoveViewOnTop();
        b_cover_restart = true;
        Cover.Restart(i_cover_total, i_cover_cover, i_cover_white, b_cover_white_first, TakeWords());
        comp_cover_playing.InitItems(i_cover_total);
        comp_cover_choose_card.Init(0);
        AddViewOnTop(UIView.Cover_ChooseCard, true, false);
    });

    public void Cover_Result_Quit()
    {
        Cover.InitGame();
        BackToChooser();
    }

    public void Cover_Exit() => AddViewOnTop(UIView.Cover_Exit, false, false);

    public void Cover_Exit_Confirm() => Cover_Result_Quit();

    public void Cover_Exit_Cancel() => RemoveViewOnTop();
}
