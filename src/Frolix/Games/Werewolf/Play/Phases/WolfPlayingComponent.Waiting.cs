using Frolix.Engine;
using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>Before the first night: everybody takes a seat, and then a card.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Waiting()
    {
        phases[StateID.choose_seat] = new(EnterState_ChooseSeat);
        phases[StateID.choose_card] = new(EnterState_ChooseCard);
    }

    /// <summary>Whom the table waits for and what it says so far; null when that has to be said anew.</summary>
    string? seatStatus;

    /// <summary>
    /// The preference with the game for which this device has the narrator's volumes.
    /// The app may start anew in the middle of it.
    /// </summary>
    const string NarratorVolumesKey = "wolf_heard_in";

    static string CurrentGame => $"{room.ID}_{status.round}";

    static bool HasNarratorVolumes => user.data.GetString(NarratorVolumesKey, "") == CurrentGame;

    /// <summary>
    /// Whichever device tells the story at one table does so at the volumes that were tried out,
    /// to the end of its last sentence. Then the player's own are back.
    /// </summary>
    void StepVolumes()
    {
        var isNarrating = UsesNarratorVolumes() || user.data.isNarrating && user.audio.as_speech.IsPlaying;
        if (isNarrating == user.data.isNarrating)
            return;
        if (isNarrating && !HasNarratorVolumes)
            SetNarratorVolumes(status.telling_bgm, status.telling_se);
        user.data.isNarrating = isNarrating;

        static bool UsesNarratorVolumes()
        {
            if (isRemote)
                return false;
            var isBefore = status.state is StateID.choose_seat or StateID.choose_card;
            return isBefore ? room.isHost && HasNarratorVolumes : IsNarrator;
        }
    }

    static void SetNarratorVolumes(float bgm, float se)
    {
        user.data.SetString(NarratorVolumesKey, CurrentGame);
        user.data.isNarrating = true;
        user.data.bgm = bgm;
        user.data.se = se;
    }

    /// <summary>Everybody at the table hears this device.</summary>
    bool isVolumeConfirmed;

    void EnterState_ChooseSeat() => EnterWaiting(DescState.choose_seat, IconState.choose_seat);

    void EnterState_ChooseCard() => EnterWaiting(DescState.choose_card, IconState.normal);

    void EnterWaiting(DescState next, IconState seatState)
    {
        if (!Begin(next))
            return;
        TimeSlice(START, 0, _ =>
        {
            HideDay();
            SetIconState(seatState);
        });
    }

    /// <summary>Runs on every change of the room.</summary>
    void UpdateSeats()
    {
        if (state is not (DescState.choose_seat or DescState.choose_card))
            return;
        var seats = state == DescState.choose_seat;
        string[] missing = [.. room.d_playerInfos.Values.Where(IsMissing).Select(info => info.uid)];
        var waitStatus = $"{room.isHost} {self.pid == -1} {string.Join(',', missing)}";
        if (waitStatus == seatStatus)
            return;

        seatStatus = waitStatus;
        var text = seats ? "wolf_txt_seat_wait" : "wolf_txt_choose_card_wait";
        Sentence awaited = new($"{text}_player", missing.Select(Face));

        if (missing.Length > 0 && seats && self.pid == -1)
        {
            ComposeDoubleLines(text, awaited);
        }
        else if (missing.Length > 0)
        {
            ComposeSingleLine(awaited, CreateWaitingCrew(3));
        }
        else if (!room.isHost)
        {
            ComposeDoubleLines($"{text}_done", $"{text}_done_client", CreateWaitingCrew(3));
        }
        else if (seats || isRemote)
        {
            ComposeLineWithButtons($"{text}_done", [CreateChoice($"{text}_done_host", GoOn, kind: ButtonKind.Primary)]);
        }
        else
        {
            CheckVolume(CreateChoice($"{text}_done_host", () =>
            {
                // For whoever may have to go on with the story.
                status.telling_bgm = user.data.bgm;
                status.telling_se = user.data.se;
                room.UploadRoomStatus(status);
                GoOn();
            }, kind: ButtonKind.Primary));
        }

        bool IsMissing(PlayerInfo info)
        {
            if (seats)
                return info.pid == -1;
            return room.PlayerAction(info.uid)?.id is not (PlayerActionID.choose_card_confirm or PlayerActionID.assign_card_done);
        }

        void GoOn() => room.SetSelfPlayerAction(seats ? PlayerActionID.assign_seat_done : PlayerActionID.assign_card_done);
    }

    /// <summary>This device tells the story to people with their eyes closed: they must hear it before the night begins.</summary>
    void CheckVolume(Button continueButton)
    {
        // Once a game: after that it is up to the host.
        if (!HasNarratorVolumes)
        {
            SetNarratorVolumes(1, 1);
            isVolumeConfirmed = false;
        }
        continueButton.Enabled = isVolumeConfirmed;

        var toggle = new Checkbox("Wolf_Playing_volume_toggle", 64)
        {
            Label = { FontSize = Theme.Lead },
            IsOn = isVolumeConfirmed,
            Changed = on => continueButton.Enabled = isVolumeConfirmed = on,
        };
        ComposeLineWithButtons("Wolf_Playing_volume", [toggle, continueButton], new Row
        {
            Height = 110, Gap = 2 * Theme.PanelGap,
            Children =
            [
                CreateSlider("Wolf_Playing_volume_music", user.data.bgm, v => user.data.bgm = v),
                CreateSlider("Wolf_Playing_volume_sounds", user.data.se, v => user.data.se = v),
            ],
        });

        static Column CreateSlider(string key, float value, Action<float> changed) => new()
        {
            Gap = Theme.Gap2,
            Children =
            [
                new SurfaceLabel(key) { FontSize = Theme.Body },
                new SliderBar
                {
                    Width = 440,
                    Value = value, Changed = changed,
                    Settled = _ => Services.AudioSet.playGenericSFX(),
                },
            ],
        };
    }

    /// <summary>Whoever stands may sit down, and whoever sits may stand up.</summary>
    void OfferSeats()
    {
        foreach (var (pid, seat) in d_players_idx)
        {
            if (pid == self.pid)
                seat.SetCallback(() => Sit(-1), captionKey: "wolf_txt_btn_leave_seat");
            else
                seat.SetCallback(self.pid == -1 && seat.uid.Length == 0 ? () => Sit(pid) : null);
        }

        static void Sit(int pid) =>
            room.SetSelfPlayerAction(new PlayerAction { id = PlayerActionID.choose_seat, param_int = pid });
    }
}
