using Frolix.Online;

namespace Frolix.Games.Undercover;

/// <summary>The lobby of undercover. Its host chooses the two words of the next game at random.</summary>
sealed class CoverOnline_LobbyComponent() : OnlineLobbyComponent(CoverOnline.Online)
{
    protected override void ToSettings()
    {
        var words = user.cover;
        if (!words.HasWords)
        {
            ShowToast("common_no_words");
            return;
        }
        var index = words.GetNewIndex();
        words.GetPhrases(index, out room.settings.word_civ, out room.settings.word_spy);
        words.CompleteIndex(index);
        base.ToSettings();
    }
}
