using Frolix.Framework;

namespace Frolix.Room;

/// <summary>
/// The records of a room, which all online games share.
/// Enumerations marked with <see cref="WrittenByNameAttribute"/> are sent and stored by name, the others by number.
/// Add new values at the end, because older data may contain numbers.
/// </summary>
public static partial class Wolf
{
    [WrittenByName]
    public enum GameID { wolf, wolf_simple, spy, draw, draw_phone, remote, charades, song, big2, mastermind, rummi, none }

    /// <summary>The phase of the room.</summary>
    [WrittenByName]
    public enum StatusID
    {
        none, waiting, setting, playing, simple_end, spy_end, wolf_end, draw_end, draw_phone_end, big2_end, mastermind_end, rummi_end,
    }

    /// <summary>A role. Some values are groups of roles, for markers and results.</summary>
    [WrittenByName]
    public enum JobID
    {
        wolf, peasant, oracle, witch, hunter, guardian, knight, wolf_king, white_wolf, wolf_lady, gravekeeper, elder, gargoyle, cupid,
        good, bad, god, none,
        spy_spy, spy_civ, spy_white,
    }

    /// <summary>The state of a running game.</summary>
    [WrittenByName]
    public enum StateID
    {
        none, setting, setting2, setting3,
        day, day_end,
        sheriff_enter, sheriff_speak, sheriff_vote, sheriff_resolve_speak, sheriff_resolve_vote, sheriff_direction, sheriff_inherit,
        night, night_start, night_wolf, night_peasant, night_end, day_start, wolf_win, peasant_win,
        night_witch, hunter, wolf_king, night_guardian, night_oracle, night_wolf_lady, wolf_lady_kill, night_gravekeeper, night_elder,
        night_gargoyle, night_cupid, night_cupid_confirm, cupid_kill, last_word, day_resolve, choose_seat, choose_card,
        simple, simple_end,
        spy_choose_card, spy_vote, spy_resolve, spy_end,
        draw_start, drawing, drawing_timeout, draw_finish, draw_end,
        draw_phone_topic, draw_phone_draw, draw_phone_result, draw_phone_result_ready, draw_phone_result_watch,
        early_end,
        big2_round_start, big2_play_card, big2_played_card, big2_round_end, big2_end,
        mastermind_playing, mastermind_end,
        rummi_turn_start, rummi_play_card, rummi_end,
    }

    /// <summary>The kind of an event in the room's log.</summary>
    [WrittenByName]
    public enum EventID
    {
        none, clear, clear_actions, start_game,
        night_start, wolf_kill, wolf_resolve, night_peasant, wolf_suicide, night_end, night_end_safe,
        day_start, day_speak, day_kill, day_safe, day_vote, wolf_win, peasant_win,
        witch_start, witch_heal, witch_kill, hunter_start, hunter_kill, hunter_skip, oracle_start, oracle_reveal,
        guardian_start, guardian_guard, guardian_skip, knight_reveal, knight_kill, knight_death,
        wolf_king_start, wolf_king_kill, wolf_king_skip, night_wolf_lady_start, wolf_lady_charm, wolf_lady_kill, last_word_start,
        day_result, day_skip, day_draw, day_draw_all, resolve_result, resolve_start, resolve_speak, resolve_vote, resolve_tie, resolve_kill,
        choose_card_start, assign_seat, assign_card, assign_card_finish, simple_start, simple_end,
        spy_assign_card, spy_speak, spy_kill, spy_resolve, spy_resolve_tie, spy_resolve_kill, spy_end,
        night_gravekeeper_start, gravekeeper_reveal, night_elder_start, elder_mute, night_gargoyle_start, gargoyle_kill, gargoyle_reveal,
        night_cupid_start, night_cupid_link, night_cupid_skip, night_cupid_confirm_start, cupid_kill,
        sheriff_enter_start = 75, sheriff_enter_next, sheriff_enter_none, sheriff_enter_all, sheriff_speak_start,
        sheriff_resolve_speak_start, sheriff_vote_start, sheriff_vote_result, sheriff_vote_draw, sheriff_resolve_vote_start,
        sheriff_resolve_vote_result, sheriff_resolve_vote_draw, sheriff_assign, sheriff_direction_start, sheriff_inherit_start,
        sheriff_direction, sheriff_inherit,
        draw_assign_topic, draw_result, draw_disconnect, draw_answer_wrong,
        draw_phone_topic, draw_phone_draw, draw_phone_result, draw_phone_result_next,
        early_end,
        big2_play_card, big2_pass, big2_round_end, big2_end,
        mastermind_start, mastermind_player_finish, mastermind_end,
        rummi_pass, rummi_next, rummi_end, rummi_out_of_cards,
    }

    /// <summary>The kind of a player's action.</summary>
    [WrittenByName]
    public enum PlayerActionID
    {
        none, choose_seat, assign_seat_done, wolf_vote, wolf_confirm, wolf_suicide, day_speak_confirm, day_kill, next_night,
        witch_heal, witch_kill, witch_skip, hunter_kill, hunter_skip, oracle_reveal, oracle_skip, guardian_guard, guardian_skip,
        knight_reveal, knight_spot, wolf_king_kill, wolf_king_skip, wolf_lady_charm, wolf_lady_skip, gravekeeper_confirm, elder_mute,
        gargoyle, gargoyle_reveal, gargoyle_kill, cupid_link, cupid_confirm,
        sheriff_enter, sheriff_forfeit, sheriff_next, sheriff_vote, sheriff_resolve_next, sheriff_resolve_vote, sheriff_direction,
        sheriff_inherit, day_vote_sheriff, resolve_vote_sheriff, last_word_confirm,
        day_vote, day_resolve, day_skip, resolve_speak_confirm, resolve_vote, resolve_tie, resolve_kill,
        choose_card, choose_card_confirm, simple_end, assign_card_done,
        spy_choose_card, spy_vote, spy_resolve_vote,
        draw_ready, draw_score, draw_skip, draw_timeout, draw_disconnect, draw_answer_wrong, draw_answer,
        big2_play_card, big2_pass, big2_confirm,
        draw_phone_topic_assign, draw_phone_draw_finish, draw_phone_result_start, draw_phone_result_ready_downloaded, draw_phone_result_next,
        mastermind_submit,
        rummi_pass, rummi_update, rummi_submit,
    }

    /// <summary>Why hosting, joining or another request failed.</summary>
    public enum ResponseCode
    {
        OK, TIMEOUT, ROOM_NOT_FOUND, ROOM_ALREADY_STARTED, ROOM_NOT_SET_UP, SERVER_ERROR, ROOM_ALREADY_EXISTS, VERSION_MISMATCH,
        ROOM_TYPE_MISMATCH, DISCONNECTED, ROOM_FULL, ALREADY_HERE,
    }

    public enum DrawResult_Type { SCORE, SKIP, TIMEOUT, DISCONNECT }

    public enum Big2CardType
    {
        None = 0, Single = 1, Pair = 2, Triple = 3, Quad = 4, QuadTriPair = 94, TriPair = 93,
        Straight = 10, Flush = 11, FullHouse = 12, FOAK = 13, StraightFlush = 14,
    }
}
