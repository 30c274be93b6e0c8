using System.Net.Sockets;
using Frolix.Server.Guests;

namespace Frolix.Server.Web;

/// <summary>A connection on which every byte counts as work of whoever sends it, also those that only the framework sees, such as pings.</summary>
sealed class Inflow(Socket socket, Household household, TimeProvider time) : NetworkStream(socket, ownsSocket: true)
{
    /// <summary>Without a buffer it only waits, which takes next to no memory.</summary>
    public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancel = default) =>
        buffer.IsEmpty ? base.ReadAsync(buffer, cancel) : ReadCountedAsync(buffer, cancel);

    async ValueTask<int> ReadCountedAsync(Memory<byte> buffer, CancellationToken cancel)
    {
        var count = await base.ReadAsync(buffer, cancel).ConfigureAwait(false);
        if (household.Received(count) is var pause && pause > TimeSpan.Zero)
            await Task.Delay(pause, time, cancel).ConfigureAwait(false);
        return count;
    }
}
