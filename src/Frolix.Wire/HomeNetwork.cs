using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Text.RegularExpressions;

namespace Frolix.Wire;

/// <summary>A home network of this computer, with the computer's address in it.</summary>
public sealed partial record HomeNetwork(IPAddress Address, IPAddress Mask)
{
    /// <summary>
    /// The home networks of this computer.
    /// Virtual networks come last. VPNs are left out, because they connect to computers outside of the home.
    /// </summary>
    public static IReadOnlyList<HomeNetwork> All()
    {
        try
        {
            return
            [
                .. from card in NetworkInterface.GetAllNetworkInterfaces()
                   where card.OperationalStatus == OperationalStatus.Up
                       && IsCableOrWifi(card.NetworkInterfaceType)
                       && !VpnNames().IsMatch(NameAndDescription(card))
                   orderby VirtualNetworkNames().IsMatch(NameAndDescription(card))
                   from own in card.GetIPProperties().UnicastAddresses
                   where IsHomeAddress(own.Address)
                   select new HomeNetwork(own.Address, own.IPv4Mask),
            ];
        }
        catch (NetworkInformationException)
        {
            return []; // the system forbids the question, or a network card was removed at this moment
        }
    }

    /// <summary>Whether this is a private or link-local IPv4 address.</summary>
    public static bool IsHomeAddress(IPAddress address) =>
        address.AddressFamily == AddressFamily.InterNetwork
        && address.GetAddressBytes() is [10, ..] or [172, >= 16 and < 32, ..] or [192, 168, ..] or [169, 254, ..];

    /// <summary>Where a computer is, for a log file.</summary>
    public static string PlaceOf(IPAddress address) =>
        IPAddress.IsLoopback(address) ? "on this computer"
        : IsHomeAddress(address) ? "in the home network"
        : "outside of the home network";

    public IPAddress BroadcastAddress =>
        new([.. Address.GetAddressBytes().Zip(Mask.GetAddressBytes(), (own, mask) => (byte)(own | ~mask))]);

    /// <summary>All other addresses in this network. Empty if the network is larger than a home needs.</summary>
    public IEnumerable<IPAddress> OtherAddresses =>
        Mask.GetAddressBytes() is [255, 255, 255, var mask] && Address.GetAddressBytes() is [.. var net, var own]
            ? from last in Enumerable.Range((own & mask) + 1, Math.Max(0, 254 - mask))
              where last != own
              select new IPAddress([.. net, (byte)last])
            : [];

    public bool Contains(IPAddress other) =>
        other.AddressFamily == AddressFamily.InterNetwork
        && new HomeNetwork(other, Mask).BroadcastAddress.Equals(BroadcastAddress);

    static bool IsCableOrWifi(NetworkInterfaceType type) =>
        type is NetworkInterfaceType.Ethernet or NetworkInterfaceType.Wireless80211
            or NetworkInterfaceType.GigabitEthernet or NetworkInterfaceType.FastEthernetT or NetworkInterfaceType.FastEthernetFx;

    static string NameAndDescription(NetworkInterface card) => $"{card.Name} {card.Description}";

    /// <summary>Finds VPNs by their names, because the system reports some of them as Ethernet.</summary>
    [GeneratedRegex(@"\b(tap|u?tun|zt|wg|ppp|vpn)|vpn\b|tunnel", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex VpnNames();

    /// <summary>Networks between a computer and its virtual machines or containers.</summary>
    [GeneratedRegex(@"\b(docker|veth|br-|virbr|vmnet|vbox)|virtual|hyper-v", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex VirtualNetworkNames();
}
