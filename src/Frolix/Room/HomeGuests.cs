using System.Text.Json;
using Frolix.Engine;
using Frolix.Framework;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>
/// Knows how many people from other computers are in rooms on this one.
/// Who has left a room can't see that, and yet everybody's game ends with the computer. It asks no server that isn't running.
/// </summary>
/// <param name="hasServer">A player's server may run here.</param>
public sealed class HomeGuests(Func<bool> hasServer) : Service
{
    /// <summary>Never starts a server, see <see cref="LocalServer"/>.</summary>
    internal const string Path = "/guests";

    /// <summary>Seconds from one question to the next.</summary>
    const float Interval = 3;

    float due;
    bool isAsking;

    public static HomeGuests Instance => The<HomeGuests>();

    public int Count { get; internal set; }

    /// <summary>The first has come, or the last has gone.</summary>
    public event Action? Changed;

    protected override void OnStep()
    {
        due -= Clocks.UnscaledDelta;
        if (due < 0 && !isAsking && hasServer())
            Ask().Forget();
    }

    async Task Ask()
    {
        isAsking = true;
        var answer = await Web.Get($"http://{LocalServer.Address}{Path}");
        isAsking = false;
        due = Interval;
        if (IsDestroyed)
            return;

        var had = Count > 0;
        Count = answer.IsOk ? Read(answer.Text) : 0;
        if (Count > 0 != had)
            Changed?.Invoke();
    }

    /// <summary>Something else may have the port.</summary>
    static int Read(string json)
    {
        try
        {
            if (WireJson.Parse(json) is not WireMap says)
                return 0;
            return says.GetValueOrDefault("guests") is long and > 0 and < 1000 and var guests ? (int)guests : 0;
        }
        catch (JsonException)
        {
            return 0;
        }
    }
}
