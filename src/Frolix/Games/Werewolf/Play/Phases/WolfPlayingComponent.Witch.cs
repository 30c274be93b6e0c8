using Frolix.Engine;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>The witch has a potion that heals and a potion that kills. Each can be used once a game.</summary>
partial class WolfPlayingComponent
{
    void AddPhases_Witch() => phases[StateID.night_witch] = new(EnterState_NightWitch, EnterState_NightWitch_End);

    /// <summary>The user id of the player whom the witch can heal tonight. Empty if there are no victims or several.</summary>
    static string Victim
    {
        get
        {
            var targets = room.RoomEventTargets([EventID.wolf_kill, EventID.gargoyle_kill]);
            return targets.Where(VoteItem.IsPlayer).ToArray() is [var one] ? one : "";
        }
    }

    /// <summary>Whether the witch is choosing a player to poison. Changes of the room must not close this step.</summary>
    bool IsPoisoning => state == DescState.night_witch_choose_poison && state_start == status.state_start;

    void EnterState_NightWitch()
    {
        if (!IsPoisoning)
        {
            EnterNightTurn(
                DescState.night_witch, JobID.witch, ShowPotions,
                seatState: self is { job: JobID.witch, used_2: true } ? IconState.init : IconState.night_witch);
        }
    }

    void ShowPotions()
    {
        var victim = self.used_2 ? "" : Victim;
        Sentence text = victim.Length == 0 && self.used_1 ? "wolf_txt_witch_nothing"
            : self.used_2 ? "wolf_txt_witch_used_potion"
            : victim.Length > 0 ? new Sentence("wolf_txt_witch_killed", Face(victim))
            : "wolf_txt_witch_killed_none";
        ComposeLineWithButtons(text,
        [
            CreateChoice("wolf_txt_witch_btn_potion", () => Heal(victim), victim.Length > 0, icon: "heart"),
            CreateChoice("wolf_txt_witch_btn_poison", ChoosePoison, !self.used_1, icon: "potion"),
        ]);
        desc.AddAuxBtn("wolf_txt_btn_skip", () => room.SetSelfPlayerAction(PlayerActionID.witch_skip));
    }

    void Heal(string victim)
    {
        if (status.day > 1 && victim == room.self_uid && !room.settings.b_allowWitchSelfSafeAfter1st)
        {
            ShowMessage("wolf_txt_witch_potion_self");
        }
        else
        {
            Ask(
                "wolf_txt_witch_potion_dialog", "wolf_txt_witch_btn_potion",
                done => room.SetSelfPlayerAction(PlayerActionID.witch_heal, victim, done));
        }
    }

    void ChoosePoison()
    {
        if (!Begin(DescState.night_witch_choose_poison))
            return;
        // The button that leads back appears at the same place.
        Platform.Current.Input.IgnoreRepeatedTap();
        ShowActionTime();
        NarrateWarning();

        ChoosePlayer(_ => true, info => Ask(
            new("wolf_txt_witch_poison_dialog", Face(info.uid)), "wolf_txt_witch_btn_poison",
            done => room.SetSelfPlayerAction(PlayerActionID.witch_kill, info.uid, done),
            harms: true));
        ComposeLineWithButtons("wolf_txt_witch_poison_choose", [CreateChoice("wolf_txt_btn_back", () =>
        {
            if (!Begin(DescState.night_witch))
                return;
            // The button that ends the turn appears beside this place.
            Platform.Current.Input.IgnoreRepeatedTap();
            ShowActionTime();
            NarrateWarning();
            ShowPotions();
        })]);
    }

    void EnterState_NightWitch_End() => EnterNightTurn_End(DescState.night_witch_end, JobID.witch, witch =>
        room.RoomEvent(EventID.witch_heal, -1) is { } heal ? new("wolf_txt_witch_spectate_end_potion", witch, Face(heal.target))
        : room.RoomEvent(EventID.witch_kill, -1) is { } kill ? new("wolf_txt_witch_spectate_end_poison", witch, Face(kill.target))
        : new("wolf_txt_witch_spectate_end_skip", witch));
}
