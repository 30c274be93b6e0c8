using Frolix.Framework;

namespace Frolix.Games.Mastermind;

/// <summary>A code or a guess as the room writes it.</summary>
static class MMCode
{
    public const int Length = 4, MaxGuesses = 10;

    /// <summary>Four times no colour.</summary>
    public static readonly IReadOnlyList<int> NoColours = [Peg.None, Peg.None, Peg.None, Peg.None];

    /// <summary>Always four colours; what can't be read is none.</summary>
    public static List<int> Read(string text)
    {
        var colours = MMRules.Mastermind_StrToIntList(text).Select(colour => colour is >= 0 and < Peg.Count ? colour : Peg.None);
        return [.. colours.Concat(NoColours).Take(Length)];
    }
}
