using System.Net.Sockets;
using Frolix.Server.Guests;

namespace Frolix.Server.Web;

/// <summary>
/// A connection on which every byte counts as work of whoever sends it, also those that only the framework sees, such as pings.
/// </summary>
sealed class ThrottledStream(Socket socket, Household household, TimeProvider time) : NetworkStream(socket, ownsSocket: true)
{
    /// <summary>
    /// Reads after which others have their turn: while the machine is too busy to read as much as is allowed, nobody ever waits.
    /// </summary>
    const int ReadsPerTurn = 32;

    /// <summary>Bytes a second for which nobody waits, however much others at the same address send.</summary>
    readonly RateLimit freeBytes = new(time, 2 << 10, TimeSpan.FromSeconds(1));
    int readCount;

    /// <summary>It serves somebody in a room.</summary>
    public Func<bool> ServesRoom { get; set; } = static () => false;

    /// <summary>Without a buffer it only waits, which takes next to no memory.</summary>
    public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancel = default) =>
        buffer.IsEmpty ? base.ReadAsync(buffer, cancel) : ReadCountedAsync(buffer, cancel);

    async ValueTask<int> ReadCountedAsync(Memory<byte> buffer, CancellationToken cancel)
    {
        var count = await base.ReadAsync(buffer, cancel).ConfigureAwait(false);
        var pause = household.CountReceived(count);
        if (freeBytes.Take(count) > TimeSpan.Zero && pause > TimeSpan.Zero)
            await Task.Delay(pause, time, cancel).ConfigureAwait(false);
        else if (++readCount % ReadsPerTurn == 0)
            await Task.Yield();
        return count;
    }
}
