using Frolix.Engine;
using Frolix.Server;
using Frolix.Server.Rooms;

namespace Frolix.Devtools.Samples;

/// <summary>A room server in memory, for everybody in this window.</summary>
sealed class SampleNetwork : Component
{
    SampleNetwork()
    {
    }

    public MemoryNetwork Network { get; } = new(new RoomStore(Clocks.Source, new Random(1)), Path.Combine(Path.GetTempPath(), "frolix-samples"));

    public static MemoryNetwork Open()
    {
        var sample = new SampleNetwork();
        Platform.Current.Web.Handler = sample.Network.Http;
        Platform.Current.Scene.Root.Add(new SceneObject { Components = [sample] });
        return sample.Network;
    }

    protected override void OnStep()
    {
        Network.DeliverAll();
        // Workers answer requests. A sample that only makes a picture would be over before, so its frames wait.
        var web = Platform.Current.Web;
        SpinWait.SpinUntil(() => web.Pending == 0, 1000);
    }
}
