using Frolix.Framework;
using Frolix.Shell;

namespace Frolix.Games.CardRing;

/// <summary>The state of a round: the cards that are left in the ring, and how the round has ended.</summary>
public sealed partial class FireGame : Service, ILocalGame
{
    public enum State { INIT, START, PLAYING, RESULT_FOUR_KINGS, RESULT_BRIDGE }

    public const int Cards = 52, Ranks = 13, Suits = 4;

    public static FireGame Instance => FindService<FireGame>();

    public State state { get; private set; }

    /// <summary>The cards that are left, in the order of the ring.</summary>
    public List<FireCardData> l_cards { get; private set; } = [];

    /// <summary>Whether all kings have been drawn.</summary>
    public bool b_fourKings { get; private set; }

    /// <summary>Whether the ring has a gap.</summary>
    public bool b_breakBridge { get; private set; }

    public bool IsRunning => state == State.PLAYING && l_cards.Count is > 0 and < Cards;

    /// <summary>Ends the current game and loads the rules.</summary>
    public void InitGame()
    {
        state = State.INIT;
        b_breakBridge = b_fourKings = false;
        LoadRules();
    }

    public void Quit() => state = State.INIT;

    /// <summary>Starts a round with a new, shuffled deck.</summary>
    public void StartGame()
    {
        FireCardData[] deck = [.. Enumerable.Range(0, Cards).Select(c => new FireCardData(c % Ranks + 1, c / Ranks))];
        l_cards = JUtils.ShuffleFromMemory(deck, "fire_cards");
        state = State.PLAYING;
        b_breakBridge = b_fourKings = false;
    }

    public void RemoveCard(int number, int pattern)
    {
        l_cards.RemoveAll(c => c.number == number && c.pattern == pattern);
        b_fourKings = !l_cards.Exists(c => c.number == FireRule.King);
    }

    public void CutBridge() => b_breakBridge = true;

    /// <summary>Whether the king of this suit is still in the ring.</summary>
    public bool HasKing(int pattern) => l_cards.Contains(new FireCardData(FireRule.King, pattern));
}
