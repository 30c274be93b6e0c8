using Frolix.Engine;
using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>Before the first night, each player chooses a seat and then a card.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Waiting()
    {
        phases[StateID.choose_seat] = new(EnterState_ChooseSeat);
        phases[StateID.choose_card] = new(EnterState_ChooseCard);
    }

    /// <summary>The data for which the text was chosen. Null if this phase hasn't shown a text yet.</summary>
    string? seatStatus;

    /// <summary>
    /// The preference that stores for which game this device has got the narrator's volumes.
    /// The app may restart during the game.
    /// </summary>
    const string NarratorVolumesGameKey = "wolf_heard_in";

    static string CurrentGame => $"{room.ID}_{status.round}";

    static bool HasNarratorVolumes => user.data.GetString(NarratorVolumesGameKey, "") == CurrentGame;

    /// <summary>
    /// While this device is the narrator for a table, it uses the volumes that the host has tested.
    /// After its last sentence, the player's own volumes return.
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
        user.data.SetString(NarratorVolumesGameKey, CurrentGame);
        user.data.isNarrating = true;
        user.data.bgm = bgm;
        user.data.se = se;
    }

    /// <summary>Whether the host has confirmed that everyone at the table can hear this device.</summary>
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

    /// <summary>Shows which players still have to choose a seat or a card. Runs on every change of the room.</summary>
    void UpdateSeats()
    {
        if (state is not (DescState.choose_seat or DescState.choose_card))
            return;
        var choosesSeats = state == DescState.choose_seat;
        PlayerFace[] missing = [.. room.d_playerInfos.Values.Where(IsMissing).Select(info => Face(info.uid))];
        var waitStatus = $"{room.isHost} {status.host} {self.pid == -1} {missing.Length > 0}";
        if (waitStatus == seatStatus)
        {
            // Players may still be reading the text, so it stays.
            if (missing.Length > 0)
                desc.ShowPlayers(missing, animate: false);
            return;
        }

        seatStatus = waitStatus;
        var text = choosesSeats ? "wolf_txt_seat_wait" : "wolf_txt_choose_card_wait";
        Sentence awaited = new($"{text}_player", [missing]);

        if (missing.Length > 0 && choosesSeats && self.pid == -1)
        {
            ComposeDoubleLines(text, awaited);
        }
        else if (missing.Length > 0)
        {
            ComposeSingleLine(awaited, CreateWaitingCrew(3));
        }
        else if (!room.isHost)
        {
            ComposeDoubleLines($"{text}_done", new($"{text}_done_client", Face(status.host)), CreateWaitingCrew(3));
        }
        else if (choosesSeats || isRemote)
        {
            ComposeLineWithButtons($"{text}_done", [CreateChoice($"{text}_done_host", ContinueGame, kind: ButtonKind.Primary)]);
        }
        else
        {
            CheckVolume(CreateChoice($"{text}_done_host", () =>
            {
                // If another device has to continue as the narrator, it needs these volumes.
                status.telling_bgm = user.data.bgm;
                status.telling_se = user.data.se;
                room.UploadRoomStatus(status);
                ContinueGame();
            }, kind: ButtonKind.Primary));
        }

        bool IsMissing(PlayerInfo info)
        {
            if (choosesSeats)
                return info.pid == -1;
            return room.PlayerAction(info.uid)?.id is not (PlayerActionID.choose_card_confirm or PlayerActionID.assign_card_done);
        }

        void ContinueGame() =>
            room.SetSelfPlayerAction(choosesSeats ? PlayerActionID.assign_seat_done : PlayerActionID.assign_card_done);
    }

    /// <summary>
    /// Lets the host test the volume before the night.
    /// The players will have their eyes closed, and must hear this device.
    /// </summary>
    void CheckVolume(Button continueButton)
    {
        // The volumes are set to the maximum only once a game. Then the host can change them.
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

    /// <summary>A player without a seat can take a free one. A player with a seat can leave it.</summary>
    void OfferSeats()
    {
        foreach (var (pid, seat) in d_players_idx)
        {
            if (pid == self.pid)
                seat.SetCallback(() => Sit(-1), captionKey: "wolf_txt_btn_leave_seat");
            else
                seat.SetCallback(self.pid == -1 && seat.uid.Length == 0 ? () => Sit(pid) : null);
        }

        void Sit(int pid)
        {
            // A second tap would leave the seat again.
            Platform.Current.Input.IgnoreRepeatedTap();
            room.SetSelfPlayerAction(new PlayerAction { id = PlayerActionID.choose_seat, param_int = pid });
        }
    }
}
