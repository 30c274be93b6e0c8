using System.Net.Sockets;
using Frolix.Server.Guests;

namespace Frolix.Server.Web;

/// <summary>
/// A connection that counts all received bytes, even those that only the framework reads, for example pings.
/// A household that sends too much has to wait.
/// </summary>
sealed class ThrottledStream(Socket socket, Household household, TimeProvider time) : NetworkStream(socket, ownsSocket: true)
{
    /// <summary>
    /// After this many reads, other work gets a turn.
    /// A very busy computer reads too slowly for any connection to reach its limit, so the limit alone isn't enough.
    /// </summary>
    const int ReadsPerTurn = 32;

    /// <summary>
    /// The bytes per second for which a connection never has to wait, even if others at the same address send a lot.
    /// </summary>
    readonly RateLimit freeBytes = new(time, 2 << 10, TimeSpan.FromSeconds(1));
    int readCount;

    /// <summary>Whether the connection belongs to a player in a room.</summary>
    public Func<bool> ServesRoom { get; set; } = static () => false;

    /// <summary>Without a buffer, this only waits for data, and needs almost no memory.</summary>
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
