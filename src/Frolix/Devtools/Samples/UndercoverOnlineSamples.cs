using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Undercover;
using Frolix.Room;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>
/// Undercover in a room: the cards, the votes and their results.
/// The user has the first seat. The player in the second seat is undercover.
/// </summary>
static class UndercoverOnlineSamples
{
    const int OwnSeat = 0, SpySeat = 1;

    public static IEnumerable<Sample> All =>
    [
        new("Cover_Online_Main/start", () => user.menu.ChooseGame(Wolf.GameID.spy)),
        new("Cover_Online_Lobby/6-players", () => SampleRoom.Open(Wolf.GameID.spy, 5, _ => user.menu.Refresh())),
        new("Cover_Online_Lobby/rules", () => SampleRoom.Open(Wolf.GameID.spy, 5, _ =>
        {
            user.menu.Refresh();
            user.menu.AfterTweening(() => ButtonTapper.Tap("help"));
        })),
        new("Cover_Online_Setting/host", () => Setting(8, 2, 0, isHost: true)),
        new("Cover_Online_Setting/too-few", () => Setting(2, 1, 0, isHost: true)),
        new("Cover_Online_Setting/guest", () => Setting(12, 2, 1, isHost: false)),
        new("Cover_Online_ChooseCard/6", () => Deal(6)),
        new("Cover_Online_ChooseCard/15-some-gone", () => Deal(15, () => TakeCards(2, 5, 9, 14))),
        new("Cover_Online_ChooseCard/own-word", () => Deal(6, () => TakeCards(OwnSeat))),
        new("Cover_Online_ChooseCard/blank", () => Deal(6, () =>
        {
            user.room.roomStatus.jobs![OwnSeat] = Wolf.JobID.spy_white;
            TakeCards(OwnSeat);
        })),
        new("Cover_Online_Playing/waiting", () => Play(6, taken: [OwnSeat, 2])),
        new("Cover_Online_Playing/vote", () => Play(6)),
        new("Cover_Online_Playing/asking", () => Play(6, () => Tile(SpySeat).Btn.clicked())),
        new("Cover_Online_Playing/asking-about-me", () => Play(6, () => Tile(OwnSeat).Btn.clicked())),
        new("Cover_Online_Playing/voted", () => Play(6, () => Vote((OwnSeat, SpySeat), (2, SpySeat), (4, OwnSeat)))),
        new("Cover_Online_Playing/own-word", () => Play(6, () => ButtonTapper.Tap("Cover_Online_Playing_btn_card"))),
        new("Cover_Online_Playing/18-players", () => Play(18, () => Vote((3, 5), (8, 1)))),
        new("Cover_Online_Playing/counting", () => Play(6, () => VoteAll(SpySeat, SpySeat, OwnSeat, 3, 3, SpySeat))),
        new("Cover_Online_Playing/undercover-out", () => Play(8, () =>
            Outcome(SpySeat, SpySeat, OwnSeat, SpySeat, SpySeat, OwnSeat, SpySeat, SpySeat))),
        new("Cover_Online_Playing/civilian-out", () => Play(8, () => Outcome(3, 3, OwnSeat, SpySeat, 3, OwnSeat, 3, 3))),
        new("Cover_Online_Playing/tie", () => Play(6, () => Outcome(SpySeat, 2, SpySeat, SpySeat, 2, 2))),
        new("Cover_Online_Playing/run-off", () => RunOff()),
        new("Cover_Online_Playing/tied-again", () => RunOff(SpySeat, 2, SpySeat, SpySeat, 2, 2)),
        new("Cover_Online_Playing/i-am-out", () => Play(8, () =>
            Outcome(OwnSeat, OwnSeat, SpySeat, OwnSeat, OwnSeat, OwnSeat, OwnSeat, OwnSeat))),
        new("Cover_Online_Playing/peeking", () => Play(8, () =>
        {
            Outcome(OwnSeat, OwnSeat, SpySeat, OwnSeat, OwnSeat, OwnSeat, OwnSeat, OwnSeat);
            After(.2, () => ((Widget)ButtonTapper.FindButton("Cover_Online_Playing_btn_jobs")).Pressed!(true));
        })),
        new("Cover_Online_Playing/watching", () => Play(6, () =>
        {
            user.room.d_playerInfos.Remove(Uid(OwnSeat));
            user.menu.Screen<CoverOnline_PlayingComponent>(UIView.Cover_Online_Playing).Init(showcard: true);
        })),
        new("Cover_Online_Playing/leaving", () => Play(6, () => Platform.Current.Input.Back())),
        new("Cover_Online_Result/civilians", () => Result(SpySeat, 8)),
        new("Cover_Online_Result/undercover-18", () => Result(2, 18)),
    ];

    /// <summary>Seconds until a tap on a result has an effect.</summary>
    const double ResultDelay = 1.1;

    static void After(double seconds, Action then) => new Sequence(null, unscaled: true).Wait(seconds).Call(then);

    static string Uid(int seat) => user.room.UID(seat);

    static CoverOnline_Playing_Item Tile(int seat) =>
        Platform.Current.Scene.Root.Tree().OfType<CoverOnline_Playing_Item>().First(t => t.uid == Uid(seat));

    static void Setting(int players, int under, int white, bool isHost) => SampleRoom.Open(Wolf.GameID.spy, players - 1, _ =>
    {
        var room = user.room;
        room.settings.civs = players;
        room.settings.spies = under;
        room.settings.whites = white;
        room.UploadSettings(room.settings);

        room.roomStatus.status = Wolf.StatusID.setting;
        room.UploadRoomStatus(room.roomStatus);
        if (!isHost)
            room.TransferHost(SampleRoom.Uid(0));
        user.menu.Refresh();
    });

    /// <summary>Deals the cards. Each card has the number of its player's seat.</summary>
    static void Start(int players, Action then) => SampleRoom.Open(Wolf.GameID.spy, players - 1, _ =>
    {
        JUtils.Random.Seed(4);
        var room = user.room;
        room.settings.spies = 1;
        room.settings.whites = 0;
        room.settings.word_civ = "Supermarket";
        room.settings.word_spy = "Department Store";
        room.UploadSettings(room.settings);

        room.StartGame();
        room.roomStatus.jobs = [.. Enumerable.Range(0, players).Select(card => card == SpySeat ? Wolf.JobID.spy_spy : Wolf.JobID.spy_civ)];
        room.UploadRoomStatus(room.roomStatus);
        then();
    });

    static void Deal(int players, Action? then = null) => Start(players, () =>
    {
        user.menu.Refresh();
        if (then != null)
            user.menu.AfterTweening(() => After(.8, then));
    });

    static void TakeCards(params int[] seats)
    {
        foreach (var seat in seats)
            SendAction(seat, new Wolf.PlayerAction { id = Wolf.PlayerActionID.spy_choose_card, param_int = seat });
    }

    static void SendAction(int seat, Wolf.PlayerAction action)
    {
        action.uid = Uid(seat);
        action.call = user.room.roomStatus.call;
        user.room.UploadPlayerAction(action);
    }

    /// <param name="taken">The seats that have taken a card. Null for all seats.</param>
    static void Play(int players, Action? then = null, int[]? taken = null) => Start(players, () =>
    {
        TakeCards(taken ?? [.. Enumerable.Range(0, players)]);
        After(.2, () =>
        {
            user.menu.Refresh();
            if (then != null)
                user.menu.AfterTweening(then);
        });
    });

    static void Vote(params (int From, int To)[] votes)
    {
        var room = user.room;
        var id = new CoverOnlineRules(room).VoteID;
        foreach (var (from, to) in votes)
            SendAction(from, new Wolf.PlayerAction { id = id, target = Uid(to), param_int = room.roomStatus.day });
    }

    static void VoteAll(params int[] votes) => Vote([.. votes.Select((to, from) => (from, to))]);

    /// <summary>Lets all players vote, and skips the animation that counts the votes.</summary>
    static void Outcome(params int[] votes)
    {
        VoteAll(votes);
        After(.1, () => user.menu.Screen<CoverOnline_PlayingComponent>(UIView.Cover_Online_Playing).SkipCount());
    }

    static void RunOff(params int[] votes) => Play(6, () =>
    {
        Outcome(SpySeat, 2, SpySeat, SpySeat, 2, 2);
        After(.1 + ResultDelay, () =>
        {
            ButtonTapper.Tap("Cover_Online_Playing_btn_result");
            if (votes.Length > 0)
                Outcome(votes);
        });
    });

    /// <summary>Plays the last vote and shows the end of the game.</summary>
    /// <param name="last">The seat that gets all votes.</param>
    static void Result(int last, int players) => Play(players, () =>
    {
        // Marks some players as dead, as after many votes.
        for (var seat = 3; last != SpySeat && seat < players; seat++)
            user.room.PlayerInfo(Uid(seat)).is_dead = true;
        Outcome([.. Enumerable.Repeat(last, players)]);
        After(.15, () => user.menu.AddViewOver(UIView.Cover_Online_Playing, UIView.Cover_Online_Result));
    });
}
