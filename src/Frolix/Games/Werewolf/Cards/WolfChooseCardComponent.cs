using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Services;
using Frolix.Voice;

namespace Frolix.Games.Werewolf;

/// <summary>
/// The role cards are on a table, and each player takes one. The host's rules decide which player gets which card.
/// In the moderated game, the players stay here with their cards. In the full game, they continue at the round table.
/// </summary>
sealed class WolfChooseCardComponent : RoomScreen, IRoomScreen, IBannerScreen
{
    CardSpread spread = null!;
    Label go_choose = null!;
    StagePanel stage = null!;
    DialogPanel go_exit = null!, go_suspend = null!;
    TakeOverQuestion take_over = null!;

    /// <summary>Ends the game. Only a host who stands in for an absent moderator sees this button.</summary>
    Button btn_end = null!;

    /// <summary>The indices of the cards that players have taken.</summary>
    readonly HashSet<int> assigned = [];

    bool shouldDeal;

    static WolfRules rules => new(room);

    static WolfGetCardComponent comp_card => WolfGetCardComponent.Instance;

    static WolfDeckComponent comp_deck => WolfDeckComponent.Instance;

    static bool IsSimple => room.settings.game == Wolf.GameID.wolf_simple;

    static IEnumerable<Wolf.RoomEvent> Assignments => room.roomEvents.Where(e => e.id == Wolf.EventID.assign_card);

    static bool HasCard => Assignments.Any(e => e.target == room.self_uid);

    /// <summary>
    /// Whether adverts are allowed.
    /// In the moderated game, players stay here. In the full game, they see this screen only for a moment.
    /// </summary>
    public bool WantsBanner => IsSimple && !WolfNotebook.Instance.IsOpen && !comp_deck.IsOpen;

    /// <summary>In the moderated game, players who have a card don't need a host.</summary>
    static bool ShouldSuspend => room.roomStatus.suspended && !room.isHost && !(IsSimple && HasCard);

    /// <summary>
    /// A player who becomes the host while the moderator is absent has nothing to do, so there is no message.
    /// The exception: no player wants to take over as moderator.
    /// </summary>
    protected override string NewHostKey =>
        !IsSimple ? base.NewHostKey
        : rules.LacksModerator && rules.ModeratorCandidate == null ? "Wolf_MC_nobody"
        : "";

    protected override bool AcceptsStatus(Wolf.StatusID status) => status == Wolf.StatusID.playing;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    protected override Widget Layout()
    {
        take_over = new TakeOverQuestion();
        btn_end = new SoftButton("Wolf_Playing_btn_end", "close") { Tapped = () => room.RestartGame() };
        return stage = new StagePanel(WolfOnline.FullGame.Hue)
        {
            Glow = new(0, 640),
            Top = new TopBar(WolfOnline.FullGame.Title)
            {
                BackTapped = () => go_exit.Active = true,
                Right = [VoiceButtons.ForGames(), new IconButton("settings") { Type = nameof(Shell.UIBtn.Settings) }],
            },
            Content =
            [
                go_choose = new Label { Anchor = Anchor.Top, FontSize = Theme.H2, Heavy = true },
                spread = new CardSpread { Margin = new Edges(0, 110, 0, 0) },
            ],
            Children =
            [
                go_suspend = CreateHostAwayMessage(() => go_exit.Active = true),
                take_over.Panel,
                go_exit = LeaveDialog.Create("Room_quit_ask", Quit, desc: "Room_quit_desc", extraButton: btn_end),
            ],
        };
    }

    public void Init()
    {
        stage.Top!.Key = $"game_{room.settings.game}";
        if (!IsSimple)
            user.data.SaveSettings_Wolf_Seats();
        WolfNotebook.Instance.MoveToTop(go_suspend, take_over.Panel, go_exit);
        go_exit.Active = go_suspend.Active = false;
        take_over.Reset();
        comp_card.Reset(notes: IsSimple);
        comp_deck.Reset();
        if (IsSimple)
            WolfNotebook.Instance.Load();

        LayOutCards();
        shouldDeal = assigned.Count == 0;
        if (shouldDeal)
            foreach (var card in spread.l_cards)
                card.Visible = false;

        if (!HasCard)
            return;
        comp_card.Show(room.selfPlayerInfo.job);
        SetGetCardCallback();
        if (IsSimple)
            comp_card.FlipBack(room.selfPlayerInfo.job, instant: true);
    }

    /// <summary>Shows all cards that aren't taken yet.</summary>
    void LayOutCards()
    {
        Platform.Current.Scene.Sequences.Kill(spread);
        assigned.Clear();
        spread.Init(room.d_playerInfos.Count, RequestCard);
        foreach (var taken in Assignments)
        {
            assigned.Add(taken.param_int);
            if (spread.l_cards.FirstOrDefault(c => c.id == taken.param_int) is { } card)
                card.Active = false;
        }
        UpdateTable();
    }

    void UpdateTable()
    {
        go_choose.Active = !HasCard;
        spread.Active = !HasCard && room.IsInGame;
        go_choose.Key = spread.Active ? "Wolf_Choose_Card_desc" : "Wolf_Playing_sits_out";
        spread.Alpha = 1;
    }

    protected override void addListeners()
    {
        base.addListeners();
        room.OnRoomEvent += _ => WhenOpen(UpdateTakenCards)();
        room.OnPlayerInfosChanged += WhenOpen(UpdateTakenCards);
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        if (shouldDeal && assigned.Count == 0)
            spread.Deal();
        else
            foreach (var card in spread.l_cards)
                card.Visible = true;
        shouldDeal = false;
        Redraw();
    }

    protected override void OnBeginHide()
    {
        base.OnBeginHide();
        go_exit.Active = go_suspend.Active = take_over.Panel.Active = false;
    }

    protected override void OnStep()
    {
        base.OnStep();
        if (isShowing && hasFinishedShowing && !room.HasLeft() && IsSimple)
            take_over.Step(Redraw);
    }

    /// <summary>The game may have continued while this player was absent, so another screen may be the right one.</summary>
    protected override void OnStatusChanged()
    {
        if (AcceptsStatus(room.roomStatus.status))
            Redraw();
        user.menu.Refresh();
    }

    protected override void Redraw()
    {
        rules.PassRoomToModerator();
        OfferEnd(IsSimple && room.isHost);
        if (hasFinishedShowing)
            go_suspend.Active = ShouldSuspend;
        UpdateTakenCards();
    }

    /// <summary>Sets whether the question about leaving also offers to end the game for all players.</summary>
    void OfferEnd(bool canEnd)
    {
        // If the question is open, its buttons move now.
        if (go_exit.Active && canEnd != btn_end.Active)
            FindScreen(go_exit)?.IgnoreTaps();
        btn_end.Active = canEnd;
        go_exit.Message.Key = canEnd ? "Wolf_MC_quit_host_desc" : "Room_quit_desc";
    }

    /// <summary>Removes the cards that players have taken.</summary>
    void UpdateTakenCards()
    {
        if (spread.Count != room.d_playerInfos.Count)
        {
            LayOutCards();
            return;
        }
        foreach (var taken in Assignments.ToArray())
            if (assigned.Add(taken.param_int))
                OnAssignedCard(taken.param_int, taken.target == room.self_uid);
    }

    void RequestCard(WolfJobCard card)
    {
        if (!HasCard)
            room.SetSelfPlayerAction(new Wolf.PlayerAction { id = Wolf.PlayerActionID.choose_card, param_int = card.id });
    }

    void OnAssignedCard(int index, bool own)
    {
        if (spread.l_cards.FirstOrDefault(c => c.id == index) is not { } card)
            return;
        if (!own)
        {
            card.Remove();
            return;
        }

        var jobs = room.roomStatus.jobs ?? [];
        var job = index >= 0 && index < jobs.Count ? jobs[index] : room.selfPlayerInfo.job;
        comp_card.FlipShow(card.card, job);
        SetGetCardCallback();
        go_choose.Active = false;
        spread.Tweens.Play("taken", true, UpdateTable);
    }

    static void SetGetCardCallback()
    {
        if (IsSimple)
            comp_card.SetMainButton("wolf_playing_flip_card", comp_card.FlipToggle, hasDeck: true);
        else
            comp_card.SetMainButton("wolf_playing_return", ContinueToTable, hasDeck: false);
    }

    /// <summary>Continues at the round table. Before that, the player sees the roles in the game.</summary>
    static void ContinueToTable()
    {
        user.menu.GoTo(Shell.UIView.Wolf_Playing, showcard: false);
        comp_card.FlipHide();
        comp_deck.Show(
            () => room.SetSelfPlayerAction(Wolf.PlayerActionID.choose_card_confirm, ReturnCard),
            comp_card.card_real_animation);

        static void ReturnCard() => (user.menu.getComp(Shell.UIView.Wolf_Playing) as IOwnCardTable)?.HideCardFromDeck();
    }
}
