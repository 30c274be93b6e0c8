namespace Frolix.Room;

/// <summary>The properties of a game that its rooms need.</summary>
/// <param name="Game">The kind of its rooms.</param>
public abstract record RoomGame(Wolf.GameID Game)
{
    /// <summary>Creates the rules for a room. Null only for the invitations to voice rooms.</summary>
    public Func<WolfRoom, GameRules>? CreateRules { get; init; }

    /// <summary>The maximum number of players in a room; 0 for the server's limit.</summary>
    public int MaxPlayers { get; init; }

    /// <summary>The last state of the game. It changes the room's status to <see cref="EndedStatus"/>.</summary>
    public Wolf.StateID EndState { get; init; }

    /// <summary>The status of a room whose game has ended. The lobby accepts this status too.</summary>
    public Wolf.StatusID EndedStatus { get; init; }
}
