namespace Frolix.Room;

/// <summary>What a room must know of its game.</summary>
/// <param name="Game">The kind of its rooms.</param>
public abstract record RoomGame(Wolf.GameID Game)
{
    /// <summary>Makes its rules for a room. Invitations of voice rooms have none.</summary>
    public Func<WolfRoom, GameRules>? CreateRules { get; init; }

    /// <summary>How many its rooms hold; 0 for as many as the server allows.</summary>
    public int MaxPlayers { get; init; }

    /// <summary>The state that ends the game: on entering it the room's status becomes <see cref="EndedStatus"/>.</summary>
    public Wolf.StateID EndState { get; init; }

    /// <summary>The status of a room whose game has ended, for which the lobby is the right screen as well.</summary>
    public Wolf.StatusID EndedStatus { get; init; }
}
