using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The turns of single roles at night. The player with the role opens their eyes and acts.
/// All other living players keep their eyes closed, and dead players watch. Texts and clips are named after the role.
/// </summary>
partial class WolfPlayingComponent
{
    /// <summary>Begins the turn of a role.</summary>
    /// <param name="showChoice">Shows the choice to the player with the role. Not called if this player is dead.</param>
    /// <param name="seatState">The marks at the seats, for the player with the role and for dead players.</param>
    /// <param name="showToDead">
    /// Shows the turn to dead players, if the player with the role is alive. By default, they see a sentence.
    /// </param>
    void EnterNightTurn(
        DescState turn, JobID job, Action showChoice,
        IconState seatState = IconState.normal,
        Action<PlayerFace>? showToDead = null)
    {
        if (!Begin(turn))
            return;
        TimeSlice(START, 0, late =>
        {
            var isOwner = self.job == job;
            if (!isOwner && !self.is_dead)
            {
                CloseEyesForTurn($"wolf_remote_{job}_start", late);
                return;
            }

            if (isOwner)
                WakeUp(late);
            SetIconState(self.is_dead && isOwner ? IconState.init : seatState);

            if (isOwner && self.is_dead)
            {
                HideTimer();
                ComposeSingleLine("wolf_txt_dead_skip");
            }
            else if (isOwner)
            {
                showChoice();
            }
            else if (room.PlayerInfo(job) is not { is_dead: false } holder)
            {
                ComposeSingleLine($"wolf_txt_{job}_spectate_dead");
            }
            else if (showToDead != null)
            {
                showToDead(Face(holder.uid));
            }
            else
            {
                ComposeSingleLine(new($"wolf_txt_{job}_spectate", Face(holder.uid)));
            }
        });
        NarrateWakeUp($"night_{job}_open");
        NarrateWarning();
    }

    /// <summary>Ends the turn of a role.</summary>
    /// <param name="outcome">
    /// Returns the sentence about the result for dead players. Its parameter is the player with the role.
    /// </param>
    void EnterNightTurn_End(DescState end, JobID job, Func<PlayerFace, Sentence>? outcome = null)
    {
        var isLate = IsLateForTurn;
        if (!Begin(end))
            return;

        if (!self.is_dead && self.job != job)
        {
            KeepSleeping(END, isLate ? $"wolf_remote_{job}_start" : null);
        }
        else
        {
            TimeSlice(END, 0, late =>
            {
                if (!self.is_dead)
                    CloseEyesForTurn(null, late);
                else if (outcome != null && self.job != job && room.PlayerInfo(job) is { is_dead: false } holder)
                    ShowOutcome(outcome(Face(holder.uid)));
            });
        }

        Narrate(END, status.next_state_extra_delay * .001f, $"night_{job}_close");

        void ShowOutcome(Sentence text)
        {
            // In the witch's turn, the victim looks dead. A healed player must look alive again.
            SetIconState(IconState.normal);
            ComposeSingleLine(text);
        }
    }

    void WakeUp(bool late)
    {
        OpenEyes(late);
        ShowActionTime();
    }

    /// <summary>
    /// Closes the eyes of a living player who has no turn.
    /// Players in different places read a text about the turn instead.
    /// </summary>
    void CloseEyesForTurn(string? text, bool late)
    {
        CloseEyes(late);
        if (text == null && !isRemote)
            return;
        SetIconState(IconState.normal);
        ComposeSingleLine(text ?? "wolf_remote_night_start");
    }

    /// <summary>Whether this device has missed the start of the turn. Valid only before <see cref="Begin"/>.</summary>
    bool IsLateForTurn => state_start != status.state_start;

    /// <summary>
    /// Keeps this player's eyes closed when the turn of another player ends. The text about the turn stays
    /// until the narrator announces the end, because an early end would reveal that the other player is alive.
    /// </summary>
    /// <param name="text">The text for the turn, if this device has missed its start. Otherwise null.</param>
    void KeepSleeping(long end, string? text)
    {
        if (text != null)
            TimeSlice(START, 0, late => CloseEyesForTurn(text, late));
        TimeSlice(end, status.next_state_extra_delay * .001f, late => CloseEyesForTurn(null, late));
    }

    void NarrateWarning()
    {
        if (!room.IsActionNoTimeLimit)
            Narrate(START, room.TotalRoundTime * .001f - WarningTime, "night_5");
    }

    /// <summary>Lets the player with the role choose a living player.</summary>
    void ChoosePlayer(Func<PlayerInfo, bool> canChoose, Action<PlayerInfo> onChosen) =>
        SetIconCallback("wolf_txt_btn_choose_marker", info => !info.is_dead && canChoose(info), onChosen);

    /// <summary>Whether the player has seen a role in this turn.</summary>
    bool hasLooked;

    /// <summary>
    /// Shows the role or the side that the player wanted to see.
    /// The room must know the choice first, so the player can see only one role a night.
    /// After a lost connection, the answer is shown again. The turn ends when the player closes the answer.
    /// </summary>
    void ShowAnswer(PlayerInfo info, Sentence text, JobID verdict, Action onClosed)
    {
        if (hasLooked)
            return;
        hasLooked = true;
        ClearIconCallbacks();
        desc.HideAuxBtn();
        if (!room.selfPlayerAction.confirmed)
            ShowMessage(text, onClosed, new Verdict(Face(info.uid), verdict));
    }

    static bool HasActed(PlayerActionID id) => room.selfPlayerAction.id == id;
}
