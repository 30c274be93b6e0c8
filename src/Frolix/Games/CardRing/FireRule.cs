namespace Frolix.Games.CardRing;

/// <summary>What a drawn card asks for.</summary>
public sealed class FireRule
{
    public const int King = 13, LastKing = 14, BrokenRing = 15;

    /// <summary>1 to 13: the card's rank; <see cref="LastKing"/>, <see cref="BrokenRing"/>.</summary>
    public int number;

    public string name = "", desc = "";
}

/// <summary>A card: its rank from 1 to 13, and its suit from 0 to 3.</summary>
public sealed record FireCardData(int number, int pattern);
