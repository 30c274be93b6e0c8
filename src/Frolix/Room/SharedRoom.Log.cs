using Frolix.Engine;
using Frolix.Wire;

namespace Frolix.Room;

/// <summary>The room's log. Its file shows how the player has entered and lost rooms, without names and codes.</summary>
partial class SharedRoom
{
    /// <summary>Seconds. Connections that are cut sooner may last equally long by chance.</summary>
    const double MinComparedTime = 5;

    /// <summary>Called with every line that the room logs. The flag is always false.</summary>
    public event Action<bool, string>? OnLog;

    /// <summary>The last room, and when the player has left it or lost the connection.</summary>
    (string Room, double LeftAt) lastRoom = ("", 0);

    static string KindOf(Wolf.GameID game) => game == Wolf.GameID.remote ? "voice room" : $"room for {game}";

    /// <summary>Why the connection to the room was lost last.</summary>
    private protected string lossReason = "";

    /// <summary>How many seconds the last connection was open before it was cut.</summary>
    double lastCutOpenTime;

    public void Log(string line)
    {
        Engine.Log.Info(line);
        OnLog?.Invoke(false, line);
    }

    public void LogError(string line)
    {
        Engine.Log.Error(line);
        OnLog?.Invoke(false, line);
    }

    /// <summary>Logs a lost connection. Call this before the app joins the room again.</summary>
    public void LogLoss()
    {
        var openTime = Clocks.RealTime - socket.OpenedAt;
        var hint = "";
        if (lossReason.StartsWith(ConnectionErrors.Cut))
        {
            if (openTime > MinComparedTime && Math.Abs(openTime - lastCutOpenTime) < 1)
                hint = ". The one before was cut after the same time, so a proxy or router probably limits connections";
            lastCutOpenTime = openTime;
        }
        LogError(
            $"dc4: lost the connection to the {KindOf(settings.game)} ({roomStatus.status}) on {server.Description} "
            + $"after {openTime:0} s, because {lossReason}{hint}");
    }

    /// <summary>Waits until the player has entered a room, and logs the result.</summary>
    async Task<Wolf.Response> LogResult(bool opens, Wolf.GameID game, Task<Wolf.Response> entering)
    {
        var start = Clocks.RealTime;
        var response = await entering;
        var kind = KindOf(game);
        var place = $"{kind} on {server.Description}";
        var time = $"after {Clocks.RealTime - start:0.0} s";
        if (response.code == Wolf.ResponseCode.DISCONNECTED)
            Engine.Log.Notice($"The player or the app has cancelled {(opens ? "opening" : "joining")} a {place} {time}.");
        else if (response.failed)
            LogRefusal(response, opens, $"This was a {kind}. Asked last: {server.Description}. {response.code} {time}.");
        else if (lastRoom.Room == ID)
            Engine.Log.Notice($"Back in the {place} after {Clocks.RealTime - lastRoom.LeftAt:0} s.");
        else
            Engine.Log.Notice($"{(opens ? "Opened" : "Joined")} a {place} {time}.");
        return response;
    }

    private protected void LogRefusal(Wolf.Response response, bool opens, string details)
    {
        var entry = $"cannot {(opens ? "open" : "join")}: {response.reason}. {details}";
        // All other reasons lie with the server, the network or a wrong code.
        var isRoomUnsuitable = response.code is Wolf.ResponseCode.VERSION_MISMATCH
            or Wolf.ResponseCode.ROOM_TYPE_MISMATCH or Wolf.ResponseCode.ROOM_ALREADY_STARTED;
        if (isRoomUnsuitable)
            LogError(entry);
        else
            Engine.Log.Warning(entry);
    }

    private protected static string DescribeVersions(int roomVersion) =>
        $"the host's app has version {roomVersion} of the rules, but this app only has version {kVersion}";
}
