using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Frolix.Server.Guests;

/// <summary>Everybody who comes to a server, by address, and the memory that they share.</summary>
/// <param name="isPlayerOwned">The server belongs to a player's app. What strangers take there costs that player nothing.</param>
sealed class Households(TimeProvider time, bool isPlayerOwned = false)
{
    /// <summary>
    /// So much is always left for rooms that grow, by dropping deserted ones: more than one household could take at once.
    /// </summary>
    const int ReservedRoomMemory = 64 << 20;

    readonly ConcurrentDictionary<IPAddress, Household> households = new();
    readonly MemoryBudget transitBudget = new(192 << 20);

    /// <summary>What all rooms hold.</summary>
    public MemoryBudget RoomBudget { get; } = new(192 << 20);

    public bool IsRoomMemoryLow => RoomBudget.Available < ReservedRoomMemory;

    /// <summary>Whoever has one address of the newer kind has a whole street of them.</summary>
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

    /// <summary>Forgets those who are gone and owe nothing.</summary>
    public void Sweep()
    {
        foreach (var (address, household) in households)
            if (household.IsForgettable)
                households.TryRemove(address, out _);
    }
}
