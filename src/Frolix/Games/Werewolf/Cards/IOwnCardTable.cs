namespace Frolix.Games.Werewolf;

/// <summary>The screen of a running game, on which the player's own card has its place.</summary>
public interface IOwnCardTable
{
    /// <summary>Closes the roles in play; the own card flies from there to its place and turns face down.</summary>
    void HideCardFromDeck();
}
