using Frolix.Wire;

namespace Frolix.Server.Tests;

/// <summary>A player who collects the events from the server, each as its name and JSON arguments.</summary>
sealed class TestPlayer
{
    static readonly string[] EventNames =
    [
        "changed_settings", "changed_player", "removed_player", "changed_status", "changed_player_info", "removed_player_info",
        "added_event", "added_player_event", "changed_player_action", "updated_player_bucket", "updated_profile_pic", "restart",
    ];

    readonly List<string> receivedEvents = [];

    public TestPlayer(string uid, RoomConnection connection)
    {
        Uid = uid;
        Connection = connection;
        foreach (var name in EventNames)
            connection.On(name, arguments => receivedEvents.Add($"{name} {WireJson.Write(arguments)}"));
    }

    public string Uid { get; }

    public RoomConnection Connection { get; }

    public string Room { get; set; } = "";

    /// <summary>The events since the last call.</summary>
    public string[] TakeEvents()
    {
        string[] events = [.. receivedEvents];
        receivedEvents.Clear();
        return events;
    }
}
