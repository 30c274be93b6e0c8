using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Shell;
using Frolix.Voice;

namespace Frolix.Games.Undercover;

/// <summary>Everybody takes a card from the table. The host decides who gets it, then it shows its word.</summary>
sealed class CoverOnline_ChooseCardComponent : RoomScreen, IRoomScreen
{
    readonly CardTable table = new() { Margin = new Edges(0, 120, 0, 170) };
    readonly CrewRow crew = new(270) { Anchor = Anchor.FillBottom, Y = -56, Apart = 240 };
    readonly Label go_choose = new("Cover_Online_ChooseCard_desc") { FontSize = Theme.H1, Heavy = true, Anchor = Anchor.Top };
    readonly LampRow lamps = new() { Anchor = Anchor.Top, Y = 8 };
    DialogPanel go_exit = null!;

    static CoverOnline_GetCardComponent Card => user.menu.Layer<CoverOnline_GetCardComponent>();

    static CoverOnlineRules rules => new(room);

    static bool HasCard => rules.HasCard(room.self_uid);

    protected override Widget Layout()
    {
        var top = new TopBar(CoverOnline.Online.Title)
        {
            Back = () => go_exit.Active = true,
            Right = [VoiceButtons.ForGames(), new IconButton("settings") { Type = nameof(UIBtn.Settings) }],
        };
        return new StagePanel(CoverOnline.Online.Hue)
        {
            Glow = new(0, 620),
            Top = top,
            Counter = new Counter { Children = [lamps] },
            Content = [go_choose, crew, table],
            Children = [go_exit = LeaveDialog.Make(top, "Room_quit_ask", Quit, desc: "Room_quit_desc")],
        };
    }

    protected override bool Suits(Wolf.StatusID status) => status == Wolf.StatusID.playing;

    protected override bool IsComplete(Wolf.Response res) => base.IsComplete(res) && res.playerInfos;

    protected override void addListeners()
    {
        base.addListeners();
        room.OnRoomEvent += roomEvent => WhenOpen(() => OnRoomEvent(roomEvent))();
    }

    public void Init()
    {
        go_exit.Active = false;
        Card.Reset();
        LayTable();
        Redraw();
    }

    protected override void OnFinishShow()
    {
        base.OnFinishShow();
        table.Deal();
    }

    void LayTable()
    {
        var taken = Taken.ToArray();
        table.Lay(room.d_playerInfos.Count, Take, isDealt: taken.Length > 0);
        foreach (var given in taken)
            if (CardOf(given) is { } card)
                card.Active = false;
    }

    static IEnumerable<Wolf.RoomEvent> Taken => room.roomEvents.Where(e => e.id == Wolf.EventID.spy_assign_card);

    CoverOnlineCard? CardOf(Wolf.RoomEvent given) => table.Cards.FirstOrDefault(card => card.id == given.param_int);

    protected override void Redraw()
    {
        // Some may have been taken while this player was away.
        foreach (var given in Taken)
            if (given.target != room.self_uid && CardOf(given) is { Active: true, Enabled: true } card)
                CardTable.Remove(card);

        lamps.Show([.. room.d_playerInfos.Keys.Select(rules.HasCard)]);
        go_choose.Active = !HasCard;
        crew.Show([.. room.d_playerInfos.Keys.Select(Member)], atOnce: !hasFinishedShowing);

        static CrewMember Member(string uid) => CrewMember.Of(room.Player(uid).Face()) with
        {
            Sign = rules.HasCard(uid) ? "eye-off" : "",
            SignColour = CoverOnline.Online.Hue.Field,
        };
    }

    /// <summary>The own card stays open for as long as its owner reads it. Who has been given one while away goes on to the game.</summary>
    protected override void StatusChanged()
    {
        if (!Suits(room.roomStatus.status) || HasCard && !Card.IsOpen)
            user.menu.Refresh();
        else
            Redraw();
    }

    void Take(CoverOnlineCard card)
    {
        if (!HasCard)
            room.SetSelfPlayerAction(new Wolf.PlayerAction { id = Wolf.PlayerActionID.spy_choose_card, param_int = card.id });
    }

    void OnRoomEvent(Wolf.RoomEvent given)
    {
        if (given.id != Wolf.EventID.spy_assign_card)
            return;
        Redraw();
        if (given.target != room.self_uid || CardOf(given) is not { } card)
            return;

        var jobs = room.roomStatus.jobs;
        var job = jobs is { Count: > 0 } && given.param_int < jobs.Count ? jobs[given.param_int] : room.selfPlayerInfo.job;
        card.Active = false;
        Card.FlipShow(card, CoverOnline.WordOf(CoverOnline.RoleOf(job)));
        Card.Closed = () =>
        {
            user.menu.GoTo(UIView.Cover_Online_Playing, showcard: false);
            Card.FlipHide(user.menu.Screen<CoverOnline_PlayingComponent>(UIView.Cover_Online_Playing).btn_card, Motion.Scene);
        };
    }
}
