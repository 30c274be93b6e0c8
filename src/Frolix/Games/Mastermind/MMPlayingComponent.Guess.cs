using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;
using Frolix.Services;

namespace Frolix.Games.Mastermind;

/// <summary>The player's input for a guess: taps, drags and keys.</summary>
partial class MMPlayingComponent
{
    /// <summary>Whether the player can change the current guess.</summary>
    bool CanGuess => !IsFinished && !IsGuessSent && room.IsInGame && Guesses.Count < MMCode.MaxGuesses;

    /// <summary>Whether the current guess was sent, but has no result yet. It can't be changed any more.</summary>
    bool IsGuessSent => sent_beads_index == current_beads_index;

    bool CanSubmit() => CanGuess && !l_current_beads.Contains(Peg.None);

    /// <summary>Whether the guess already has this colour, in a game without repeated colours.</summary>
    bool IsTaken(int colour) => !room.settings.mastermind_allow_repeat && l_current_beads.Contains(colour);

    void ClearBeads()
    {
        for (var i = 0; i < l_current_beads.Count; i++)
            l_current_beads[i] = Peg.None;
    }

    /// <summary>Puts the colour into the first free slot. If there is none, the button that sends the guess shakes.</summary>
    void OnClickBtn(int colour)
    {
        var free = l_current_beads.IndexOf(Peg.None);
        if (free >= 0)
            PlaceColour(colour, free);
        else if (CanSubmit() && !IsTaken(colour))
            Motion.Shake(btn_submit);
    }

    /// <summary>Puts the dropped colour into this slot of the current guess, even if it was dropped on a past one.</summary>
    void OnDrop(int slot, MMPlaying_Bead bead) => PlaceColour(bead.Colour, slot);

    void PlaceColour(int colour, int slot)
    {
        if (!CanGuess || IsTaken(colour))
            return;
        l_current_beads[slot] = colour;
        AudioSet.playSFX("mm0");
        UpdateElements(true);
    }

    /// <summary>Empties a slot. If the slot is already empty, the tray with the colours shakes.</summary>
    void OnClickCol(int slot)
    {
        if (!CanGuess)
            return;
        if (l_current_beads[slot] == Peg.None)
        {
            Motion.Shake(tray);
            return;
        }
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

    /// <summary>The digit keys select the colours, as shown on the tray.</summary>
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
