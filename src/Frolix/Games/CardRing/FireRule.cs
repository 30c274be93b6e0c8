namespace Frolix.Games.CardRing;

/// <summary>The task of the players for a card, or when the ring breaks.</summary>
public sealed class FireRule
{
    public const int King = 13, LastKing = 14, BrokenRing = 15;

    /// <summary>The card's rank from 1 to 13, <see cref="LastKing"/> or <see cref="BrokenRing"/>.</summary>
    public int number;

    public string name = "", desc = "";
}

/// <summary>A card: its rank from 1 to 13, and its suit from 0 to 3.</summary>
public sealed record FireCardData(int number, int pattern);
