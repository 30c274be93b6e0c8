using Frolix.Engine;
using Frolix.Games.Undercover;

namespace Frolix.Shell;

/// <summary>Undercover at one machine: the steps from the settings over everybody's word to the result.</summary>
public sealed partial class MenuController
{
    /// <summary>The last setup of this run, from which the next one starts: players, undercover, blanks.</summary>
    public int i_cover_total = 9, i_cover_cover = 1, i_cover_white;

    /// <summary>In spite of its name: set, a blank may not speak first.</summary>
    public bool b_cover_white_first;

    /// <summary>The setup was confirmed before in this run.</summary>
    public bool b_cover_history;

    /// <summary>The same players once more, with the names and pictures that they have.</summary>
    public bool b_cover_restart;

    /// <summary>Who is looking at the word now.</summary>
    public int i_cover_choosing;

    static CoverGame Cover => CoverGame.Instance!;

    public void Cover_Settings_Next(int total, int cover, int white, bool white_first)
    {
        (i_cover_total, i_cover_cover, i_cover_white, b_cover_white_first) = (total, cover, white, white_first);
        b_cover_history = true;
        StartSoon(() =>
        {
            b_cover_restart = false;
            Cover.StartGame(total, cover, white, white_first, DealWords());
            AddViewOnTop(UIView.Cover_Playing, true, false);
            AddViewOnTop(UIView.Cover_First, true, false);
        });
    }

    /// <summary>A pair of words that has not been played, for the first player to look at.</summary>
    int DealWords()
    {
        i_cover_choosing = 0;
        var index = CoverController.Instance!.GetNewIndex();
        CoverController.Instance.CompleteIndex(index);
        return index;
    }

    /// <summary>Starts a game in the next frame; until then nobody can go back.</summary>
    void StartSoon(Action start)
    {
        _blocking = true;
        new Sequence(this, unscaled: true).Call(() =>
        {
            _blocking = false;
            start();
        });
    }

    public void Cover_First_Next() => SwitchView(UIView.Cover_ChooseCard);

    public void Cover_ChooseCard_Next() => SwitchView(UIView.Cover_GetCard);

    public void Cover_GetCard_Next()
    {
        if (++i_cover_choosing < Cover.l_players.Count)
        {
            SwitchView(b_cover_restart ? UIView.Cover_ChooseCard : UIView.Cover_Next);
            return;
        }
        SwitchView(UIView.Cover_Tutorial);
        Cover.SetPlaying();
    }

    public void Cover_Next_Next() => SwitchView(UIView.Cover_ChooseCard);

    public void Cover_Tutorial_Next() => RemoveViewOnTop();

    public void Cover_Playing_Reveal(int index)
    {
        Cover.VotePlayer(index);
        if (Cover.state == CoverGame.State.RESULT)
            AddViewOnTop(UIView.Cover_Result, false, false);
    }

    public void Cover_Result_Restart() => StartSoon(() =>
    {
        RemoveViewOnTop();
        b_cover_restart = true;
        Cover.Restart(i_cover_total, i_cover_cover, i_cover_white, b_cover_white_first, DealWords());
        AddViewOnTop(UIView.Cover_ChooseCard, true, false);
    });

    public void Cover_Result_Quit()
    {
        Cover.QuitGame();
        BackToChooser();
    }

    public void Cover_Exit() => AddViewOnTop(UIView.Cover_Exit, false, false);

    public void Cover_Exit_Confirm() => Cover_Result_Quit();

    public void Cover_Exit_Cancel() => RemoveViewOnTop();
}
