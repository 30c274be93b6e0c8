using Frolix.Engine;
using Frolix.Framework;
using Frolix.Games.Drawing;
using Frolix.Games.Drawing.Guessing;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;

namespace Frolix.Devtools.Samples;

/// <summary>Draw and guess, from the entry to the gallery.</summary>
static class DrawAndGuessSamples
{
    public static IEnumerable<Sample> All =>
    [
        new("Draw_Main/start", () => user.menu.ChooseGame(Wolf.GameID.draw)),
        new("Draw_Lobby/ready", () => SampleRoom.Open(Wolf.GameID.draw, 4, guests =>
        {
            guests.ChangeGuest(1, player => player.ready = true);
            user.menu.Refresh();
        })),
        new("Draw_Setting/host", () => OpenSettings(_ => { })),
        new("Draw_Setting/custom-time", () => OpenSettings(s =>
        {
            s.b_customTime = true;
            s.action_time = 45_000;
            s.b_timeAttack = true;
            s.b_sayAnswer = true;
        })),
        new("Draw_Setting/nothing-chosen", () => OpenSettings(s => s.categories = [])),
        new("Draw_Setting/guest", () => OpenSettings(isHost: false, change: s =>
        {
            s.categories = ["animals", "food"];
            s.b_customTime = true;
            s.action_time = 45_000;
        })),
        new("Draw_Playing/ready", () => Play(3, 0)),
        new("Draw_Playing/ready-other", () => Play(3, 2)),
        new("Draw_Playing/ready-other-answer", () => Play(3, 2, change: s => s.b_sayAnswer = true)),
        new("Draw_Playing/drawing", () => Play(3, 0, Wolf.StateID.drawing)),
        new("Draw_Playing/drawing-time-attack", () => Play(11, 0, Wolf.StateID.drawing, s =>
        {
            s.b_timeAttack = true;
            s.b_sayAnswer = true;
        })),
        new("Draw_Playing/who-guessed", () => Play(5, 0, Wolf.StateID.drawing, then: () => ButtonTapper.Tap("Draw_Playing_btn_score"))),
        new("Draw_Playing/time-is-up", () => Play(17, 0, Wolf.StateID.drawing_timeout)),
        new("Draw_Playing/left-alone", () => Play(2, 0, Wolf.StateID.drawing_timeout, then: () =>
        {
            foreach (var player in user.room.d_players.Values.Where(player => player.uid != user.room.self_uid))
                player.left = true;
        })),
        new("Draw_Playing/is-it-right", () => Play(3, 0, Wolf.StateID.drawing, s => s.b_sayAnswer = true, () => SetAnswering(SampleRoom.Uid(1)))),
        new("Draw_Playing/give-up", () => Play(3, 0, Wolf.StateID.drawing, then: () => ButtonTapper.Tap("Draw_Playing_btn_forfeit"))),
        new("Draw_Playing/watching", () => Play(7, 2, Wolf.StateID.drawing)),
        new("Draw_Playing/watching-answer", () => Play(3, 2, Wolf.StateID.drawing, s => s.b_sayAnswer = true)),
        new("Draw_Playing/drawer-away", () => Play(9, 8, Wolf.StateID.drawing, s => s.b_sayAnswer = true, () => user.room.d_players[SampleRoom.Uid(7)].disconnected = true)),
        new("Draw_Playing/watching-answering", () => Play(3, 2, Wolf.StateID.drawing, s => s.b_sayAnswer = true, () => SetAnswering(SampleRoom.Uid(2)))),
        new("Draw_Playing/guessed", () => Play(3, 1, Wolf.StateID.drawing, then: () => Finish(Wolf.DrawResult_Type.SCORE))),
        new("Draw_Playing/guessed-long-names", () => Play(3, 1, Wolf.StateID.drawing, then: () =>
        {
            foreach (var player in user.room.d_players.Values)
                player.name = Region == "hk" ? "大舊嘉欣肥仔嵐姐老豆阿婆" : "Maximiliana Rose";
            Finish(Wolf.DrawResult_Type.SCORE);
        })),
        new("Draw_Playing/not-guessed", () => Play(3, 1, Wolf.StateID.drawing, then: () => Finish(Wolf.DrawResult_Type.SKIP))),
        new("Draw_Playing/winners", () => Play(5, 5, Wolf.StateID.draw_end)),
        new("Draw_Playing/no-points", () => Play(3, 0, Wolf.StateID.draw_end, hasScores: false)),
        new("Draw_Playing/no-points-12", () => Play(11, 0, Wolf.StateID.draw_end, hasScores: false)),
        new("Draw_Result/gallery", () => OpenGallery()),
        new("Draw_Result/few", () => OpenGallery(others: 3)),
        new("Draw_Result/time-attack", () => OpenGallery(turns: 20)),
        new("Draw_Result/drawing", () => OpenGallery(() => OpenDrawing(1))),
        new("Draw_Result/film", () => OpenGallery(
            () => OpenDrawing(1, () => ButtonTapper.Tap("Draw_Result_btn_mov_save")),
            slowness: 6)),
    ];

    /// <param name="slowness">How many times longer than usual the drawings took.</param>
    static void OpenGallery(Action? then = null, int others = 6, int turns = 1, int slowness = 1) =>
        Play(others, others, Wolf.StateID.draw_end, then: () => FillGallery(then, others, turns, slowness));

    static void FillGallery(Action? then, int others, int turns, int slowness)
    {
        var room = user.room;
        for (var turn = 2; turn <= turns; turn++)
            for (var day = 1; day <= others; day++)
                Score(day, room.self_uid, SampleRoom.Uid(0), turn);

        // The last turn has no drawing.
        foreach (var answer in room.roomStatus.answers.SkipLast(1))
        {
            var drawing = Doodle.Of(DrawingAnimationSet.Names[answer.day - 1], Peg.FillColour(answer.day), 14);
            Wolf.StepBucket bucket = new() { steps = [.. drawing.Select(step => step with { time = slowness * step.time })] };
            room.UploadPlayerBucket(answer.id!, bucket.marshal());
        }

        user.menu.GoTo(UIView.Draw_Result);
        Platform.Current.Scene.Root.Add(new SceneObject { Components = [new PictureWait()] });
        if (then != null)
            user.menu.AfterTweening(then);
    }

    static void OpenDrawing(int drawing, Action? then = null) =>
        Platform.Current.Scene.Root.Add(new SceneObject { Components = [new DrawingOpener(drawing, then)] });

    /// <summary>
    /// Slows down the frames while the small pictures are created in the background.
    /// Otherwise, a picture of the sample would be taken too early.
    /// </summary>
    sealed class PictureWait : Component
    {
        protected override void OnStep()
        {
            if (Object.Scene!.Root.Tree().OfType<Games.Drawing.Guessing.DrawResultComponent_Item>().Any(tile => tile.IsLoading))
                SpinWait.SpinUntil(() => false, 4);
        }
    }

    /// <summary>Taps a drawing as soon as it can be tapped.</summary>
    sealed class DrawingOpener(int drawing, Action? then) : Component
    {
        protected override void OnStep()
        {
            var tile = Object.Scene!.Root.Tree().OfType<Games.Drawing.Guessing.DrawResultComponent_Item>().ElementAt(drawing);
            if (!tile.Enabled)
                return;
            tile.Btn.clicked();
            // A gallery that has just opened ignores taps.
            if (tile.IsActive)
                return;
            then?.Invoke();
            Object.Destroy();
        }
    }

    static void OpenSettings(Action<Wolf.Settings> change, bool isHost = true) => SampleRoom.Open(Wolf.GameID.draw, 3, _ =>
    {
        var room = user.room;
        room.settings.locale = Region;
        user.data.LoadSettings_Draw();
        change(room.settings);
        room.ToSettings();
        if (!isHost)
            room.TransferHost(SampleRoom.Uid(1));
        user.menu.Refresh();
    });

    /// <param name="drawer">The player who draws. 0 is the player on this device.</param>
    static void Play(
        int others, int drawer, Wolf.StateID state = Wolf.StateID.draw_start,
        Action<Wolf.Settings>? change = null, Action? then = null, bool hasScores = true) =>
        SampleRoom.Open(Wolf.GameID.draw, others, _ =>
        {
            var room = user.room;
            room.settings.locale = Region;
            user.data.LoadSettings_Draw();
            room.settings.action_time = 60_000;
            change?.Invoke(room.settings);
            SampleRoom.StartGame();

            var status = room.roomStatus;
            string[] players = [.. room.d_playerInfos.Keys];
            status.pids = [.. Enumerable.Range(1, players.Length)];
            status.day = drawer + 1;
            status.topics = [.. Enumerable.Repeat(room.settings.b_timeAttack ? LongWord : Topics[4], 30)];
            for (var day = 1; day <= drawer && hasScores; day++)
                Score(day, players[day - 1], players[(day + 1) % players.Length]);
            Draw("snail");

            // The end is only shown to players who have taken part.
            user.menu.Refresh();
            new GameDirector(room).Enter(state);
            if (then != null)
                user.menu.AfterTweening(then);
        });

    static string Region => user.texts.CurrentLanguage == Texts.ENGLISH ? "intl" : "hk";

    static string LongWord => Region == "hk" ? "八仙過海各顯神通" : "The Tortoise and the Hare";

    /// <summary>The words that <see cref="DrawingAnimationSet.Names"/> show.</summary>
    static string[] Topics => Region == "hk"
        ? ["貓", "屋", "魚", "帆船", "蝸牛", "拉麵"]
        : ["Cat", "House", "Fish", "Sailing boat", "Snail", "Noodles"];

    static void Score(int day, string drawer, string guesser, int turn = 1) => user.room.roomStatus.answers.Add(new()
    {
        type = Wolf.DrawResult_Type.SCORE,
        round = 1, day = day, turn = turn,
        uid = drawer, target = guesser, answer = Topics[(day - 1) % Topics.Length],
        id = $"1_{day}_{turn}_board",
    });

    static void Draw(string name) => user.room.UploadPlayerBucket(
        new DrawRules(user.room).CurrentBoardID(),
        new Wolf.StepBucket { steps = Doodle.Of(name, Theme.Ink) }.marshal());

    static void SetAnswering(string uid)
    {
        user.room.roomStatus.answering = uid;
        user.room.UploadRoomStatus(user.room.roomStatus);
    }

    static async void Finish(Wolf.DrawResult_Type type)
    {
        // Waits until all players have seen the drawing.
        await Clocks.Delay(.8);
        var room = user.room;
        var (drawer, guesser) = type == Wolf.DrawResult_Type.SCORE ? (room.UID(room.CurrentPID()), room.self_uid) : ("", "");
        new DrawRules(room).UploadDrawEvent(type, drawer, guesser);
        new GameDirector(room).NextIn(0);
    }
}
