using Frolix.Engine;
using Frolix.Framework;
using static Frolix.Room.Wolf;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The player's tools at the table: guessed roles, notes, and the record of the votes.
/// The game adds notes about events.
/// </summary>
partial class WolfPlayingComponent
{
    Button btn_marker = null!;

    /// <summary>Whether the player can guess roles by tapping the seats.</summary>
    bool b_showingMarkers;

    /// <summary>
    /// Whether a phase has begun whose events aren't in the notes yet.
    /// The events arrive in the same frame as the room's status, or earlier.
    /// </summary>
    bool areNotesDue;

    static WolfNotebook notebook => WolfNotebook.Instance;

    /// <summary>The buttons for the tools. They are in the header from the first night on.</summary>
    Row go_tools = null!;

    Row CreateTools() => go_tools = new()
    {
        Gap = Theme.Gap3,
        Children =
        [
            btn_marker = new GhostButton("Wolf_Playing_btn_marker", "marker")
            {
                Height = 72,
                Tapped = () => ShowIconMarkers(!b_showingMarkers),
            },
            new GhostButton("Wolf_Playing_btn_note", "note")
            {
                Height = 72,
                Tapped = notebook.OpenNotes,
            },
            new GhostButton("Wolf_Playing_btn_record", "record")
            {
                Height = 72,
                Tapped = notebook.OpenRecord,
            },
        ],
    };

    void InitNotes()
    {
        notebook.Load();
        ShowIconMarkers(false);
    }

    void ShowIconMarkers(bool b)
    {
        b_showingMarkers = b;
        btn_marker.Icon = b ? "close" : "marker";
        UpdateMarkers();
    }

    void UpdateMarkers()
    {
        foreach (var seat in d_players_idx.Values)
            UpdateMarkerOf(seat);
    }

    void UpdateMarkerOf(WolfPlayingItem seat)
    {
        var mark = user.wolf_marker.Get(seat.pid);
        seat.Guess = mark == JobID.none ? "" : RolePictures.NameOf(mark);
        seat.GuessTapped = b_showingMarkers ? () => notebook.OpenMarker(seat, seat.pid) : null;
    }

    /// <summary>
    /// Adds notes about all announced events, once in each phase.
    /// The notes depend only on the room's records, so all devices have the same ones.
    /// </summary>
    void WriteNotes()
    {
        if (!areNotesDue)
            return;
        areNotesDue = false;
        foreach (var ev in room.roomEvents.ToArray())
            if (!IsBeingAnnounced(ev))
                WriteEventNote(ev);
    }

    /// <summary>
    /// Whether the table is announcing the event now.
    /// The result of a turn is announced after the turn, and the deaths of a night at dawn.
    /// </summary>
    static bool IsBeingAnnounced(RoomEvent ev) =>
        status.trigger is { } now
        && (now.id, now.day, now.target) == (ev.id, ev.day, ev.target)
        && (status.state is StateID.night_end or StateID.day_start or StateID.wolf_lady_kill or StateID.cupid_kill
            || status.state_ended && !IsNight);

    static void WriteEventNote(RoomEvent ev)
    {
        switch (ev.id)
        {
            case EventID.night_end when ev.target is { Length: > 0 }:
                AddNote($"day_kill_{ev.day}", [.. Players(ev.target), user.loc("wolf_txt_day_start_killed_note", Number(ev.day))]);
                break;
            case EventID.day_result or EventID.resolve_result when ev.next is { id: EventID.day_kill or EventID.resolve_kill } kill:
                var dead = Players(kill.target);
                AddNote($"day_vote_{ev.day}", dead.Length < 2
                    ? [.. dead, user.loc("wolf_txt_day_vote_end_note")]
                    : [
                        dead[0], user.loc("wolf_txt_day_vote_end_note_mul_1"),
                        .. dead[1..], user.loc("wolf_txt_day_vote_end_note_mul_2"),
                    ]);
                break;
            case EventID.knight_death or EventID.knight_kill when FindPlayer(JobID.knight) is { } knight:
                var target = room.Player(ev.target);
                var (key, loser) = ev.id == EventID.knight_death
                    ? ("wolf_txt_knight_death_note", knight)
                    : ("wolf_txt_knight_kill_note", target);
                var parts = user.loc(key).Split('#');
                AddNote($"knight_{room.PID(knight.uid)}", [knight, parts[1], target, parts[2], loser, parts[3]]);
                break;
            case EventID.wolf_suicide:
                AddPlayerNote("suicide", ev.target, "wolf_txt_wolf_suicide_note");
                break;
            case EventID.hunter_kill or EventID.hunter_skip when FindPlayer(JobID.hunter) is { } hunter:
                AddPlayerNote(
                    "hunter", hunter.uid,
                    ev.id == EventID.hunter_kill ? "wolf_txt_hunter_end_note" : "wolf_txt_hunter_end_skip_note",
                    ev.target);
                break;
            case EventID.wolf_king_kill or EventID.wolf_king_skip when FindPlayer(JobID.wolf_king) is { } king:
                AddPlayerNote(
                    "wolfking", king.uid,
                    ev.id == EventID.wolf_king_kill ? "wolf_txt_wolfking_end_note" : "wolf_txt_wolfking_end_skip_note",
                    ev.target);
                break;
            // If a player died together with others, the reason stays secret.
            case EventID.wolf_lady_kill or EventID.cupid_kill when DiedWithOthers(ev.target):
                break;
            case EventID.wolf_lady_kill:
                AddPlayerNote("wolf_lady_kill", ev.target, "wolf_txt_wolf_lady_kill_note");
                break;
            case EventID.cupid_kill:
                AddPlayerNote("wolf_cupid", ev.target, "wolf_txt_cupid_kill_note");
                break;
        }

        static bool DiedWithOthers(string? uid) => room.roomEvents.Exists(other =>
            other.id == EventID.night_end && SplitUids(other.target).Contains(uid)
            || other.next is { id: EventID.day_kill or EventID.resolve_kill } kill && SplitUids(kill.target).Contains(uid));

        static void AddPlayerNote(string id, string? uid, string text, string? victim = null) =>
            AddNote($"{id}_{room.PID(uid ?? "")}", [room.Player(uid), user.loc(text), .. Players(victim)]);

        static void AddNote(string id, object[] phrases) => notebook.AddLockedSentence(id, phrases);

        static Player[] Players(string? uids) => [.. SplitUids(uids).Select(room.Player)];

        static Player? FindPlayer(JobID job) => room.PlayerInfo(job) is { } info ? room.Player(info.uid) : null;
    }
}
