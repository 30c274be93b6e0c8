using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The turns of single roles at night. Whoever has the role opens their eyes and acts, the others who live keep them closed, and
/// the dead watch. Texts and clips are called after the role.
/// </summary>
partial class WolfPlayingComponent
{
    /// <summary>The begin of such a turn.</summary>
    /// <param name="showChoice">What the role does, when it lives.</param>
    /// <param name="seatState">What those who see something see on the seats.</param>
    /// <param name="showToDead">What the dead see while the role lives; by default a sentence.</param>
    void EnterNightTurn(DescState turn, JobID job, Action showChoice, IconState seatState = IconState.normal, Action<PlayerFace>? showToDead = null)
    {
        if (!Begin(turn))
            return;
        TimeSlice(START, 0, late =>
        {
            var isOwner = self.job == job;
            if (!isOwner && !self.is_dead)
            {
                Sleep($"wolf_remote_{job}_start", late);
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

    /// <summary>Its end.</summary>
    /// <param name="outcome">What the dead learn of it, with the player who has the role.</param>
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
                    Sleep(null, late);
                else if (outcome != null && self.job != job && room.PlayerInfo(job) is { is_dead: false } holder)
                    ComposeSingleLine(outcome(Face(holder.uid)));
            });
        }

        Narrate(END, status.next_state_extra_delay * .001f, $"night_{job}_close");
    }

    void WakeUp(bool late)
    {
        OpenEyes(late);
        ShowActionTime();
    }

    /// <summary>For the living whose turn it isn't. Who plays from elsewhere reads what happens.</summary>
    void Sleep(string? text, bool late)
    {
        CloseEyes(late);
        if (text == null && !isRemote)
            return;
        SetIconState(IconState.normal);
        ComposeSingleLine(text ?? "wolf_remote_night_start");
    }

    /// <summary>The device comes into the middle of the turn. Asked before the phase begins.</summary>
    bool IsLateForTurn => state_start != status.state_start;

    /// <summary>Somebody else's turn has ended. For who sleeps it lasts until the voice closes it: only the living are quick.</summary>
    /// <param name="text">What has stood there since the turn began, for who comes only now.</param>
    void KeepSleeping(long end, string? text)
    {
        if (text != null)
            TimeSlice(START, 0, late => Sleep(text, late));
        TimeSlice(end, status.next_state_extra_delay * .001f, late => Sleep(null, late));
    }

    void NarrateWarning()
    {
        if (!room.IsActionNoTimeLimit)
            Narrate(START, room.TotalRoundTime * .001f - WarningTime, "night_5");
    }

    /// <summary>Lets the role choose somebody.</summary>
    void ChoosePlayer(Func<PlayerInfo, bool> canChoose, Action<PlayerInfo> onChosen) =>
        SetIconCallback("wolf_txt_btn_choose_marker", info => !info.is_dead && canChoose(info), onChosen);

    /// <summary>The player has looked at somebody in this turn.</summary>
    bool hasLooked;

    /// <summary>
    /// Tells what a look has shown. The look counts as soon as the room knows of it, and only then comes the answer, so there is
    /// one a night; after a lost line it is there again. The turn ends when it is put away.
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
