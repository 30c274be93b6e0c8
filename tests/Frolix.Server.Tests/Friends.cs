using System.Diagnostics;
using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>
/// Two friends who open a room, meet there and play, again and again.
/// They have a different address than <see cref="Stranger"/>.
/// </summary>
static class Friends
{
    static readonly TimeSpan MeetingTimeout = TimeSpan.FromMinutes(5);

    /// <summary>How long it took at most until both were in a new room and one had received the other's action.</summary>
    public static async Task<TimeSpan> MeasureSlowestMeeting(string endpoint, TimeSpan duration)
    {
        var slowest = TimeSpan.Zero;
        var startedAt = Stopwatch.GetTimestamp();
        for (var meeting = 0; meeting == 0 || Stopwatch.GetElapsedTime(startedAt) < duration; meeting++)
        {
            var meetingStartedAt = Stopwatch.GetTimestamp();
            // Like the app, they try again if a connection is lost, for example because the computer is too busy.
            while (!await TryMeet(endpoint).WaitAsync(MeetingTimeout))
                if (Stopwatch.GetElapsedTime(meetingStartedAt) > MeetingTimeout)
                    throw new TimeoutException("no line holds");

            var meetingTime = Stopwatch.GetElapsedTime(meetingStartedAt);
            slowest = meetingTime > slowest ? meetingTime : slowest;
            await Task.Delay(100);
        }
        return slowest;
    }

    /// <summary>False if a connection was lost.</summary>
    static async Task<bool> TryMeet(string endpoint)
    {
        RoomConnection a = CreateConnection(), b = CreateConnection();
        var actionReceived = new TaskCompletionSource<bool>(TaskCreationOptions.RunContinuationsAsynchronously);
        a.Disconnected += () => actionReceived.TrySetResult(false);
        b.Disconnected += () => actionReceived.TrySetResult(false);
        a.On("changed_player_action", _ => actionReceived.TrySetResult(true));

        try
        {
            if (!await a.ConnectAsync() || !await b.ConnectAsync() || await Request(a, "host", "a") is not { } hostResponse)
                return false;
            var room = (string)hostResponse["msg"]!;
            a.Emit("upload_player", room, "a", new WireMap());

            if (await Request(b, "join", room, "b") is not { } joinResponse)
                return false;
            if (joinResponse["msg"] is not "joined")
            {
                return a.IsConnected
                    ? throw new InvalidOperationException($"{WireJson.Write(joinResponse)} in room {room}")
                    : false;
            }

            b.Emit("upload_player_action", room, "b", new WireMap { ["id"] = "day_vote" });
            return await actionReceived.Task;
        }
        finally
        {
            a.Close();
            b.Close();
        }

        RoomConnection CreateConnection() => new SocketConnection(endpoint, action => action(), TimeProvider.System);
    }

    /// <summary>Null if the connection was lost.</summary>
    static async Task<WireMap?> Request(RoomConnection connection, string name, params object?[] arguments)
    {
        var response = new TaskCompletionSource<object?[]?>(TaskCreationOptions.RunContinuationsAsynchronously);
        connection.Request(name, arguments, response.SetResult);
        return (WireMap?)(await response.Task)?[0];
    }
}
