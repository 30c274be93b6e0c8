using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Knows how many people from other computers are in rooms on this one.
/// Who has left a room can't see that, and yet everybody's game ends with the computer. It asks no server that isn't running.
/// </summary>
/// <param name="canHaveServer">A player's server may run here.</param>
public sealed class HomeGuests(Func<bool> canHaveServer) : Service
{
    /// <summary>Never starts a server, see <see cref="LocalServer"/>.</summary>
    internal const string Path = "/guests";

    /// <summary>Seconds from one question to the next.</summary>
    const float RequestInterval = 3;

    float timeUntilRequest;
    bool isRequesting;

    public static HomeGuests Instance => FindService<HomeGuests>();

    public int Count { get; internal set; }

    /// <summary>The first has come, or the last has gone.</summary>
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

    /// <summary>Something else may have the port.</summary>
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
