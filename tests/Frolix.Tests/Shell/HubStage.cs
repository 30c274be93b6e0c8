using Frolix.Engine;
using Frolix.Framework;
using Frolix.Online;
using Frolix.Server;
using Frolix.Server.Rooms;
using Frolix.Services;
using Frolix.Shell;
using static Frolix.Room.Wolf;

namespace Frolix.Tests.Shell;

/// <summary>The real hub and services, with plain screens for all games and a room server in memory.</summary>
public abstract class HubStage : IApp, IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("frolix-").FullName;
    readonly ManualClock time = new();
    Platform.Scope scope;

    protected HubStage()
    {
        Network = new(new RoomStore(time, new Random(1)), folder);
        Start();
    }

    protected MemoryNetwork Network { get; }

    protected Stage Stage { get; private set; } = null!;

    protected static MenuController Hub => user.menu;

    /// <summary>The screens of rooms that the hub has prepared.</summary>
    protected List<string> PreparedScreens { get; } = [];

    /// <summary>Called while a screen is prepared.</summary>
    protected Action<string>? Preparing { get; set; }

    void Start()
    {
        Stage = new(
            this, new StartOptions { Network = Network, Language = "english" },
            clock: time, folder: Path.Combine(folder, "player"));
        scope = Stage.Platform.Enter();
    }

    void End()
    {
        scope.Dispose();
        Stage.Dispose();
    }

    void IApp.Start(StartOptions options)
    {
        ServiceObjects.Create(options);
        var stack = new GenericMenuViewController
        {
            l_menuViewClasses = [.. Enum.GetNames<UIView>().Select(name => new GenericMenuViewClass(name))],
            ComponentFactory = CreateScreen,
            b_alwaysSimultaneousTween = true,
        };
        Platform.Current.Scene.Root.Add(new Panel
        {
            Tag = GenericMenuViewController.Tag,
            Components = [stack, new MenuController { viewController = stack }],
        });
    }

    GenericMenuViewComponent CreateScreen(string name)
    {
        void AddPrepared()
        {
            PreparedScreens.Add(name);
            Preparing?.Invoke(name);
        }
        return name switch
        {
            nameof(UIView.Dialog) or nameof(UIView.Update) or nameof(UIView.Wolf_Join_Dlink) => Views.CreateScreen(name)!,
            nameof(UIView.Locale) => new PlainRegionPicker(),
            _ when name.EndsWith("_Playing", StringComparison.Ordinal) => new PlainPlayingScreen { Prepare = AddPrepared },
            _ when name.EndsWith("_Main", StringComparison.Ordinal) => new PlainEntryScreen { Prepare = AddPrepared },
            _ => new PlainRoomScreen { Prepare = AddPrepared },
        };
    }

    protected void Do(Action action)
    {
        action();
        Run(1);
    }

    protected void Run(double seconds)
    {
        for (var elapsed = 0.0; elapsed < seconds; elapsed += .05)
        {
            Stage.Run(.05);
            Network.DeliverAll();
        }
    }

    protected void HostRoom(GameID game)
    {
        Do(() => _ = user.room.HostGame(game));
        Assert.True(user.room.connected);
    }

    /// <summary>Ends the app without leaving its rooms, and starts it again.</summary>
    protected void Restart()
    {
        End();
        Start();
        Run(.1);
    }

    public virtual void Dispose()
    {
        End();
        Directory.Delete(folder, recursive: true);
        GC.SuppressFinalize(this);
    }
}

sealed class PlainRoomScreen : GenericMenuViewComponent, IRoomScreen
{
    public required Action Prepare;

    public void Init() => Prepare();
}

sealed class PlainPlayingScreen : GenericMenuViewComponent, IPlayingScreen
{
    public required Action Prepare;

    public void Init(bool showcard) => Prepare();
}

sealed class PlainEntryScreen : GenericMenuViewComponent, IEntryScreen
{
    public required Action Prepare;

    /// <summary>The room of the invitation that opened this screen.</summary>
    public string Room = "";

    public void Init(GameID game, bool remote) => Prepare();

    public void InitDlink(string room, GameID game) => Room = room;
}

sealed class PlainRegionPicker : GenericMenuViewComponent, IRegionPicker
{
    public Action<string> Accept = null!;
    public Action? Back;

    public void SetCallback(Action<string> accept, Action? back)
    {
        Accept = accept;
        Back = back;
    }
}
