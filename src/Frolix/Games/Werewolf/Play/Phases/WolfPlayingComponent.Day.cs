using Frolix.Engine;
using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>Dawn, the speeches with the speaker's choices, and last words.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Day()
    {
        phases[StateID.day_start] = new(EnterState_DayStart);
        phases[StateID.day] = CreateDebate(
            new(EnterState_Day_Speak, EnterState_Day_Speak_End),
            new(EnterState_Day_Vote, EnterState_Day_Vote_End));
        phases[StateID.last_word] = new(EnterState_LastWord, EnterState_LastWord_End);
    }

    void EnterState_DayStart()
    {
        if (!Begin(DescState.day_start))
            return;

        var dead = SplitUids(room.RoomEventTarget(EventID.night_end, status.day - 1));
        TimeSlice(START, 0, late =>
        {
            OpenEyes(late);
            SetIconState(IconState.day_start);
            ShowDay(daytime: true);
            ComposeSingleLine("wolf_txt_day_start", new SkyPicture(rises: true));
        });
        NarrateWakeUp(dead.Length == 0 ? "day_start_safe" : "day_start_kill");

        TimeSlice(STEP, 0, late =>
        {
            OpenEyes(late);
            ShowDay(daytime: true);
            SetIconState(dead.Length == 0 || late ? IconState.normal : IconState.day_start);
            if (dead.Length > 0)
            {
                // Each name appears together with its portrait. Then the death is shown at the seat too.
                PlayerFace[] faces = [.. dead.Select(Face)];
                FallenPicture picture = null!;
                picture = new FallenPicture(
                    faces, late, isSecret: true,
                    onTurned: i =>
                    {
                        if (!late)
                            PlayEffect("card_flip");
                        if (!picture.IsRow)
                            desc.ShowPlayers(faces[..(i + 1)], animate: true);
                        if (i == faces.Length - 1)
                            RepeatInToast(new("wolf_txt_day_start_killed", [faces]), "");
                    },
                    onFell: i => ShowDeathAtSeat(dead[i], late));
                desc.Compose(new("wolf_txt_day_start_killed", ""), "", [], picture);
                return;
            }

            ComposeSingleLine("wolf_txt_day_start_safe", CreateWaitingCrew(5, 170));
            if (!late)
                confetti.Burst();
        });
    }

    void EnterState_Day_Speak()
    {
        if (rules.UpdatingKnight())
        {
            EnterState_Knight_Reveal();
            return;
        }
        if (!Begin(DescState.day_speak, status.pid))
            return;

        var isFirst = ParseSeats(status.target).IndexOf(status.pid) == 0;
        if (!isFirst)
        {
            Narrate(START, 0, "day_speak_next");
        }
        else
        {
            if (status.elder_muted is { Length: > 0 } muted && !room.PlayerInfo(muted).is_dead)
                TimeSlice(START, 0, _ => ComposeSingleLine(new("wolf_txt_day_mute", Face(muted))), compulsory: false);
            TimeSlice(STEP, 0, _ =>
            {
                ComposeSingleLine("wolf_txt_day_speak_draw");
                Icon_RandomSpeak(status.pid);
            });
            Narrate(STEP, 0, "day_draw");
        }

        TimeSlice(START, status.extra_round_time * .001f, _ =>
        {
            ShowSpeakTime();
            SetIconState(IconState.day_speak);
            Button power = null!;
            power = CreateChoice("wolf_txt_btn_skill", () => UsePower(power));
            ComposeSpeech("wolf_txt_day_speak", [power, CreateEndSpeechButton(PlayerActionID.day_speak_confirm)]);
        });
    }

    /// <summary>Shows the speaker. Only the speaker gets the buttons. Votes stay visible.</summary>
    /// <param name="key">
    /// Key of the text. If the speaker is muted, "_muted" is added. On the speaker's device, "_self" is added.
    /// </param>
    void ComposeSpeech(string key, IReadOnlyList<Widget> buttons)
    {
        var player = FaceAtSeat(status.pid);
        var isSelf = status.pid == self.pid;
        if (rules.IsMuted(room.UID(status.pid)))
            key += "_muted";
        if (isSelf)
            key += "_self";

        speakerPicture = new SpeakerPicture(player);
        ComposeLineWithButtonsOrGraph(new(key, player), isSelf ? buttons : [], speakerPicture);
    }

    static Button CreateEndSpeechButton(PlayerActionID action) =>
        CreateChoice("wolf_txt_btn_skip_speak", () => room.SetSelfPlayerAction(action), kind: ButtonKind.Primary);

    /// <summary>
    /// Uses the power of the player's role during a speech.
    /// All speakers have the button, so that it doesn't reveal their roles.
    /// </summary>
    void UsePower(Button button)
    {
        if (self is { job: JobID.knight, used_1: false })
        {
            Ask(
                "wolf_txt_skill_dialog_knight", "wolf_txt_btn_reveal",
                done => room.SetSelfPlayerAction(PlayerActionID.knight_reveal, done),
                message: "wolf_txt_skill_dialog_knight_desc");
        }
        else if (Helper.CanSuicideWolf(self.job))
        {
            Ask(
                "wolf_txt_skill_dialog_wolf", "wolf_txt_btn_suicide",
                done => room.SetSelfPlayerAction(PlayerActionID.wolf_suicide, done),
                harms: true, message: "wolf_txt_skill_dialog_wolf_desc");
        }
        else
        {
            Motion.Shake(button);
        }
    }

    void EnterState_Day_Speak_End()
    {
        if (!Begin(DescState.day_speak_end))
            return;
        TimeSlice(END, 0, late =>
        {
            SetIconState(IconState.day_end);
            var player = FaceAtSeat(status.pid);
            var target = Face(status.trigger?.target);
            switch (status.trigger?.id)
            {
                case EventID.knight_death:
                    ComposeSingleLine(new("wolf_txt_knight_death", player, target), new FallenPicture([player], late));
                    break;
                case EventID.knight_kill:
                    ComposeDoubleLines(
                        new("wolf_txt_knight_kill", player, target), "wolf_txt_knight_kill_2",
                        new FallenPicture([target], late));
                    break;
                case EventID.wolf_suicide:
                    ComposeDoubleLines(
                        new("wolf_txt_wolf_suicide_1", player), "wolf_txt_wolf_suicide_2",
                        new FallenPicture([player], late));
                    break;
                default:
                    var speaker = room.UID(status.pid);
                    var endText = room.IsAbsent(speaker) ? new Sentence("wolf_txt_day_speak_end_absent", player)
                        : rules.IsMuted(speaker) ? "wolf_txt_day_speak_end_muted"
                        : "wolf_txt_day_speak_end";
                    ComposeDoubleLines(
                        endText,
                        status.next_pid > 0 ? new Sentence("wolf_txt_day_speak_next", FaceAtSeat(status.next_pid)) : "");
                    break;
            }
        });
    }

    void EnterState_Knight_Reveal()
    {
        if (!Begin(DescState.knight_reveal))
            return;
        TimeSlice(START, 0, _ =>
        {
            SetIconState(IconState.day_speak);
            var knight = FaceAtSeat(status.pid);
            var isSelf = status.pid == self.pid;
            ComposeSingleLine(
                isSelf ? "wolf_txt_knight_reveal_self" : new Sentence("wolf_txt_knight_reveal", knight),
                new SpeakerPicture(knight));
            if (isSelf)
            {
                ChoosePlayer(info => info.uid != room.self_uid, info =>
                {
                    if (!HasActed(PlayerActionID.knight_spot))
                    {
                        Ask(
                            new("wolf_txt_knight_reveal_dialog", Face(info.uid)), "wolf_txt_btn_challenge",
                            done => room.SetSelfPlayerAction(PlayerActionID.knight_spot, info.uid, done),
                            harms: true);
                    }
                });
            }
        });
    }

    void EnterState_LastWord()
    {
        if (!Begin(DescState.last_word, status.pid))
            return;
        TimeSlice(START, 0, _ =>
        {
            ShowSpeakTime();
            SetIconState(IconState.day_end);
            SetSpeak(status.pid);
            ComposeSpeech("wolf_txt_last_words", [CreateEndSpeechButton(PlayerActionID.last_word_confirm)]);
        });
    }

    void EnterState_LastWord_End()
    {
        if (!Begin(DescState.last_word_end, status.pid))
            return;
        TimeSlice(END, 0, _ =>
        {
            SetSpeak(-1);
            var player = FaceAtSeat(status.pid);
            ComposeSingleLineOrGraph(new("wolf_txt_last_words_end", player), new FallenPicture([player], isFinished: true));
        });
    }

    // ---- the first speaker

    void SetSpeak(int pid)
    {
        foreach (var (seat, _) in d_players)
            seat.IsSpeaking = seat.pid == pid;
    }

    /// <summary>
    /// A light moves from one living player to the next, gets slower,
    /// and stops at the speaker whom the host's rules have chosen.
    /// </summary>
    void Icon_RandomSpeak(int pid)
    {
        const int maxLapSteps = 32;
        int[] seats = [.. room.Alive().Select(info => info.pid).Order()];
        var speakerIndex = Array.IndexOf(seats, pid);
        if (speakerIndex < 0)
            return;

        StopDraw();
        if (seats.Length == 1)
        {
            SetSpeak(pid);
            return;
        }
        var steps = speakerIndex + maxLapSteps / seats.Length * seats.Length;
        new Sequence(this, unscaled: true).Run(k("day_speak_draw_time") - .2, t =>
        {
            var step = (int)(steps * MathF.Sin(t * MathF.PI / 2) + .001f);
            SetSpeak(seats[step % seats.Length]);
        });
    }

    void StopDraw() => Platform.Current.Scene.Sequences.Kill(this);
}
