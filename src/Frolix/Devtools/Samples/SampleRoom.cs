using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Room;
using Frolix.Server;
using Frolix.Voice;
using Frolix.Wire;

namespace Frolix.Devtools.Samples;

/// <summary>
/// A room with invented players on a server in memory, for the samples of online games. The user is the host.
/// </summary>
sealed class SampleRoom : Component
{
    public static readonly (string Name, AvatarLook Look)[] Crew =
    [
        ("Karen", AvatarLook.Of("dog", "hoodie", "tiles")), ("肥仔", AvatarLook.Of("panda", "overalls", "waves")), ("Christopher", AvatarLook.Of("rabbit", "sailor", "dots")),
        ("Marco", AvatarLook.Of("fox", "tang", "skyline")), ("嘉欣", AvatarLook.Of("koala", "apron", "awning")), ("大舊", AvatarLook.Of("bear", "tuxedo", "leaves")),
        ("Yuki", AvatarLook.Of("penguin", "puffer", "confetti")), ("Maximiliana Rose", AvatarLook.Of("pig", "pinafore", "tiles")), ("阿奀", AvatarLook.Of("frog", "aloha")),
        ("Tommy", AvatarLook.Of("tiger", "jersey", "waves")), ("嵐姐", AvatarLook.Of("owl", "scarf", "dots")), ("Ben", AvatarLook.Of("monkey", "space", "skyline")),
        ("Mia", AvatarLook.Of("chick", "chef", "leaves")), ("老豆", AvatarLook.Of("dragon", "bathrobe", "awning")), ("Priya", AvatarLook.Of("cow", "sweater", "confetti")),
        ("阿婆", AvatarLook.Of("sheep", "pyjamas", "dots")), ("Oleksandr", AvatarLook.Of("goat", "varsity", "tiles")), ("Zoe", AvatarLook.Of("raccoon", "hero", "sunburst")),
        ("Theo", AvatarLook.Of("lion", "football", "waves")), ("小明", AvatarLook.Of("cat", "raincoat", "leaves")),
    ];

    readonly MemoryNetwork network = SampleNetwork.Open();
    readonly List<RoomConnection> connections = [];
    readonly List<MemoryCall> calls = [];

    SampleRoom()
    {
    }

    /// <summary>Opens a room, and calls the action when all guests have joined.</summary>
    public static void Open(Wolf.GameID game, int others, Action<SampleRoom> then)
    {
        user.data.enteredProfile = true;
        user.data.profileName = "阿樂";
        user.data.profilePicIcon = default;

        var sample = new SampleRoom();
        var root = Platform.Current.Scene.Root;
        if (root.Children.FirstOrDefault(o => o.Get<SampleRoom>() != null) is { } existing)
        {
            // Existing screens already listen to this room, so it is used again.
            existing.Remove(existing.Get<SampleRoom>()!);
            existing.Add(sample);
        }
        else
        {
            var app = new RoomApp(sample.network);
            var call = new RemoteManager(new MemoryCallFactory(sample.network));
            root.Add(new SceneObject { Components = [sample, new WolfRoom(app), call, new RemoteRoom(app, call)] });
        }

        sample.AddGuests(game, others, then).Forget();
    }

    /// <summary>Starts the game with all players. Otherwise, players who aren't ready would count as absent.</summary>
    public static void StartGame()
    {
        foreach (var player in user.room.d_players.Values)
            player.ready = true;
        user.room.StartGame();
    }

    public static string Uid(int guest) => $"guest-{guest}";

    /// <summary>Changes a guest's record as if the guest had changed it.</summary>
    public void ChangeGuest(int guest, Action<Wolf.Player> change)
    {
        var player = user.room.d_players[Uid(guest)];
        change(player);
        Upload(guest, player);
    }

    /// <summary>Opens a voice room for some of the guests. The first of them talks.</summary>
    public async Task OpenVoiceRoom(int others, Action<int, Wolf.Player>? change = null)
    {
        await user.remote.Host();
        for (var i = 0; i < others; i++)
        {
            var guest = i;
            var connection = network.Connect(Platform.Current.Post);
            await connection.ConnectAsync();
            var player = ObjectCopier.Clone(user.room.Player(Uid(i)));

            var call = new MemoryCall(network);
            call.CallEvent += callEvent =>
            {
                if (callEvent.Kind != CallEventKind.CallAccepted)
                    return;
                call.SetVoiceAllowed(callEvent.Connection, true);
                call.Send("alive" + Uid(guest), true, callEvent.Connection);
            };

            connection.Request("join", [user.remote.ID, Uid(i)], _ =>
            {
                call.Listen($"{user.remote.ID} {Uid(guest)}");
                player.game = user.room.settings.game;
                player.game_room = user.room.ID;
                player.certificate = call.Certificate;
                change?.Invoke(guest, player);
                connection.Emit("upload_player", [user.remote.ID, player.uid, Json.ToWire(player)]);
            });
            calls.Add(call);
        }
        while (user.remote.d_players.Count <= others)
            await Clocks.Delay(.01);
    }

    /// <summary>Interrupts a guest's connection.</summary>
    public void Disconnect(int guest) => MemoryNetwork.Break(connections[guest]);

    async Task AddGuests(Wolf.GameID game, int others, Action<SampleRoom> then)
    {
        await user.room.HostGame(game);
        for (var i = 0; i < others; i++)
        {
            var guest = i;
            var connection = network.Connect(Platform.Current.Post);
            connections.Add(connection);
            await connection.ConnectAsync();
            var (name, look) = Crew[i % Crew.Length];
            connection.Request("join", [user.room.ID, Uid(i)], _ => Upload(guest, new Wolf.Player
            {
                uid = Uid(guest),
                name = name,
                profile_icon = $"{look.Head},{look.Body},{look.Back}",
            }));
        }
        while (user.room.d_players.Count <= others)
            await Clocks.Delay(.01);
        then(this);
    }

    void Upload(int guest, Wolf.Player player) =>
        connections[guest].Emit("upload_player", [user.room.ID, player.uid, Json.ToWire(player)]);

    protected override void OnStep()
    {
        foreach (var call in calls)
            call.Update();
        if (calls.Count > 0)
            calls[0].Speak(2000);
    }
}
