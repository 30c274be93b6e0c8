using Frolix.Engine;

namespace Frolix.Play.Tests;

/// <summary>The entries from which maintainers find out why a player lost a room.</summary>
public sealed class ConnectionLogTests : OnlinePlay
{
    [Fact]
    public void The_log_has_the_reason_of_a_lost_connection_and_the_return_but_no_names_and_codes()
    {
        List<string> entries = [];
        players[1].Platform.Logged += (level, text) =>
        {
            if (level >= LogLevel.Notice)
                entries.Add(text);
        };

        var code = HostRoom(0);
        Join(1, code);
        Disconnect(1, code);
        players.WaitUntil(() => entries.Exists(entry => entry.StartsWith("Back in the room for mastermind")));
        Assert.Single(entries, entry => entry.StartsWith("dc4: ") && entry.EndsWith("because the connection was cut"));

        players.Network.KillServer();
        players.WaitUntil(() => entries.Exists(entry => entry.StartsWith("cannot join: ") && entry.Contains("there is no server")));
        Assert.DoesNotContain(entries, entry => entry.Contains(code) || entry.Contains("P0") || entry.Contains("P1"));
    }
}
