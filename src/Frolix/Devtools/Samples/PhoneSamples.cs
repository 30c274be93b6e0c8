using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Games.Drawing.Telephone;
using Frolix.Room;

namespace Frolix.Devtools.Samples;

/// <summary>Telephone drawing, from the entry to the album.</summary>
static class PhoneSamples
{
    static readonly string[] Texts = ["A cat running a bakery", "外婆第一次跳傘", "A penguin stuck in a lift", "A snail that is late for its own wedding, and it rains"];

    public static IEnumerable<Sample> All =>
    [
        new("Draw_Main/telephone", () => user.menu.ChooseGame(Wolf.GameID.draw_phone)),
        new("Draw_Lobby/telephone", () => SampleRoom.Open(Wolf.GameID.draw_phone, 4, guests =>
        {
            guests.ChangeGuest(1, player => player.ready = true);
            user.menu.Refresh();
        })),
        new("Draw_Phone_Setting/host", () => SampleRoom.Open(Wolf.GameID.draw_phone, 4, _ =>
        {
            user.room.ToSettings();
            user.menu.Refresh();
        })),
        new("Draw_Phone_Playing/first-text", () => Play(3, 1)),
        new("Draw_Phone_Playing/first-text-done", () => Play(7, 1, then: () => Send(Texts[0]))),
        new("Draw_Phone_Playing/drawing", () => Play(3, 2, then: () => Scribble("snail"))),
        new("Draw_Phone_Playing/drawing-done", () => Play(17, 2, then: () =>
        {
            Scribble("cat");
            user.room.SetSelfPlayerAction(Wolf.PlayerActionID.draw_phone_draw_finish);
        })),
        new("Draw_Phone_Playing/describing", () => Play(3, 3)),
        new("Draw_Phone_Playing/describing-nothing", () => Play(1, 3, isBlank: true)),
        new("Draw_Phone_Playing/describing-at-length", () => Play(3, 3, then: () => Platform.Current.Input.TextTyped(new string('長', 57)))),
        new("Draw_Phone_Playing/late", () => Play(4, 2, isLate: true)),
        new("Draw_Phone_Playing/leaving", () => Play(3, 1, then: Platform.Current.Input.Back)),
        new("Draw_Phone_Result/closed", () => Album(3)),
        new("Draw_Phone_Result/closed-guest", () => Album(3, isHost: false)),
        new("Draw_Phone_Result/fetching", () => Album(5, 2)),
        new("Draw_Phone_Result/telling", () => Album(5, 2, passed: 9)),
        new("Draw_Phone_Result/told", () => Album(7, 2, passed: 60)),
        new("Draw_Phone_Result/finished", () => Album(17, 18, passed: 60)),
        new("Draw_Phone_Result/leaving", () => Album(3, 1, passed: 3, then: Platform.Current.Input.Back)),
    ];

    /// <summary>Opens the album at the end of a game.</summary>
    /// <param name="chain">The chain that is shown. 0 if the album is still closed.</param>
    /// <param name="passed">Seconds since the presentation of the chain began. 0 if it hasn't begun.</param>
    static void Album(int others, int chain = 0, double passed = 0, bool isHost = true, Action? then = null) =>
        SampleRoom.Open(Wolf.GameID.draw_phone, others, _ =>
        {
            var room = user.room;
            Deal(8, isBlank: false);
            var status = room.roomStatus;
            status.totalTurns = Math.Min(7, status.totalPlayers);
            new GameDirector(room).Enter(Wolf.StateID.draw_phone_result);

            if (chain > 0)
            {
                status.turn = chain;
                status.watching = passed > 0;
                new GameDirector(room).Enter(passed > 0 ? Wolf.StateID.draw_phone_result_watch : Wolf.StateID.draw_phone_result_ready);
                status.state_start -= (long)(passed * 1000);
            }

            if (!isHost)
                room.TransferHost(SampleRoom.Uid(0));
            user.menu.Refresh();
            if (then != null)
                user.menu.AfterTweening(then);
        });

    /// <param name="turn">The game's current turn. All turns before it have been played.</param>
    /// <param name="isLate">Whether the user has returned after the start.</param>
    static void Play(int others, int turn, bool isBlank = false, bool isLate = false, Action? then = null) =>
        SampleRoom.Open(Wolf.GameID.draw_phone, others, _ =>
        {
            var room = user.room;
            Deal(turn, isBlank);
            if (isLate)
                room.UploadPlayerInfo(new() { uid = room.self_uid });

            var status = room.roomStatus;
            status.turn = turn;
            status.totalTurns = Math.Max(turn, status.totalTurns);
            new GameDirector(room).Enter(turn % 2 == 0 ? Wolf.StateID.draw_phone_draw : Wolf.StateID.draw_phone_topic);

            user.menu.Refresh();
            if (then != null)
                user.menu.AfterTweening(then);
        });

    /// <summary>Starts a game, and plays all turns before this one.</summary>
    static void Deal(int turn, bool isBlank)
    {
        var room = user.room;
        user.data.LoadSettings_DrawPhone();
        SampleRoom.StartGame();

        var status = room.roomStatus;
        for (var chain = 1; chain <= status.totalPlayers; chain++)
        {
            status.draw_phone_topics[chain] = [.. Enumerable.Range(0, turn / 2).Select(i => Texts[(chain + i) % Texts.Length])];
            for (var t = 2; t < turn && !isBlank; t += 2)
            {
                var board = new PhoneRules(user.room).DrawPhoneBoardID(chain, t);
                var drawing = Doodle.Of(DrawingAnimationSet.Names[chain % DrawingAnimationSet.Names.Count], Theme.Ink);
                room.UploadPlayerBucket(board, new Wolf.StepBucket { steps = drawing }.marshal());
            }
        }
    }

    static void Send(string text) => user.room.SetSelfPlayerAction(Wolf.PlayerActionID.draw_phone_topic_assign, text);

    static void Scribble(string name)
    {
        var sheet = Platform.Current.Scene.Root.Tree().OfType<Games.Drawing.RemoteDrawable>().First(s => s.IsActive);
        sheet.ReplaySteps(Doodle.Of(name, Theme.Ink), skipUndo: false);
    }
}
