using Frolix.Engine;
using Frolix.Framework;
using Frolix.Room;

namespace Frolix.Devtools.TestClient;

/// <summary>
/// Shows several players in this window, each with a test client. If there is a room, new players join it.
/// An icon marks the players whose action is expected. Page Down switches to the next of them.
/// </summary>
sealed class WolfTest_btns(IRoomApp app) : Component
{
    const int MaxPlayers = 18;
    const float StripWidth = 290;

    readonly List<(WolfRoomUI Client, Button Tab)> rooms = [];
    readonly Panel clients = new() { Margin = new(StripWidth + Theme.PanelGap, 0, 0, 0) };
    readonly Column tabs = new() { Anchor = Anchor.FillTop, Gap = Theme.Gap3, Align = 0 };
    readonly GhostButton btn_add = new(icon: "plus") { Text = "Player", Height = 72, Width = StripWidth - Theme.Gap3 };
    int shownPlayer;

    /// <summary>Creates the whole tool, ready for <see cref="Scene.Root"/>.</summary>
    public static StagePanel CreateScreen(IRoomApp app)
    {
        var seats = new WolfTest_btns(app);
        return new StagePanel
        {
            Top = new TopBar
            {
                Label = { Text = "Room test client" },
                Subtitle = { Text = "Page Down: next player who must act" },
            },
            Content =
            [
                new ScrollView { Anchor = Anchor.FillLeft, Width = StripWidth, Children = [seats.tabs] },
                seats.clients,
            ],
            Components = [seats],
        };
    }

    public IReadOnlyList<WolfRoomUI> Clients => [.. rooms.Select(one => one.Client)];

    protected override void OnCreate()
    {
        btn_add.Tapped = () => Add();
        tabs.Add(btn_add);
        Add();
    }

    public WolfRoomUI Add()
    {
        var number = rooms.Count;
        var client = new WolfRoomUI(new TestApp(app, number + 1));
        var tab = new Button(ButtonKind.Ghost, icon: "player")
        {
            Name = $"seat_{number + 1}",
            Height = 72, Width = StripWidth - Theme.Gap3,
            Label = { AllowsTruncation = true },
            Tapped = () => Show(number),
        };

        var hosted = rooms.Select(one => one.Client.room).FirstOrDefault(room => !room.HasLeft());
        rooms.Add((client, tab));
        clients.Add(new Panel { Components = [client] });
        tabs.Insert(number, tab);
        btn_add.Active = rooms.Count < MaxPlayers;

        if (hosted != null)
            client.JoinRoomOf(hosted);
        Show(hosted != null ? shownPlayer : number);
        return client;
    }

    public void Show(int player)
    {
        shownPlayer = player;
        for (var i = 0; i < rooms.Count; i++)
            rooms[i].Client.View.Active = i == shownPlayer;
    }

    protected override void OnStep()
    {
        if (Platform.Current.Input.IsPressed(Key.PageDown))
        {
            var inTurn = Enumerable.Range(shownPlayer + 1, rooms.Count).Select(i => i % rooms.Count);
            Show(inTurn.FirstOrDefault(i => rooms[i].Client.IsActionExpected, (shownPlayer + 1) % rooms.Count));
        }

        for (var i = 0; i < rooms.Count; i++)
        {
            var (client, tab) = rooms[i];
            var icon = client.IsActionExpected ? "warning"
                : client.room.isHost && !client.room.HasLeft() ? "host"
                : "player";
            var kind = i == shownPlayer ? ButtonKind.Paper : ButtonKind.Ghost;
            if (tab.Icon != icon)
                tab.Icon = icon;
            if (tab.Kind != kind)
                tab.Kind = kind;
            tab.Text = client.PlayerName;
        }
    }
}
