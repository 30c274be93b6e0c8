using System.Numerics;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Drawing.Guessing;

/// <summary>The gallery with every drawing of the game. The player can replay each drawing, save it and share it.</summary>
sealed partial class DrawResultComponent : RoomScreen, IRoomScreen
{
    const float WallWidth = 1512, WallHeight = 780;
    const float SideWidth = 2148 - WallWidth - Theme.Gap5;

    /// <summary>The longest pause in a replay between two parts of a drawing, in milliseconds.</summary>
    const double replayBucketMaxInterval = 2000;

    /// <summary>Seconds before a failed download is tried again.</summary>
    const double RetryInterval = 1;

    /// <summary>Seconds that the last strokes of the game may need to reach the server.</summary>
    const double LastStrokesDelay = 2;

    readonly Dictionary<string, Wolf.StepBucket> d_boardBucket = [];
    readonly DrawLeaderboard leaderboard = new() { Width = SideWidth };
    readonly UIGrid grid = new() { Anchor = Anchor.FillTop, Gap = Theme.Gap5 };
    Widget go_list = null!, go_view = null!, go_hint = null!;
    ScrollView wall = null!;

    /// <summary>Increases whenever the gallery is left or cleared, so that late downloads are ignored.</summary>
    int currentVisit;

    /// <summary>
    /// The drawings stay on the screen until the player leaves them, even if the others are back in the lobby.
    /// </summary>
    protected override bool AcceptsStatus(Wolf.StatusID status) => status is Wolf.StatusID.draw_end or Wolf.StatusID.waiting;

    internal bool IsLoaded => grid.Children.OfType<DrawResultComponent_Item>().All(item => !item.IsLoading);

    protected override bool IsResult => true;

    /// <summary>From a single drawing, the arrow only leads back to the gallery.</summary>
    protected internal override bool LeavesForGood => !go_view.Active;

    internal override bool HasDrawingsToSave => IsResult;

    protected override bool IsFullyLoaded => IsLoaded;

    protected override Widget Layout()
    {
        return new StagePanel(Drawing.Draw.Online.Hue)
        {
            Glow = new(-320, 560),
            Top = new TopBar("Draw_Result_title")
            {
                BackTapped = OnBack,
                Right = [VoiceButtons.ForGames(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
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
                            new PaperButton("Draw_Phone_Result_btn_quit", "home")
                            {
                                Height = 112,
                                Tapped = () =>
                                {
                                    // In the lobby, "I'm ready" is at the same place.
                                    Platform.Current.Input.IgnoreRepeatedTap();
                                    GoToLobby();
                                },
                            },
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
            Children = [CreateFilmDialog()],
        };
    }

    /// <summary>
    /// Call this as soon as the game is over. Drawings that have arrived stay available, even if the room closes.
    /// </summary>
    public void Init()
    {
        Clear();
        leaderboard.Init();
        leaderboard.Show();

        // A few drawings are larger, so that they fill the wall as well.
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
        // The player may leave the room before this screen has closed.
        currentVisit++;
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        Clear();
    }

    /// <summary>Removes everything from the wall.</summary>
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

    /// <summary>
    /// Changes nothing: the points belong to these drawings, and the others may have played another game meanwhile.
    /// </summary>
    protected override void Redraw() { }

    /// <summary>
    /// Downloads the drawings one after another, in the order in which they were drawn.
    /// Failed downloads are tried again at the end, as often as necessary.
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

    /// <summary>Null if the server hasn't answered. Empty if nothing was drawn.</summary>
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

    /// <summary>The back button leads from a single drawing to the gallery, and from there to the lobby.</summary>
    void OnBack()
    {
        if (go_view.Active)
            OpenList();
        else
            AskToLeaveResult();
    }
}
