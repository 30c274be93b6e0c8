using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Mastermind;

/// <summary>Putting a guess together: by taps, by dragging, or with the keys.</summary>
partial class MMPlayingComponent
{
    /// <summary>The own game goes on, and the room has a place for this player.</summary>
    bool CanGuess => !IsFinished && !IsGuessSent && room.IsInGame && Guesses.Count < MMCode.MaxGuesses;

    /// <summary>The guess was sent and is not judged yet: what the player sees is what counts.</summary>
    bool IsGuessSent => sent_beads_index == current_beads_index;

    bool CanSubmit() => CanGuess && !l_current_beads.Contains(Peg.None);

    /// <summary>The colour is there already, and the code has none twice.</summary>
    bool IsTaken(int colour) => !room.settings.mastermind_allow_repeat && l_current_beads.Contains(colour);

    void ClearBeads()
    {
        for (var i = 0; i < l_current_beads.Count; i++)
            l_current_beads[i] = Peg.None;
    }

    /// <summary>A colour goes into the first free place.</summary>
    void OnClickBtn(int colour)
    {
        var free = l_current_beads.IndexOf(Peg.None);
        if (free >= 0)
            PlaceColour(colour, free);
    }

    /// <summary>A colour was dropped. In a past guess it counts for the same place of the current one.</summary>
    void OnDrop(int slot, MMPlaying_Bead bead) => PlaceColour(bead.Colour, slot);

    void PlaceColour(int colour, int slot)
    {
        if (!CanGuess || IsTaken(colour))
            return;
        l_current_beads[slot] = colour;
        AudioSet.playSFX("mm0");
        UpdateElements(true);
    }

    void OnClickCol(int slot)
    {
        if (!CanGuess)
            return;
        l_current_beads[slot] = Peg.None;
        UpdateElements(true);
    }

    void RemoveLastColour()
    {
        var last = l_current_beads.FindLastIndex(colour => colour != Peg.None);
        if (last >= 0)
            OnClickCol(last);
    }

    void OnClickSubmit()
    {
        if (!CanSubmit())
            return;
        sent_beads_index = current_beads_index;
        UpdateElements(true);
        room.SetSelfPlayerAction(new Wolf.PlayerAction
        {
            id = Wolf.PlayerActionID.mastermind_submit,
            target = MMRules.Mastermind_IntListToStr(l_current_beads),
            param_int = Guesses.Count,
        }, WhenOpen(Redraw));
    }

    /// <summary>Digits take colours, as the tray says.</summary>
    void OnKey(KeyPress key)
    {
        if (key.Repeat || !isShowing)
            return;
        if (key.Key is >= Key.Digit0 and <= Key.Digit9)
        {
            var colour = (key.Key - Key.Digit0 + 9) % 10;
            if (colour < tray.ColourCount)
                OnClickBtn(colour);
        }
        else if (key.Key == Key.Backspace)
        {
            RemoveLastColour();
        }
        else if (key.Key == Key.Enter)
        {
            OnClickSubmit();
        }
    }
}
