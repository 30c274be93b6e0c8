using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Undercover;

/// <summary>
/// The screen on which each player takes a card from the table.
/// The host decides who gets a card. Then the card shows its word.
/// </summary>
sealed class CoverOnline_ChooseCardComponent : RoomScreen, IRoomScreen
{
    readonly CardTable table = new() { Margin = new Edges(0, 120, 0, 170) };
    readonly CrewRow crew = new(270) { Anchor = Anchor.FillBottom, Y = -56, FigureDistance = 240 };
    readonly Label go_choose = new("Cover_Online_ChooseCard_desc") { FontSize = Theme.H1, Heavy = true, Anchor = Anchor.Top };
    readonly LampRow lamps = new() { Anchor = Anchor.Top, Y = 8 };
    DialogPanel go_exit = null!;

    static CoverOnline_GetCardComponent OwnCardLayer => user.menu.Layer<CoverOnline_GetCardComponent>();

    static CoverOnlineRules rules => new(room);

    static bool HasCard => rules.HasCard(room.self_uid);

    protected override Widget Layout()
    {
        return new StagePanel(CoverOnline.Online.Hue)
        {
            Glow = new(0, 620),
            Top = new TopBar(CoverOnline.Online.Title)
            {
                BackTapped = () => go_exit.Active = true,
                Right = [VoiceButtons.ForGames(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
            },
            Counter = new Counter { Children = [lamps] },
            Content = [go_choose, crew, table],
            Children = [go_exit = LeaveDialog.Create("Room_quit_ask", Quit, desc: "Room_quit_desc")],
        };
    }

    protected override bool AcceptsStatus(Wolf.StatusID status) => status == Wolf.StatusID.playing;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    protected override void addListeners()
    {
        base.addListeners();
        room.OnRoomEvent += roomEvent => WhenOpen(() => OnRoomEvent(roomEvent))();
    }

    public void Init()
    {
        go_exit.Active = false;
        OwnCardLayer.Reset();
        ResetTable();
        Redraw();
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        table.Deal();
    }

    void ResetTable()
    {
        var cardEvents = CardAssignments.ToArray();
        table.SetCards(room.d_playerInfos.Count, RequestCard, isDealt: cardEvents.Length > 0);
        foreach (var cardEvent in cardEvents)
            if (CardOf(cardEvent) is { } card)
                card.Active = false;
    }

    static IEnumerable<Wolf.RoomEvent> CardAssignments => room.roomEvents.Where(e => e.id == Wolf.EventID.spy_assign_card);

    CoverOnlineCard? CardOf(Wolf.RoomEvent cardEvent) => table.Cards.FirstOrDefault(card => card.id == cardEvent.param_int);

    protected override void Redraw()
    {
        // Other players may have taken cards while this player was absent.
        foreach (var cardEvent in CardAssignments)
            if (cardEvent.target != room.self_uid && CardOf(cardEvent) is { Active: true, Enabled: true } card)
                CardTable.FlyAway(card);

        lamps.Show([.. room.d_playerInfos.Keys.Select(rules.HasCard)]);
        go_choose.Active = !HasCard;
        crew.Show([.. room.d_playerInfos.Keys.Select(CreateMember)], instantly: !hasFinishedShowing);

        static CrewMember CreateMember(string uid) => CrewMember.Of(room.Player(uid).Face()) with
        {
            Sign = rules.HasCard(uid) ? "check" : "",
            SignColour = Theme.Jade,
        };
    }

    /// <summary>
    /// A player's own card stays open until the player has read it.
    /// A player who got a card while absent goes straight to the game.
    /// </summary>
    protected override void OnStatusChanged()
    {
        if (!AcceptsStatus(room.roomStatus.status) || HasCard && !OwnCardLayer.IsOpen)
            user.menu.Refresh();
        else
            Redraw();
    }

    void RequestCard(CoverOnlineCard card)
    {
        if (!HasCard)
            room.SetSelfPlayerAction(new Wolf.PlayerAction { id = Wolf.PlayerActionID.spy_choose_card, param_int = card.id });
    }

    void OnRoomEvent(Wolf.RoomEvent roomEvent)
    {
        if (roomEvent.id != Wolf.EventID.spy_assign_card)
            return;
        Redraw();
        if (roomEvent.target != room.self_uid || CardOf(roomEvent) is not { } card)
            return;

        var jobs = room.roomStatus.jobs;
        var job = jobs is { Count: > 0 } && roomEvent.param_int < jobs.Count
            ? jobs[roomEvent.param_int]
            : room.selfPlayerInfo.job;
        card.Active = false;
        OwnCardLayer.FlipShow(card, CoverOnline.WordOf(CoverOnline.RoleOf(job)));
        OwnCardLayer.Closed = () =>
        {
            user.menu.GoTo(UIView.Cover_Online_Playing, showcard: false);
            OwnCardLayer.FlipHide(
                user.menu.Screen<CoverOnline_PlayingComponent>(UIView.Cover_Online_Playing).btn_card,
                Motion.Scene);
        };
    }
}
