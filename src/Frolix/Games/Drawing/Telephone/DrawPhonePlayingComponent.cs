using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Drawing.Telephone;

/// <summary>
/// The turns of telephone drawing: the player writes, draws or describes what has come from the neighbour. Everything is
/// on the server while it is made; the host's rules say when the chains go on.
/// </summary>
sealed class DrawPhonePlayingComponent : RoomScreen, IRoomScreen, IBannerScreen
{
    /// <summary>Seconds between the old page and the new one.</summary>
    const double PageDelay = .1;

    /// <summary>
    /// Seconds for which work stays put aside: at the end of a turn what was handed in is forgotten
    /// a moment before the next turn begins.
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

    /// <summary>The sheet that somebody draws on keeps its size.</summary>
    public bool ShrinksForBanner => page != page_Drawing;

    /// <summary>The turn whose page is shown.</summary>
    (string Room, int Round, Wolf.StateID State, int Turn) lastState;

    /// <summary>The player's work is handed in, and shown so until then.</summary>
    bool isShownAsDone, isTakenBack;
    double doneUntil;

    /// <summary>The game was going on at the last look; the page is that of the turn before.</summary>
    bool playing, isChangingPage;

    static PhoneRules rules => new(room);

    PhonePage[] Pages => [page_Start, page_Topic, page_Drawing, page_Late];

    protected override bool AcceptsStatus(Wolf.StatusID status) => status == Wolf.StatusID.playing;

    protected override Widget Layout()
    {
        var top = new TopBar(Draw.Phone.Title)
        {
            BackTapped = () => go_exit.Active = true,
            Right = [VoiceButtons.ForGames(), timer, new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };

        desk = new PhoneDesk { Anchor = Anchor.Left };
        page_Start = new Page_Start(Submit);
        page_Topic = new Page_Topic(Submit);
        page_Drawing = new Page_Drawing();
        page_Late = new Page_Late();
        foreach (var phonePage in Pages)
            desk.AddWork(phonePage.Work);

        btn_submit = new PrimaryButton("", "check") { Anchor = Anchor.Right, Width = 330, Height = 112, Tapped = Submit };
        // The keyboard is for the text: no click keeps it on the button, not the second of a double one either.
        btn_submit.Pressed = _ => Platform.Current.Input.Focus(null);

        return new StagePanel(Draw.Phone.Hue)
        {
            Glow = new(-340, 560),
            Top = top,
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
                                    FontSize = Theme.Lead, Heavy = true, Colour = Theme.Ink2, Align = TextAlign.Left, MaxLines = 2,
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
            Children = [go_exit = LeaveDialog.Create(top, "Room_quit_ask", Quit, desc: "Room_quit_desc")],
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
        // Also from the album: a server that has died may not know that the last turn is over.
        foreach (var phonePage in Pages)
            room.OnJoined += phonePage.RepeatLostWork;
    }

    protected override void Redraw()
    {
        UpdateElements(immediate: false);
        ShowReady();
    }

    /// <summary>Goes to the page of the room's turn.</summary>
    void UpdateElements(bool immediate)
    {
        var status = room.roomStatus;
        var state = (room.ID, status.round, status.state, status.turn);
        // The seats arrive a moment after a rejoin.
        if (state == lastState || !room.IsInGame || !AcceptsStatus(status.status))
            return;

        lastState = state;
        if (page == page_Late && room.self_pid == 0 && !immediate)
            return;
        Platform.Current.Scene.Sequences.Kill(this);
        if (immediate || page == null)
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
        // A line that has broken meanwhile took the seats along. They come back with it, and then the page is opened.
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

    /// <summary>What there is to do; once that is done, what the player has made of it.</summary>
    void ShowTask()
    {
        var topic = isShownAsDone && room.selfPlayerAction.target is { Length: > 0 } text ? text : page!.Topic;
        lbl_task.Active = topic.Length > 0;
        lbl_task.Key = page!.TaskTextKey;
        if (lbl_task.Active)
            lbl_topic.Text = topic;
        else
            lbl_topic.Key = page.TaskTextKey;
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
        ShowTask();
        page.Tools.Active = !isShownAsDone;

        btn_submit.Active = page != page_Late;
        (btn_submit.Kind, btn_submit.Icon, btn_submit.Key) = isShownAsDone
            ? (ButtonKind.Paper, "pencil", "DrawPhone_edit")
            : (ButtonKind.Primary, "check", page.SubmitTextKey);
        var ready = room.d_playerInfos.Keys.Count(rules.HasFinished);
        lbl_ready.Text = $"{user.loc("Draw_Phone_Playing_ready")} {ready}/{room.ActivePlayerCount()}";
    }

    bool IsDone => rules.HasFinished(room.self_uid) || Clocks.RealTime < doneUntil;

    void Submit()
    {
        if (isChangingPage || page is not { IsTimeUp: false } || !TryAcceptClick())
            return;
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
