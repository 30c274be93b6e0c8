namespace Frolix.Games.Werewolf;

/// <summary>The screen of a running game, with a place for the player's own card.</summary>
public interface IOwnCardTable
{
    /// <summary>
    /// Closes the list of roles in the game. The player's own card flies from there to its place and turns face down.
    /// </summary>
    void HideCardFromDeck();
}
