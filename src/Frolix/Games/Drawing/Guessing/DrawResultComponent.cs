using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The gallery: every drawing of the game. Each can be watched in the making, saved and shown around.</summary>
sealed partial class DrawResultComponent : RoomScreen, IRoomScreen
{
    const float WallWidth = 1512, WallHeight = 780;
    const float SideWidth = 2148 - WallWidth - Theme.Gap5;

    /// <summary>The longest pause in a replay between two parts of a drawing, in milliseconds.</summary>
    const double replayBucketMaxInterval = 2000;

    /// <summary>Seconds after which a drawing that couldn't be had is asked for again.</summary>
    const double RetryInterval = 1;

    /// <summary>Seconds in which the last strokes of the game arrive at the server.</summary>
    const double LastStrokesDelay = 2;

    readonly Dictionary<string, Wolf.StepBucket> d_boardBucket = [];
    readonly DrawLeaderboard leaderboard = new() { Width = SideWidth };
    readonly UIGrid grid = new() { Anchor = Anchor.FillTop, Gap = Theme.Gap5 };
    Widget go_list = null!, go_view = null!, go_hint = null!;
    ScrollView wall = null!;

    /// <summary>Counts what the wall was used for, so that a late download hangs nothing on the next one's.</summary>
    int currentVisit;

    /// <summary>The drawings stay until the player leaves them, also when the others are back in the lobby.</summary>
    protected override bool AcceptsStatus(Wolf.StatusID status) => status is Wolf.StatusID.draw_end or Wolf.StatusID.waiting;

    internal bool IsLoaded => grid.Children.OfType<DrawResultComponent_Item>().All(item => !item.IsLoading);

    protected override bool IsResult => true;

    protected override bool IsFullyLoaded => IsLoaded;

    protected override Widget Layout()
    {
        var top = new TopBar("Draw_Result_title")
        {
            BackTapped = OnBack,
            Right = [VoiceButtons.ForGames(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };
        return new StagePanel(Drawing.Draw.Online.Hue)
        {
            Glow = new(-320, 560),
            Top = top,
            Counter = new Counter
            {
                Children =
                [
                    go_hint = new Label("Draw_Result_hint") { Anchor = Anchor.Left, FontSize = Theme.H3, Heavy = true },
                    new Row
                    {
                        Anchor = Anchor.Right, Gap = Theme.Gap4,
                        Children =
                        [
                            new PaperButton("Draw_Phone_Result_btn_quit", "home") { Height = 112, Tapped = GoToLobby },
                            new PlayAgainButton(GoToLobby) { Width = 430 },
                        ],
                    },
                ],
            },
            Content =
            [
                go_list = new Panel
                {
                    Children =
                    [
                        wall = new ScrollView
                        {
                            Anchor = Anchor.FillLeft, X = -12, Width = WallWidth + 24,
                            Padding = new Edges(12, 12, 12, 24),
                            Children = [grid],
                        },
                        leaderboard,
                    ],
                },
                go_view = CreateView(),
            ],
            Children = [CreateFilmDialog(top)],
        };
    }

    /// <summary>As soon as the game is over: what is here by then stays, whatever becomes of the room.</summary>
    public void Init()
    {
        Clear();
        leaderboard.Init();
        leaderboard.Show();

        // A few fill the wall as well as many.
        var answers = Answers;
        grid.Columns = answers.Length switch { <= 3 => Math.Max(1, answers.Length), 4 => 2, _ => 3 };
        grid.Anchor = answers.Length <= 6 ? Anchor.Centre : Anchor.FillTop;

        var width = (WallWidth - (grid.Columns - 1) * Theme.Gap5) / grid.Columns;
        if (answers.Length is 1 or 4)
            width = DrawResultComponent_Item.WidthOf((WallHeight - Theme.Gap5) / grid.Columns);
        grid.CellSize = new Vector2(width, DrawResultComponent_Item.HeightOf(width));

        foreach (var answer in answers)
            grid.Add(new DrawResultComponent_Item(answer.answer ?? "", answers.Length));
        DownloadAll(currentVisit).Forget();
    }

    protected override void OnBeginShow()
    {
        base.OnBeginShow();
        IgnoreTaps();
        leaderboard.StartPaging();
        OpenList();
        dialog_Film.Active = false;
        wall.ScrollTo(Vector2.Zero, animated: false);
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        // The room may be left before the screen is gone.
        currentVisit++;
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        Clear();
    }

    /// <summary>Takes everything from the wall.</summary>
    internal void Clear()
    {
        currentVisit++;
        CloseView();
        grid.Clear();
        d_boardBucket.Clear();
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        filmMaker.CancelSave();
    }

    static Wolf.DrawResult_Data[] Answers => [.. room.roomStatus.answers.Where(answer => !string.IsNullOrEmpty(answer.id))];

    /// <summary>The points belong to the drawings: the others may have played another game meanwhile.</summary>
    protected override void Redraw() { }

    /// <summary>
    /// One after another, in the order in which they were drawn. What the server doesn't give comes last, as often as it takes.
    /// </summary>
    async Task DownloadAll(int visit)
    {
        Queue<(Wolf.DrawResult_Data Answer, DrawResultComponent_Item Item)> pending =
            new(Answers.Zip(grid.Children.OfType<DrawResultComponent_Item>()));
        List<string>? storedBoards = null;
        await Clocks.Delay(LastStrokesDelay);

        while (visit == currentVisit && pending.TryDequeue(out var next))
        {
            storedBoards ??= await room.GetAvailableBuckets();
            var id = next.Answer.id!;
            var drawing = storedBoards == null ? null
                : storedBoards.Contains(id) ? await Download(id)
                : new();
            if (visit != currentVisit)
                return;
            if (drawing == null)
            {
                pending.Enqueue(next);
                await Clocks.Delay(RetryInterval);
                continue;
            }

            d_boardBucket[id] = drawing;
            await next.Item.InitDone(Drawable.LastStroke(drawing.steps) < 1 ? null : drawing, () => OpenView(next.Answer));
        }
    }

    /// <summary>Null when the server has not answered, which doesn't mean that nobody drew.</summary>
    static async Task<Wolf.StepBucket?> Download(string board)
    {
        var response = await room.DownloadPlayerBucket(board, false, false);
        if (response is not { failed: false, dynamic: List<byte[]> blocks, dynamic2: List<int> counts })
            return null;
        try
        {
            return Wolf.StepBucket.Merge(counts, blocks, replayBucketMaxInterval) ?? new();
        }
        catch (InvalidDataException e)
        {
            room.LogError($"Drawing {board}: {e.Message}");
            return new();
        }
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing)
            return;
        leaderboard.UpdatePage();
        StepView();
        StepFilm();
    }

    void OpenList()
    {
        CloseView();
        go_list.Active = true;
        go_hint.Active = true;
        go_view.Active = false;
    }

    /// <summary>The arrow leads from a drawing to all of them, and then out.</summary>
    void OnBack()
    {
        if (!TryAcceptClick())
            return;
        if (go_view.Active)
            OpenList();
        else
            GoToLobby();
    }
}
