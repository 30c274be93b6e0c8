using Frolix.Framework;

namespace Frolix.Games.Mastermind;

/// <summary>Reads codes and guesses, which the room stores as text.</summary>
static class MMCode
{
    public const int Length = 4, MaxGuesses = 10;

    /// <summary>Four slots without a colour.</summary>
    public static readonly IReadOnlyList<int> NoColours = [Peg.None, Peg.None, Peg.None, Peg.None];

    /// <summary>Always returns four colours. Unreadable ones become <see cref="Peg.None"/>.</summary>
    public static List<int> Read(string text)
    {
        var colours = MMRules.Mastermind_StrToIntList(text).Select(colour => colour is >= 0 and < Peg.Count ? colour : Peg.None);
        return [.. colours.Concat(NoColours).Take(Length)];
    }
}
