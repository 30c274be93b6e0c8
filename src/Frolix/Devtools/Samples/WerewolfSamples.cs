using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Werewolf;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>The screens before a werewolf game, and all screens of the moderated one.</summary>
static class WerewolfSamples
{
    const Wolf.GameID Full = Wolf.GameID.wolf, Simple = Wolf.GameID.wolf_simple;

    static readonly Wolf.JobID[] AllGods =
    [
        Wolf.JobID.oracle, Wolf.JobID.witch, Wolf.JobID.guardian, Wolf.JobID.hunter,
        Wolf.JobID.cupid, Wolf.JobID.gravekeeper, Wolf.JobID.elder, Wolf.JobID.knight,
    ];

    public static IEnumerable<Sample> All =>
    [
        new("Wolf_Main/full", () => user.menu.ChooseGame(Wolf.GameID.wolf)),
        new("Wolf_Main/moderated", () => user.menu.ChooseGame(Wolf.GameID.wolf_simple)),
        new("Wolf_CardList/start", () => user.menu.AddViewOnTop(UIView.Wolf_CardList, false, false)),
        new("Wolf_CardList/witch", () =>
        {
            user.menu.AddViewOnTop(UIView.Wolf_CardList, false, false);
            user.menu.AfterTweening(() => FindCard(Wolf.JobID.witch).Picked!());
        }),
        new("Wolf_Lobby/full", () => Lobby(Full, 8)),
        new("Wolf_Lobby/who-moderates", () => Lobby(Simple, 5)),
        new("Wolf_Lobby/moderated", () => Lobby(Simple, 5, () => user.room.roomStatus.selectedMC = true)),
        new("Wolf_Setting/host", () => Setting(Full, 8, Wolf.StateID.setting)),
        new("Wolf_Setting/guest", () => Setting(Full, 8, Wolf.StateID.setting, isHost: false)),
        new("Wolf_Setting/moderated-6-players", () => Setting(Simple, 5, Wolf.StateID.setting)),
        new("Wolf_Setting/moderator-gone", () => Setting(Simple, 5, Wolf.StateID.setting, leaves: true)),
        new("Wolf_Setting/18-players", () => Setting(Full, 17, Wolf.StateID.setting)),
        new("Wolf_Setting3/host", () => Setting(Full, 11, Wolf.StateID.setting3, allRoles: true)),
        new("Wolf_Setting3/guest", () => Setting(Full, 11, Wolf.StateID.setting3, isHost: false, allRoles: true, isApart: true)),
        new("Wolf_Setting3/few-roles", () => Setting(Full, 3, Wolf.StateID.setting3)),
        new("Wolf_Setting2/host", () => Setting(Full, 8, Wolf.StateID.setting2)),
        new("Wolf_Setting2/guest", () => Setting(Full, 8, Wolf.StateID.setting2, isHost: false)),
        new("Wolf_Setting2/few-players", () => Setting(Full, 4, Wolf.StateID.setting2)),
        new("Wolf_Choose_Card/5-cards", () => Play(5)),
        new("Wolf_Choose_Card/17-cards", () => Play(17)),
        new("Wolf_Choose_Card/some-taken", () => Play(11, then: () => TakeCards(0, 1, 3, 4))),
        new("Wolf_Choose_Card/taking", () => Play(8, then: () => user.menu.AfterTweening(() => new Sequence().Wait(1.5).Call(() => TakeCards(0))))),
        new("Wolf_Choose_Card/own-card", () => Play(8, then: () => TakeCards(0, 1, 2))),
        new("Wolf_Choose_Card/roles-in-play", () => Play(8, then: () =>
        {
            TakeCards(0);
            user.menu.AfterTweening(() => ButtonTapper.Tap("Wolf_Choose_Card_btn_list"));
        })),
        new("Wolf_Choose_Card/17-roles-in-play", () => Play(17, allRoles: true, then: () =>
        {
            TakeCards(0);
            user.menu.AfterTweening(() => ButtonTapper.Tap("Wolf_Choose_Card_btn_list"));
        })),
        new("Wolf_Choose_Card/moderator-gone", () => Play(8, leaves: true, then: TakeAll)),
        new("Wolf_Notebook/empty", () => OpenNotebook(5)),
        new("Wolf_Notebook/8-players", () => OpenNotebook(8, WriteNotes)),
        new("Wolf_Notebook/17-players", () => OpenNotebook(17, WriteNotes)),
        new("Wolf_Notebook/writing", () => OpenNotebook(8, WriteNotes, () => ButtonTapper.Tap("Wolf_Playing_note_btn_add"))),
        new("Wolf_Notebook/17-players-writing", () => OpenNotebook(17, WriteNotes, () => ButtonTapper.Tap("Wolf_Playing_note_btn_add"))),
        new("Wolf_Notebook/28-players-writing", () => OpenNotebook(28, WriteNotes, () => ButtonTapper.Tap("Wolf_Playing_note_btn_add"))),
        new("Wolf_Notebook/marking", () => OpenNotebook(17, WriteNotes, () =>
        {
            for (var i = 0; i < 2; i++)
                Platform.Current.Scene.Root.Tree().OfType<NoteFace>().ElementAt(11).Btn.clicked();
        }, allRoles: true)),
        new("Wolf_Notebook/record-empty", () => OpenNotebookInGame(18, Wolf.StateID.day, book => book.OpenRecord())),
        new("Wolf_Notebook/record-18-players", () => OpenNotebookInGame(18, Wolf.StateID.day_end, book => book.OpenRecord(), VoteForDays)),
        new("Wolf_Notebook/record-run-off", () => OpenNotebookInGame(9, Wolf.StateID.day_end, book => book.OpenRecord(), VoteTwice)),
        new("Wolf_Notebook/marks-at-the-table", () => OpenNotebookInGame(18, Wolf.StateID.day_end, book => ButtonTapper.Tap("Wolf_Playing_btn_marker"))),
        new("Wolf_Notebook/dead-at-night", () => OpenNotebookInGame(12, Wolf.StateID.night_witch, book =>
        {
            WriteNotes();
            book.OpenNotes();
        }, room => WerewolfPlaySamples.MarkDead(room, 1))),
        new("Wolf_MC/choosing", () => Play(8, moderates: true, then: () => TakeCards(0, 1, 3))),
        new("Wolf_MC/playing", () => Play(8, moderates: true, then: () =>
        {
            TakeAll();
            user.menu.AfterTweening(() => Platform.Current.Scene.Root.Tree().OfType<WolfMCIcon>().Skip(2).First().Tapped!());
        })),
        new("Wolf_MC/17-roles", () => Play(17, moderates: true, allRoles: true, then: () =>
        {
            TakeAll();
            user.menu.AfterTweening(() => ButtonTapper.FindButton("Wolf_MC_btn_job").Pressed!(true));
        })),
        new("Wolf_MC/timer", () => Play(8, moderates: true, then: () => user.menu.AfterTweening(() => ButtonTapper.Tap("Wolf_MC_btn_timer")))),
        new("Wolf_MC/timing", () => Play(8, moderates: true, then: () => user.menu.AfterTweening(() =>
        {
            ButtonTapper.Tap("Wolf_MC_btn_timer");
            ButtonTapper.Tap("Wolf_MC_btn_timer_start");
        }))),
        new("Wolf_MC/guide", () => Play(8, moderates: true, then: () => user.menu.AfterTweening(() => ButtonTapper.Tap("Wolf_MC_btn_guide")))),
        new("Wolf_MC/ending", () => Play(8, moderates: true, then: () => user.menu.AfterTweening(() => ButtonTapper.Tap("back")))),
    ];

    static void Lobby(Wolf.GameID game, int others, Action? then = null) => SampleRoom.Open(game, others, guests =>
    {
        for (var i = 0; i < others - 1; i++)
            guests.ChangeGuest(i, player => player.ready = true);
        then?.Invoke();
        user.room.UploadRoomStatus(user.room.roomStatus);
        user.menu.Refresh();
    });

    /// <param name="leaves">Whether the moderator has left.</param>
    static void Setting(
        Wolf.GameID game, int others, Wolf.StateID state,
        bool isHost = true, bool allRoles = false, bool isApart = false, bool leaves = false) =>
        SampleRoom.Open(game, others, sample =>
        {
            var room = user.room;
            room.roomStatus.main_host = leaves ? SampleRoom.Uid(0) : room.self_uid;
            if (leaves)
                sample.ChangeGuest(0, moderator => moderator.left = true);

            user.data.LoadSettings_Wolf();
            if (allRoles)
                ChooseAll(room.settings);
            room.settings.action_time = 30_000;
            room.settings.speak_time = 60_000;
            room.settings.b_wolfRemote = isApart;
            room.UploadSettings(room.settings);

            room.roomStatus.status = Wolf.StatusID.setting;
            room.roomStatus.state = state;
            room.UploadRoomStatus(room.roomStatus);

            if (!isHost)
                room.TransferHost(SampleRoom.Uid(0));
            user.menu.Refresh();
        });

    static void ChooseAll(Wolf.Settings settings)
    {
        settings.selected_gods = [.. AllGods];
        settings.selected_wolfs = [Wolf.JobID.wolf, Wolf.JobID.wolf_king, Wolf.JobID.white_wolf, Wolf.JobID.wolf_lady, Wolf.JobID.gargoyle];
        settings.gods = settings.selected_gods.Count;
        settings.wolves = settings.selected_wolfs.Count;
        settings.peasants = Math.Max(0, user.room.d_players.Count - 1 - settings.gods - settings.wolves);
    }

    /// <summary>Opens a moderated game with cards on the table.</summary>
    /// <param name="cards">The number of players with a role.</param>
    /// <param name="moderates">Whether the user is the moderator.</param>
    /// <param name="leaves">Whether the moderator leaves after the cards have been dealt.</param>
    static void Play(int cards, bool moderates = false, bool allRoles = false, bool leaves = false, Action? then = null) =>
        SampleRoom.Open(Simple, cards, sample =>
        {
            var room = user.room;
            user.data.LoadSettings_Wolf();
            if (allRoles)
                ChooseAll(room.settings);
            room.UploadSettings(room.settings);

            if (moderates)
            {
                Begin();
            }
            else
            {
                room.OnChangedToClient += Begin;
                room.TransferHost(SampleRoom.Uid(0));
            }

            void Begin()
            {
                room.OnChangedToClient -= Begin;
                SampleRoom.StartGame();
                then?.Invoke();
                user.menu.Refresh();
                if (leaves)
                {
                    user.menu.AfterTweening(() =>
                    {
                        sample.ChangeGuest(0, moderator => moderator.left = true);
                        new Sequence().Wait(.1).Call(() => sample.Disconnect(0));
                    });
                }
            }
        });

    /// <summary>Each of these players takes a card. 0 is the user.</summary>
    static void TakeCards(params int[] seats)
    {
        var room = user.room;
        // The user comes first.
        string[] uids = [.. room.d_playerInfos.Keys.OrderBy(uid => uid != room.self_uid)];
        foreach (var seat in seats)
        {
            room.roomEvents.Add(new() { id = Wolf.EventID.assign_card, target = uids[seat], param_int = seat, day = 1 });
            room.UploadRoomEvent(room.roomEvents[^1]);
        }
    }

    static void TakeAll()
    {
        TakeCards([.. Enumerable.Range(0, user.room.d_playerInfos.Count)]);
        new GameDirector(user.room).Enter(Wolf.StateID.simple);
    }

    /// <summary>Opens the notebook over the user's card.</summary>
    static void OpenNotebook(int cards, Action? write = null, Action? then = null, bool allRoles = false) =>
        Play(cards, allRoles: allRoles, then: () =>
        {
            TakeCards(0);
            user.menu.AfterTweening(() =>
            {
                write?.Invoke();
                ButtonTapper.Tap("Wolf_Choose_Card_btn_note");
                if (then != null)
                    new Sequence().Wait(.4).Call(then);
            });
        });

    /// <summary>Opens the notebook over the table of a full game.</summary>
    static void OpenNotebookInGame(
        int players, Wolf.StateID state,
        Action<WolfNotebook> open, Action<WolfRoom>? arrange = null) =>
        WerewolfPlaySamples.Play(players, state, arrange: arrange, then: _ => open(WolfNotebook.Instance));

    static void VoteForDays(WolfRoom room)
    {
        for (var day = 2; day < 7; day++)
        {
            Vote(
                room, Wolf.EventID.day_result, day, new() { id = Wolf.EventID.day_kill, target = room.UID(day + 2) },
                (day + 2, [1, 2, 6, 9, 11, 14, 17]), (3, [4, 5, 8, 12]), (12, [7, 10]), (16, [13, 15]), (9, [3]), (0, [16, 18]));
        }
    }

    static void VoteTwice(WolfRoom room)
    {
        Vote(
            room, Wolf.EventID.day_result, 2, new() { id = Wolf.EventID.day_draw },
            (3, [1, 4, 5]), (7, [2, 6, 9]), (0, [3, 7, 8]));
        Vote(
            room, Wolf.EventID.resolve_result, 2, new() { id = Wolf.EventID.resolve_kill, target = $"{room.UID(7)},{room.UID(2)}" },
            (3, [1, 4]), (7, [2, 5, 6, 8, 9]));
    }

    static void Vote(WolfRoom room, Wolf.EventID id, int day, Wolf.RoomEvent outcome, params (int, int[])[] votes)
    {
        room.roomEvents.Add(new() { id = id, day = day, target = WerewolfPlaySamples.VotesToJson(room, votes), next = outcome });
        room.UploadRoomEvent(room.roomEvents[^1]);
    }

    static void WriteNotes()
    {
        var book = WolfNotebook.Instance;
        Wolf.Player[] all = [.. user.room.d_playerInfos.Values.OrderBy(info => info.pid).Select(info => user.room.Player(info.uid))];

        book.AddLockedSentence("day_kill_1", all[3], user.loc("wolf_txt_day_start_killed_note", "1"));
        user.wolf_note.phrases.Add(new()
        {
            phrases = [PlayerPhrase(all[1]), TextPhrase("wolf_editor_cat_1", 0), PlayerPhrase(all[6]), TextPhrase("wolf_editor_cat_2", 2)],
        });
        user.wolf_note.phrases.Add(new()
        {
            phrases =
            [
                PlayerPhrase(all[2]), TextPhrase("wolf_editor_cat_1", 5),
                PlayerPhrase(all[4]), TextPhrase("wolf_editor_cat_4", 9),
                PlayerPhrase(all[7]), TextPhrase("wolf_editor_cat_4", 10),
                PlayerPhrase(all[5]), TextPhrase("wolf_editor_cat_1", 9), TextPhrase("wolf_editor_cat_4", 7),
            ],
        });
        book.AddLockedSentence("day_vote_1", all[4], user.loc("wolf_txt_day_vote_end_note"));

        user.wolf_marker.Set(2, Wolf.JobID.oracle);
        user.wolf_marker.Set(7, Wolf.JobID.bad);

        static NotePhrase PlayerPhrase(Wolf.Player player) => new() { type = NotePhraseType.Player, content = player.uid };

        static NotePhrase TextPhrase(string words, int index) => new()
        {
            type = NotePhraseType.Label,
            content = Json.Read<List<string>>(user.loc(words))![index],
        };
    }

    static CardAnimation FindCard(Wolf.JobID job) =>
        Platform.Current.Scene.Root.Tree().OfType<CardAnimation>().First(card => card.IsActive && card.job == job);
}
