using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>The vote of the day, and the run-off after a tie.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Votes() => phases[StateID.day_resolve] = CreateDebate(
        new(EnterState_Day_Resolve_Speak, EnterState_Day_Resolve_Speak_End),
        new(EnterState_Day_Resolve_Vote, EnterState_Day_Resolve_Vote_End));

    void EnterState_Day_Vote()
    {
        if (!Begin(DescState.day_vote))
            return;
        TimeSlice(START, 0, _ =>
        {
            ShowActionTime();
            ComposeSingleLine("wolf_txt_day_vote", lamps = new VoteLamps());
            if (!self.is_dead)
                OfferVote(PlayerActionID.day_vote, info => !info.is_dead);
            // Must be last, because a player who rejoins may have voted already.
            SetIconState(IconState.day_vote);
        });
        Narrate(START, 0, "day_vote_start");
    }

    /// <summary>One lamp for each player who can vote. It is lit after the player has voted.</summary>
    VoteLamps? lamps;

    /// <summary>Whether the table has shown the player that the vote was received.</summary>
    bool hasVoted;

    void OfferVote(PlayerActionID vote, Func<PlayerInfo, bool> canChoose)
    {
        SetIconCallback("wolf_txt_btn_vote_marker", canChoose, info =>
        {
            if (!info.is_dead)
            {
                Ask(
                    new("wolf_txt_vote_confirm", Face(info.uid)), "wolf_txt_btn_vote_marker",
                    done => room.SetSelfPlayerAction(vote, info.uid, done),
                    harms: true);
            }
        });
        desc.AddAuxBtn("wolf_txt_btn_forfeit", () => Ask(
            "wolf_txt_vote_forfeit_confirm", "wolf_txt_btn_forfeit",
            done => room.SetSelfPlayerAction(vote, "", done)));
    }

    void EnterState_Day_Vote_End() => EnterVoteEnd(DescState.day_vote_end, IconState.day_vote_end);

    void EnterState_Day_Resolve_Vote_End() => EnterVoteEnd(DescState.day_resolve_vote_end, IconState.day_resolve_end);

    /// <summary>Counts the votes on the screen, and then shows the result.</summary>
    void EnterVoteEnd(DescState end, IconState seatState)
    {
        if (!Begin(end))
            return;
        TimeSlice(END, 0, late => ShowVoteCount(animate: !late));
        TimeSlice(STEP, 0, late =>
        {
            if (!desc.ShowsGraph)
                ShowVoteCount(animate: false);
            SetIconState(seatState);

            if (OutcomeTexts(status.trigger?.next) is not var (one, two))
                return;
            var dead = VotedOut;
            var picture = dead.Length == 0
                ? null
                : new FallenPicture([.. dead.Select(Face)], late, onFell: i => ShowDeathAtSeat(dead[i], late));
            ComposeDoubleLinesOrGraph(one, two, picture);
        });

        void ShowVoteCount(bool animate)
        {
            ComposeSingleLine("");
            if (status.trigger is { id: EventID.day_result or EventID.resolve_result } result)
                ComposeGraph(() => [ReadGraph(result.target)], animate);
        }
    }

    static (Sentence One, Sentence Two)? OutcomeTexts(RoomEvent? outcome)
    {
        switch (outcome?.id)
        {
            case EventID.day_kill or EventID.resolve_kill:
                var text = outcome.id == EventID.day_kill ? "wolf_txt_day_vote_end" : "wolf_txt_day_resolve_end";
                var dead = ParseFaces(outcome.target);
                return dead.Length < 2
                    ? (new($"{text}_1", dead), $"{text}_2")
                    : (new($"{text}_1_multiple", dead[0], dead[1..]), $"{text}_2_multiple");
            case EventID.day_draw:
                return ("wolf_txt_day_vote_end_tie_1", "wolf_txt_day_vote_end_tie_2");
            case EventID.day_draw_all:
                return ("wolf_txt_day_vote_end_tie_1", "wolf_txt_day_vote_end_tie_3");
            case EventID.day_skip:
                return ("wolf_txt_day_vote_skip", "");
            case EventID.resolve_tie:
                return ("wolf_txt_day_resolve_end_tie_1", "wolf_txt_day_resolve_end_tie_2");
            default:
                return null;
        }
    }

    void EnterState_Day_Resolve_Speak()
    {
        if (!Begin(DescState.day_resolve_speak, status.pid))
            return;
        TimeSlice(START, 0, _ =>
        {
            ShowSpeakTime();
            SetIconState(IconState.day_resolve_speak);
            ComposeSpeech("wolf_txt_day_resolve_speak", [CreateEndSpeechButton(PlayerActionID.resolve_speak_confirm)]);
        });
        if (ParseSeats(status.target).Order().First() != status.pid)
            Narrate(START, 0, "day_speak_next");
    }

    void EnterState_Day_Resolve_Speak_End()
    {
        if (Begin(DescState.day_resolve_speak_end, status.pid))
            TimeSlice(END, 0, _ => ComposeSingleLineOrGraph("wolf_txt_day_speak_end"));
    }

    void EnterState_Day_Resolve_Vote()
    {
        if (!Begin(DescState.day_resolve_vote))
            return;
        TimeSlice(START, 0, _ =>
        {
            var tied = rules.RoomTargets();
            ShowActionTime();
            ComposeDoubleLines("wolf_txt_day_resolve_vote_1", "wolf_txt_day_resolve_vote_2", lamps = new VoteLamps());
            if (!self.is_dead && !tied.Contains(self.pid))
                OfferVote(PlayerActionID.resolve_vote, info => tied.Contains(info.pid));
            SetIconState(IconState.day_resolve);
        });
        Narrate(START, 0, "day_vote_start");
    }
}
