using Frolix.Services;

namespace Frolix.Voice;

/// <summary>Creates calls over the network, with this device's microphone and speakers.</summary>
public sealed class NetCallFactory : ICallFactory
{
    NetCall? current;
    bool hasLoudspeaker = true;

    public bool HasLoudspeaker
    {
        set
        {
            hasLoudspeaker = value;
            current?.HasLoudspeaker = value;
        }
    }

    public ICall Create(string server, bool audio)
    {
        var call = new NetCall(server, Servers.Stun, audio) { HasLoudspeaker = hasLoudspeaker };
        if (audio)
            current = call;
        return call;
    }
}
