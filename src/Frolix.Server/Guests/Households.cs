using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Frolix.Server.Guests;

/// <summary>The households of a server, by address, and the memory that they share.</summary>
/// <param name="isPlayerOwned">
/// Whether the server belongs to a player's app.
/// The player then has a separate budget for data in transit, which strangers can't use up.
/// </param>
sealed class Households(TimeProvider time, bool isPlayerOwned = false)
{
    /// <summary>Called with each refused request. The text continues the sentence "Refused …" in the log.</summary>
    public Action<string> Refused { get; set; } = _ => { };

    /// <summary>
    /// If less room memory than this is free, the server removes deserted rooms.
    /// One household can't use more than this.
    /// </summary>
    const int ReservedRoomMemory = 64 << 20;

    readonly ConcurrentDictionary<IPAddress, Household> households = new();
    readonly MemoryBudget transitBudget = new(192 << 20);

    /// <summary>The memory of all rooms.</summary>
    public MemoryBudget RoomBudget { get; } = new(192 << 20);

    public bool IsRoomMemoryLow => RoomBudget.Available < ReservedRoomMemory;

    /// <summary>
    /// Finds or creates the household of an address.
    /// An IPv6 user usually has a whole range of addresses, so only the first 56 bits count.
    /// </summary>
    public Household Of(IPAddress? address)
    {
        address ??= IPAddress.Loopback;
        if (address.IsIPv4MappedToIPv6)
            address = address.MapToIPv4();
        else if (address.AddressFamily == AddressFamily.InterNetworkV6 && !IPAddress.IsLoopback(address))
            address = new([.. address.GetAddressBytes().AsSpan(0, 7), .. new byte[9]]);
        return households.GetOrAdd(address, key => IPAddress.IsLoopback(key) && isPlayerOwned
            ? new(time, key, RoomBudget)
            : new(time, key, RoomBudget, transitBudget, isGuest: isPlayerOwned));
    }

    /// <summary>Removes households that have no connections and haven't used any of their limits lately.</summary>
    public void Sweep()
    {
        foreach (var (address, household) in households)
            if (household.IsForgettable)
                households.TryRemove(address, out _);
    }
}
