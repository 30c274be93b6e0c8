using Frolix.Engine;
using Frolix.Server;
using Frolix.Server.Rooms;

namespace Frolix.Devtools.Samples;

/// <summary>A room server in memory, for all players in this window.</summary>
sealed class SampleNetwork : Component
{
    SampleNetwork()
    {
    }

    public MemoryNetwork Network { get; } = new(
        new RoomStore(Clocks.AppTimeProvider, new Random(1)),
        Platform.Current.Files.PathOf("server"));

    /// <summary>The app's network. It continues when another sample is opened.</summary>
    public static MemoryNetwork Open()
    {
        var root = Platform.Current.Scene.Root;
        var sample = root.Children.Select(o => o.Get<SampleNetwork>()).FirstOrDefault(n => n != null);
        if (sample == null)
            root.Add(new SceneObject { Components = [sample = new()] });
        Platform.Current.Web.Handler = sample.Network.Http;
        return sample.Network;
    }

    protected override void OnStep() => Network.DeliverAll();
}
