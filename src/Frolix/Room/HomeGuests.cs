using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Counts the players from other computers who are in rooms on this one.
/// Their games would end if this computer was switched off, even if its own player has already left the room.
/// Sends no requests if no server can be running.
/// </summary>
/// <param name="canHaveServer">Returns whether a player's server may run on this computer.</param>
public sealed class HomeGuests(Func<bool> canHaveServer) : Service
{
    /// <summary>A request to this path never starts a server, see <see cref="LocalServer"/>.</summary>
    internal const string Path = "/guests";

    /// <summary>Seconds between two requests.</summary>
    const float RequestInterval = 3;

    float timeUntilRequest;
    bool isRequesting;

    public static HomeGuests Instance => FindService<HomeGuests>();

    public int Count { get; internal set; }

    /// <summary>The first guest has arrived, or the last one has left.</summary>
    public event Action? Changed;

    protected override void OnStep()
    {
        timeUntilRequest -= Clocks.UnscaledDelta;
        if (timeUntilRequest < 0 && !isRequesting && canHaveServer())
            FetchCount().Forget();
    }

    async Task FetchCount()
    {
        isRequesting = true;
        var response = await Web.Get($"http://{LocalServer.Address}{Path}");
        isRequesting = false;
        timeUntilRequest = RequestInterval;
        if (IsDestroyed)
            return;

        var hadGuests = Count > 0;
        Count = response.IsOk ? ParseCount(response.Text) : 0;
        if (Count > 0 != hadGuests)
            Changed?.Invoke();
    }

    /// <summary>Returns 0 for an invalid response: another program may be using the port.</summary>
    static int ParseCount(string json)
    {
        try
        {
            if (WireJson.Parse(json) is not WireMap response)
                return 0;
            return response.GetValueOrDefault("guests") is long and > 0 and < 1000 and var guests ? (int)guests : 0;
        }
        catch (JsonException)
        {
            return 0;
        }
    }
}
