using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// The screen for the turns of telephone drawing. The player writes a text, draws the previous player's text
/// or describes the previous player's drawing. The host's rules decide when the next turn begins.
/// </summary>
sealed class DrawPhonePlayingComponent : RoomScreen, IRoomScreen, IBannerScreen
{
    /// <summary>Seconds between the old page and the new page.</summary>
    const double PageDelay = .1;

    /// <summary>
    /// Seconds. If a turn began longer ago, for example while the computer slept,
    /// the page changes without animation and sound.
    /// </summary>
    const double NewTurnTime = 2;

    /// <summary>
    /// For how many seconds work still counts as handed in after the room has cleared it.
    /// The next turn begins a moment later.
    /// </summary>
    const double DoneHoldTime = .25;

    readonly TimerChip timer = new() { Active = false };
    readonly PhonePlayers players = new(4, 128);
    readonly LargeLabel lbl_topic = new() { Colour = Theme.Ink };
    PhoneDesk desk = null!;
    Page_Start page_Start = null!;
    Page_Topic page_Topic = null!;
    Page_Drawing page_Drawing = null!;
    Page_Late page_Late = null!;
    Label lbl_task = null!, lbl_ready = null!;
    Widget go_ready = null!;
    Button btn_submit = null!;
    DialogPanel go_exit = null!;
    PhonePage? page;

    public bool WantsBanner => true;

    /// <summary>The sheet keeps its size while the player draws on it.</summary>
    public bool ShrinksForBanner => page != page_Drawing;

    /// <summary>The turn whose page is shown.</summary>
    (string Room, int Round, Wolf.StateID State, int Turn) lastState;

    /// <summary>Whether the work is shown as handed in, and whether the player has taken it back.</summary>
    bool isShownAsDone, isTakenBack;
    double doneUntil;

    /// <summary>
    /// Whether the game was running at the last check, and whether the page of the previous turn is still moving out.
    /// </summary>
    bool playing, isChangingPage;

    static PhoneRules rules => new(room);

    PhonePage[] Pages => [page_Start, page_Topic, page_Drawing, page_Late];

    protected override bool AcceptsStatus(Wolf.StatusID status) => status == Wolf.StatusID.playing;

    protected override Widget Layout()
    {
        desk = new PhoneDesk { Anchor = Anchor.Left };
        page_Start = new Page_Start(Submit);
        page_Topic = new Page_Topic(Submit);
        page_Drawing = new Page_Drawing();
        page_Late = new Page_Late();
        foreach (var phonePage in Pages)
            desk.AddWork(phonePage.Work);

        btn_submit = new PrimaryButton("", "check") { Anchor = Anchor.Right, Width = 330, Height = 112, Tapped = Submit };
        // The text field needs the keyboard focus, so the button gives it up after each click.
        btn_submit.Pressed = _ => Platform.Current.Input.Focus(null);

        return new StagePanel(Draw.Phone.Hue)
        {
            Glow = new(-340, 560),
            Top = new TopBar(Draw.Phone.Title)
            {
                BackTapped = () => go_exit.Active = true,
                Right = [VoiceButtons.ForGames(), timer, new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Content =
            [
                desk,
                new PaperPanel
                {
                    Anchor = Anchor.Right, Width = 2148 - 1512 - Theme.Gap5, Height = desk.Height,
                    Children =
                    [
                        new Column
                        {
                            Anchor = Anchor.Fill, Gap = Theme.Gap3, Align = 0,
                            Children =
                            [
                                lbl_task = new Label
                                {
                                    Anchor = Anchor.FillMiddle,
                                    FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink2,
                                    Align = TextAlign.Left, MaxLines = 2,
                                },
                                new Panel { Grow = 1, Children = [lbl_topic] },
                                go_ready = new Column
                                {
                                    Anchor = Anchor.FillMiddle, Gap = Theme.Gap3, Align = 0,
                                    Children =
                                    [
                                        lbl_ready = new Label { FontSize = Theme.Small, Colour = Theme.Ink2, Align = TextAlign.Left },
                                        players,
                                    ],
                                },
                            ],
                        },
                    ],
                },
            ],
            Counter = new Counter(Theme.TrayTop) { Children = [.. Pages.Select(phonePage => phonePage.Tools), btn_submit] },
            Children = [go_exit = LeaveDialog.Create("Room_quit_ask", Quit)],
        };
    }

    public void Init()
    {
        user.data.SaveSettings_DrawPhone();
        Platform.Current.Scene.Sequences.Kill(this);
        go_exit.Active = false;
        playing = room.roomStatus.status == Wolf.StatusID.playing;
        page_Drawing.Init();
        lastState = default;
        UpdateElements(immediate: true);
    }

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    protected override void OnStatusChanged()
    {
        if (playing && room.roomStatus.status == Wolf.StatusID.draw_phone_end)
        {
            playing = false;
            user.menu.CountRoomPlay("猜猜畫畫 傳聲筒", "play_draw_details", ("players", room.d_players.Count));
        }
        base.OnStatusChanged();
    }

    protected override void addListeners()
    {
        base.addListeners();
        room.OnPlayerActionsChanged += WhenOpen(ShowReady);
        room.OnPlayerInfosChanged += WhenOpen(Redraw);
        // Runs even while the album is shown, because a server that has crashed may have lost the end of the last turn.
        foreach (var phonePage in Pages)
            room.OnJoined += phonePage.RepeatLostWork;
    }

    protected override void Redraw()
    {
        UpdateElements(immediate: false);
        ShowReady();
    }

    /// <summary>Shows the page for the room's current turn.</summary>
    void UpdateElements(bool immediate)
    {
        var status = room.roomStatus;
        var state = (room.ID, status.round, status.state, status.turn);
        // After a rejoin, the seats arrive a moment later.
        if (state == lastState || !room.IsInGame || !AcceptsStatus(status.status))
            return;

        lastState = state;
        if (page == page_Late && room.self_pid == 0 && !immediate)
            return;
        Platform.Current.Scene.Sequences.Kill(this);
        if (immediate || page == null || room.TimeElasped_s > NewTurnTime)
        {
            Open(isReturning: true);
            desk.Shift = default;
            return;
        }

        isChangingPage = true;
        page.OnTurnEnded();
        AudioSet.playSFX("card_push");
        new Sequence(this, unscaled: true)
            .Run(Motion.Scene, desk.MoveOut)
            .Wait(PageDelay)
            .Call(() => Open(isReturning: false))
            .Run(Motion.Scene, desk.MoveIn);
    }

    void Open(bool isReturning)
    {
        ClosePages();
        isChangingPage = false;
        // If the connection was lost meanwhile, the seats are missing. The page opens when they are back.
        if (!room.IsInGame)
        {
            lastState = default;
            return;
        }

        page = (room.roomStatus.state, room.roomStatus.turn) switch
        {
            _ when room.self_pid == 0 => page_Late,
            (Wolf.StateID.draw_phone_draw, _) => page_Drawing,
            (_, 1) => page_Start,
            _ => page_Topic,
        };

        desk.Reset();
        doneUntil = 0;
        // A second tap on "Done" must not hand in the next page.
        Platform.Current.Input.IgnoreRepeatedTap();
        page.Work.Active = true;
        page.Open(isReturning);
        ShowReady();
    }

    void ClosePages()
    {
        page?.Close();
        page = null;
        foreach (var phonePage in Pages)
            phonePage.Work.Active = phonePage.Tools.Active = false;
    }

    /// <summary>Shows the player's task and its topic or, once the work is handed in, the player's own text.</summary>
    void ShowTask()
    {
        var topic = isShownAsDone && room.selfPlayerAction.target is { Length: > 0 } text ? text : page!.Topic;
        lbl_task.Active = topic.Length > 0;
        lbl_task.Key = page!.TaskTextKey;
        if (lbl_task.Active)
            lbl_topic.Text = topic;
        else
            lbl_topic.Key = isShownAsDone ? "Draw_Phone_Result_nothing" : page.TaskTextKey;
        lbl_topic.Fit();
    }

    void ShowReady()
    {
        players.Show();
        if (page == null || isChangingPage)
            return;
        isShownAsDone = IsDone;
        isTakenBack &= isShownAsDone;

        desk.ShowPlayers();
        desk.IsHandedIn = isShownAsDone;
        go_ready.Active = !isShownAsDone;
        // At the end of a turn, the room clears the player's text a moment before the page moves out.
        if (!isShownAsDone || rules.HasFinished(room.self_uid))
            ShowTask();
        page.Tools.Active = !isShownAsDone;

        btn_submit.Active = page != page_Late;
        (btn_submit.Kind, btn_submit.Icon, btn_submit.Key) = isShownAsDone
            ? (ButtonKind.Paper, "pencil", "DrawPhone_edit")
            : (ButtonKind.Primary, "check", page.SubmitTextKey);
        var progress = rules.DescribeProgress(rules.HasFinished, uid => !room.Player(uid).left);
        lbl_ready.Text = $"{user.loc("Draw_Phone_Playing_ready")} {progress}";
    }

    bool IsDone => rules.HasFinished(room.self_uid) || Clocks.RealTime < doneUntil;

    void Submit()
    {
        if (isChangingPage || page is not { IsTimeUp: false })
            return;
        Platform.Current.Input.IgnoreRepeatedTap();
        isTakenBack = isShownAsDone;
        page.Submit();
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (!isShowing || page == null || room.HasLeft() || !AcceptsStatus(room.roomStatus.status))
            return;

        page.Step(canWork: !isChangingPage && !go_exit.Active && !isShownAsDone);
        if (isTakenBack || isChangingPage)
            doneUntil = 0;
        else if (rules.HasFinished(room.self_uid))
            doneUntil = Clocks.RealTime + DoneHoldTime;
        if (isShownAsDone != IsDone)
            ShowReady();

        timer.Active = page.LimitMilliseconds != -1;
        if (timer.Active && !isChangingPage)
            timer.Seconds = (int)Math.Ceiling(page.SecondsLeft);
        btn_submit.Enabled = !page.IsTimeUp;
    }

    protected override void OnFinishHide()
    {
        base.OnFinishHide();
        Platform.Current.Scene.Sequences.Kill(this);
        ClosePages();
    }
}
