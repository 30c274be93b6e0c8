using System.Numerics;
using Frolix.Engine;

namespace Frolix.Framework;

/// <summary>
/// Recognises a second tap at the same place. Players tap again if nothing seems to happen,
/// and another button may have appeared there meanwhile.
/// </summary>
struct RepeatedTap()
{
    const double MaxSeconds = 1;
    const float MaxDistance = 20;

    double firstTapAt = double.NegativeInfinity;
    Vector2 firstPointer;

    /// <summary>Call this when a tap changes the buttons.</summary>
    public void Remember()
    {
        firstTapAt = Clocks.RealTime;
        firstPointer = Platform.Current.Input.Pointer;
    }

    /// <summary>Whether a tap now only repeats the remembered one. A key never repeats a tap.</summary>
    public readonly bool IsRepeated =>
        !Platform.Current.Input.ShowsFocus
        && Clocks.RealTime - firstTapAt < MaxSeconds
        && Vector2.Distance(Platform.Current.Input.Pointer, firstPointer) < MaxDistance;
}

/// <summary>A question that opens after a tap. One of its buttons may appear at the place of that tap.</summary>
interface IQuestion
{
    /// <summary>Whether a tap now only repeats the one that opened the question. The buttons then ignore it.</summary>
    bool IsRepeatedTap { get; }
}
