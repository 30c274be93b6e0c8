using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Text.RegularExpressions;

namespace Frolix.Wire;

/// <summary>An address by which others behind the same router reach this machine.</summary>
public sealed partial record HomeNetwork(IPAddress Address, IPAddress Mask)
{
    /// <summary>Those of this machine, cable and Wi-Fi first. None of a tunnel: an office at its other end is no home.</summary>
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
            return []; // one was pulled out while it was being looked at
        }
    }

    /// <summary>One of the addresses that routers give out at home, or that machines give themselves without a router.</summary>
    public static bool IsHomeAddress(IPAddress address) =>
        address.AddressFamily == AddressFamily.InterNetwork
        && address.GetAddressBytes() is [10, ..] or [172, >= 16 and < 32, ..] or [192, 168, ..] or [169, 254, ..];

    /// <summary>Where everybody in this network hears a question.</summary>
    public IPAddress BroadcastAddress =>
        new([.. Address.GetAddressBytes().Zip(Mask.GetAddressBytes(), (own, mask) => (byte)(own | ~mask))]);

    /// <summary>Every address that somebody else may have in this network; none where it is larger than a house needs.</summary>
    public IEnumerable<IPAddress> OtherAddresses =>
        Mask.GetAddressBytes() is [255, 255, 255, var mask] && Address.GetAddressBytes() is [.. var net, var own]
            ? from last in Enumerable.Range((own & mask) + 1, Math.Max(0, 254 - mask))
              where last != own
              select new IPAddress([.. net, (byte)last])
            : [];

    /// <summary>The other one is in this network too.</summary>
    public bool Contains(IPAddress other) =>
        other.AddressFamily == AddressFamily.InterNetwork
        && new HomeNetwork(other, Mask).BroadcastAddress.Equals(BroadcastAddress);

    static bool IsCableOrWifi(NetworkInterfaceType type) =>
        type is NetworkInterfaceType.Ethernet or NetworkInterfaceType.Wireless80211
            or NetworkInterfaceType.GigabitEthernet or NetworkInterfaceType.FastEthernetT or NetworkInterfaceType.FastEthernetFx;

    static string NameAndDescription(NetworkInterface card) => $"{card.Name} {card.Description}";

    /// <summary>Some pass for a cable.</summary>
    [GeneratedRegex(@"\b(tap|u?tun|zt|wg|ppp|vpn)|vpn\b|tunnel", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex VpnNames();

    /// <summary>Networks that a machine makes for other machines within it.</summary>
    [GeneratedRegex(@"\b(docker|veth|br-|virbr|vmnet|vbox)|virtual|hyper-v", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex VirtualNetworkNames();
}
